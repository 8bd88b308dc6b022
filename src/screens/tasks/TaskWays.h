#pragma once

#include "village/tasks/Task.h"

/// Takes the player from a task to where it can be done.
struct TaskWays {
    /// Where the player clicked: the task list, or the line on the main screen, which supports fewer destinations.
    enum class From { List, Line };
    static bool Exists(const Tasks::Task& task, From from);
    static void Go(const Tasks::Task& task, From from);
};
