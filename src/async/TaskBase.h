#pragma once

#include "async/Task.h"

// Tasks that are completed by hand. A LightweightTask can be reused, and each use is awaited by at most one coroutine.
// A ConcurrentTask completes once and can be awaited by any number of coroutines.

namespace Duskel::Async {

[[noreturn]] void ThrowAlreadyCompleted();
[[noreturn]] void ThrowNotCompleted();

/// Created with base::Make. The owner of a Ref can complete the task; a Task made from it can only wait. If the last
/// Ref is released before the task completes, the task is abandoned and its awaiters get a TaskAbandonedException.
template <class TResult, class TOutcome> class TaskBase : public base::Object, public TaskSource {
public:
    using Awaitable = Task<std::conditional_t<std::same_as<TResult, EmptyTaskResult>, void, TResult>>;

    virtual bool IsCompleted() const noexcept = 0;
    /// Identifies the current use.
    virtual int16_t Token() const noexcept = 0;

    /// A task that waits for the current use.
    Awaitable AsValueTask() { return Awaitable(*this, Token()); }
    operator Awaitable() { return AsValueTask(); }
    Awaitable operator co_await() { return AsValueTask(); }

    // Completes the task. Only the first call counts: after it, the Try functions return false and the others throw
    // InvalidOperationException. Awaiting coroutines never run inside these calls. Thread-safe.

    bool TryComplete(const TOutcome& outcome) { return DoTryComplete(outcome); }
    bool TryComplete(TResult result) { return DoTryComplete(TOutcome::Succeeded(std::move(result))); }
    bool TryComplete() requires std::same_as<TResult, EmptyTaskResult> { return TryComplete(TResult()); }
    bool TryCancel(base::CancellationToken token) { return DoTryComplete(TaskFailure::Canceled(std::move(token))); }
    /// An OperationCanceledException cancels the task.
    bool TryFail(std::exception_ptr error) { return DoTryComplete(TaskFailure::Faulted(std::move(error))); }
    template <std::derived_from<std::exception> E> bool TryFail(E error) {
        return TryFail(std::make_exception_ptr(std::move(error)));
    }

    template <class... Result> void Complete(Result&&... result) {
        if (!TryComplete(std::forward<Result>(result)...)) ThrowAlreadyCompleted();
    }
    void Cancel(base::CancellationToken token) {
        if (!TryCancel(std::move(token))) ThrowAlreadyCompleted();
    }
    template <class E> void Fail(E error) {
        if (!TryFail(std::move(error))) ThrowAlreadyCompleted();
    }

protected:
    virtual bool DoTryComplete(const TOutcome& outcome) = 0;

    /// Called when neither an owner nor a Task is left. A pooled task returns to its pool instead.
    void Free() noexcept override { delete this; }
    /// Reuses a freed task with a single new reference, which belongs to the caller.
    void Revive() noexcept {
        base::Object::Revive();
        TaskSource::Revive();
    }

    // Returns the status of a completed task. An abandoned task has no outcome.
    static TaskCompletionCase CaseOf(const std::optional<TOutcome>& outcome) {
        return outcome ? outcome->GetCompletionCase() : TaskCompletionCase::Canceled;
    }
    static void Read(const std::optional<TOutcome>& outcome, void* result) {
        if (!outcome) throw TaskAbandonedException();
        if (result)
            static_cast<std::optional<TResult>*>(result)->emplace(outcome->GetResult());
        else
            outcome->GetResult();
    }

private:
    void OnUnreferenced() const noexcept override {
        auto& self = const_cast<TaskBase&>(*this);
        self.Abandon();
        self.TaskSource::Release();
    }
};

}
