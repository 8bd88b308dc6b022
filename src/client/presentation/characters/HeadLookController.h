#pragma once

#include "engine/assets/Asset.h"
#include "engine/scene/SceneObject.h"
#include "game/battle/session/ITarget.h"

#include <vector>

/// Bends chains of joints so that a head looks at something, after the clips have moved them.
class HeadLookController final : public engine::Component {
public:
    /// From the neck to the head, say. Angles in degrees.
    struct BendingSegment {
        engine::Handle<engine::SceneObject> m_firstTransform,
            m_lastTransform;                  // the top of the chain, and its end below
        float m_thresholdAngleDifference = 0; // smaller ones don't bend it
        float m_bendingMultiplier = 0.6f;     // the share of the rest that it follows; below 0 it turns away
        float m_maxAngleDifference = 30;      // it never lags farther behind
        float m_maxBendingAngle = 80;
        float m_responsiveness = 5;
        float m_overrideAnimation = 0; // how much of the clip's pose gives way to that at the beginning
        RECORD(BendingSegment)
    };

    void Init();
    void DeInit();
    /// Comes and goes smoothly. None: straight ahead.
    void SetTarget(const engine::Handle<engine::SceneObject>& target);
    const engine::Handle<engine::SceneObject>& Target() const noexcept { return m_target; }
    float Effect() const noexcept { return m_effect; }
    void Tick();
    void LateTick();
    /// From `a` to `b`, as seen along the axis.
    static float AngleAroundAxis(Vector3f a, Vector3f b, Vector3f axis);
    RECORD(HeadLookController)

private:
    /// What Init finds out about a segment, and how it is bent now.
    struct Chain {
        std::vector<engine::Handle<engine::SceneObject>> Joints; // from the last one up
        std::vector<Quaternion> Rotations;                       // theirs at the beginning
        Vector3f LookDirection, UpDirection;                     // as seen from what it hangs on
        Vector3f Up;                                             // smoothed
        float AngleH = 0, AngleV = 0;
    };
    void Bend(const BendingSegment& segment, Chain& chain);
    static float BendingAngle(const BendingSegment& segment, float angle);

    engine::Handle<engine::SceneObject> m_rootNode; // whose front is straight ahead; without one, its own object
    BXList<BendingSegment> m_segments;
    Vector3f m_headLookVector = Vector3f::forward, m_headUpVector = Vector3f::up;
    engine::Handle<engine::SceneObject> m_target;
    float m_enableDisableSmooth = 2.2f;
    float m_effect = 1;
    float m_smoothDirection = 0;
    std::vector<Chain> m_chains;
};

/// What fighters look at. Made by designers.
class CharacterRendererHeadLookSettings final : public engine::Asset {
public:
    // In seconds: how long somebody looks at something, or away, and how often he looks for another thing.
    float MinCooldown() const noexcept { return _minCooldown; }
    float MaxCooldown() const noexcept { return _maxCooldown; }
    float TargetUpdateTime() const noexcept { return _targetUpdateTime; }
    float CharacterTargetingSqrRadius() const noexcept { return _characterTargetingRadius * _characterTargetingRadius; }
    float CorpseTargetingSqrRadius() const noexcept { return _corpseTargetingRadius * _corpseTargetingRadius; }
    float LootTargetingSqrRadius() const noexcept { return _lootTargetingRadius * _lootTargetingRadius; }
    float DoorTargetingSqrRadius() const noexcept { return _doorTargetingRadius * _doorTargetingRadius; }
    RECORD(CharacterRendererHeadLookSettings)

private:
    float _minCooldown = 3, _maxCooldown = 5, _targetUpdateTime = 1;
    float _characterTargetingRadius = 10, _corpseTargetingRadius = 5, _lootTargetingRadius = 5,
          _doorTargetingRadius = 5;
};

/// What one fighter looks at.
class HeadLookTargeting {
public:
    /// Why a fighter looks at something: he fights with it; he is curious; he has seen enough of it for a while.
    INNER_ENUM(TargetingType, int32_t, Constant, TimedLook, TimedIgnore)

    void Tick(const CharacterHuman& character, const CharacterRendererHeadLookSettings& settings,
              HeadLookController& controller);
    void Forget(HeadLookController& controller);
    const base::Ref<ITarget>& Target() const noexcept { return m_target; }
    TargetingType Targeting() const noexcept { return m_targeting; }

private:
    struct Seen {
        base::Ref<ITarget> Target;
        engine::Handle<engine::SceneObject> Place;
    };
    bool IsRetargetingRequired(const CharacterHuman& character,
                               const CharacterRendererHeadLookSettings& settings) const;
    void Update(const CharacterHuman& character, const CharacterRendererHeadLookSettings& settings,
                HeadLookController& controller);
    static Seen FindTarget(const CharacterHuman& character, const CharacterRendererHeadLookSettings& settings);

    float m_cooldownLeft = 0, m_targetUpdateTimeLeft = 0;
    base::Ref<ITarget> m_target;
    TargetingType m_targeting{};
};
