#pragma once

#include "app/effects/GraphicEffect.h"
#include "app/sound/SoundItem.h"
#include "engine/animation/Animation.h"
#include "screens/shared/MainScreen.h"
#include "screens/shared/rewards/UIRewardItem.h"
#include "ui/bars/UIProgressBarBehaviour.h"
#include "ui/panels/UIBehaviour.h"
#include "village/tasks/Task.h"

/// Slides in over the village and shows a tutorial task: one whose reward can be claimed, or else the next one. It
/// appears on request. Once the player has used or closed it, it only returns when there is a reward to claim.
class TaskLineBehaviour final : public UIBehaviourBase, public ITaskLine {
public:
    void OnInit() override;
    void OnDeInit() override;

    bool TryShowTask() override;
    bool IsOfferingReward() const override;
    void HideAllAnimatedObjects() override { HideTask(); }
    bool NeedShow() const noexcept { return m_needShow; }
    void SetNeedShow(bool isNeeded) override { m_needShow = isNeeded; }

    // Called by the template's buttons.

    void OnMoveButtonClick(); ///< takes the player to where the task is done
    void OnGetRewardButtonClick();
    void OnCloseButtonClick() { Dismiss(); }
    RECORD(TaskLineBehaviour)

private:
    using Part = engine::Handle<engine::SceneObject>;

    void HideTask();
    void Dismiss();
    void UpdateProgress();

    engine::Handle<ZRText> m_taskText;
    engine::Handle<UIProgressBarBehaviour> m_progress; // shown until the task is completed
    BXList<Part> m_tagsReward;                         // a slot for each reward
    BXList<RewardItemDesc> m_rewardsItems;
    Part m_completedIcon, m_tutorialIcon;
    engine::Handle<engine::Image> m_buildingIcon; // the building to build, instead of m_tutorialIcon
    Part m_btnMove, m_btnReward;
    GraphicEffect m_rewardButtonEffect;
    SoundItem m_soundTakeReward;
    engine::Handle<engine::Animation> m_animation;

    base::Ref<Tasks::Task> m_task;
    Subscriptions m_taskSubscriptions; // while the line is shown
    bool m_needShow = true; // false once the player has used or closed the line, until there is a reward to claim
    bool m_isShow = false;
};
