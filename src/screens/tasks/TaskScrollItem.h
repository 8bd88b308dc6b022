#pragma once

#include "app/effects/GraphicEffect.h"
#include "app/sound/SoundItem.h"
#include "engine/ui/Image.h"
#include "screens/shared/rewards/UIRewardItem.h"
#include "ui/bars/UIProgressBarBehaviour.h"
#include "ui/lists/ZRScrollListItem.h"
#include "village/tasks/Task.h"

/// What stands for tasks of these types.
struct TaskPicture {
    base::Ref<engine::Sprite> Picture;
    BXList<ZR_Core::TaskType> Types;
    RECORD(TaskPicture)
};

/// A task in the list: what the player gets for it, and buttons that lead to it, take its reward or exchange it.
class TaskScrollItem final : public ZRScrollListItem {
public:
    void OnInit() override;
    void OnDeInit() override;

    /// Also in place of another one.
    void SetTask(Tasks::Task& task);
    const base::Ref<Tasks::Task>& Task() const noexcept { return m_task; }
    const engine::Handle<engine::SceneObject>& DummyRootObject() const noexcept { return m_dummyRootObject; }

    // Its tab is shown, so that effects may play; or no longer.

    void OnShow();
    void OnHide();
    void UpdateProgress();
    /// The rewards, for a caller who gives them to the player himself.
    const BXList<ZR_Core::RewardDesc>& GetRewardExternal();

    // What the template's buttons do.

    void OnMoveButtonClick();
    void OnGetRewardButtonClick();
    void OnChangeButtonClick();
    void OnClosedButtonClick() const;
    RECORD(TaskScrollItem)

private:
    using Part = engine::Handle<engine::SceneObject>;

    void UpdateInfo() const;
    void UpdateMoveButton() const;
    void UpdateGraphicEffect();
    void HideRewardButton();

    Part m_dummyRootObject;
    engine::Handle<ZRText> m_taskText;
    engine::Handle<UIProgressBarBehaviour> m_progress; // until it is completed
    engine::Handle<engine::Image> m_picture;
    BXList<TaskPicture> m_pictures; // others have the one of the template
    BXList<Part> m_tagsReward;
    BXList<RewardItemDesc> m_rewardsItems;
    Part m_completedIcon, m_tutorialIcon, m_timeLimitedIcon, m_advertisementViewIcon;
    Part m_timeLimitedSprite; // also when it is completed
    Part m_btnMove, m_btnReward, m_btnChange;
    Part m_btnClosed; // in place of these, on tasks for owners of the battle pass
    GraphicEffect m_rewardButtonEffect, m_tutorialMoveButtonEffect;
    SoundItem m_soundTakeReward;

    base::Ref<Tasks::Task> m_task;
    bool m_isShow = false;
};
