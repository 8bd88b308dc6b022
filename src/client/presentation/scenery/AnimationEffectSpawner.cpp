/*
 * Sends a decoration once along its path and hides it at the end. Init has to run before Play,
 * because it finds the animation that moves the object. Play shows the object and starts the
 * CrossScene routine, which waits for the length of the clip and then calls ClipComplete to hide
 * the object and tell the listeners.
 */
#include "client/presentation/scenery/AnimationEffectSpawner.h"

#include "app/utils/InitUtils.h"
#include "base/Describe.h"
#include "core/diagnostics/Guards.h"
#include "core/utils/RandomUtils.h"
#include "engine/routine/VisualRoutine.h"
#include "engine/scene/SceneObject.h"

using BX::Core::RandomUtils;
using BX::Core::Engine::InitUtils;

DESCRIBE(AnimationEffectSpawner, Base<engine::Component>, _speed)

void AnimationEffectSpawner::Init() {
    InitUtils::ValidateInit(*this);
    WayAnimation = GetObject().Get<engine::Animation>();
    BX::Core::ReferenceTypeGuard::ShouldNotBeNull(WayAnimation.Get(), "WayAnimation");
    Animations = GetObject().GetAllInChildren<engine::Animation>(engine::Inactive::Included);
    // The search can also return the object's own animation; without this, the path would be among
    // the decorative animations.
    Animations.Remove(WayAnimation);
}

void AnimationEffectSpawner::DeInit() {
    InitUtils::ValidateDeInit(*this);
    // Ends a crossing that is still waiting, so that it doesn't reach ClipComplete later.
    StopAllRoutines();
}

void AnimationEffectSpawner::StartAnimation() { GetObject().SetActive(true); }

void AnimationEffectSpawner::Play() {
    // The object may still be hidden from the previous crossing.
    StartAnimation();
    StartRoutine(engine::VisualRoutine(CrossScene()));
}

engine::Routine<> AnimationEffectSpawner::CrossScene() {
    const base::Ref<engine::AnimationClip> clip = WayAnimation->Clip;
    // The playback and the wait use the same speed: a clip of 10 seconds at speed 2 is over after
    // 5. Both are fixed here, so SetSpeed takes effect at the next Play.
    WayAnimation->State(clip->Name())->Speed = _speed;
    WayAnimation->Play();
    co_await engine::Seconds(DurationOf(*clip));
    ClipComplete(*clip);
}

engine::Routine<> AnimationEffectSpawner::PlayWayAnimation(base::Ref<engine::AnimationClip> clip) {
    WayAnimation->PlayQueued(clip->Name());
    co_await engine::Seconds(DurationOf(*clip));
    ClipComplete(*clip);
}

void AnimationEffectSpawner::ClipComplete(const engine::AnimationClip& clip) {
    WayAnimation->Stop(WayAnimation->Clip->Name());
    GetObject().SetActive(false);
    // Raised last, so listeners find the object already hidden and can start it again.
    OnClipComplete.SafeInvoke(*this, clip);
}

void AnimationEffectSpawner::SetRandomDelay(engine::Animation& animation) const {
    const float seconds = DurationOf(*animation.Clip);
    const auto state = animation.State(animation.Clip->Name());
    // Picks a whole second and turns it into a fraction of the clip: second 2 of 8 gives 0.25.
    state->SetNormalizedTime(float(RandomUtils::GetRandomNumber(0, int32_t(seconds))) / seconds);
    state->Speed = _speed;
    animation.PlaysAutomatically = true;
    animation.Play();
    animation.Sample();
}
