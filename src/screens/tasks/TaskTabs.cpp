#include "screens/tasks/TaskTabs.h"

#include "app/profile/Profile.h"
#include "app/texts/StringExt.h"
#include "base/Describe.h"
#include "client/connection/OnlineVillage.h"
#include "client/village/PlayersVillage.h"
#include "client/village/TaskControllerClient.h"
#include "game/data/balance/TaskSettings.h"
#include "screens/tasks/TaskContents.h"
#include "ui/navigation/GamepadPanelBehaviour.h"
#include "ui/panels/Panel.h"
#include "village/tasks/TaskController.h"

DESCRIBE(TaskTab, Base<UITabBehaviour>, m_itemPath, m_premiumItemPath, m_scrollList, m_attentionIcon, m_empty)
DESCRIBE(GeneralTaskTab, Base<TaskTab>)
DESCRIBE(DailyTaskTab, Base<TaskTab>, m_changeTaskText, m_timer)

// ---- Base class

void TaskTab::OnInit() {
    UITabBehaviour::OnInit();
    SubscribeToPanel();
    UpdateEmpty();
    m_subscriptions.Add(Panel()->EventAppearFinish, [this] { OnAppearFinish(); });
}

void TaskTab::OnDeInit() {
    m_scrollList->Clear();
    m_items.Clear();
    UITabBehaviour::OnDeInit();
}

void TaskTab::OnAppearStart() { SubscribeToAttentionChanged(PlayerTaskAttention()); }
void TaskTab::OnAppearFinish() {
    if (Toggled()) OnTabBecameToggled();
    m_scrollList->UpdateContentLength();
}
void TaskTab::OnHideStart() {
    if (Toggled()) StopEffectsOnHide();
}

void TaskTab::SetState() {
    UITabBehaviour::SetState();
    if (!IsTaskPanelShow) return;
    if (Toggled())
        OnTabBecameToggled();
    else
        StopEffectsOnHide();
}

void TaskTab::OnTabBecameToggled() {
    StartEffectsOnShow();
    m_attentionIcon->SetActive(false);
    m_scrollList->UpdateItemsBounds();
    m_scrollList->UpdateContentLength();
    MoveScrollListToCompletedNotClaimedTask();
    // Gamepads also start at the first task with a reward.
    const auto gamepad = Panel()->GetObject().Get<GamepadPanelBehaviour>();
    const int32_t row = std::max(FindRowIndex(TaskContents::HasReward), 0);
    if (gamepad && row < m_scrollList->Items().Count()) gamepad->SelectIn(m_scrollList->Items()[row]->GetObject());
}

void TaskTab::StartEffectsOnShow() {
    for (const auto& [id, row] : m_items) row->OnShow();
}
void TaskTab::StopEffectsOnHide() {
    for (const auto& [id, row] : m_items) row->OnHide();
}

// ---- List

void TaskTab::TaskAdded(Tasks::Task& task) {
    if (IsTaskHidden(task)) return;
    const bool isPremium = task.Progress.Premium;
    m_scrollList->AddItems<TaskScrollItem>(
        isPremium ? m_premiumItemPath : m_itemPath, 1,
        [this, task = base::Ref(&task)](TaskScrollItem& row) {
            row.SetTask(*task);
            m_items.Set(task->ID(), row);
            if (IsTaskPanelShow && Toggled()) row.OnShow();
        },
        KeepRewardsInPlace(isPremium ? 0 : GetIndex(task)));
    UpdateEmpty();
}

/// While the panel is shown, tasks are added below all rewards. Otherwise a reward would move away from the pointer
/// while the player claims one after another.
int32_t TaskTab::KeepRewardsInPlace(int32_t index) const {
    if (!IsTaskPanelShow || index < 0) return index;
    const auto& rows = m_scrollList->Items();
    int32_t end = rows.Count();
    while (end > index && !TaskContents::HasReward(*GetRow(rows[end - 1]).Task())) --end;
    return end;
}

void TaskTab::TaskRemoved(Tasks::Task& task) {
    const Row* const row = m_items.Find(task.ID());
    if (!row) return;
    const Row removed = *row;
    m_items.Remove(task.ID());
    m_scrollList->RemoveItem(*removed);
    UpdateEmpty();
}

bool TaskTab::IsTaskHidden(const Tasks::Task& task) const { return TaskExtensions::IsHidden(task); }

bool TaskTab::IsCompletedNotClaimedTasksExists() const {
    return std::ranges::any_of(m_items, [](const auto& item) { return TaskContents::HasReward(*item.Value->Task()); });
}

void TaskTab::MoveScrollListToCompletedNotClaimedTask() {
    const int32_t index = FindRowIndex(TaskContents::HasReward);
    if (index >= 0)
        m_scrollList->SetScrollItemToTag(index, /*isSmooth*/ false, /*isBorderChecked*/ true, ItemAnchor::Top);
}

// ---- General tasks

void GeneralTaskTab::OnInit() {
    TaskTab::OnInit();
    m_subscriptions.Add(PlayerTasks().EventTaskCompleted, Method<&GeneralTaskTab::OnTaskCompleted>(this));
}

