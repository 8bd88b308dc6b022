#pragma once

#include "core/events/Event.h"
#include "engine/animation/Animation.h"
#include "engine/routine/Routine.h"

/// A bird, a boat: decoration that crosses the scene on its way once, and then waits to be sent again.
class AnimationEffectSpawner : public engine::Component {
public:
    ActionNative<AnimationEffectSpawner&, const engine::AnimationClip&> OnClipComplete;

    /// The object has the animation of the way; those below it move by themselves.
    virtual void Init();
    virtual void DeInit();
    virtual void StartAnimation();
    void Play();
    /// Plays the clip after what is on its way already.
    engine::Routine<> PlayWayAnimation(base::Ref<engine::AnimationClip> clip);
    void ClipComplete(const engine::AnimationClip& clip);

    float Speed() const noexcept { return _speed; }
    void SetSpeed(float speed) noexcept { _speed = speed; }
    RECORD(AnimationEffectSpawner)

protected:
    /// Lets an animation begin somewhere in its clip, so that not all move alike.
    void SetRandomDelay(engine::Animation& animation) const;

    engine::Handle<engine::Animation> WayAnimation;
    BXList<engine::Handle<engine::Animation>> Animations;

private:
    engine::Routine<> FollowWay();
    float SecondsOf(const engine::AnimationClip& clip) const noexcept { return clip.Length / _speed; }

    float _speed = 1;
};
