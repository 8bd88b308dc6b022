#include "screens/tasks/TaskScrollItem.h"

#include "base/Clock.h"
#include "base/Describe.h"
#include "client/connection/MultiPlayerManager.h"
#include "client/village/BattlePassControllerClient.h"
#include "client/village/PlayersVillage.h"
#include "client/village/actions/TaskActions.h"
#include "screens/tasks/TaskContents.h"
#include "screens/tasks/TaskNavigation.h"
#include "ui/boards/UIMessageBoard.h"
#include "village/tasks/TaskController.h"

using ZR_Client::UI::Common::TaskColoredType;
using ZR_Core::TaskType;

DESCRIBE(TaskPicture, Picture, Types)
DESCRIBE(TaskScrollItem, Base<ZRScrollListItem>, m_dummyRootObject, m_taskText, m_progress, m_picture, m_pictures,
         m_tagsReward, m_rewardsItems, m_completedIcon, m_tutorialIcon, m_timeLimitedIcon, m_advertisementViewIcon,
         m_timeLimitedSprite, m_btnMove, m_btnReward, m_btnChange, m_btnClosed, m_rewardButtonEffect,
         m_tutorialMoveButtonEffect, m_soundTakeReward, OPERATION(OnMoveButtonClick), OPERATION(OnGetRewardButtonClick),
         OPERATION(OnChangeButtonClick), OPERATION(OnClosedButtonClick))

// ---- Life cycle

void TaskScrollItem::OnInit() {
    ZRScrollListItem::OnInit();
    m_rewardButtonEffect.TryInit();
    m_tutorialMoveButtonEffect.TryInit();

    const auto updateIfShown = [this](Tasks::Task& task, const auto&...) {
        if (m_task == &task) UpdateProgress();
    };
    auto& tasks = PlayerTasks();
    m_subscriptions.Add(tasks.EventChangeTask, [this](int32_t) { UpdateInfo(); });
    m_subscriptions.Add(tasks.EventUpdateAllDailyTasks, Method<&TaskScrollItem::UpdateInfo>(this));
    m_subscriptions.Add(tasks.EventTaskCurentScoreChanged, updateIfShown);
    m_subscriptions.Add(tasks.EventTaskRewardTaken, updateIfShown);
    m_subscriptions.Add(tasks.EventRepeatableTaskUpdated, [this](int32_t id) {
        if (m_task && m_task->ID() == id) UpdateProgress();
    });
    auto& servers = MultiPlayerManager::Instance();
    m_subscriptions.Add(servers.EventStartedFindBattle, Method<&TaskScrollItem::UpdateMoveButton>(this));
    m_subscriptions.Add(servers.EventFailedFindBattleHost, Method<&TaskScrollItem::UpdateMoveButton>(this));
    m_subscriptions.Add(PlayerBattlePass().EventOnRefresh, Method<&TaskScrollItem::UpdateInfo>(this));
    // Invoked when a board has closed. The player may have closed the reward's board without claiming the reward.
    m_subscriptions.Add(UIMessageBoard::Instance().EventMessageBoardAppearFinish, [this] {
        if (m_task) UpdateProgress();
    });
}

void TaskScrollItem::OnDeInit() {
    m_rewardButtonEffect.TryDeInit();
    m_tutorialMoveButtonEffect.TryDeInit();
    m_task = nullptr;
    ZRScrollListItem::OnDeInit();
}

void TaskScrollItem::OnShow() {
    m_isShow = true;
    UpdateProgress();
}

void TaskScrollItem::OnHide() {
    m_isShow = false;
    m_rewardButtonEffect.StopEffects();
    m_tutorialMoveButtonEffect.StopEffects();
}

// ---- Content

void TaskScrollItem::SetTask(Tasks::Task& task) {
    m_task = base::Ref(&task);
    const auto isForTask = [type = task.TaskType()](const TaskPicture& picture) {
        return picture.Types.Contains(type);
    };
    if (const auto* const found = m_pictures.Find(isForTask)) m_picture->Sprite = found->Picture;
    UpdateProgress();
    TaskContents::ShowRewards(task, m_tagsReward, m_rewardsItems);
}

