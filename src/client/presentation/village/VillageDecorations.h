#pragma once

#include "client/presentation/scenery/AnimationEffectSpawner.h"
#include "core/events/ViewSubscriptions.h"

// What livens up the village and needs nothing of it: birds and boats.

/// Something that moves through the scene by itself.
class DecorationEffect : public engine::Component {
public:
    virtual void Init();
    virtual void DeInit();
    RECORD(DecorationEffect)
};

/// Has all that a scene is decorated with, as long as the player's quality settings allow any.
class VillageDecorationEffectController final : public engine::Component {
public:
    void Init();
    void DeInit();
    RECORD(VillageDecorationEffectController)

private:
    BXList<engine::Handle<DecorationEffect>> m_decorationsEffectController;
};

/// Sends a flock over the village now and then, each time another one.
class BirdEffectController final : public DecorationEffect {
public:
    void Init() override;
    void DeInit() override;
    RECORD(BirdEffectController)

private:
    engine::Routine<> GenerateSpawnInRandomPoints();
    void PlayRandomAnimation();
    void HandlerOnCompleteAnimation(AnimationEffectSpawner& flock, const engine::AnimationClip&);

    float m_delaySpawn = 0; // between two flights, in seconds
    BXList<engine::Handle<AnimationEffectSpawner>> m_wayBirdAnimation;

    BXList<engine::Handle<AnimationEffectSpawner>> m_readyAnimation; // those that don't fly
    engine::RoutineHandle m_routine;
    ViewSubscriptions m_subscriptions;
};

/// Lets boats sail round and round.
class BoatEffectController final : public DecorationEffect {
public:
    void Init() override;
    void DeInit() override;
    RECORD(BoatEffectController)

private:
    BXList<engine::Handle<AnimationEffectSpawner>> m_boatSpawners;
};

/// A flock.
class BirdSpawner final : public AnimationEffectSpawner {
public:
    void StartAnimation() override;
    /// Its clips may call it.
    void DisableAllAnimations();
    RECORD(BirdSpawner)

private:
    void GenerateRandomDelay();
};

/// A boat, which never arrives.
class BoatSpawner final : public AnimationEffectSpawner {
public:
    void Init() override;
    RECORD(BoatSpawner)
};
