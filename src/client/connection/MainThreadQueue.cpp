/*
 * Hands actions from other threads to the thread that calls Run, in the order in which they were
 * added.
 */
#include "client/connection/MainThreadQueue.h"

void MainThreadQueue::Add(base::Action action) {
    std::lock_guard guard(m_mutex);
    m_actions.push_back(std::move(action));
}

void MainThreadQueue::Clear() {
    std::deque<base::Action> dropped; // destroyed without holding the lock
    std::lock_guard guard(m_mutex);
    dropped.swap(m_actions);
}

// The lock ends before Run calls the action, so an action can call Add itself.
base::Action MainThreadQueue::Pop() {
    std::lock_guard guard(m_mutex);
    if (m_actions.empty()) return nullptr;
    base::Action action = std::move(m_actions.front());
    m_actions.pop_front();
    return action;
}

void MainThreadQueue::Run() {
    while (base::Action action = Pop()) action();
}
