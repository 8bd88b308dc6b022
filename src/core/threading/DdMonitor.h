#pragma once

#include "base/Errors.h"

#include <atomic>
#include <condition_variable>
#include <mutex>

namespace base {
class Thread;
}

namespace BX::Core {

BASE_EXCEPTION(SynchronizationLockException, base::Exception, "The lock was used by a thread that doesn't hold it.")

/// A recursive lock that detects deadlocks. A thread whose wait would complete a cycle gets an exception that lists the
/// waiting threads and their locks. The exception ends the thread's scopes, which releases its locks, so the other
/// threads can continue.
///
///     const auto lock = m_monitor.Lock();
class DdMonitor {
public:
    using Cookie = std::unique_lock<DdMonitor>;

    /// The timeout in milliseconds of every Lock call in the process. Values below 1 mean no timeout.
    static inline std::atomic<int32_t> LockTimeoutForce = -1;

    /// The name is used in deadlock reports.
    explicit DdMonitor(std::string name = "DdMonitor") : m_name(std::move(name)) {}
    DdMonitor(const DdMonitor&) = delete;

    /// `withStackTrace` adds the place of this call to deadlock reports. Lock, Enter and TryEnter are interruptible.
    [[nodiscard]] Cookie Lock(bool withStackTrace = false);
    void Enter(bool withStackTrace = false) { TryEnter(-1, withStackTrace); }
    /// Returns false if the lock isn't free within the timeout. -1 means no timeout.
    bool TryEnter(int32_t millisecondsTimeout, bool withStackTrace = false);
    /// Each Enter needs its own Exit, on the same thread.
    void Exit();
    void unlock() { Exit(); }

    const std::string& ToString() const noexcept { return m_name; }

private:
    class Wait;

    void Acquire(base::Thread& thread, bool withStackTrace);
    std::string WhereLocked() const;

    const std::string m_name;
    std::mutex m_mutex;
    std::condition_variable m_condition;
    std::atomic<base::Thread*> m_owner = nullptr; // only changed under the mutex

    // These belong to the owner. Other threads read them while the owner is waiting.
    int32_t m_reentranceCount = 0;
    std::unique_ptr<base::StackTrace> m_whereLocked;
    DdMonitor* m_previousLocked = nullptr; // the monitor that the owner locked before this one
};

}
