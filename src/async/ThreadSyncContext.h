#pragma once

#include "base/Cancellation.h"
#include "base/DateTime.h"
#include "base/MultiProducerQueue.h"
#include "base/SyncContext.h"
#include "base/Thread.h"

namespace Duskel::Async {

class CallbackTimeoutRaiser;
template <class T> class Task;

/// The queue of one thread, the main thread above all. Others post work to it; the owner, who made it, runs that work:
/// in slices with Tick, once a frame, or all the time with Run and RunTask, while no frames come.
///
/// A callback that fails ends the Tick or Run that called it with an InvokeCallbackException. What is queued behind it
/// stays queued. With an `onFailure`, which is called in the catch block, they go on instead.
class ThreadSyncContext : public base::SyncContext {
public:
    ThreadSyncContext();
    ~ThreadSyncContext() override;

    /// The owner.
    const base::Ref<base::Thread> Thread;
    std::string ToString() const;

    // Any thread may call these.

    void Post(base::Action callback) override;
    /// On another thread it returns normally also when the callback failed: the error leaves the owner's Tick or Run.
    void Send(base::Action callback) override;
    /// From now on Post fails, and Run ends once the queue is empty.
    void Close() noexcept;

    // Only the owner calls these; on other threads they throw InvalidOperationException.

    using FailureHandler = std::function<void()>;
    /// Runs everything that is queued, also what comes meanwhile.
    void Tick(const FailureHandler& onFailure = nullptr);
    /// Runs what is queued and what comes, and sleeps in between, until the token is cancelled or the context closed.
    void Run(const base::CancellationToken& token, const FailureHandler& onFailure = nullptr);
    /// Begins a task, and runs the context until the task has ended. Its failure is thrown as an
    /// InvokeCallbackException; when the context is closed before its end, a SyncContextClosedException.
    void RunTask(const std::function<Task<void>()>& asyncAction, const FailureHandler& onFailure = nullptr);

    /// How long a callback may take before the thread is interrupted and reported; -1 ms: as long as it likes.
    void SetCallbackTimeout(base::TimeSpan timeout);
    /// In ticking mode the time between two Ticks counts as well. Switch it off while no frames come.
    void SetTickingRunMode(bool isTicking);
    /// What the thread waits for until the next Tick doesn't count.
    void ExcuseWait();

private:
    class Level;
    void CheckThread() const;
    bool TakeAndInvoke();
    void Sleep();
    void Wake() noexcept;
    void UpdateWatchdog(int32_t timeoutInterval) noexcept;

    base::MultiProducerQueue<base::Action> m_callbacks;
    std::atomic<bool> m_isClosed = false;
    std::atomic<bool> m_isSleeping = false; // and nobody has woken the owner yet
    std::mutex m_wakeMutex;
    std::condition_variable m_wakeUp;
    bool m_isWoken = false;

    uint64_t m_depth = 0; // of Tick and Run calls
    bool m_isTicking = false;
    int32_t m_callbackTimeout = -1; // in milliseconds
    std::unique_ptr<CallbackTimeoutRaiser> m_watchdog;
};

/// A callback that the context ran has failed, or the task that it was to finish.
class InvokeCallbackException : public base::Exception {
public:
    explicit InvokeCallbackException(const std::exception_ptr& inner);
    InvokeCallbackException(std::string message, std::exception_ptr inner)
        : Exception(std::move(message), std::move(inner)) {}
};

BASE_EXCEPTION(SyncContextClosedException, base::Exception, "Synchronization context is closed.")

}
