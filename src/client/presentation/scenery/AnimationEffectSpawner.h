#pragma once

#include "core/events/Event.h"
#include "engine/animation/Animation.h"
#include "engine/routine/Routine.h"

/// A decoration that moves along a path, such as a flock of birds or a boat.
class AnimationEffectSpawner : public engine::Component {
public:
    ActionNative<AnimationEffectSpawner&, const engine::AnimationClip&> OnClipComplete;

    virtual void Init();
    virtual void DeInit();
    /// Shows the object. Called by Play.
    virtual void StartAnimation();
    /// Moves the object along its path once, and then hides it.
    void Play();
    /// Queues the clip after those that are playing.
    engine::Routine<> PlayWayAnimation(base::Ref<engine::AnimationClip> clip);
    void ClipComplete(const engine::AnimationClip& clip);

    float Speed() const noexcept { return _speed; }
    void SetSpeed(float speed) noexcept { _speed = speed; }
    RECORD(AnimationEffectSpawner)

protected:
    /// Starts an animation at a random time of its clip, so that not all objects move alike.
    void SetRandomDelay(engine::Animation& animation) const;

    engine::Handle<engine::Animation> WayAnimation;       // moves the object along its path
    BXList<engine::Handle<engine::Animation>> Animations; // of the objects below this one

private:
    engine::Routine<> CrossScene();
    float DurationOf(const engine::AnimationClip& clip) const noexcept { return clip.Length / _speed; }

    float _speed = 1;
};
