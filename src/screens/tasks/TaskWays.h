#pragma once

#include "village/tasks/Task.h"

/// The ways from a task to where the player can do it.
struct TaskWays {
    /// The player can go to a task's place from the list of his tasks, or from the line on the main screen, which leads
    /// to fewer places.
    enum class From { List, Line };
    static bool Exists(const Tasks::Task& task, From from);
    static void Go(const Tasks::Task& task, From from);
};
