#pragma once

#include "base/Action.h"
#include "base/Enum.h"
#include "base/Object.h"

#include <chrono>
#include <condition_variable>
#include <mutex>
#include <string>

namespace base {

/// An event that threads can wait for. Once set, it stays set until it is reset. A thread that has finished waiting may
/// destroy the event immediately, even if Set hasn't returned yet on another thread.
class ManualResetEvent {
public:
    explicit ManualResetEvent(bool isSet = false) noexcept : m_isSet(isSet) {}

    void Set() noexcept;
    void Reset() noexcept;
    /// Interruptible.
    void Wait();
    /// Returns false if the event isn't set within `timeout`. Interruptible.
    bool Wait(std::chrono::nanoseconds timeout);
    /// For destructors, where an interrupt would terminate the process.
    void WaitUninterrupted() noexcept;

private:
    std::mutex m_mutex;
    std::condition_variable m_condition;
    bool m_isSet;
};

ENUM(ThreadState, uint8_t, Running, Waiting, Stopped)

/// A thread of the process, including those that weren't started here, such as the main thread.
class Thread : public Object {
public:
    using Clock = std::chrono::steady_clock;
    static constexpr Clock::time_point Never = Clock::time_point::max();

    /// An exception that leaves the work is reported as unhandled and ends only this thread.
    static Ref<Thread> Start(std::string name, Action work);
    static Thread& Current();

    /// A small unique number, starting from 1 and never reused.
    int32_t ManagedThreadId() const noexcept { return m_id; }
    const std::string& Name() const noexcept { return m_name; }
    bool IsAlive() const noexcept { return State() != ThreadState::Stopped; }
    /// Waiting means that the thread is blocked in an interruptible wait.
    ThreadState State() const noexcept { return m_state.load(std::memory_order_acquire); }

    /// Interrupts the thread's current interruptible wait, or else its next one that blocks: the wait throws
    /// ThreadInterruptedException. Other waits and blocking system calls aren't affected.
    void Interrupt();
    /// Threads can't be terminated from outside, so this always throws NotSupportedException.
    [[noreturn]] void Abort();

    /// Waits until the thread has ended. Interruptible.
    void Join() { m_stoppedEvent.Wait(); }
    /// Returns false if the thread is still running after `timeout`. Interruptible.
    bool Join(std::chrono::nanoseconds timeout) { return m_stoppedEvent.Wait(timeout); }
    /// Interruptible.
    static void Sleep(std::chrono::nanoseconds duration);

    /// The basis of all interruptible waits: returns true as soon as `isReady` returns true, or false at the deadline.
    /// `lock` holds the mutex that protects the data `isReady` reads; code that changes this data must notify
    /// `changed`.
    template <class F>
    static bool WaitUntil(std::unique_lock<std::mutex>& lock, std::condition_variable& changed, F isReady,
                          Clock::time_point deadline = Never) {
        if (isReady()) return true;
        BlockingWait wait(lock, changed);
        while (wait.Block(deadline))
            if (isReady()) return true;
        return isReady();
    }
    /// The time point `timeout` from now, or Never if that is out of range.
    static Clock::time_point After(std::chrono::nanoseconds timeout, Clock::time_point now = Clock::now()) noexcept {
        return timeout < Never - now ? now + timeout : Never;
    }

private:
    /// Registers a wait of the current thread, so that Interrupt can find it.
    class BlockingWait {
    public:
        BlockingWait(std::unique_lock<std::mutex>& lock, std::condition_variable& changed);
        ~BlockingWait();
        /// Returns false if the deadline has passed.
        bool Block(Clock::time_point deadline);

    private:
        friend class Thread;
        Thread& m_thread;
        std::unique_lock<std::mutex>& m_lock;
        std::condition_variable& m_condition;
    };

    explicit Thread(std::string name);
    static void Attach(Ref<Thread> thread);
    void MarkStopped() noexcept;

    const int32_t m_id;
    const std::string m_name;
    std::atomic<ThreadState> m_state = ThreadState::Running;
    std::atomic<bool> m_isInterrupted = false;
    std::mutex m_waitMutex; // protects m_wait
    BlockingWait* m_wait = nullptr;
    ManualResetEvent m_stoppedEvent;
};

}
