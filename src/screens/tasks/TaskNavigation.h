#pragma once

#include "village/tasks/Task.h"

/// Takes the player from a task to where it can be done.
struct TaskNavigation {
    /// Where the player clicked: the task list, or the line on the main screen, which supports fewer destinations.
    enum class StartPoint { List, Line };
    static bool Exists(const Tasks::Task& task, StartPoint from);
    static void NavigateTo(const Tasks::Task& task, StartPoint from);
};
