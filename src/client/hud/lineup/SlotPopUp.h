#pragma once

#include "app/sound/SoundItem.h"
#include "engine/animation/Animation.h"

/// Whether something over a slot of the lineup is open. It comes at once, and goes at once or after a moment.
class SlotPopUp {
public:
    INNER_ENUM(State, int32_t, Shown, Hidden, Hiding)

    bool IsShown() const noexcept { return m_state == State::Shown; }
    /// Puts it away, whatever it does.
    void Reset(engine::SceneObject& object);
    /// False when it is shown already.
    bool Show(engine::SceneObject& object, engine::Animation* animation,
              const base::Ref<engine::AnimationClip>& opening, SoundItem& sound);
    /// Seconds until it has gone. True when it goes now; callers then clean up and switch the object off.
    bool Hide(float seconds);
    /// The same, in each frame.
    bool Tick();

private:
    State m_state = State::Hidden;
    float m_hidingTimeLeft = 0;
};
