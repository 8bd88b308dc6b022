#pragma once

#include "core/events/Event.h"
#include "core/math/Quaternion.h"
#include "game/battle/Forward.h"

#include <string>

// The engine's side of a character: through these interfaces, the battle logic uses physics, navigation and animation.
// A character's Enabled and SceneObjectActiveSelf count requests: after being switched off twice, they have to be
// switched on twice.

namespace ZR_Core::AnimationSystem::Enums {

FLAGS(CollisionFlags, int32_t, None = 0, Sides = 1, Above = 2, Below = 4, CollidedSides = Sides, CollidedAbove = Above,
      CollidedBelow = Below)

}
namespace ZR_Core::Enums {

ENUM(NavMeshPathStatus, int32_t, PathComplete, PathPartial, PathInvalid)

}

namespace ZR_Core::Interfaces {

using AnimationSystem::Enums::CollisionFlags;

/// The collider of a character, a ship or a breakable object.
struct ICollider {
    virtual ~ICollider() = default;
    ActionNative<Character&> EventTriggerCharacterEnter;
    ActionNative<Character&> EventTriggerCharacterExit;
    virtual Vector3f Position() const = 0;
    /// Moves the object immediately, ignoring obstacles.
    virtual void SetPosition(Vector3f position) = 0;
    virtual Quaternion Rotation() const = 0;
    virtual void SetRotation(Quaternion rotation) = 0;
    virtual bool Enabled() const = 0;
    virtual void SetEnabled(bool enabled) = 0;
};

/// Knows where the attachment points on a character's body are.
struct ICharacterTagContainer {
    virtual ~ICharacterTagContainer() = default;
    virtual Vector3f GetPositionByTag(CharacterTags tag) const = 0;
};

struct ICharacterController : ICollider, ICharacterTagContainer {
    /// Answers GetPositionByTag while the character is displayed. Set by the code that displays it.
    base::Ptr<ICharacterTagContainer> ExternalTagContainer;

    virtual bool SceneObjectActiveSelf() const = 0;
    virtual void SetSceneObjectActiveSelf(bool active) = 0;
    virtual bool SceneObjectActiveInHierarchy() const = 0;
    virtual CollisionFlags collisionFlags() const = 0;
    virtual Vector3f center() const = 0;
    virtual void SetCenter(Vector3f center) = 0;
    virtual bool detectCollisions() const = 0;
    virtual void SetDetectCollisions(bool detect) = 0;
    virtual float height() const = 0;
    virtual void SetHeight(float height) = 0;
    /// True if the last move touched the ground.
    virtual bool isGrounded() const = 0;
    virtual float radius() const = 0;
    virtual void SetRadius(float radius) = 0;
    virtual float slopeLimit() const = 0;
    virtual void SetSlopeLimit(float degrees) = 0;
    virtual float stepOffset() const = 0;
    virtual void SetStepOffset(float offset) = 0;
    virtual Vector3f velocity() const = 0;
    virtual Vector3f forward() const = 0;
    virtual Vector3f right() const = 0;
    /// Slides along obstacles. The position is up to date when this returns.
    virtual CollisionFlags Move(Vector3f motion) = 0;
    virtual bool SimpleMove(Vector3f speed) = 0;
    virtual void IgnoreCollision(ICharacterController& other, bool ignore) = 0;
};

/// Finds the way for a character. While disabled, the agent ignores commands, and they return false.
struct INavMeshAgent {
    virtual ~INavMeshAgent() = default;
    virtual void ResetPath() = 0;
    /// The path may be found later.
    virtual bool SetDestination(Vector3f target) = 0;
    virtual bool Warp(Vector3f newPosition) = 0;
    virtual bool IsPathStale() const = 0;
    virtual NavMeshPathStatus PathStatus() const = 0;
    virtual bool PathPending() const = 0;
    virtual float StoppingDistance() const = 0;
    virtual float Speed() const = 0;
    virtual void SetSpeed(float speed) = 0;
    virtual Vector3f Velocity() const = 0;
    virtual void SetVelocity(Vector3f velocity) = 0;
    virtual float AngularSpeed() const = 0;
    virtual void SetAngularSpeed(float speed) = 0;
    virtual float Radius() const = 0;
    virtual void SetRadius(float radius) = 0;
    virtual bool HasPath() const = 0;
    /// True if the agent moves the body itself.
    virtual bool UpdatePosition() const = 0;
    virtual void SetUpdatePosition(bool update) = 0;
    virtual bool UpdateRotation() const = 0;
    virtual void SetUpdateRotation(bool update) = 0;
    /// The direction in which the agent is steering.
    virtual Vector3f Forward() const = 0;
    virtual Vector3f Position() const = 0;
    virtual Vector3f Destination() const = 0;
    virtual Vector3f NextPosition() const = 0;
    virtual void SetNextPosition(Vector3f position) = 0;
    virtual Quaternion Rotation() const = 0;
    virtual void SetRotation(Quaternion rotation) = 0;
    virtual bool HasPartialPath() const = 0;
    virtual bool Stopped() const = 0;
    virtual void SetStopped(bool stopped) = 0;
    virtual bool Enabled() const = 0;
    virtual void SetEnabled(bool enabled) = 0;
    virtual int32_t EnabledCounter() const = 0;
    virtual void SetEnabledCounter(int32_t counter) = 0;
    virtual int32_t AvoidancePriority() const = 0;
    virtual void SetAvoidancePriority(int32_t priority) = 0;
    /// Finds the path immediately, and returns false if there is none. If the target can't be reached, the path leads
    /// to the nearest point within 12 m.
    virtual bool ForceCalculatePath(Vector3f targetPos) = 0;
    virtual void EnableWalkableArea() = 0;
};

struct IAnimationCurve {
    virtual ~IAnimationCurve() = default;
    virtual float FirstKeyValue() const = 0;
    virtual float LastKeyValue() const = 0;
    virtual float Duration() const = 0; ///< seconds from the first key to the last
    virtual int32_t Length() const = 0; ///< the number of keys
    virtual float Evaluate(float time) const = 0;
};

/// The movement of an animation over time: to the right, forward, and the rotation in degrees.
struct ICharacterArrow {
    virtual ~ICharacterArrow() = default;
    virtual const std::string& Name() const = 0;
    virtual const std::string& AnimName() const = 0; ///< the name of the animation clip
    virtual const IAnimationCurve& PositionX() const = 0;
    virtual const IAnimationCurve& PositionZ() const = 0;
    virtual const IAnimationCurve& Rotation() const = 0;
};

struct ICharacterArrowManager {
    virtual ~ICharacterArrowManager() = default;
    virtual void Unload() = 0;
    /// Returns null for an unknown name. Arrows that are still referenced stay valid after Unload.
    virtual base::Ref<const ICharacterArrow> GetCharArrow(const std::string& name) = 0;
};

}

using ZR_Core::AnimationSystem::Enums::CollisionFlags;
using ZR_Core::Interfaces::IAnimationCurve;
using ZR_Core::Interfaces::ICharacterArrowManager;
using ZR_Core::Interfaces::ICharacterTagContainer;
using ZR_Core::Interfaces::ICollider;
