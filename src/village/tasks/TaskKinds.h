#pragma once

#include "village/tasks/Task.h"

#include <span>

// The types of tasks. Each one has an entry in one of the three lists below. Its settings are in
// game/data/balance/TaskSettings.cpp.

namespace Tasks {

struct TaskTypeInfo {
    ZR_Core::TaskType Type;
    base::Ref<Task> (*Make)(TaskProgressDesc progress, const BalanceRecord<TaskDesc>& desc);
};
std::span<const TaskTypeInfo> GeneralTaskTypeInfos(); ///< GeneralTasks.cpp
std::span<const TaskTypeInfo> EventTaskTypeInfos();   ///< EventTasks.cpp: special events, adverts and notifications
std::span<const TaskTypeInfo> DailyTaskTypeInfos();   ///< DailyTasks.cpp

/// Creates a T whose constructor takes `Args` after the records.
template <class T, auto... Args>
base::Ref<Task> MakeTask(TaskProgressDesc progress, const BalanceRecord<TaskDesc>& desc) {
    return base::Make<T>(std::move(progress), desc, Args...);
}

/// A task that only needs a function to keep its score up to date. The function first sets the current score, if there
/// is one, and then subscribes to the events that change it:
///
///     void CountNewNames(Task& task) {
///         task.SubscribeTo(task.Session().EventNameChanged, [&task] { task.AddScore(1); });
///     }
///     {GeneralTaskChangeName, Tracks<CountNewNames>},
class TrackingTask final : public Task {
public:
    using Start = void (*)(Task& task);
    TrackingTask(TaskProgressDesc progress, const BalanceRecord<TaskDesc>& desc, Start start)
        : Task(std::move(progress), desc), m_start(start) {}

    void Init(VillageSessionBase& session, ::TaskController& taskController) override {
        Task::Init(session, taskController);
        m_start(*this);
    }

private:
    const Start m_start;
};
template <TrackingTask::Start Start> constexpr auto Tracks = MakeTask<TrackingTask, Start>;

/// Keeps the score at the player's level, which only rises.
void TrackPlayerLevel(Task& task);

}
