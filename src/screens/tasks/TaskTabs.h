#pragma once

#include "client/village/Forward.h"
#include "screens/shared/Timers.h"
#include "screens/tasks/TaskScrollItem.h"
#include "ui/lists/ZRScrollList.h"
#include "ui/toggles/UITabBehaviour.h"

/// A tab with a list of tasks. A badge shows that there is a reward the player hasn't seen yet.
class TaskTab : public UITabBehaviour {
public:
    void OnInit() override;
    void OnDeInit() override;

    virtual void TaskAdded(Tasks::Task& task);
    virtual void TaskRemoved(Tasks::Task& task);

    /// True while the panel is shown. Effects only play then.
    bool IsTaskPanelShow = false;
    bool IsCompletedNotClaimedTasksExists() const;
    /// Scrolls to the first task whose reward can be claimed.
    void MoveScrollListToCompletedNotClaimedTask();
    RECORD(TaskTab)

protected:
    using Row = engine::Handle<TaskScrollItem>;

    void SetState() override;
    void OnAppearStart() override;
    void OnHideStart() override;
    virtual void OnAppearFinish();
    virtual void OnTabBecameToggled();

    /// The subscription lasts until the panel is hidden. Also updates the badge immediately.
    virtual void SubscribeToAttentionChanged(TaskControllerClient& tasks) = 0;
    void OnAttentionChanged(bool hasUnseenReward) { m_attentionIcon->SetActive(hasUnseenReward); }

    /// The index for a new task; -1 is the end.
    virtual int32_t GetIndex(const Tasks::Task& task) const = 0;
    /// The index of the first row whose task fulfils `condition`, or -1.
    template <class F> int32_t FindRowIndex(F condition) const {
        const auto& rows = m_scrollList->Items();
        const auto row = std::ranges::find_if(rows, [&](const auto& item) { return condition(*GetRow(item).Task()); });
        return row == rows.end() ? -1 : int32_t(row - rows.begin());
    }
    virtual bool IsTaskHidden(const Tasks::Task& task) const;

    engine::Handle<ZRScrollList> m_scrollList;
    BXDictionary<int32_t, Row> m_items; // by task ID

private:
    static TaskScrollItem& GetRow(const engine::Handle<UIScrollAreaItem>& item) {
        return static_cast<TaskScrollItem&>(*item);
    }
    int32_t KeepRewardsInPlace(int32_t index) const;
    void UpdateEmpty() { m_empty->SetActive(m_items.empty()); }
    void StartEffectsOnShow();
    void StopEffectsOnHide();

    std::string m_itemPath, m_premiumItemPath; // paths of the rows' templates
    engine::Handle<engine::SceneObject> m_attentionIcon;
    engine::Handle<engine::SceneObject> m_empty; // shown if there are no tasks
};

/// General tasks, which come one after another, and seasonal ones.
class GeneralTaskTab final : public TaskTab {
public:
    void OnInit() override;
    /// True if any task is listed. Tasks disappear when their rewards are taken.
    bool isUnfinishedTasks() const { return !m_scrollList->IsEmpty(); }
    /// Moves tasks that were completed before the tab existed to where completed tasks belong.
    void RepositionCompleted();
    RECORD(GeneralTaskTab)

private:
    void SubscribeToAttentionChanged(TaskControllerClient& tasks) override;
    void OnTabBecameToggled() override;
    int32_t GetIndex(const Tasks::Task& task) const override;
    bool IsTaskHidden(const Tasks::Task& task) const override;
    void OnTaskCompleted(Tasks::Task& task);
};

/// Tasks that are replaced every day. The player can exchange some of them.
class DailyTaskTab final : public TaskTab {
public:
    void OnInit() override;
    void TaskAdded(Tasks::Task& task) override;
    void TaskRemoved(Tasks::Task& task) override;
    /// Shows how many tasks can still be exchanged.
    void ChangeTask(int32_t count);
    /// Hides this text when all tasks are completed.
    void SetChangeTaskActive();
    RECORD(DailyTaskTab)

private:
    void SubscribeToAttentionChanged(TaskControllerClient& tasks) override;
    void OnTabBecameToggled() override;
    int32_t GetIndex(const Tasks::Task& task) const override;

    engine::Handle<ZRText> m_changeTaskText;
    engine::Handle<VillageTimerBehaviour> m_timer; // counts down to the next day

    bool _isTaskChanged = false; // a task was exchanged; its replacement comes next
    Row m_exchangedRow;          // the row for the replacement
};
