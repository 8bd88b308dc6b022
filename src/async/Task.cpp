/*
 * Connects tasks to the coroutines or other sources that complete them. A Task holds a counted
 * reference to a source plus a token, and forwards status, waiting and results to it. A
 * coroutine's outcome lives inside its own frame and keeps one reference for the running function,
 * so the frame stays until the function has ended and the last task is gone.
 */
#include "async/Task.h"

#include "base/Unhandled.h"

namespace Duskel::Async {

Task<void>::Task(TaskSource& source, int16_t token) noexcept : m_source(&source), m_token(token) { source.AddRef(); }

Task<void>::Task(const Task& other) noexcept : m_source(other.m_source), m_token(other.m_token) {
    if (m_source) m_source->AddRef();
}

// The parameter takes over the old source and releases it on return, which also makes
// self-assignment harmless.
Task<void>& Task<void>::operator=(Task other) noexcept {
    std::swap(m_source, other.m_source);
    std::swap(m_token, other.m_token);
    return *this;
}

Task<void>::~Task() {
    if (m_source) m_source->Release();
}

TaskCompletionCase Task<void>::GetStatus() const {
    return m_source ? m_source->GetStatus(m_token) : TaskCompletionCase::Succeeded;
}

Task<> Task<void>::operator co_await() const& noexcept { return *this; }
Task<> Task<void>::operator co_await() && noexcept { return std::move(*this); }

bool Task<void>::await_ready() const { return IsCompleted(); }

void Task<void>::ReadResult(void* result) const {
    if (m_source) m_source->GetResult(m_token, result);
}

void Task<void>::Suspend(TaskContinuation& continuation, ResumeOn where) const {
    // m_source isn't null here: without a source await_ready returns true, and no suspension
    // follows.
    continuation.WaitFor(*m_source, m_token, where);
}

void CoroutineOutcome::Fail() noexcept { m_failure = TaskFailure::Faulted(std::current_exception()); }

// The completion case is settled before the waiters are closed, since closing lets readers in. The
// next coroutine is taken out before Release, because m_waiters may vanish with the frame.
std::coroutine_handle<> CoroutineOutcome::End() noexcept {
    // TaskFailure also describes a success.
    if (m_failure.CompletionCase == Pending) m_failure.CompletionCase = TaskCompletionCase::Succeeded;
    // A waiting coroutine that can resume right here, or null. All others are dispatched.
    TaskContinuation* next = m_waiters.CloseExceptLocal();
    Release(); // may destroy the frame, and this object with it
    return next ? next->Continue() : std::noop_coroutine();
}

TaskCompletionCase CoroutineOutcome::GetStatus(int16_t) const noexcept {
    return m_waiters.IsClosed() ? m_failure.CompletionCase : Pending;
}

void CoroutineOutcome::Register(TaskContinuation& continuation, int16_t) noexcept { m_waiters.Add(continuation); }

void CoroutineOutcome::GetResult(int16_t, void* result) {
    if (!m_waiters.IsClosed()) throw base::InvalidOperationException("Task is not completed yet.");
    if (m_failure.CompletionCase != TaskCompletionCase::Succeeded) {
        m_failureWasRead.store(true, std::memory_order_relaxed);
        m_failure.ThrowUnlessSucceeded();
    }
    // The pointer is null when the task is awaited as Task<void>; the value then stays unread.
    if (result) m_readValue(m_value, result, HasOneRef());
}

void CoroutineOutcome::Abandon() noexcept {
    m_failure = TaskFailure::Faulted(std::make_exception_ptr(TaskAbandonedException()));
    m_waiters.Close();
    Release();
}

void CoroutineOutcome::Free() noexcept {
    // Reports first, because destroying the frame also destroys this object.
    if (!m_failureWasRead) m_failure.ReportUnread();
    m_frame.destroy();
}

TaskPromiseBase::TaskPromiseBase(std::coroutine_handle<> frame, Self self, void* value,
                                 CoroutineOutcome::ValueReader readValue) noexcept
    : TaskContinuation(frame, self.Object, &m_outcome), m_outcome(frame, value, readValue) {}

TaskPromiseBase::~TaskPromiseBase() = default;

std::coroutine_handle<> TaskPromiseBase::Finish() noexcept {
    // The function's object is let go before any waiter resumes, and before End can destroy this
    // promise.
    ReleaseObject();
    return m_outcome.End();
}

void TaskPromiseBase::unhandled_exception() noexcept { m_outcome.Fail(); }

TaskPromise<void>::TaskPromise(Self self) noexcept
    : TaskPromiseBase(std::coroutine_handle<TaskPromise>::from_promise(*this), self, nullptr, nullptr) {}

FireAndForgetPromise::FireAndForgetPromise(Self self) noexcept
    : TaskContinuation(std::coroutine_handle<FireAndForgetPromise>::from_promise(*this), self.Object, nullptr),
      m_start(base::SyncContext::Current()) {}

void FireAndForgetPromise::unhandled_exception() noexcept {
    // Rethrowing tells an abandoned wait, which ends quietly, from a real failure.
    try {
        throw;
    } catch (const TaskAbandonedException&) {
    } catch (...) {
        const std::exception_ptr error = std::current_exception();
        try {
            // Thrown again inside the posted call, so the failure surfaces on the starting
            // context.
            PostTo(m_start.Lock(), [error] { std::rethrow_exception(error); });
        } catch (...) { // the context is closed
            base::Unhandled::Report(base::UnhandledKind::Unobserved, error);
        }
    }
}

}
