/*
 * Sorts the player's tasks into the general and daily tabs as the controller reports them, and
 * picks the tab to open when the panel is shown. The adverts tab is filled once in OnInit and
 * takes no part in this.
 */
#include "screens/tasks/DailyTasksPanel.h"

#include "base/Describe.h"
#include "client/battle/session/HostLog.h"
#include "client/village/PlayersVillage.h"
#include "village/tasks/TaskController.h"

DESCRIBE(DailyTasksPanel, Base<ZRPanel>, _generalTab, _dailyTab, _adsTab)

void DailyTasksPanel::OnInit() {
    _adsTab->GetObject().SetActive(AdsTaskTab::HasAdverts());
    _adsTab->Fill();
    PlayerTasks().StartCollection(Method<&DailyTasksPanel::OnTaskAdded>(this),
                                  Method<&DailyTasksPanel::OnTaskRemoved>(this));
}
void DailyTasksPanel::OnDeInit() {
    // Must name the same two methods as StartCollection in OnInit.
    PlayerTasks().StopCollection(Method<&DailyTasksPanel::OnTaskAdded>(this),
                                 Method<&DailyTasksPanel::OnTaskRemoved>(this));
}

// A null result makes both handlers below ignore the task.
TaskTab* DailyTasksPanel::FindTab(const Tasks::Task& task) const {
    if (IsGeneralTask(task.TaskType())) return _generalTab.Get();
    return IsDailyTask(task.TaskType()) ? _dailyTab.Get() : nullptr;
}
void DailyTasksPanel::OnTaskAdded(Tasks::Task& task) {
    if (auto* const tab = FindTab(task)) tab->TaskAdded(task);
}
void DailyTasksPanel::OnTaskRemoved(Tasks::Task& task) {
    if (auto* const tab = FindTab(task)) tab->TaskRemoved(task);
}

void DailyTasksPanel::NotifyTabs(bool isPanelShown) {
    _generalTab->IsTaskPanelShow = _dailyTab->IsTaskPanelShow = isPanelShown;
}

void DailyTasksPanel::Show() {
    ZRPanel::Show();
    HostLog::SendLogEventToHost("task_panel_opened");
    _generalTab->RepositionCompleted();
    // The daily tab opens only if it alone has a reward to claim. If both tabs have one, or
    // neither, the general tab opens.
    const bool isDaily =
        !_generalTab->IsCompletedNotClaimedTasksExists() && _dailyTab->IsCompletedNotClaimedTasksExists();
    // The cast gives both branches a common type, as the two tab classes don't convert to each
    // other.
    TaskTab& tab = isDaily ? static_cast<TaskTab&>(*_dailyTab) : *_generalTab;
    tab.SetToggled(true);
    NotifyTabs(/*isPanelShown*/ true);
    tab.MoveScrollListToCompletedNotClaimedTask();
}

void DailyTasksPanel::Hide() {
    // The tabs are told before the base class hides the panel, the reverse of the order in Show.
    NotifyTabs(/*isPanelShown*/ false);
    ZRPanel::Hide();
}
