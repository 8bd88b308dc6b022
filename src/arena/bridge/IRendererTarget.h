#pragma once

#include "game/battle/session/ITarget.h"

// The object that a collider in a battle belongs to. Implemented by components on the collider's parent.

/// The renderer of an object that can be aimed at.
struct IRendererTarget {
    virtual ~IRendererTarget() = default;
    virtual base::Ptr<ITarget> Target() const = 0;
    virtual bool CannotBeTargetedManually() const { return false; }
};

/// The renderer of the door of a building that can be robbed.
struct IDoorRenderer {
    virtual ~IDoorRenderer() = default;
    virtual RobBuilding& Building() const = 0;
    virtual base::Ref<ITarget> SceneObject() const = 0; ///< the door as a target
};
