#pragma once

#include "client/presentation/scenery/AnimationEffectSpawner.h"
#include "core/events/ViewSubscriptions.h"

// Decorations of the village: birds and boats.

/// Controls objects that move through the scene by themselves.
class DecorationEffect : public engine::Component {
public:
    virtual void Init();
    virtual void DeInit();
    RECORD(DecorationEffect)
};

/// Owns all decorations of a scene, if the player's quality settings allow them.
class VillageDecorationEffectController final : public engine::Component {
public:
    void Init();
    void DeInit();
    RECORD(VillageDecorationEffectController)

private:
    BXList<engine::Handle<DecorationEffect>> m_decorationsEffectController;
};

/// Sends a random flock over the village now and then.
class BirdEffectController final : public DecorationEffect {
public:
    void Init() override;
    void DeInit() override;
    RECORD(BirdEffectController)

private:
    engine::Routine<> GenerateSpawnInRandomPoints();
    void PlayRandomAnimation();
    void HandlerOnCompleteAnimation(AnimationEffectSpawner& flock, const engine::AnimationClip&);

    float m_delaySpawn = 0;                                            // seconds between two flights
    BXList<engine::Handle<AnimationEffectSpawner>> m_wayBirdAnimation; // all flocks

    BXList<engine::Handle<AnimationEffectSpawner>> m_readyAnimation; // flocks that aren't flying
    engine::RoutineHandle m_routine;
    ViewSubscriptions m_subscriptions;
};

/// Makes boats sail along their paths repeatedly.
class BoatEffectController final : public DecorationEffect {
public:
    void Init() override;
    void DeInit() override;
    RECORD(BoatEffectController)

private:
    BXList<engine::Handle<AnimationEffectSpawner>> m_boatSpawners;
};

/// A flock of birds.
class BirdSpawner final : public AnimationEffectSpawner {
public:
    void StartAnimation() override;
    /// Can be called by its clips.
    void DisableAllAnimations();
    RECORD(BirdSpawner)

private:
    void GenerateRandomDelay();
};

/// A boat that sails along its path repeatedly.
class BoatSpawner final : public AnimationEffectSpawner {
public:
    void Init() override;
    RECORD(BoatSpawner)
};
