#pragma once

#include "async/TaskBase.h"

namespace Duskel::Async {

/// Ends once. Any number of coroutines may wait for it, without a lock; who came last goes on first.
template <class TResult, class TOutcome> class ConcurrentTaskBase : public TaskBase<TResult, TOutcome> {
public:
    bool IsCompleted() const noexcept override { return m_waiters.IsClosed(); }
    int16_t Token() const noexcept override { return 0; }

private:
    TaskCompletionCase GetStatus(int16_t) const override { return IsCompleted() ? this->CaseOf(m_outcome) : Pending; }
    void Register(TaskContinuation& waiting, int16_t) override { m_waiters.Add(waiting); }
    void GetResult(int16_t, void* result) override {
        if (!IsCompleted()) ThrowNotCompleted();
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

}
