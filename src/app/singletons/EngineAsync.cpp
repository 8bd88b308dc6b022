/*
 * Turns waits of the engine into tasks. Each call creates an EngineAwaiter, takes a task from it
 * and starts a small routine on the RoutineRunner, which waits and then completes the awaiter.
 * Completion goes through DoTryComplete to End, which resumes the waiting coroutine directly or
 * dispatches it.
 */
#include "app/singletons/EngineAsync.h"

#include "app/singletons/RoutineRunner.h"
#include "async/TaskBase.h"

namespace BX::Core::Engine::Asynchrony {

using Duskel::Async::EmptyTaskOutcome;
using Duskel::Async::EmptyTaskResult;
using Duskel::Async::Task;
using Duskel::Async::TaskContinuation;

namespace {
/// Completes on the main thread. If a function awaits it there, the call that completes it also resumes the function.
/// Only one function may await it.
class EngineAwaiter final : public Duskel::Async::TaskBase<EmptyTaskResult, EmptyTaskOutcome> {
public:
    bool IsCompleted() const noexcept override { return m_isEnded; }
    // Each awaiter serves a single wait and isn't reused, so there are no generations to tell
    // apart.
    int16_t Token() const noexcept override { return 0; }

private:
    Duskel::Async::TaskCompletionCase GetStatus(int16_t) const override {
        return m_isEnded ? CaseOf(m_outcome) : Duskel::Async::Pending;
    }
    void Register(TaskContinuation& continuation, int16_t) override {
        // The wait can be over before anyone awaits the task. Nothing would call End again, so the
        // continuation is dispatched at once.
        if (m_isEnded)
            continuation.Dispatch();
        else
            m_continuation = &continuation;
    }
    void GetResult(int16_t, void* result) override { Read(m_outcome, result); }
    bool DoTryComplete(const EmptyTaskOutcome& outcome) override {
        if (m_isEnded) return false;
        m_outcome = outcome;
        End();
        return true;
    }
    void Abandon() noexcept override {
        // Ends without setting m_outcome. An empty outcome thus marks an abandoned wait, as
        // opposed to a completed one.
        if (!m_isEnded) End();
    }
    void End() noexcept {
        // Both fields are updated before anything resumes, because the resumed function
        // immediately asks for the status and result.
        m_isEnded = true;
        TaskContinuation* continuation = std::exchange(m_continuation, nullptr);
        if (!continuation) return;
        if (!continuation->ResumesHere()) return continuation->Dispatch();
        // Restores the thread's FlowMarks at the end, since Continue replaces them.
        const Duskel::Async::FlowScope restored(Duskel::Async::FlowScope::Current());
        continuation->Continue().resume();
    }

    bool m_isEnded = false;
    std::optional<EmptyTaskOutcome> m_outcome;
    TaskContinuation* m_continuation = nullptr;
};

template <class Wait> engine::Routine<> CompleteAfter(Wait wait, base::Ref<EngineAwaiter> awaiter) {
    co_await wait;
    awaiter->TryComplete();
}
engine::Routine<> CompleteAfterRoutine(engine::AnyRoutine routine, base::Ref<EngineAwaiter> awaiter) {
    co_await engine::RoutineWait(routine);
    awaiter->TryComplete();
}
template <class Wait> Task<> WaitFor(Wait wait) {
    auto awaiter = base::Make<EngineAwaiter>();
    // Must come before the next line, which moves the awaiter into the routine.
    Task<> task = *awaiter;
    RoutineRunner::Instance().StartRoutine(CompleteAfter(wait, std::move(awaiter)));
    return task;
}
}

Task<> EngineAsync::Update() { return WaitFor(engine::NextFrame()); }
Task<> EngineAsync::FixedUpdate() { return WaitFor(engine::NextFixedStep()); }
Task<> EngineAsync::Run(base::Ref<engine::Request> request) {
    // The lambda holds its own reference, which keeps the request alive while the routine polls
    // it.
    return WaitFor(engine::Until([request] { return request->IsDone(); }));
}
Task<> EngineAsync::Run(engine::AnyRoutine routine) {
    auto awaiter = base::Make<EngineAwaiter>();
    Task<> task = *awaiter;
    RoutineRunner::Instance().StartRoutine(CompleteAfterRoutine(std::move(routine), std::move(awaiter)));
    return task;
}

}