void TaskScrollItem::UpdateProgress() {
    const TaskType type = m_task->TaskType();
    const bool isUnfinished = !m_task->IsCompleted(), isTimeLimited = IsTimeLimitedGeneralTask(type);
    TaskContents::Write(*m_taskText, *m_task,
                        m_task->IsTutorial()       ? TaskColoredType::Tutorial
                        : m_task->Progress.Premium ? TaskColoredType::Premium
                                                   : TaskColoredType::General);
    TaskContents::Show(*m_progress, *m_task);
    m_completedIcon->SetActive(!isUnfinished);
    m_tutorialIcon->SetActive(isUnfinished && m_task->IsTutorial());
    m_timeLimitedIcon->SetActive(isUnfinished && isTimeLimited);
    m_timeLimitedSprite->SetActive(isTimeLimited);
    m_advertisementViewIcon->SetActive(type == TaskType::RepeatableTaskAdvertisementView);
    UpdateInfo();
    UpdateMoveButton();
    UpdateGraphicEffect();
}

void TaskScrollItem::UpdateInfo() const {
    if (!m_task) return;
    const bool isOpen = TaskContents::IsOpen(*m_task);
    m_btnReward->SetActive(TaskContents::HasReward(*m_task));
    m_btnChange->SetActive(isOpen && PlayerTasks().CanChangeDailyTask(m_task->ID()));
    if (m_btnClosed) m_btnClosed->SetActive(!isOpen);
}
void TaskScrollItem::UpdateMoveButton() const {
    m_btnMove->SetActive(m_task && TaskNavigation::Exists(*m_task, TaskNavigation::StartPoint::List));
}

static void SetPlaying(GraphicEffect& effect, bool isWanted) {
    if (!isWanted)
        effect.StopEffects();
    else if (!effect.IsPlaying())
        effect.TryPlayEffect();
}
void TaskScrollItem::UpdateGraphicEffect() {
    if (!m_isShow) return;
    SetPlaying(m_rewardButtonEffect, TaskContents::HasReward(*m_task));
    SetPlaying(m_tutorialMoveButtonEffect,
               !m_task->IsCompleted() && m_task->TaskType() == TaskType::GeneralTaskHireCharacterType);
}

// ---- Button handlers

static DoubleClick RewardDoubleClick;

/// When a reward is claimed, the next row moves under the player's finger. Players who press it may have expected
/// another reward there.
static bool IsRewardExpected() { return RewardDoubleClick.IsExpected(std::chrono::seconds(2)); }

void TaskScrollItem::OnMoveButtonClick() {
    if (!IsRewardExpected()) TaskNavigation::NavigateTo(*base::Ref(m_task), TaskNavigation::StartPoint::List);
}

void TaskScrollItem::HideRewardButton() {
    m_btnReward->SetActive(false);
    m_rewardButtonEffect.StopEffects();
}
const BXList<ZR_Core::RewardDesc>& TaskScrollItem::GetRewardExternal() {
    HideRewardButton();
    return m_task->Rewards();
}

void TaskScrollItem::OnGetRewardButtonClick() {
    if (!TaskContents::IsOpen(*m_task)) return;
    m_soundTakeReward.TryPlay(*this, GetObject());
    HideRewardButton();
    RewardDoubleClick.Begin();
    TaskContents::TakeReward(*base::Ref(m_task)); // this may delete the row
}

void TaskScrollItem::OnChangeButtonClick() {
    if (TaskContents::IsOpen(*m_task) && !IsRewardExpected() && m_exchangeDoubleClick.TryBegin())
        PlayerActions::ChangeDailyTask(m_task->ID());
}

void TaskScrollItem::OnClosedButtonClick() const {
    UIMessageBoard::Instance().ShowMessage(UIMessageBoardType::SeasonWayClosed);
}
