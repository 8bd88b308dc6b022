/*
 * Passes callbacks from any thread through a queue to the owner, which runs them one at a time in
 * InvokeNext. Tick drains the queue and returns; Run also sleeps while it is empty, until its
 * token is cancelled or the context is closed. RunTask builds on Run by turning the end of its
 * task into a cancellation. The pair m_isSleeping and m_isWoken keeps a wake-up from getting lost
 * between the check of the queue and the wait. Depth and timeout state have no lock, because the
 * functions that change them run on the owner.
 */
#include "async/ThreadSyncContext.h"

#include "async/CallbackTimeoutRaiser.h"
#include "async/Task.h"
#include "base/Format.h"

namespace Duskel::Async {

namespace {
// Takes both arguments by value, since the coroutine may still be waiting after this call has
// returned to RunTask.
FireAndForget CancelAtEnd(Task<> task, base::CancellationSource source) {
    co_await CompletionOf(std::move(task));
    source.Cancel();
}
}

InvokeCallbackException::InvokeCallbackException(const std::exception_ptr& inner)
    : Exception(base::Format("Callback thrown an exception of type {0}.", base::ErrorTypeName(inner)), inner) {}

/// One running Tick or Run.
class ThreadSyncContext::Level {
public:
    explicit Level(ThreadSyncContext& context) noexcept : m_context(context) { ++m_context.m_depth; }
    Level(const Level&) = delete;
    ~Level() {
        // -1 means no timeout. In ticking mode, the time until the next Tick counts as well.
        m_context.UpdateWatchdog(m_context.m_isTicking ? m_context.m_callbackTimeout : -1);
        // Must follow the update, which ignores depths above 1. A nested level ends at depth 2 and
        // leaves the outer callback's timer alone; decremented first, it would pass as the
        // outermost one and reset that timer.
        --m_context.m_depth;
    }

private:
    ThreadSyncContext& m_context;
};

ThreadSyncContext::ThreadSyncContext() : Thread(&base::Thread::Current()) {}

ThreadSyncContext::~ThreadSyncContext() = default;

std::string ThreadSyncContext::ToString() const {
    return base::Format("ThreadSyncContext(threadId: {0}, threadState: {1})", Thread->ManagedThreadId(),
                        Thread->State());
}

void ThreadSyncContext::CheckThread() const {
    if (Thread != &base::Thread::Current()) throw base::InvalidOperationException("Invoked in wrong thread.");
}

void ThreadSyncContext::Post(base::Action callback) {
    if (!callback) throw base::ArgumentNullException("callback");
    if (m_isClosed.load(std::memory_order_acquire))
        throw base::InvalidOperationException("Synchronization context is closed.");
    m_callbacks.Enqueue(std::move(callback));
    // Comes after Enqueue, while Sleep sets the flag before it checks the queue, so at least one
    // side notices the other. The exchange lets only one of several posting threads call Wake.
    if (m_isSleeping && m_isSleeping.exchange(false)) Wake();
}

void ThreadSyncContext::Send(base::Action callback) {
    if (!callback) throw base::ArgumentNullException("callback");
    // The owner can't wait for its own queue, so it runs the callback at once, ahead of queued
    // work, and a failure reaches the caller unwrapped.
    if (Thread == &base::Thread::Current())
        callback();
    else
        PostAndWait(std::move(callback));
}

void ThreadSyncContext::Close() noexcept {
    m_isClosed.store(true, std::memory_order_release);
    Wake();
}

/// Repeats until `run` ends without a failure.
template <class F> static void RetryOnFailure(F run, const ThreadSyncContext::FailureHandler& onFailure) {
    // InvokeNext removes a callback from the queue before calling it, so another round continues
    // with the next callback instead of repeating the failed one. An exception thrown by the
    // handler itself ends the loop.
    for (;;) try {
            return run();
        } catch (const InvokeCallbackException&) {
            if (!onFailure) throw;
            onFailure();
        }
}

void ThreadSyncContext::Tick(const FailureHandler& onFailure) {
    CheckThread();
    const Level level(*this);
    const auto run = [this] {
        while (InvokeNext()) {
        }
    };
    RetryOnFailure(run, onFailure);
}

void ThreadSyncContext::Run(const base::CancellationToken& token, const FailureHandler& onFailure) {
    CheckThread();
    const Level level(*this);
    // Without this, a cancellation that arrives while the owner sleeps would go unnoticed until
    // the next Post or Close.
    const auto wakeUp = token.Register([this] { Wake(); });
    const auto run = [&] {
        // The token is checked before each callback, so a cancellation leaves the rest queued.
        // Closing is checked only once the queue is empty, so work that is already queued still
        // runs.
        while (!token.IsCancellationRequested()) {
            if (InvokeNext()) continue;
            if (m_isClosed) return;
            Sleep();
        }
    };
    RetryOnFailure(run, onFailure);
}

void ThreadSyncContext::RunTask(const std::function<Task<void>()>& asyncAction, const FailureHandler& onFailure) {
    CheckThread();
    const Task<> task = asyncAction();
    // A task that is already complete skips Run, so queued callbacks stay untouched.
    if (!task.IsCompleted()) {
        const base::SyncContextScope scope{base::Ref<SyncContext>(this)};
        base::CancellationSource cancellation;
        const base::CancellationToken token = cancellation.Token();
        CancelAtEnd(task, std::move(cancellation));
        Run(token, onFailure);
    }
    // Run returns normally either after CancelAtEnd has seen the task complete or because of
    // Close, so an incomplete task here means the latter.
    if (!task.IsCompleted())
        throw SyncContextClosedException("Failed to complete task because synchronization context is closed.");
    try {
        task.GetResult();
    } catch (...) {
        throw InvokeCallbackException(std::current_exception());
    }
}

bool ThreadSyncContext::InvokeNext() {
    base::Action callback;
    if (!m_callbacks.TryDequeue(callback)) return false;
    UpdateWatchdog(m_callbackTimeout);
    try {
        callback();
    } catch (const InvokeCallbackException&) {
        // Comes from a nested Tick, Run or RunTask and is already wrapped; it passes through so
        // that the inner exception stays the original error.
        throw;
    } catch (const base::ThreadInterruptedException&) {
        if (m_watchdog) m_watchdog->OnInterruptedOrAborted();
        throw InvokeCallbackException(std::current_exception());
    } catch (...) {
        throw InvokeCallbackException(std::current_exception());
    }
    return true;
}

void ThreadSyncContext::Sleep() {
    UpdateWatchdog(-1);
    m_isSleeping = true; // anything posted after the next check of the queue sees this and wakes the owner
    if (m_callbacks.IsEmpty()) {
        std::unique_lock lock(m_wakeMutex);
        // The predicate consumes m_isWoken under the mutex. A Wake that came before the wait thus
        // ends it at once, and a spurious wake-up doesn't. A leftover signal costs Run just one
        // extra round.
        base::Thread::WaitUntil(lock, m_wakeUp, [this] { return std::exchange(m_isWoken, false); });
    }
    // Post clears the flag itself, but Close, a cancellation or a queue that wasn't empty leaves
    // it set.
    m_isSleeping = false;
}

void ThreadSyncContext::Wake() noexcept {
    std::unique_lock lock(m_wakeMutex);
    m_isWoken = true;
    lock.unlock(); // the owner needs the mutex as soon as it wakes
    m_wakeUp.notify_one();
}

void ThreadSyncContext::SetCallbackTimeout(base::TimeSpan timeout) {
    CheckThread();
    // Rounds down: 0.5 ms becomes 0, -0.5 ms becomes -1 and so means no limit, and -1.5 ms becomes
    // -2 and is rejected.
    const double milliseconds = std::floor(timeout.TotalMilliseconds());
    if (milliseconds < -1)
        throw base::ArgumentOutOfRangeException(
            "CallbackTimeout", base::Format("CallbackTimeout {0} is less that -1 milliseconds.", timeout));
    // The clamp comes before the cast, since converting a double beyond the range of int32_t is
    // undefined.
    m_callbackTimeout = static_cast<int32_t>(std::min<double>(milliseconds, INT32_MAX));
    if (m_callbackTimeout == -1)
        m_watchdog.reset();
    else if (!m_watchdog)
        m_watchdog = std::make_unique<CallbackTimeoutRaiser>(Thread);
}

void ThreadSyncContext::SetTickingRunMode(bool isTicking) {
    CheckThread();
    m_isTicking = isTicking;
    // Inside a Tick or Run, the outermost Level applies the new mode when it ends; outside,
    // nothing else would do so before the next Tick.
    if (m_depth == 0) UpdateWatchdog(isTicking ? m_callbackTimeout : -1);
}

void ThreadSyncContext::SuspendWatchdog() {
    CheckThread();
    UpdateWatchdog(-1);
}

void ThreadSyncContext::UpdateWatchdog(int32_t timeoutInterval) noexcept {
    // The time in a nested Tick or Run counts towards the timeout of the outermost callback.
    if (m_watchdog && m_depth <= 1) m_watchdog->Update(timeoutInterval);
}

}
