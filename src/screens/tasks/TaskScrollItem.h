#pragma once

#include "app/effects/GraphicEffect.h"
#include "app/sound/SoundItem.h"
#include "engine/ui/Image.h"
#include "screens/shared/DoubleClick.h"
#include "screens/shared/rewards/UIRewardItem.h"
#include "ui/bars/UIProgressBarBehaviour.h"
#include "ui/lists/ZRScrollListItem.h"
#include "village/tasks/Task.h"

/// The picture for tasks of these types.
struct TaskPicture {
    base::Ref<engine::Sprite> Picture;
    BXList<ZR_Core::TaskType> Types;
    RECORD(TaskPicture)
};

/// A task in the list: its reward, and buttons to go to the task, claim the reward or exchange the task.
class TaskScrollItem final : public ZRScrollListItem {
public:
    void OnInit() override;
    void OnDeInit() override;

    /// Can also replace the current task.
    void SetTask(Tasks::Task& task);
    const base::Ref<Tasks::Task>& Task() const noexcept { return m_task; }
    const engine::Handle<engine::SceneObject>& DummyRootObject() const noexcept { return m_dummyRootObject; }

    // Called when the tab is shown or hidden; effects play only while it is shown.
    void OnShow();
    void OnHide();

    void UpdateProgress();
    /// Hides the reward button and returns the rewards, for callers that give them to the player themselves.
    const BXList<ZR_Core::RewardDesc>& GetRewardExternal();

    // Called by the template's buttons.

    void OnMoveButtonClick();
    void OnGetRewardButtonClick();
    void OnChangeButtonClick();
    void OnClosedButtonClick() const;
    RECORD(TaskScrollItem)

private:
    using Part = engine::Handle<engine::SceneObject>;

    void UpdateInfo() const; // shows or hides all buttons except m_btnMove
    void UpdateMoveButton() const;
    void UpdateGraphicEffect();
    void HideRewardButton();

    Part m_dummyRootObject; // contains the whole row
    engine::Handle<ZRText> m_taskText;
    engine::Handle<UIProgressBarBehaviour> m_progress; // shown until the task is completed
    engine::Handle<engine::Image> m_picture;
    BXList<TaskPicture> m_pictures; // other tasks use the template's picture
    BXList<Part> m_tagsReward;      // a slot for each reward
    BXList<RewardItemDesc> m_rewardsItems;
    Part m_completedIcon, m_tutorialIcon, m_timeLimitedIcon, m_advertisementViewIcon;
    Part m_timeLimitedSprite; // shown for all time-limited tasks, even completed ones
    Part m_btnMove, m_btnReward, m_btnChange;
    Part m_btnClosed; // shown instead of these buttons if the task needs the battle pass
    GraphicEffect m_rewardButtonEffect, m_tutorialMoveButtonEffect;
    SoundItem m_soundTakeReward;

    base::Ref<Tasks::Task> m_task;
    DoubleClick m_exchangeDoubleClick;
    bool m_isShow = false;
};
