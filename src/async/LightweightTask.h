#pragma once

#include "async/TaskBase.h"

#include <mutex>

namespace Duskel::Async {

/// The part of a reusable task that doesn't depend on its result type. All functions except IsCompleted and Token
/// require Mutex to be held.
class LightweightTaskState {
public:
    explicit LightweightTaskState(bool isCompleted) noexcept : m_flags(isCompleted ? Completed : 0) {}
    bool IsCompleted() const noexcept { return m_flags.load(std::memory_order_acquire) & Completed; }
    int16_t Token() const noexcept { return m_token.load(std::memory_order_acquire); }

    void CheckToken(int16_t token) const;
    void CheckCompleted() const;
    /// Returns the coroutine to dispatch, or null.
    [[nodiscard]] TaskContinuation* Complete() noexcept;
    [[nodiscard]] TaskContinuation* Register(TaskContinuation& continuation, int16_t token);
    void OnContinuationFree() noexcept;
    void Reuse();

    mutable std::mutex Mutex;

private:
    enum Flag : uint8_t {
        Completed = 1,
        HasContinuation = 2,
        HasPendingContinuation = 4, ///< the coroutine was dispatched but hasn't resumed yet
    };
    std::atomic<int16_t> m_token = 0;
    std::atomic<uint8_t> m_flags;
    TaskContinuation* m_continuation = nullptr;
};

/// A reusable task, kept by its owner or a pool. Each use completes with one outcome and is awaited by at most one
/// coroutine; Reuse begins the next use. Task objects and tokens from earlier uses are rejected. Any misuse throws
/// InvalidOperationException and changes nothing. Thread-safe.
///
/// Derived classes override the hooks to return to a pool or to release what belongs to a single use. The hooks that
/// run under the lock must not call the task.
template <class TResult, class TOutcome> class LightweightTaskBase : public TaskBase<TResult, TOutcome> {
public:
    /// Starts pending.
    LightweightTaskBase() : m_state(false) {}
    /// Starts completed.
    explicit LightweightTaskBase(const TOutcome& outcome) : m_state(true), m_outcome(outcome) {}

    bool IsCompleted() const noexcept final { return m_state.IsCompleted(); }
    int16_t Token() const noexcept final { return m_state.Token(); }

    /// Makes a completed task pending again. The coroutine that awaited it must have resumed already.
    void Reuse() {
        std::lock_guard guard(m_state.Mutex);
        m_state.Reuse();
        const std::optional<TOutcome> last = std::exchange(m_outcome, std::nullopt);
        if (last) OnReusing(*last);
    }

protected:
    /// Called under the lock when a use has completed, before any coroutine is dispatched.
    virtual void OnCompleted(const TOutcome&) {}
    /// Called when the result was read, but not for a failure.
    virtual void OnAwaited(const TOutcome&) {}
    /// Called under the lock when the next use begins, with the outcome of the previous one.
    virtual void OnReusing(const TOutcome&) {}
    std::mutex& Lock() noexcept { return m_state.Mutex; }
    /// Cancels the given use; does nothing if it has already completed.
    bool TryCancelUse(int16_t use, base::CancellationToken token) {
        return TryCompleteUse(use, TaskFailure::Canceled(std::move(token)));
    }

private:
    TaskCompletionCase GetStatus(int16_t token) const final {
        if (!IsCompleted()) return Pending;
        std::lock_guard guard(m_state.Mutex);
        m_state.CheckToken(token);
        return this->CaseOf(m_outcome);
    }
    void Register(TaskContinuation& continuation, int16_t token) final {
        std::unique_lock guard(m_state.Mutex);
        TaskContinuation* ready = m_state.Register(continuation, token);
        guard.unlock();
        if (ready) ready->Dispatch();
    }
    void OnContinuationFree() noexcept final {
        std::lock_guard guard(m_state.Mutex);
        m_state.OnContinuationFree();
    }
    void GetResult(int16_t token, void* result) final {
        std::unique_lock guard(m_state.Mutex);
        m_state.CheckToken(token);
        m_state.CheckCompleted();
        const std::optional<TOutcome> outcome = m_outcome;
        guard.unlock();
        this->Read(outcome, result);
        OnAwaited(*outcome);
    }
    bool DoTryComplete(const TOutcome& outcome) final { return TryCompleteUse(std::nullopt, outcome); }
    bool TryCompleteUse(std::optional<int16_t> use, const TOutcome& outcome) {
        if (IsCompleted()) return false;
        std::unique_lock guard(m_state.Mutex);
        if (IsCompleted() || (use && *use != Token())) return false;
        m_outcome = outcome;
        TaskContinuation* continuation = m_state.Complete();
        OnCompleted(outcome);
        guard.unlock();
        if (continuation) continuation->Dispatch();
        return true;
    }
    void Abandon() noexcept final {
        std::unique_lock guard(m_state.Mutex);
        if (IsCompleted()) return;
        TaskContinuation* continuation = m_state.Complete();
        guard.unlock();
        if (continuation) continuation->Dispatch();
    }

    LightweightTaskState m_state;
    std::optional<TOutcome> m_outcome;
};

/// Completes with a value, a failure or a cancellation.
template <class TResult> class LightweightTask : public LightweightTaskBase<TResult, TaskOutcome<TResult>> {};

/// Its first use is cancelled together with the given token.
template <class TResult> class LightweightTaskWithCancellation : public LightweightTask<TResult> {
public:
    explicit LightweightTaskWithCancellation(const base::CancellationToken& token) {
        base::CancellationRegistration registration =
            token.Register([self = base::Weak(this), use = this->Token(), token] {
                if (const auto task = self.Lock()) task->TryCancelUse(use, token);
            });
        std::lock_guard guard(this->Lock());
        if (!this->IsCompleted()) m_registration = std::move(registration);
    }

protected:
    /// Doesn't wait for a callback that is running on another thread, since that callback may need the lock.
    void OnCompleted(const TaskOutcome<TResult>&) override { m_registration.Unregister(); }

private:
    base::CancellationRegistration m_registration;
};

/// Completes with a bool. It can't fail.
class BooleanLightweightTask : public LightweightTaskBase<bool, BooleanTaskOutcome> {
public:
    BooleanLightweightTask() = default;
    explicit BooleanLightweightTask(bool result) : LightweightTaskBase(BooleanTaskOutcome{result}) {}
};

/// A signal: it has no value and can't fail. It starts completed, so the first await doesn't block.
class EmptyLightweightTask : public LightweightTaskBase<EmptyTaskResult, EmptyTaskOutcome> {
public:
    static base::Ref<EmptyLightweightTask> Completed();

protected:
    EmptyLightweightTask() : LightweightTaskBase(EmptyTaskOutcome()) {}
};

}
