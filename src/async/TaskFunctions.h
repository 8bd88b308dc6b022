#pragma once

#include "async/TaskCompletionSource.h"
#include "base/DateTime.h"

#include <vector>

namespace Duskel::Async {

/// While it exists, work that starts on this thread neither returns to the thread's context nor carries its FlowMarks:
/// it resumes on the thread pool after each await. Must not itself be held across an await.
class NoAsyncContexts {
    base::SyncContextScope m_context{nullptr};
    FlowScope m_flow{nullptr};
};

/// Resumes in the queue of the current context, or on the thread pool if there is none.
Task<> Yield();

/// Completes after the given time, or immediately if it isn't positive; can be cancelled. Runs on real time, so it
/// continues while the game is paused.
Task<> Delay(base::TimeSpan time, base::CancellationToken token = {});

/// Completes when all tasks have completed. Fails with the first failure in list order, or else with the first
/// cancellation. Read the results from the tasks themselves.
Task<> WhenAll(std::vector<Task<>> tasks);

/// Returns the index of the task that completes first, whatever its outcome. The others keep running.
Task<size_t> WhenAny(std::vector<Task<>> tasks);

/// Lets a task run to completion and discards its result or failure.
void Ignore(Task<> task);

/// Blocks the thread until the task has completed. The task must not need this thread. Interruptible.
void Wait(Task<> task);

// Tasks that have already completed. For a successful one, simply return the value: `return 5;` or `return {};`.

template <class T> Task<T> CompletedWith(TaskFailure failure) {
    const auto source = base::Make<ConcurrentTaskBase<ResultOf<T>, TaskOutcome<ResultOf<T>>>>();
    source->Complete(TaskOutcome<ResultOf<T>>(std::move(failure)));
    return *source;
}
template <class T = void> Task<T> CanceledValTask(base::CancellationToken token) {
    return CompletedWith<T>(
        TaskFailure::Canceled(token.CanBeCanceled() ? std::move(token) : base::CancellationToken::Canceled()));
}
template <class T = void> Task<T> FaultedValTask(std::exception_ptr error) {
    return CompletedWith<T>({TaskCompletionCase::Faulted, std::move(error), {}});
}

/// Never completes.
inline Task<> InfiniteValTask() { return TaskCompletionSource<>().Task(); }

/// Completes `to` with the outcome of `from`, then unregisters the cancellation that could have ended `to` earlier.
template <class T>
FireAndForget Forward(Task<T> from, TaskCompletionSource<T> to, base::CancellationRegistration cancellation) {
    try {
        if constexpr (std::is_void_v<T>) {
            co_await OnThreadPool(std::move(from));
            to.TrySetResult();
        } else {
            to.TrySetResult(co_await OnThreadPool(std::move(from)));
        }
    } catch (...) {
        to.TrySetException(std::current_exception());
    }
}

/// Completes with the task's outcome, or is cancelled if the token is cancelled first. The task itself keeps running.
template <class T> Task<T> WithCancellation(Task<T> task, const base::CancellationToken& token) {
    if (task.IsCompleted() || !token.CanBeCanceled()) return task;
    const TaskCompletionSource<T> either;
    Forward(std::move(task), either, token.Register([either, token] { either.TrySetCanceled(token); }));
    return either.Task();
}

}
