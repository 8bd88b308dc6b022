#pragma once

#include "client/village/Forward.h"
#include "screens/shared/Timers.h"
#include "screens/tasks/TaskScrollItem.h"
#include "ui/lists/ZRScrollList.h"
#include "ui/toggles/UITabBehaviour.h"

/// A tab with a list of tasks. A badge on it tells that the player can take a reward which he hasn't seen yet.
class TaskTab : public UITabBehaviour {
public:
    void OnInit() override;
    void OnDeInit() override;

    virtual void TaskAdded(Tasks::Task& task);
    virtual void TaskRemoved(Tasks::Task& task);

    /// While the panel is shown. Otherwise nothing plays.
    bool IsTaskPanelShow = false;
    bool IsCompletedNotClaimedTasksExists() const;
    /// Scrolls to the first one in the list.
    void MoveScrollListToCompletedNotClaimedTask();
    RECORD(TaskTab)

protected:
    using Row = engine::Handle<TaskScrollItem>;

    void SetState() override;
    void OnAppearStart() override;
    void OnHideStart() override;
    virtual void OnAppearFinish();
    virtual void OnTabBecameToggled();

    /// Until the panel hides. It also shows whether the player has to look now.
    virtual void SubscribeToAttentionChanged(TaskControllerClient& attention) = 0;
    void OnAttentionChanged(bool isWanted) { m_attentionIcon->SetActive(isWanted); }

    /// Where a new one stands; -1 is the end.
    virtual int32_t GetIndex(const Tasks::Task& task) const = 0;
    /// The place of the first row with a task for which `isLater` holds, or -1.
    template <class F> int32_t PlaceBefore(F isLater) const {
        const auto& rows = m_scrollList->Items();
        const auto row = std::ranges::find_if(rows, [&](const auto& item) { return isLater(*RowOf(item).Task()); });
        return row == rows.end() ? -1 : int32_t(row - rows.begin());
    }
    virtual bool IsTaskHidden(const Tasks::Task& task) const;

    engine::Handle<ZRScrollList> m_scrollList;
    BXDictionary<int32_t, Row> m_items; // by the IDs of the tasks

private:
    static TaskScrollItem& RowOf(const engine::Handle<UIScrollAreaItem>& item) {
        return static_cast<TaskScrollItem&>(*item);
    }
    void UpdateEmpty() { m_empty->SetActive(m_items.empty()); }
    void StartEffectsOnShow();
    void StopEffectsOnHide();

    std::string m_itemPath, m_premiumItemPath; // of the templates for rows
    engine::Handle<engine::SceneObject> m_attentionIcon;
    engine::Handle<engine::SceneObject> m_empty; // shown without any task
};

/// What comes one after the other, and at feasts.
class GeneralTaskTab final : public TaskTab {
public:
    void OnInit() override;
    bool isUnfinishedTasks() const { return !m_scrollList->IsEmpty(); }
    /// What was completed before the screen was there stands where it would stand now.
    void GatherCompleted();
    RECORD(GeneralTaskTab)

private:
    void SubscribeToAttentionChanged(TaskControllerClient& attention) override;
    void OnTabBecameToggled() override;
    int32_t GetIndex(const Tasks::Task& task) const override;
    bool IsTaskHidden(const Tasks::Task& task) const override;
    void OnTaskCompleted(Tasks::Task& task);
};

/// What is new every day. The player may exchange some of it.
class DailyTaskTab final : public TaskTab {
public:
    void OnInit() override;
    void TaskAdded(Tasks::Task& task) override;
    void TaskRemoved(Tasks::Task& task) override;
    /// Shows how many he may still exchange.
    void ChangeTask(int32_t count);
    void SetChangeTaskActive();
    RECORD(DailyTaskTab)

private:
    void SubscribeToAttentionChanged(TaskControllerClient& attention) override;
    void OnTabBecameToggled() override;
    int32_t GetIndex(const Tasks::Task& task) const override;

    engine::Handle<ZRText> m_changeTaskText;
    engine::Handle<VillageTimerBehaviour> m_timer; // until the next day

    bool _isTaskChanged = false; // one has gone for another, which comes next
    Row m_changedRow;            // and gets this place
};
