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

/// A lock for shared state that never waits in a circle: a thread whose wait would close one gets an error instead,
/// which tells who waits for whom. Its scopes then end, and the others go on. The owner may lock again.
///
///     const auto lock = m_monitor.Lock();
class DdMonitor {
public:
    using Cookie = std::unique_lock<DdMonitor>;

    /// In milliseconds: how long every Lock of the process waits before it fails. Below 1 it waits without limit.
    static inline std::atomic<int32_t> LockTimeoutForce = -1;

    /// The name stands in reports of a deadlock.
    explicit DdMonitor(std::string name = "DdMonitor") : m_name(std::move(name)) {}
    DdMonitor(const DdMonitor&) = delete;

    /// With a stack trace, a report tells where the lock was taken. Interruptible, as are the next two.
    [[nodiscard]] Cookie Lock(bool withStackTrace = false);
    void Enter(bool withStackTrace = false) { TryEnter(-1, withStackTrace); }
    /// False when others still hold the lock after so many milliseconds. -1 waits without limit.
    bool TryEnter(int32_t millisecondsTimeout, bool withStackTrace = false);
    /// Every entry needs its own exit, on the same thread.
    void Exit();
    void unlock() { Exit(); }

    const std::string& ToString() const noexcept { return m_name; }

private:
    class Wait;

    void Take(base::Thread& thread, bool withStackTrace);
    std::string WhereLocked() const;

    const std::string m_name;
    std::mutex m_mutex;
    std::condition_variable m_freed;
    std::atomic<base::Thread*> m_owner = nullptr; // set under the mutex

    // The owner's business; others read it while the owner waits.
    int32_t m_reentranceCount = 0;
    std::unique_ptr<base::StackTrace> m_whereLocked;
    DdMonitor* m_nextHeld = nullptr;
};

}
