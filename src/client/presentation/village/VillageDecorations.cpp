/*
 * Runs the village's birds and boats. VillageDecorationEffectController passes Init and DeInit on
 * to the decorations in its list, or destroys them all if the quality settings turn them off. The
 * birds' controller runs a routine that picks a random flock from those that are ready; the event
 * for a completed clip makes the flock ready again. Boats need no such routine: each starts in its
 * own Init.
 */
#include "client/presentation/village/VillageDecorations.h"

#include "app/utils/InitUtils.h"
#include "base/Describe.h"
#include "client/presentation/quality/QualityManager.h"
#include "core/utils/RandomUtils.h"
#include "engine/resources/Resources.h"
#include "engine/routine/VisualRoutine.h"
#include "engine/template/Instantiate.h"

using BX::Core::RandomUtils;
using BX::Core::Engine::InitUtils;

DESCRIBE(DecorationEffect, Base<engine::Component>)
DESCRIBE(VillageDecorationEffectController, Base<engine::Component>, m_decorationsEffectController)
DESCRIBE(BirdEffectController, Base<DecorationEffect>, m_delaySpawn, m_wayBirdAnimation)
DESCRIBE(BoatEffectController, Base<DecorationEffect>, m_boatSpawners)
DESCRIBE(BirdSpawner, Base<AnimationEffectSpawner>, OPERATION(DisableAllAnimations))
DESCRIBE(BoatSpawner, Base<AnimationEffectSpawner>)

void DecorationEffect::Init() { InitUtils::ValidateInit(*this); }
void DecorationEffect::DeInit() { InitUtils::ValidateDeInit(*this); }

// ---- All decorations

void VillageDecorationEffectController::Init() {
    InitUtils::ValidateInit(*this);
    // While there is no quality manager, the decorations are kept.
    if (!QualityManager::Inited() || QualityManager::Instance().Settings().PostEffects.EnableDecorationEffects) {
        for (const auto& decoration : m_decorationsEffectController) decoration->Init();
        return;
    }
    for (const auto& decoration : m_decorationsEffectController) engine::Destroy(decoration->GetObject());
    // DeInit goes through this list too, so it must not keep handles to the destroyed objects.
    m_decorationsEffectController.Clear();
    engine::Resources::ReleaseUnused();
}
void VillageDecorationEffectController::DeInit() {
    InitUtils::ValidateDeInit(*this);
    for (const auto& decoration : m_decorationsEffectController) decoration->DeInit();
}

// ---- Birds

void BirdEffectController::Init() {
    DecorationEffect::Init();
    for (const auto& flock : m_wayBirdAnimation) {
        flock->Init();
        m_subscriptions.Add(flock->OnClipComplete, Method<&BirdEffectController::HandlerOnCompleteAnimation>(this));
        m_readyAnimation.Add(flock);
    }
    m_routine = StartRoutine(engine::VisualRoutine(GenerateSpawnInRandomPoints()));
}
void BirdEffectController::DeInit() {
    DecorationEffect::DeInit();
    // Comes before the DeInit of the flocks, so that a clip that completes meanwhile can't put its
    // flock back into the list cleared below.
    m_subscriptions.Clear();
    m_readyAnimation.Clear();
    for (const auto& flock : m_wayBirdAnimation) flock->DeInit();
    m_routine.Stop();
}

engine::Routine<> BirdEffectController::GenerateSpawnInRandomPoints() {
    for (;;) {
        PlayRandomAnimation();
        co_await engine::Seconds(m_delaySpawn);
    }
}
// A flock is taken out of m_readyAnimation while it flies, so it can't be started twice. With
// three flocks, a delay of 5 seconds and flights of 18, flocks start at 0, 5 and 10 seconds; the
// turn at 15 finds the list empty and is skipped, and the one at 20 reuses the first flock.
void BirdEffectController::PlayRandomAnimation() {
    if (m_readyAnimation.empty()) return;
    const auto flock = RandomUtils::GetRandomElement(m_readyAnimation);
    flock->Play();
    m_readyAnimation.Remove(flock);
}
void BirdEffectController::HandlerOnCompleteAnimation(AnimationEffectSpawner& flock, const engine::AnimationClip&) {
    m_readyAnimation.Add(flock);
}

void BirdSpawner::StartAnimation() {
    AnimationEffectSpawner::StartAnimation();
    GenerateRandomDelay();
}
/// Starts each bird at a random time of its clip, so that they don't all move alike.
void BirdSpawner::GenerateRandomDelay() {
    for (const auto& bird : Animations) SetRandomDelay(*bird);
}
void BirdSpawner::DisableAllAnimations() {
    for (const auto& bird : Animations) bird->GetObject().SetActive(false);
}

// ---- Boats

void BoatEffectController::Init() {
    DecorationEffect::Init();
    for (const auto& boat : m_boatSpawners) boat->Init();
}
void BoatEffectController::DeInit() {
    for (const auto& boat : m_boatSpawners) boat->DeInit();
    DecorationEffect::DeInit();
}

// BoatEffectController never plays a boat itself, so the start has to happen here.
void BoatSpawner::Init() {
    AnimationEffectSpawner::Init();
    SetRandomDelay(*WayAnimation); // also starts the animation
}
