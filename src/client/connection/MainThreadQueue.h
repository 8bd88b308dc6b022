#pragma once

#include "base/Action.h"

#include <deque>
#include <mutex>

/// What other threads want done on the main thread, in a certain place of its frame.
class MainThreadQueue {
public:
    /// Any thread.
    void Add(base::Action action);
    void Clear();
    /// Runs all, also what comes meanwhile. An error leaves it, and the rest waits for the next call.
    void Run();

private:
    base::Action Take();
    std::mutex m_mutex;
    std::deque<base::Action> m_actions;
};
