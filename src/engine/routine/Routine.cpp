/*
 * Steps coroutines: Advance resumes one whose wait is over, Step also rethrows its error, and
 * StartedRoutine adds the pace, the state and protection against nested steps.
 */
#include "engine/routine/Routine.h"

#include "base/Unhandled.h"
#include "engine/routine/StartedRoutine.h"
#include "engine/routine/Time.h"

namespace engine {

RoutinePromise::RoutinePromise(const base::Object* object) noexcept {
    // Adopt takes over the reference that TryAddRef has added. If that fails, m_object stays null.
    if (object && object->TryAddRef()) m_object = base::Ref<const base::Object>::Adopt(object);
}

bool AnyRoutine::Advance() {
    if (IsDone()) return false;
    if (Wait* wait = m_promise->m_wait; wait && !wait->IsOver()) return true;
    // Cleared before resuming, so that the next call doesn't test a finished wait again.
    m_promise->m_wait = nullptr;
    m_frame.resume();
    return !IsDone();
}

void AnyRoutine::ThrowError() {
    if (m_promise->m_error) std::rethrow_exception(std::exchange(m_promise->m_error, nullptr));
}

bool AnyRoutine::Step() {
    const bool isRunning = Advance();
    ThrowError();
    return isRunning;
}

// A wait of 1.5 s created at game time 10 is over at the first check at 11.5 or later.
Seconds::Seconds(double seconds) : m_end(Time::Game() + seconds) {}
bool Seconds::IsOver() { return Time::Game() >= m_end; }

void StartedRoutine::Step(Pace pace) {
    if (!m_routine || m_isInStep || m_routine->GetPace() != pace) return;
    if (pace == Pace::Frame && m_lastFrame == Time::Frame()) return;
    // Set for every pace, so a routine that changes to Pace::Frame during a step doesn't run again
    // in the same frame.
    m_lastFrame = Time::Frame();
    m_isInStep = true;
    bool hasEnded = true; // stays true if the step fails
    base::Unhandled::Run(base::UnhandledKind::Frame, [&] { hasEnded = !m_routine->Step(); });
    m_isInStep = false;
    // A routine stopped during its own step keeps the state Stopped.
    if (hasEnded && IsRunning()) m_state = State::Ended;
    if (!IsRunning()) m_routine.reset();
}

void StartedRoutine::Stop() noexcept {
    if (m_state == State::Running) m_state = State::Stopped;
    // A coroutine can't be destroyed while it executes, so during a step this is left to Step.
    if (!m_isInStep) m_routine.reset();
}

bool RoutineHandle::IsRunning() const noexcept { return m_routine && m_routine->IsRunning(); }
// An empty handle counts as ended.
bool RoutineHandle::HasEnded() const noexcept { return !m_routine || m_routine->HasEnded(); }
void RoutineHandle::Stop() {
    if (m_routine) m_routine->Stop();
}

}
