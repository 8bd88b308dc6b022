#pragma once

#include "village/tasks/Task.h"

#include <span>

// What the types of tasks do. Each has a row in one of the three lists below; its settings stand in
// game/data/balance/TaskSettings.cpp.

namespace Tasks {

struct TaskKind {
    ZR_Core::TaskType Type;
    base::Ref<Task> (*Make)(TaskProgressDesc progress, const BalanceRecord<TaskDesc>& desc);
};
std::span<const TaskKind> GeneralTaskKinds(); ///< GeneralTasks.cpp
std::span<const TaskKind> EventTaskKinds();   ///< EventTasks.cpp: those of feasts, of adverts and notifications
std::span<const TaskKind> DailyTaskKinds();   ///< DailyTasks.cpp

/// A T that takes `args` after its records.
template <class T, auto... Args>
base::Ref<Task> MakeTask(TaskProgressDesc progress, const BalanceRecord<TaskDesc>& desc) {
    return base::Make<T>(std::move(progress), desc, Args...);
}

/// A task that has nothing of its own but how its score follows the village. The function takes the present score where
/// there is one, and then follows what changes it:
///
///     void CountNewNames(Task& task) {
///         task.Follow(task.Session().EventNameChanged, [&task] { task.AddScore(1); });
///     }
///     {GeneralTaskChangeName, Follows<CountNewNames>},
class FollowingTask final : public Task {
public:
    using Start = void (*)(Task& task);
    FollowingTask(TaskProgressDesc progress, const BalanceRecord<TaskDesc>& desc, Start start)
        : Task(std::move(progress), desc), m_start(start) {}

    void Init(VillageSessionBase& session, ::TaskController& taskController) override {
        Task::Init(session, taskController);
        m_start(*this);
    }

private:
    const Start m_start;
};
template <FollowingTask::Start Start> constexpr auto Follows = MakeTask<FollowingTask, Start>;

/// Lets the task follow the player's level, which only rises.
void FollowPlayerLevel(Task& task);

}
