#pragma once

#include "village/tasks/Task.h"

namespace Tasks {

/// The player has to log in on a certain day, counted from the registration, which is on day 1. Days start at midnight
/// in the player's time zone. Players who miss the day have failed. The host updates the progress.
class ComeIntoGameTask final : public Task, public ITickableTask, public IUpdatableProgressTask {
public:
    using Task::Task;
    void Tick() override;

    int32_t CurrentDay() const;
    int32_t DaysLeft() const { return GoalScore() - CurrentDay(); }
};

}
