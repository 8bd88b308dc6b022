#pragma once

#include "app/texts/ColorSettings.h"
#include "screens/shared/rewards/UIRewardItem.h"
#include "ui/bars/UIProgressBarBehaviour.h"
#include "village/tasks/Task.h"

/// What the rows of the tasks panel and the line on the main screen have in common.
struct TaskContents {
    /// What the player is to do, and what he has done of it.
    static std::string TextOf(const Tasks::Task& task);
    static void Show(UIProgressBarBehaviour& progress, const Tasks::Task& task);
    static void Write(ZRText& label, const Tasks::Task& task, ZR_Client::UI::Common::TaskColoredType color);

    /// Each reward that he can have gets a place, as long as there are any.
    static void PlaceRewards(const Tasks::Task& task, const BXList<engine::Handle<engine::SceneObject>>& places,
                             const BXList<RewardItemDesc>& items);

    /// Some tasks are for owners of the battle pass.
    static bool IsOpen(const Tasks::Task& task);
    /// Whether the player can take the reward of a task.
    static bool HasReward(const Tasks::Task& task);
    /// Gives the player the reward.
    static void TakeReward(const Tasks::Task& task);
};
