/*
 * Builds waiting, combining and blocking out of other tasks. Delay and WhenAny hand copies of one
 * TaskCompletionSource to competing callbacks or coroutines, and the first to complete it decides
 * the outcome. Ignore and Wait start a FireAndForget coroutine that awaits the task for them.
 */
#include "async/TaskFunctions.h"

#include "base/Thread.h"
#include "base/Timer.h"

namespace Duskel::Async {

namespace {
/// Schedules each awaiting coroutine to resume, without waiting for anything.
class YieldSource final : public TaskSource {
    TaskCompletionCase GetStatus(int16_t) const override { return Pending; }
    void Register(TaskContinuation& continuation, int16_t) override { continuation.Dispatch(); }
    void GetResult(int16_t, void*) override {}
    void Abandon() noexcept override {}
    // Does nothing because the source is a static in Yield: it isn't allocated and must outlast
    // its last reference.
    void Free() noexcept override {}
};

FireAndForget ReportIndex(Task<> task, TaskCompletionSource<size_t> first, size_t index) {
    co_await CompletionOf(std::move(task));
    first.TrySetResult(index);
}

FireAndForget AwaitAndDiscard(Task<> task) {
    try {
        co_await OnThreadPool(std::move(task));
    } catch (...) {
    }
}

FireAndForget SetOnCompletion(Task<> task, std::shared_ptr<base::ManualResetEvent> event) {
    // The thread in Wait is blocked, so a resumption queued in its context would never run.
    // Sharing ownership of the event lets Set finish even if Wait has already returned.
    co_await CompletionOf(std::move(task), ResumeOn::AnyThread);
    event->Set();
}
}

Task<> Yield() {
    static YieldSource source;
    return Task<>(source, 0);
}

Task<> Delay(base::TimeSpan time, base::CancellationToken token) {
    token.ThrowIfCancellationRequested();
    if (time <= base::TimeSpan::Zero) co_return;
    const TaskCompletionSource<> end;
    const auto registration = token.Register([end, token] { end.TrySetCanceled(token); });
    base::Timer timer([end] { end.TrySetResult(); });
    timer.Start(time);
    co_await end.Task();
}

Task<> WhenAll(std::vector<Task<>> tasks) {
    std::exception_ptr failure, cancellation;
    for (const Task<>& task : tasks) {
        co_await CompletionOf(task);
        try {
            task.GetResult();
        } catch (const base::OperationCanceledException&) {
            if (!cancellation) cancellation = std::current_exception();
        } catch (...) {
            if (!failure) failure = std::current_exception();
        }
    }
    // A failure outranks an earlier cancellation: if the tasks end as canceled, failure A, failure
    // B, the loop still waits for all three and A is thrown.
    if (failure || cancellation) std::rethrow_exception(failure ? failure : cancellation);
}

Task<size_t> WhenAny(std::vector<Task<>> tasks) {
    const TaskCompletionSource<size_t> first;
    // Each ReportIndex holds a copy of the source. With an empty list there is none, so the
    // returned task is abandoned when the local copy goes.
    for (size_t index = 0; index < tasks.size(); ++index) ReportIndex(tasks[index], first, index);
    return first.Task();
}

void Ignore(Task<> task) { AwaitAndDiscard(std::move(task)); }

void Wait(Task<> task) {
    const auto ended = std::make_shared<base::ManualResetEvent>();
    SetOnCompletion(std::move(task), ended);
    ended->Wait();
}

}
