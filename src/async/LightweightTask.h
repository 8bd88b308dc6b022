#pragma once

#include "async/TaskBase.h"

#include <mutex>

namespace Duskel::Async {

/// The part of a reusable task that doesn't depend on its result. All but the first two are for whoever holds Mutex.
class LightweightTaskState {
public:
    explicit LightweightTaskState(bool isCompleted) noexcept : m_flags(isCompleted ? Completed : 0) {}
    bool IsCompleted() const noexcept { return m_flags.load(std::memory_order_acquire) & Completed; }
    int16_t Token() const noexcept { return m_token.load(std::memory_order_acquire); }

    void CheckToken(int16_t token) const;
    void CheckCompleted() const;
    /// Gives the coroutine to dispatch, or none.
    [[nodiscard]] TaskContinuation* Complete() noexcept;
    [[nodiscard]] TaskContinuation* Register(TaskContinuation& waiting, int16_t token);
    void OnContinuationFree() noexcept;
    void Reuse();

    mutable std::mutex Mutex;

private:
    enum Flag : uint8_t {
        Completed = 1,
        HasContinuation = 2,
        HasPendingContinuation = 4, ///< the coroutine was sent on and hasn't gone on yet
    };
    std::atomic<int16_t> m_token = 0;
    std::atomic<uint8_t> m_flags;
    TaskContinuation* m_waiting = nullptr;
};

/// A task for one wait after the other; its owner keeps it, or a pool does. Each use ends with one outcome and is
/// awaited by one coroutine at most; Reuse begins the next. What was made for an earlier use is refused. All misuse
/// throws InvalidOperationException and changes nothing. Any thread.
///
/// The hooks let derived classes pool themselves and let go of what belongs to one use. Those that run under the lock
/// must not call the task.
template <class TResult, class TOutcome> class LightweightTaskBase : public TaskBase<TResult, TOutcome> {
public:
    /// Pending.
    LightweightTaskBase() : m_state(false) {}
    /// Completed.
    explicit LightweightTaskBase(const TOutcome& outcome) : m_state(true), m_outcome(outcome) {}

    bool IsCompleted() const noexcept final { return m_state.IsCompleted(); }
    int16_t Token() const noexcept final { return m_state.Token(); }

    /// Makes a completed task pending again, once the coroutine that waited for it has gone on.
    void Reuse() {
        std::lock_guard guard(m_state.Mutex);
        m_state.Reuse();
        const std::optional<TOutcome> last = std::exchange(m_outcome, std::nullopt);
        if (last) OnReusing(*last);
    }

protected:
    /// The use has ended, and nobody was sent on yet. Under the lock.
    virtual void OnCompleted(const TOutcome&) {}
    /// The result was read; not called for a failure.
    virtual void OnAwaited(const TOutcome&) {}
    /// The next use begins; the outcome is that of the last. Under the lock.
    virtual void OnReusing(const TOutcome&) {}
    std::mutex& Lock() noexcept { return m_state.Mutex; }
    /// Cancels that use alone, and nothing when it is over.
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
    void Register(TaskContinuation& waiting, int16_t token) final {
        std::unique_lock guard(m_state.Mutex);
        TaskContinuation* ready = m_state.Register(waiting, token);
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
        TaskContinuation* waiting = m_state.Complete();
        OnCompleted(outcome);
        guard.unlock();
        if (waiting) waiting->Dispatch();
        return true;
    }
    void Abandon() noexcept final {
        std::unique_lock guard(m_state.Mutex);
        if (IsCompleted()) return;
        TaskContinuation* waiting = m_state.Complete();
        guard.unlock();
        if (waiting) waiting->Dispatch();
    }

    LightweightTaskState m_state;
    std::optional<TOutcome> m_outcome;
};

/// Ends with a value, a failure or a cancellation.
template <class TResult> class LightweightTask : public LightweightTaskBase<TResult, TaskOutcome<TResult>> {};

/// Cancelled when the token is, in its first use.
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
    /// A callback that runs on another thread just now may need the lock, so it isn't waited for.
    void OnCompleted(const TaskOutcome<TResult>&) override { m_registration.Unregister(); }

private:
    base::CancellationRegistration m_registration;
};

/// Can't fail.
class BooleanLightweightTask : public LightweightTaskBase<bool, BooleanTaskOutcome> {
public:
    BooleanLightweightTask() = default;
    explicit BooleanLightweightTask(bool result) : LightweightTaskBase(BooleanTaskOutcome{result}) {}
};

/// A signal: can't fail and has no value. It begins completed, so that a first wait passes at once.
class EmptyLightweightTask : public LightweightTaskBase<EmptyTaskResult, EmptyTaskOutcome> {
public:
    static base::Ref<EmptyLightweightTask> Completed();

protected:
    EmptyLightweightTask() : LightweightTaskBase(EmptyTaskOutcome()) {}
};

}
