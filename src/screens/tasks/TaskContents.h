#pragma once

#include "app/texts/ColorSettings.h"
#include "screens/shared/rewards/UIRewardItem.h"
#include "ui/bars/UIProgressBarBehaviour.h"
#include "village/tasks/Task.h"

/// Shared by the rows of the tasks panel and the task line on the main screen.
struct TaskContents {
    /// The task's description and progress.
    static std::string GetText(const Tasks::Task& task);
    static void Show(UIProgressBarBehaviour& progress, const Tasks::Task& task);
    static void Write(ZRText& label, const Tasks::Task& task, ZR_Client::UI::Common::TaskColoredType color);

    /// Shows one reward in each slot. Leaves out rewards that the player can't get. `items` has the widget for each
    /// type of reward.
    static void ShowRewards(const Tasks::Task& task, const BXList<engine::Handle<engine::SceneObject>>& slots,
                            const BXList<RewardItemDesc>& items);

    /// False for tasks that need the battle pass, if the player doesn't own it.
    static bool IsOpen(const Tasks::Task& task);
    /// True if the player can claim the task's reward.
    static bool HasReward(const Tasks::Task& task);
    /// Gives the player the reward.
    static void TakeReward(const Tasks::Task& task);
};
