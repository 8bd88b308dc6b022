#pragma once

#include "base/Errors.h"
#include "core/events/Event.h"
#include "core/math/Quaternion.h"
#include "game/battle/Forward.h"

#include <string>

namespace ZR_Core::Interfaces {

/// The UID that means "no target".
constexpr uint32_t NoUID = 0xFFFFFFFF;

struct ISceneObject {
    virtual ~ISceneObject() = default;
    virtual Vector3f Position() const = 0;
    virtual Quaternion Rotation() const = 0;
};

/// The data that a new battle object is created from: a point in the scene, or a record that was received or stored.
struct IConfigurationPoint {
    virtual ~IConfigurationPoint() = default;
};

struct ITargetConfigurationPoint : IConfigurationPoint {
    /// The UID that the target has to get; NoUID assigns the next free one.
    virtual uint32_t GetUID() const = 0;
};

struct IConfigurationInitable {
    virtual ~IConfigurationInitable() = default;
    /// Throws InvalidCastException for a point of the wrong type.
    virtual void Init(IConfigurationPoint& configPoint) = 0;
    virtual void DeInit() = 0;
};

/// Casts the point to a specific type.
template <class T> T& PointAs(IConfigurationPoint& point) {
    if (T* specificPoint = dynamic_cast<T*>(&point)) return *specificPoint;
    throw base::InvalidCastException("An object of a battle got the wrong type of configuration point.");
}

/// Everything that can be targeted.
class ITarget : public base::Object, public ISceneObject {
public:
    virtual uint32_t UID() const = 0;
    virtual void SetUID(uint32_t uid) = 0;
    /// The point where weapons thrown at the target land.
    virtual Vector3f HitPosition() const = 0;
    virtual ::TargetType TargetType() const = 0;
    /// True for a point on the ground.
    virtual bool IsTerrain() const = 0;
    /// True if it can be targeted now.
    virtual bool IsValid() const = 0;
    virtual bool HasValidPosition() const = 0;
    /// True if the character can use it now.
    virtual bool IsInteractableBy(const Character& character) const = 0;
    /// True if the character can use it now or after a cooldown.
    virtual bool IsPossibleToInteractBy(const Character& character) const = 0;
    virtual bool Equals(const ITarget& other) const { return this == &other; }
    /// The name used in logs.
    virtual std::string ToString() const = 0;
};

/// A target that can have guards. The event is raised when they have to defend it.
struct ITargetGroupDefend {
    virtual ~ITargetGroupDefend() = default;
    ActionNative<ITargetGroupDefend&> EventDefenseTriggered;
};

}

using ZR_Core::Interfaces::IConfigurationInitable;
using ZR_Core::Interfaces::IConfigurationPoint;
using ZR_Core::Interfaces::ISceneObject;
using ZR_Core::Interfaces::ITargetConfigurationPoint;
using ZR_Core::Interfaces::ITargetGroupDefend;
using ZR_Core::Interfaces::NoUID;
using ZR_Core::Interfaces::PointAs;
