#pragma once

#include "base/Action.h"
#include "base/Enum.h"
#include "base/Object.h"

#include <chrono>
#include <condition_variable>
#include <mutex>
#include <string>

namespace base {

/// A gate that threads wait at. Once set, it lets everybody through until it is reset.
/// Who has passed may destroy it at once, even while Set is still returning on another thread.
class ManualResetEvent {
public:
    explicit ManualResetEvent(bool isSet = false) noexcept : m_isSet(isSet) {}

    void Set() noexcept;
    void Reset() noexcept;
    /// Interruptible.
    void Wait();
    /// False when it is still unset after `timeout`. Interruptible.
    bool Wait(std::chrono::nanoseconds timeout);
    /// The wait of destructors, where an interrupt would end the process.
    void WaitUninterrupted() noexcept;

private:
    std::mutex m_mutex;
    std::condition_variable m_changed;
    bool m_isSet;
};

ENUM(ThreadState, uint8_t, Running, Waiting, Stopped)

/// A thread of the process, also one that was not started here, such as the main thread.
class Thread : public Object {
public:
    using Clock = std::chrono::steady_clock;
    static constexpr Clock::time_point Never = Clock::time_point::max();

    /// An error that leaves the work is reported as unhandled and ends this thread only.
    static Ref<Thread> Start(std::string name, Action work);
    static Thread& Current();

    /// A small number of its own, from 1 on, never used again.
    int32_t ManagedThreadId() const noexcept { return m_id; }
    const std::string& Name() const noexcept { return m_name; }
    bool IsAlive() const noexcept { return State() != ThreadState::Stopped; }
    /// Waiting means in an interruptible wait that blocks.
    ThreadState State() const noexcept { return m_state.load(std::memory_order_acquire); }

    /// Breaks the thread's current interruptible wait, or else the next one that has to block: it throws
    /// ThreadInterruptedException. Plain waits and blocking system calls are not reached.
    void Interrupt();
    /// Threads can't be ended from outside: always throws NotSupportedException.
    [[noreturn]] void Abort();

    /// Waits until the thread has ended. Interruptible.
    void Join() { m_stopped.Wait(); }
    /// False when it still runs after `timeout`. Interruptible.
    bool Join(std::chrono::nanoseconds timeout) { return m_stopped.Wait(timeout); }
    /// Interruptible.
    static void Sleep(std::chrono::nanoseconds duration);

    /// What all interruptible waits are made of: returns once `isReady` holds, or false at the deadline.
    /// `lock` holds the mutex that guards what `isReady` reads; who changes that notifies `changed`.
    template <class F>
    static bool WaitUntil(std::unique_lock<std::mutex>& lock, std::condition_variable& changed, F isReady,
                          Clock::time_point deadline = Never) {
        if (isReady()) return true;
        BlockingWait wait(lock, changed);
        while (wait.Block(deadline))
            if (isReady()) return true;
        return isReady();
    }
    /// The moment `timeout` from now; Never when that lies beyond all time.
    static Clock::time_point After(std::chrono::nanoseconds timeout, Clock::time_point now = Clock::now()) noexcept {
        return timeout < Never - now ? now + timeout : Never;
    }

private:
    /// Makes a wait of the current thread known to Interrupt.
    class BlockingWait {
    public:
        BlockingWait(std::unique_lock<std::mutex>& lock, std::condition_variable& changed);
        ~BlockingWait();
        /// False when the deadline has passed.
        bool Block(Clock::time_point deadline);

    private:
        friend class Thread;
        Thread& m_thread;
        std::unique_lock<std::mutex>& m_lock;
        std::condition_variable& m_changed;
    };

    explicit Thread(std::string name);
    static void Attach(Ref<Thread> thread);
    void MarkStopped() noexcept;

    const int32_t m_id;
    const std::string m_name;
    std::atomic<ThreadState> m_state = ThreadState::Running;
    std::atomic<bool> m_isInterrupted = false;
    std::mutex m_waitMutex; // guards m_wait
    BlockingWait* m_wait = nullptr;
    ManualResetEvent m_stopped;
};

}
