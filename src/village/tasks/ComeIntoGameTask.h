#pragma once

#include "village/tasks/Task.h"

namespace Tasks {

/// The player is to come on a certain day after his first one. Who misses it has failed. The host judges it.
class ComeIntoGameTask final : public Task, public ITickableTask, public IUpdatableProgressTask {
public:
    using Task::Task;
    void Tick() override;

    base::TimeSpan AfterFirstRunGame() const;
    int32_t CurrentDay() const { return AfterFirstRunGame().Days() + 1; } ///< the first one is 1
    int32_t DaysLeft() const { return GoalScore() - CurrentDay(); }
};

}
