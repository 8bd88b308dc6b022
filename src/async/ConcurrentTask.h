#pragma once

#include "async/TaskBase.h"

namespace Duskel::Async {

/// Completes once. Any number of coroutines may await it, without a lock; they resume in reverse order.
template <class TResult, class TOutcome> class ConcurrentTaskBase : public TaskBase<TResult, TOutcome> {
public:
    bool IsCompleted() const noexcept override { return m_waiters.IsClosed(); }
    int16_t Token() const noexcept override { return 0; }

protected:
    /// Called when the result or the failure is read.
    virtual void OnAwaited() noexcept {}
    /// Nullopt while the task is pending, and after it was abandoned.
    const std::optional<TOutcome>& Outcome() const noexcept { return m_outcome; }

private:
    TaskCompletionCase GetStatus(int16_t) const override { return IsCompleted() ? this->CaseOf(m_outcome) : Pending; }
    void Register(TaskContinuation& continuation, int16_t) override { m_waiters.Add(continuation); }
    void GetResult(int16_t, void* result) override {
        if (!IsCompleted()) ThrowNotCompleted();
        OnAwaited();
        this->Read(m_outcome, result);
    }
    bool DoTryComplete(const TOutcome& outcome) override {
        if (m_isCompleting.exchange(true)) return false;
        m_outcome = outcome;
        m_waiters.Close();
        return true;
    }
    void Abandon() noexcept override {
        if (!m_isCompleting.exchange(true)) m_waiters.Close();
    }

    std::atomic<bool> m_isCompleting = false;
    std::optional<TOutcome> m_outcome;
    TaskWaiters m_waiters;
};

/// Completes with a value, a failure or a cancellation. A failure that is never read is reported as unobserved.
template <class T> class ConcurrentTask final : public ConcurrentTaskBase<ResultOf<T>, TaskOutcome<ResultOf<T>>> {
public:
    ~ConcurrentTask() override {
        if (this->Outcome() && !m_wasRead) this->Outcome()->ReportUnread();
    }

private:
    void OnAwaited() noexcept override { m_wasRead.store(true, std::memory_order_relaxed); }
    std::atomic<bool> m_wasRead = false;
};

}
