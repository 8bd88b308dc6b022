/*
 * Tracks one use of a reusable task as flags, a token and at most one waiting coroutine. Complete
 * and Register hand the coroutine back rather than run it, so the caller can unlock the mutex
 * before dispatching.
 */
#include "async/LightweightTask.h"

namespace Duskel::Async {

void ThrowAlreadyCompleted() { throw base::InvalidOperationException("Already completed."); }

void ThrowNotCompleted() { throw base::InvalidOperationException("Task is not completed yet."); }

void LightweightTaskState::CheckToken(int16_t token) const {
    if (token != Token())
        throw base::InvalidOperationException("Task is already reused. The result is no longer available.");
}

void LightweightTaskState::CheckCompleted() const {
    if (!IsCompleted()) ThrowNotCompleted();
}

TaskContinuation* LightweightTaskState::Complete() noexcept {
    // An awaited use goes from flags 2 to 7. The third flag blocks Reuse until OnContinuationFree
    // clears it.
    m_flags |= m_continuation ? Completed | HasPendingContinuation : Completed;
    return std::exchange(m_continuation, nullptr);
}

TaskContinuation* LightweightTaskState::Register(TaskContinuation& continuation, int16_t token) {
    CheckToken(token);
    if (m_flags & HasContinuation) throw base::InvalidOperationException("Task is already awaited.");
    m_flags |= HasContinuation;
    m_continuation = &continuation;
    // The use may have completed before the await; the coroutine is then returned at once.
    return IsCompleted() ? Complete() : nullptr;
}

void LightweightTaskState::OnContinuationFree() noexcept { m_flags &= ~HasPendingContinuation; }

void LightweightTaskState::Reuse() {
    CheckCompleted();
    if (m_flags & HasPendingContinuation) throw base::InvalidOperationException("Task is still being awaited.");
    // Tasks from the previous use now fail CheckToken. After 32767 the token wraps to -32768.
    m_token = static_cast<int16_t>(m_token + 1);
    m_flags = 0;
}

base::Ref<EmptyLightweightTask> EmptyLightweightTask::Completed() {
    return base::Ref<EmptyLightweightTask>::Adopt(new EmptyLightweightTask());
}

}
