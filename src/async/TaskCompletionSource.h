#pragma once

#include "async/ConcurrentTask.h"

namespace Duskel::Async {

/// Ends a task by hand: for what is answered by a callback, a button or another thread.
///
///   TaskCompletionSource<bool> m_decision;
///   Task<bool> Board::AskAsync() { return m_decision.Task(); }
///   void Board::OnConfirmClick() { m_decision.TrySetResult(true); }
///
/// Copies end the same task, so a callback can own one. When the last copy goes, the task is cancelled: nobody waits
/// for ever. Any thread.
template <class T = void> class TaskCompletionSource {
    using Result = std::conditional_t<std::is_void_v<T>, EmptyTaskResult, T>;
    using Source = ConcurrentTaskBase<Result, TaskOutcome<Result>>;

public:
    /// As many as wanted may wait for it.
    Async::Task<T> Task() const { return m_source->AsValueTask(); }

    // Only the first call counts: the forms with Try then return false, the others throw InvalidOperationException.

    template <class... Value> bool TrySetResult(Value&&... result) {
        return m_source->TryComplete(std::forward<Value>(result)...);
    }
    template <class... Value> void SetResult(Value&&... result) { m_source->Complete(std::forward<Value>(result)...); }
    template <class Error> bool TrySetException(Error error) { return m_source->TryFail(std::move(error)); }
    template <class Error> void SetException(Error error) { m_source->Fail(std::move(error)); }
    bool TrySetCanceled(base::CancellationToken token = {}) { return m_source->TryCancel(std::move(token)); }

private:
    base::Ref<Source> m_source = base::Make<Source>();
};

}

namespace BX::Core::Asynchrony {
using TaskCompletionSource = Duskel::Async::TaskCompletionSource<>;
}
