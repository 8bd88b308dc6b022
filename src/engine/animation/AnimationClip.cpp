/*
 * Finds the events that a step of playback passes and calls them on the animated object. The two
 * are separate, so that a caller can set the pose in between.
 */
#include "engine/animation/AnimationClip.h"

#include "base/Describe.h"
#include "engine/scene/SceneObject.h"

namespace engine {

DESCRIBE(AnimationClip::FieldCurve, Path, Class, Field, Curve)
DESCRIBE(AnimationClip::Event, Time, Operation, Argument)
DESCRIBE(AnimationClip, Base<Asset>, Length, Wrap, Curves, Events)

void AnimationClip::CollectEvents(float from, float to, WrapMode wrap, std::vector<Event>& due) const {
    const bool isLoop = wrap == WrapMode::Loop && Length > 0;
    const float lower = std::min(from, to), upper = std::max(from, to);
    for (const Event& event : Events) {
        // With Length 2 and an event at 0.5, a step from 3.9 to 4.6 gives a loop start of 4 and a
        // time of 4.5, so the event is due. A step over several loops still adds it once.
        const float loopStart = isLoop ? std::floor((upper - event.Time) / Length) * Length : 0;
        const float time = event.Time + loopStart; // when the event last occurs up to `upper`
        // Excludes `lower`, except at the start of the clip.
        if ((time > lower && time <= upper) || (time == 0 && lower == 0 && upper > 0)) due.push_back(event);
    }
}

void AnimationClip::Call(const std::vector<Event>& due, SceneObject& animated) {
    for (const Event& event : due) {
        if (event.Argument.empty())
            animated.Call(event.Operation);
        else
            animated.Call(event.Operation, event.Argument);
    }
}

}
