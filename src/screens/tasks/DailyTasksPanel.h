#pragma once

#include "screens/shared/MainScreen.h"
#include "screens/tasks/AdsTaskTab.h"
#include "screens/tasks/TaskTabs.h"
#include "ui/screens/ZRPanel.h"

/// Lists the player's tasks, and the adverts that bring rewards.
class DailyTasksPanel final : public ZRPanel, public IDailyTasksPanel {
public:
    void OnInit() override;
    void OnDeInit() override;
    void Show() override;
    void Hide() override;

    void ShowDailyTask() override { _dailyTab->SetToggled(true); }
    void ShowAdverts() { _adsTab->SetToggled(true); }
    RECORD(DailyTasksPanel)

private:
    /// Null for tasks without a tab, such as those that announce a new level.
    TaskTab* FindTab(const Tasks::Task& task) const;
    void OnTaskAdded(Tasks::Task& task);
    void OnTaskRemoved(Tasks::Task& task);
    void NotifyTabs(bool isPanelShown);

    engine::Handle<GeneralTaskTab> _generalTab;
    engine::Handle<DailyTaskTab> _dailyTab;
    engine::Handle<AdsTaskTab> _adsTab;
};
