#pragma once

#include "engine/routine/Routine.h"

#include <optional>

namespace engine {

class Component;

/// A routine that runs on a component. Updated by World.
class StartedRoutine final : public base::Object {
public:
    StartedRoutine(AnyRoutine routine, const Component& component) noexcept
        : Owner(&component), m_routine(std::move(routine)) {}

    /// Runs a step if the routine is waiting for this kind of step; with Pace::Frame, at most once per frame. An error
    /// is reported as unhandled and ends the routine.
    void Step(Pace pace);
    void Stop() noexcept;
    bool IsRunning() const noexcept { return m_state == State::Running; }
    bool HasEnded() const noexcept { return m_state == State::Ended; }

    const Component* const Owner; // the owner stops this routine when it is destroyed

private:
    enum class State : uint8_t { Running, Ended, Stopped };

    std::optional<AnyRoutine> m_routine; // reset when it is over
    int32_t m_lastFrame = -1;
    State m_state = State::Running;
    bool m_isInStep = false; // the coroutine must exist until the end of the step, even if it stops itself
};

}
