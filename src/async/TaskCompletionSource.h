#pragma once

#include "async/ConcurrentTask.h"

namespace Duskel::Async {

/// Creates a task that is completed by hand, for results that come from a callback, a button or another thread.
///
///   TaskCompletionSource<bool> m_decision;
///
///   Task<bool> Board::AskAsync() { return m_decision.Task(); }
///   void Board::OnConfirmClick() { m_decision.TrySetResult(true); }
///
/// Copies complete the same task, so a callback can hold one. If the last copy is destroyed before the task is
/// completed, awaiters get a TaskAbandonedException. Thread-safe.
template <class T = void> class TaskCompletionSource {
public:
    /// Any number of functions may await it.
    Async::Task<T> Task() const { return *m_source; }

    // Only the first call counts: after it, the Try functions return false and the others throw
    // InvalidOperationException. SetResult takes the result, if the task has one.

    template <class... Result> bool TrySetResult(Result&&... result) const {
        return m_source->TryComplete(std::forward<Result>(result)...);
    }
    template <class... Result> void SetResult(Result&&... result) const {
        m_source->Complete(std::forward<Result>(result)...);
    }
    /// Takes an exception or a std::exception_ptr.
    template <class Error> bool TrySetException(Error error) const { return m_source->TryFail(std::move(error)); }
    template <class Error> void SetException(Error error) const { m_source->Fail(std::move(error)); }
    bool TrySetCanceled(base::CancellationToken token = {}) const { return m_source->TryCancel(std::move(token)); }

private:
    base::Ref<ConcurrentTask<T>> m_source = base::Make<ConcurrentTask<T>>();
};

}

namespace BX::Core::Asynchrony {
using TaskCompletionSource = Duskel::Async::TaskCompletionSource<>;
}