void GeneralTaskTab::SubscribeToAttentionChanged(TaskControllerClient& tasks) {
    m_shownSubscriptions.Add(tasks.EventGeneralTaskAttentionChanged, [this](bool isOn) { OnAttentionChanged(isOn); });
    OnAttentionChanged(Profile::Instance().MiscSettings.GeneralTaskAttentionEnabled);
}

void GeneralTaskTab::OnTabBecameToggled() {
    TaskTab::OnTabBecameToggled();
    PlayerTaskAttention().GeneralTaskAttentionWatched();
}

static const ZR_Core::GeneralTaskSettings& GetGeneralSettings(const Tasks::Task& task) {
    return task.Settings<ZR_Core::GeneralTaskSettings>();
}
bool GeneralTaskTab::IsTaskHidden(const Tasks::Task& task) const {
    return TaskTab::IsTaskHidden(task) || GetGeneralSettings(task).IsHidden;
}

/// Returns the index of the first task that `task` may precede. To precede a seasonal task, it must be seasonal; to
/// precede an important task, it must be important; and to precede a completed task, it must be unfinished.
int32_t GeneralTaskTab::GetIndex(const Tasks::Task& task) const {
    const auto canPrecede = [&](auto hasRank, const Tasks::Task& other) { return !hasRank(other) || hasRank(task); };
    return FindRowIndex([&](const Tasks::Task& other) {
        return canPrecede([](const auto& one) { return IsTimeLimitedGeneralTask(one.TaskType()); }, other) &&
               canPrecede([](const auto& one) { return GetGeneralSettings(one).IsImportant; }, other) &&
               (!other.IsCompleted() || !task.IsCompleted());
    });
}

/// Completed tasks have another position in the list.
void GeneralTaskTab::OnTaskCompleted(Tasks::Task& task) {
    if (!m_items.ContainsKey(task.ID())) return;
    TaskRemoved(task);
    TaskAdded(task);
}

void GeneralTaskTab::RepositionCompleted() {
    for (const auto& [id, row] : BXDictionary(m_items))
        if (const base::Ref task = row->Task(); task->IsCompleted()) OnTaskCompleted(*task);
}

// ---- Daily tasks

void DailyTaskTab::OnInit() {
    TaskTab::OnInit();
    auto& tasks = PlayerTasks();
    m_subscriptions.Add(tasks.EventChangeTask, [this](int32_t count) {
        _isTaskChanged = true;
        ChangeTask(count);
    });
    const auto update = [this, &tasks] {
        ChangeTask(tasks.CurrentCountChangeDailyTask());
        m_timer->SetFinishTime(tasks.DailyTasksFinishTime());
    };
    m_subscriptions.Add(tasks.EventUpdateAllDailyTasks, update);
    update();
}

void DailyTaskTab::SubscribeToAttentionChanged(TaskControllerClient& tasks) {
    m_shownSubscriptions.Add(tasks.EventDailyTaskAttentionChanged, [this](bool isOn) { OnAttentionChanged(isOn); });
    OnAttentionChanged(Profile::Instance().MiscSettings.DailyTaskAttentionEnabled);
}

void DailyTaskTab::OnTabBecameToggled() {
    TaskTab::OnTabBecameToggled();
    PlayerTaskAttention().DailyTaskAttentionWatched();
    SetChangeTaskActive();
}

void DailyTaskTab::ChangeTask(int32_t count) {
    m_changeTaskText->SetText(PlayerSession().CanInfinitelyChangeTasks()
                                  ? ""
                                  : StringExt::SetMessageArgs(StringExt::Translate("task_changeCount"), count));
}

void DailyTaskTab::SetChangeTaskActive() {
    m_changeTaskText->GetObject().SetActive(
        std::ranges::any_of(m_items, [](const auto& item) { return !item.Value->Task()->IsCompleted(); }));
}

static DailyTaskQualityType GetQuality(const Tasks::Task& task) {
    return task.Settings<ZR_Core::DailyTaskSettings>().Quality;
}
int32_t DailyTaskTab::GetIndex(const Tasks::Task& task) const {
    return FindRowIndex([quality = GetQuality(task)](const Tasks::Task& other) {
        return !other.Progress.Premium && GetQuality(other) > quality;
    });
}

void DailyTaskTab::TaskRemoved(Tasks::Task& task) {
    const Row* const row = _isTaskChanged ? m_items.Find(task.ID()) : nullptr;
    if (!row) return TaskTab::TaskRemoved(task);
    m_exchangedRow = *row;
    m_items.Remove(task.ID());
}

void DailyTaskTab::TaskAdded(Tasks::Task& task) {
    _isTaskChanged = false;
    if (const Row row = std::exchange(m_exchangedRow, nullptr)) {
        row->SetTask(task);
        m_items.Set(task.ID(), row);
        return;
    }
    // With the premium battle pass, daily tasks don't expire.
    m_timer->GetObject().SetActive(!PlayerBattlePass().IsPremium());
    m_timer->SetFinishTime(PlayerTasks().DailyTasksFinishTime());
    TaskTab::TaskAdded(task);
    SetChangeTaskActive();
}
