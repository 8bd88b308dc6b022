#include "screens/tasks/TaskLineBehaviour.h"

#include "app/assets/AssetPathProvider.h"
#include "base/Describe.h"
#include "client/ITutorialFlow.h"
#include "client/village/PlayersVillage.h"
#include "game/data/balance/TaskSettings.h"
#include "screens/tasks/TaskContents.h"
#include "screens/tasks/TaskNavigation.h"
#include "ui/panels/Panel.h"
#include "village/session/TutorialController.h"
#include "village/tasks/TaskController.h"

using ZR_Client::ITutorialFlow;
using ZR_Core::TaskType;

DESCRIBE(TaskLineBehaviour, Base<UIBehaviourBase>, m_taskText, m_progress, m_tagsReward, m_rewardsItems,
         m_completedIcon, m_tutorialIcon, m_buildingIcon, m_btnMove, m_btnReward, m_rewardButtonEffect,
         m_soundTakeReward, m_animation, OPERATION(OnMoveButtonClick), OPERATION(OnGetRewardButtonClick),
         OPERATION(OnCloseButtonClick))

/// During a lesson, the tutorial shows the player what to press, so the line stays hidden.
static bool IsInLesson() { return CallIfRegistered(&ITutorialFlow::IsPackagePlaying); }

// ---- Life cycle

void TaskLineBehaviour::OnInit() {
    m_needShow = PlayerTasks().FirstTutorialTask() != nullptr;
    m_isShow = false;
    GetObject().SetActive(false);
    m_rewardButtonEffect.TryInit();
    m_subscriptions.Add(Panel()->EventHideStart, Method<&TaskLineBehaviour::HideTask>(this));
    m_subscriptions.Add(Panel()->EventHideFinish, [this] { GetObject().SetActive(false); });
    if (const auto tutorial = BX::Core::SingletonManual<ITutorialFlow>::Instance())
        m_subscriptions.Add(tutorial->EventPackagePlayingChanged, [this] {
            if (IsInLesson()) HideTask();
        });
    // Offers the next reward when one is claimed or another task is completed.
    const auto offerNext = [this](Tasks::Task&, const auto&...) {
        const auto next = PlayerTasks().FirstTutorialTask();
        if (next && TaskContents::HasReward(*next)) m_needShow = true;
    };
    m_subscriptions.Add(PlayerTasks().EventTaskRewardTaken, offerNext);
    m_subscriptions.Add(PlayerTasks().EventTaskCompleted, offerNext);
}

void TaskLineBehaviour::OnDeInit() {
    m_taskSubscriptions.Clear();
    m_rewardButtonEffect.TryDeInit();
    m_task = nullptr;
}

bool TaskLineBehaviour::TryShowTask() {
    if (!PlayerTutorial().IsFirstTutorialFinished() || IsInLesson() || !m_needShow || m_isShow) return false;
    const auto task = PlayerTasks().FirstTutorialTask();
    if (!task) return false;
    m_isShow = true;
    m_task = task;
    GetObject().SetActive(true);
    m_animation->Play("main_village_panel_task_line_appears");
    const auto updateIfShown = [this](Tasks::Task& changed, const auto&...) {
        if (m_task == &changed) UpdateProgress();
    };
    auto& tasks = PlayerTasks();
    m_taskSubscriptions.Add(tasks.EventTaskCurentScoreChanged, updateIfShown);
    m_taskSubscriptions.Add(tasks.EventTaskRewardTaken, updateIfShown);
    UpdateProgress();
    TaskContents::ShowRewards(*m_task, m_tagsReward, m_rewardsItems);
    return true;
}

bool TaskLineBehaviour::IsOfferingReward() const { return m_isShow && TaskContents::HasReward(*m_task); }

void TaskLineBehaviour::HideTask() {
    if (!m_needShow || !std::exchange(m_isShow, false)) return; // already hidden
    m_taskSubscriptions.Clear();
    m_rewardButtonEffect.StopEffects();
    m_animation->Play("main_village_panel_task_line_hide");
}

void TaskLineBehaviour::Dismiss() {
    HideTask();
    m_needShow = false;
}

// ---- Content

void TaskLineBehaviour::UpdateProgress() {
    const bool isUnfinished = !m_task->IsCompleted(),
               isBuilding = m_task->TaskType() == TaskType::GeneralTaskUpgradeBuilding;
    TaskContents::Write(*m_taskText, *m_task, ZR_Client::UI::Common::TaskColoredType::Tutorial);
    TaskContents::Show(*m_progress, *m_task);
    m_completedIcon->SetActive(!isUnfinished);
    m_tutorialIcon->SetActive(isUnfinished && !isBuilding);
    m_buildingIcon->GetObject().SetActive(isUnfinished && isBuilding);
    if (isUnfinished && isBuilding)
        SetSprite(m_buildingIcon, AssetPathProvider::BuildingUpgradeIcon(
                                      m_task->Settings<ZR_Core::UpgradeBuildingTaskSettings>().VillageBuildingType,
                                      m_task->GoalScore()));
    m_btnReward->SetActive(TaskContents::HasReward(*m_task));
    m_btnMove->SetActive(TaskNavigation::Exists(*m_task, TaskNavigation::StartPoint::Line));
    if (TaskContents::HasReward(*m_task) && !m_rewardButtonEffect.IsPlaying()) m_rewardButtonEffect.TryPlayEffect();
}

// ---- Button handlers

void TaskLineBehaviour::OnMoveButtonClick() {
    const auto task = m_task;
    Dismiss();
    if (task) TaskNavigation::NavigateTo(*task, TaskNavigation::StartPoint::Line);
}

void TaskLineBehaviour::OnGetRewardButtonClick() {
    if (!m_task || !TaskContents::IsOpen(*m_task)) return;
    m_btnReward->SetActive(false);
    m_soundTakeReward.TryPlay(*this, GetObject());
    const auto task = m_task;
    Dismiss();
    TaskContents::TakeReward(*task);
}
