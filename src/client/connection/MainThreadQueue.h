#pragma once

#include "base/Action.h"

#include <deque>
#include <mutex>

/// Actions that other threads want to run on the main thread, at a certain point of its frame.
class MainThreadQueue {
public:
    /// Can be called on any thread.
    void Add(base::Action action);
    void Clear();
    /// Runs all actions, including those that are added while it runs. If an action throws an exception, Run throws it
    /// too, and the remaining actions wait for the next call.
    void Run();

private:
    base::Action Pop();
    std::mutex m_mutex;
    std::deque<base::Action> m_actions;
};
