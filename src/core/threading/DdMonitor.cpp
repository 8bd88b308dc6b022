/*
 * Implements a recursive lock that looks for a cycle of waiting threads before it waits. TryEnter
 * takes a free monitor or counts a repeated entry by the owner; otherwise it creates a Wait, which
 * follows the chain from monitor to owner to the monitor that this owner waits for. Acquire and
 * Exit maintain a thread-local list of held monitors for the report. Each monitor has its own
 * mutex, and the table of waits has one for the whole process, which is locked second.
 */
#include "core/threading/DdMonitor.h"

#include "base/Thread.h"
#include "core/collections/BXDictionary.h"
#include "core/threading/ThreadingUtils.h"
#include "core/utils/StringUtils.h"

namespace BX::Core {

namespace {
#ifdef FORCE_DEADLOCK_STACKTRACE
constexpr bool ForceStackTrace = true;
#else
constexpr bool ForceStackTrace = false;
#endif

// The last monitor that this thread locked; each one links to the previous one.
thread_local DdMonitor* t_lastLocked = nullptr;
}

/// A thread that waits for a monitor. All waits of the process are registered, so that the thread that would complete a
/// deadlock detects it.
class DdMonitor::Wait {
public:
    Wait(base::Thread& thread, DdMonitor& monitor) : m_thread(thread), m_monitor(monitor), m_lastLocked(t_lastLocked) {
        // The check and the registration share one hold of the mutex. Otherwise two threads that
        // close a cycle together could both check before either is in the table. If the check
        // throws, nothing has been registered, and the destructor doesn't run.
        std::lock_guard guard(s_mutex);
        ThrowOnDeadlock();
        RegisteredWaits().Add(&thread, this);
    }
    Wait(const Wait&) = delete;
    ~Wait() {
        std::lock_guard guard(s_mutex);
        RegisteredWaits().Remove(&m_thread);
    }

private:
    static BXDictionary<base::Thread*, Wait*>& RegisteredWaits() {
        static auto& waits = *new BXDictionary<base::Thread*, Wait*>;
        return waits;
    }

    /// Returns the wait of the monitor's owner, or null if the owner isn't waiting.
    const Wait* Next() const {
        Wait* const* next = RegisteredWaits().Find(m_monitor.m_owner);
        return next ? *next : nullptr;
    }

    /// Each thread waits for one monitor, and each monitor has one owner, so there is only one chain to follow.
    void ThrowOnDeadlock() const {
        // Example: thread 1 holds A and waits for B, while thread 2 holds B and now wants A. This
        // wait is for A, owned by thread 1, whose wait is for B, owned by thread 2 itself. So
        // `last` is the wait of thread 1. If an owner isn't waiting, `last` becomes null and there
        // is no deadlock.
        const Wait* last = this;
        while (last && last->m_monitor.m_owner != &m_thread) last = last->Next();
        if (!last) return;
        // All threads in the cycle are waiting, so their locks can't change while they are described.
        std::string text;
        // Describes the waits after this one up to `last`, then this one, so each thread of the
        // cycle appears once.
        for (const Wait* wait = this; wait != last;) text += (wait = wait->Next())->Describe();
        throw SynchronizationLockException(text + Describe());
    }

    std::string Describe() const {
        const int32_t id = m_thread.ManagedThreadId();
        std::string text = base::Format("\nThread {0} try to lock {1}, that already locked by another thread at:", id,
                                        StringUtils::ObjectToString(m_monitor)) +
                           StringUtils::WrapStackTrace(m_monitor.WhereLocked()) +
                           base::Format("Thread {0} holding object ", id);
        std::string locks; // in the order of locking
        // The list runs from the newest lock to the oldest, so each entry is put in front: C, B, A
        // is printed as A, B, C.
        for (const DdMonitor* held = m_lastLocked; held; held = held->m_previousLocked)
            locks = StringUtils::ObjectToString(*held) +
                    ", locked at:" + StringUtils::WrapStackTrace(held->WhereLocked()) +
                    (held == m_lastLocked ? "" : ", ") + locks;
        return text + locks + "\n";
    }

    static inline std::mutex s_mutex;

    base::Thread& m_thread;
    DdMonitor& m_monitor;
    // A copy, because the thread that writes the report can't read the thread-local list of
    // another thread.
    const DdMonitor* m_lastLocked;
};

DdMonitor::Cookie DdMonitor::Lock(bool withStackTrace) {
    const int32_t timeout = LockTimeoutForce;
    if (!TryEnter(timeout < 1 ? -1 : timeout, withStackTrace))
        throw SynchronizationLockException(
            base::Format("Lock timeout exception (LockTimeoutForce is set to {0} ms)", timeout));
    // TryEnter has already locked the monitor, so the cookie only adopts it. Its destructor calls
    // unlock, which is Exit.
    return Cookie(*this, std::adopt_lock);
}

bool DdMonitor::TryEnter(int32_t millisecondsTimeout, bool withStackTrace) {
    if (millisecondsTimeout < -1) throw base::ArgumentOutOfRangeException("millisecondsTimeout");
    if (!Settings::IsMultithreadMode) return true;
    base::Thread& thread = base::Thread::Current();
    // Needs no mutex: only this thread can make itself the owner or end its ownership. The count
    // holds the extra entries, so it is 2 after three Enter calls.
    if (m_owner == &thread) {
        ++m_reentranceCount;
        return true;
    }
    std::unique_lock lock(m_mutex);
    if (m_owner) {
        // Declared after the lock, so it leaves the table before the mutex is released, also on a
        // timeout or an exception.
        const Wait wait(thread, *this);
        const auto deadline = millisecondsTimeout < 0
                                  ? base::Thread::Never
                                  : base::Thread::After(std::chrono::milliseconds(millisecondsTimeout));
        if (!base::Thread::WaitUntil(
                lock, m_condition, [this] { return !m_owner; }, deadline))
            return false;
    }
    Acquire(thread, withStackTrace);
    return true;
}

void DdMonitor::Acquire(base::Thread& thread, bool withStackTrace) {
    m_owner = &thread;
    if (withStackTrace || ForceStackTrace)
        m_whereLocked = std::make_unique<base::StackTrace>(base::StackTrace::Capture(/*skip*/ 2));
    m_previousLocked = std::exchange(t_lastLocked, this);
}

void DdMonitor::Exit() {
    if (!Settings::IsMultithreadMode) return;
    base::Thread* owner = m_owner;
    if (!owner) throw SynchronizationLockException("DdMonitor: Can't get monitor state.");
    if (owner != &base::Thread::Current())
        throw SynchronizationLockException("DdMonitor: Object has not been locked by this thread.");
    if (m_reentranceCount > 0) {
        --m_reentranceCount;
        return;
    }
    // Monitors may be released in any order, so this one is cut out of the list wherever it is:
    // releasing B from C, B, A links C to A. The loop relies on Acquire having put it there.
    DdMonitor** link = &t_lastLocked;
    while (*link != this) link = &(*link)->m_previousLocked;
    *link = m_previousLocked;
    // Cleared while this thread is still the owner. Once m_owner is null, the next owner may write
    // these fields.
    m_whereLocked = nullptr;
    std::lock_guard guard(m_mutex);
    m_owner = nullptr;
    m_condition.notify_one();
}

std::string DdMonitor::WhereLocked() const {
    return m_whereLocked ? m_whereLocked->ToString()
                         : "StackTrace disabled. To enable set withStackTrace flag or define "
                           "FORCE_DEADLOCK_STACKTRACE.";
}

}
