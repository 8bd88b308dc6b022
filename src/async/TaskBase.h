#pragma once

#include "async/Task.h"

// Tasks that code ends by hand: LightweightTask serves one wait after the other, ConcurrentTask ends once and has any
// number of waiting readers.

namespace Duskel::Async {

[[noreturn]] void ThrowAlreadyCompleted();
[[noreturn]] void ThrowNotCompleted();

/// Made with base::Make. Who holds a Ref can end the task; a Task made of it only waits. When the last Ref goes before
/// the task has ended, nobody could end it any more: whoever waits gets a TaskAbandonedException.
template <class TResult, class TOutcome> class TaskBase : public base::Object, public TaskSource {
public:
    using Awaitable = Task<std::conditional_t<std::same_as<TResult, EmptyTaskResult>, void, TResult>>;

    virtual bool IsCompleted() const noexcept = 0;
    /// Tells the current use from earlier ones.
    virtual int16_t Token() const noexcept = 0;

    /// Waits for the current use.
    Awaitable AsValueTask() { return Awaitable(*this, Token()); }
    operator Awaitable() { return AsValueTask(); }
    Awaitable operator co_await() { return AsValueTask(); }

    // How it ends. Only the first call counts: after it the forms with Try return false, and the others throw
    // InvalidOperationException. Waiting coroutines never run inside the call. Any thread.

    bool TryComplete(const TOutcome& outcome) { return DoTryComplete(outcome); }
    bool TryComplete(TResult result) { return DoTryComplete(TOutcome::Succeeded(std::move(result))); }
    bool TryComplete()
        requires std::same_as<TResult, EmptyTaskResult>
    {
        return TryComplete(TResult());
    }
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

    /// Neither an owner nor a Task is left. A pooled task calls Revive here and goes back to its pool.
    void Free() noexcept override { delete this; }
    /// The caller has a new Ref, the only one.
    void Revive() noexcept {
        base::Object::Revive();
        TaskSource::Revive();
    }

    // What a completed task answers. It has no outcome when it was abandoned.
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
