#pragma once

#include "async/TaskCompletionSource.h"
#include "base/DateTime.h"

#include <vector>

namespace Duskel::Async {

/// While it lives, what starts on this thread neither comes back to the thread's context nor carries its marks: it goes
/// on in the thread pool after each wait. It must not live across a wait itself.
class NoAsyncContexts {
    base::SyncContextScope m_context{nullptr};
    FlowScope m_flow{nullptr};
};

/// Goes on in the queue of the current context, or else in the thread pool.
Task<> Yield();

/// Ends after that time, at once when it isn't positive, or is cancelled before. It goes by real time, also while the
/// game is paused.
Task<> Delay(base::TimeSpan time, base::CancellationToken token = {});

/// Ends when all have ended. It fails with the first failure in the order of the list, or else with the first
/// cancellation. The results are read from the tasks themselves.
Task<> WhenAll(std::vector<Task<>> tasks);

/// Gives the place in the list of the one that ends first, however it ends. The others run on.
Task<size_t> WhenAny(std::vector<Task<>> tasks);

/// Lets a task run to its end and drops its result or failure.
void Ignore(Task<> task);

/// Blocks the thread until the task has ended. The task must not need this thread. Interruptible.
void Wait(Task<> task);

// Tasks that have ended already. One that has succeeded is made of its value: `return 5;` or `return {};`.

template <class T> Task<T> EndedWith(TaskFailure failure) {
    const auto source = base::Make<ConcurrentTaskBase<ResultOf<T>, TaskOutcome<ResultOf<T>>>>();
    source->Complete(TaskOutcome<ResultOf<T>>(std::move(failure)));
    return *source;
}
template <class T = void> Task<T> CanceledValTask(base::CancellationToken token) {
    return EndedWith<T>(
        TaskFailure::Canceled(token.CanBeCanceled() ? std::move(token) : base::CancellationToken::Canceled()));
}
template <class T = void> Task<T> FaultedValTask(std::exception_ptr error) {
    return EndedWith<T>({TaskCompletionCase::Faulted, std::move(error), {}});
}

/// Never ends.
inline Task<> InfiniteValTask() { return TaskCompletionSource<>().Task(); }

/// Ends `to` like the task. The cancellation that may end it before is taken back then.
template <class T>
FireAndForget Forward(Task<T> from, TaskCompletionSource<T> to, base::CancellationRegistration cancellation) {
    try {
        if constexpr (std::is_void_v<T>) {
            co_await Anywhere(std::move(from));
            to.TrySetResult();
        } else {
            to.TrySetResult(co_await Anywhere(std::move(from)));
        }
    } catch (...) {
        to.TrySetException(std::current_exception());
    }
}

/// Ends like the task, or is cancelled when the token is cancelled first. The task itself runs on.
template <class T> Task<T> WithCancellation(Task<T> task, const base::CancellationToken& token) {
    if (task.IsCompleted() || !token.CanBeCanceled()) return task;
    const TaskCompletionSource<T> either;
    Forward(std::move(task), either, token.Register([either, token] { either.TrySetCanceled(token); }));
    return either.Task();
}

}
