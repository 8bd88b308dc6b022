#pragma once

#include "village/tasks/Task.h"

namespace Tasks {

/// The player has to come on a certain day. Days begin at midnight where the player lives, and the first one is that of
/// the registration. A player who misses the day has failed. The host decides.
class ComeIntoGameTask final : public Task, public ITickableTask, public IUpdatableProgressTask {
public:
    using Task::Task;
    void Tick() override;

    int32_t CurrentDay() const; ///< the first one is 1
    int32_t DaysLeft() const { return GoalScore() - CurrentDay(); }
};

}
