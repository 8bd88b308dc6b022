#pragma once

#include "base/Cancellation.h"
#include "base/DateTime.h"
#include "base/MultiProducerQueue.h"
#include "base/SyncContext.h"
#include "base/Thread.h"

namespace Duskel::Async {

class CallbackTimeoutRaiser;
template <class T> class Task;

/// The work queue of one thread, usually the main thread. Other threads post work; the owner, which created the
/// context, runs it: once per frame with Tick, or continuously with Run and RunTask while there are no frames.
///
/// If a callback fails, the Tick or Run that called it throws an InvokeCallbackException, and the remaining work stays
/// queued. If `onFailure` is given, Tick and Run call it inside a catch block instead, and continue.
class ThreadSyncContext : public base::SyncContext {
public:
    ThreadSyncContext();
    ~ThreadSyncContext() override;

    /// The owner.
    const base::Ref<base::Thread> Thread;
    std::string ToString() const;

    // The functions below are thread-safe.

    void Post(base::Action callback) override;
    /// When called on another thread, it returns normally even if the callback failed: the owner's Tick or Run throws
    /// the error.
    void Send(base::Action callback) override;
    /// After this, Post fails, and Run returns once the queue is empty.
    void Close() noexcept;

    // The functions below may only be called by the owner; on other threads they throw InvalidOperationException.

    using FailureHandler = std::function<void()>;
    /// Runs everything in the queue, including work that is posted during the call.
    void Tick(const FailureHandler& onFailure = nullptr);
    /// Runs queued and newly posted work, sleeping in between, until the token is cancelled or the context is closed.
    void Run(const base::CancellationToken& token, const FailureHandler& onFailure = nullptr);
    /// Starts a task and runs the context until the task has completed. Throws an InvokeCallbackException if the task
    /// fails, and a SyncContextClosedException if the context is closed first.
    void RunTask(const std::function<Task<void>()>& asyncAction, const FailureHandler& onFailure = nullptr);

    /// The time a callback may take before the thread is interrupted and reported. -1 ms means no limit.
    void SetCallbackTimeout(base::TimeSpan timeout);
    /// In ticking mode, the time between two Ticks counts as well. Switch it off while there are no frames.
    void SetTickingRunMode(bool isTicking);
    /// Suspends the timeout until the next callback or Tick, for a wait that is expected to be long.
    void SuspendWatchdog();

private:
    class Level;
    void CheckThread() const;
    bool InvokeNext();
    void Sleep();
    void Wake() noexcept;
    void UpdateWatchdog(int32_t timeoutInterval) noexcept;

    base::MultiProducerQueue<base::Action> m_callbacks;
    std::atomic<bool> m_isClosed = false;
    std::atomic<bool> m_isSleeping = false; // true until some thread wakes the owner
    std::mutex m_wakeMutex;
    std::condition_variable m_wakeUp;
    bool m_isWoken = false;

    uint64_t m_depth = 0; // of nested Tick and Run calls
    bool m_isTicking = false;
    int32_t m_callbackTimeout = -1; // in milliseconds
    std::unique_ptr<CallbackTimeoutRaiser> m_watchdog;
};

/// Thrown when a callback run by the context failed, or the task passed to RunTask.
class InvokeCallbackException : public base::Exception {
public:
    explicit InvokeCallbackException(const std::exception_ptr& inner);
    InvokeCallbackException(std::string message, std::exception_ptr inner)
        : Exception(std::move(message), std::move(inner)) {}
};

BASE_EXCEPTION(SyncContextClosedException, base::Exception, "Synchronization context is closed.")

}
