#pragma once

#include "engine/assets/Asset.h"
#include "engine/scene/SceneObject.h"
#include "game/battle/session/ITarget.h"

#include <vector>

/// Bends chains of joints so that a head looks at something, after the clips have moved them.
class HeadLookController final : public engine::Component {
public:
    /// A chain of joints, for example from the neck to the head. Angles are in degrees.
    struct BendingSegment {
        engine::Handle<engine::SceneObject> m_firstTransform, m_lastTransform;
        float m_thresholdAngleDifference = 0; // smaller angles don't bend it
        // The chain bends by this fraction of the angle beyond the threshold. Negative values turn it away.
        float m_bendingMultiplier = 0.6f;
        float m_maxAngleDifference = 30; // it bends further if a larger angle would remain
        float m_maxBendingAngle = 80;
        float m_responsiveness = 5;
        float m_overrideAnimation = 0; // how much of the clip's pose is replaced by the initial one
        RECORD(BendingSegment)
    };

    void Init();
    void DeInit();
    /// Starts and ends smoothly. Null: only the clips move the head.
    void SetTarget(const engine::Handle<engine::SceneObject>& target);
    const engine::Handle<engine::SceneObject>& Target() const noexcept { return m_target; }
    /// How strongly the head turns to the target, from 0 to 1.
    float Effect() const noexcept { return m_effect; }
    void Tick();
    void LateTick();
    /// The angle from `a` to `b` around the axis.
    static float AngleAroundAxis(Vector3f a, Vector3f b, Vector3f axis);
    RECORD(HeadLookController)

private:
    /// The data that Init finds for a segment, and its current bend.
    struct Chain {
        std::vector<engine::Handle<engine::SceneObject>> Joints; // from the last one to the first
        std::vector<Quaternion> Rotations;                       // their initial rotations
        Vector3f LookDirection, UpDirection;                     // relative to the parent of the chain
        Vector3f Up;                                             // smoothed
        float AngleH = 0, AngleV = 0;
    };
    void Bend(const BendingSegment& segment, Chain& chain);
    static float BendingAngle(const BendingSegment& segment, float angle);

    // m_headLookVector and m_headUpVector are relative to this object. Null: the component's own object.
    engine::Handle<engine::SceneObject> m_rootNode;
    BXList<BendingSegment> m_segments;
    Vector3f m_headLookVector = Vector3f::forward, m_headUpVector = Vector3f::up;
    engine::Handle<engine::SceneObject> m_target;
    float m_enableDisableSmooth = 2.2f;
    float m_effect = 1;
    float m_smoothDirection = 0;
    std::vector<Chain> m_chains;
};

/// The settings for what characters look at. Made by designers.
class CharacterRendererHeadLookSettings final : public engine::Asset {
public:
    // In seconds: how long a character looks at something or ignores it, and how often it looks for something else.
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

/// The target that a character looks at.
class HeadLookTargeting {
public:
    /// Constant: the character fights against its target. TimedLook: it looks at the target out of curiosity.
    /// TimedIgnore: it has looked at the target for a while, and ignores it now.
    INNER_ENUM(TargetingType, int32_t, Constant, TimedLook, TimedIgnore)

    void Tick(const CharacterHuman& character, const CharacterRendererHeadLookSettings& settings,
              HeadLookController& controller);
    void ClearTarget(HeadLookController& controller);
    const base::Ref<ITarget>& Target() const noexcept { return m_target; }
    TargetingType Targeting() const noexcept { return m_targeting; }

private:
    struct LookTarget {
        base::Ref<ITarget> Target;
        engine::Handle<engine::SceneObject> Object; // the part that the character looks at
    };
    bool IsRetargetingRequired(const CharacterHuman& character,
                               const CharacterRendererHeadLookSettings& settings) const;
    void Update(const CharacterHuman& character, const CharacterRendererHeadLookSettings& settings,
                HeadLookController& controller);
    static LookTarget FindTarget(const CharacterHuman& character, const CharacterRendererHeadLookSettings& settings);

    float m_cooldownLeft = 0, m_targetUpdateTimeLeft = 0;
    base::Ref<ITarget> m_target;
    TargetingType m_targeting{};
};
