#pragma once

#include "game/battle/session/ITarget.h"

// What fingers and mouse meet in a battle. Components implement these, on the parent of the collider that was hit.

/// What shows something that can be aimed at.
struct IRendererTarget {
    virtual ~IRendererTarget() = default;
    virtual base::Ptr<ITarget> Target() const = 0;
    virtual bool CannotBeTargetedManually() const { return false; }
};

/// What shows the door of a house that can be robbed.
struct IDoorRenderer {
    virtual ~IDoorRenderer() = default;
    virtual RobBuilding& Building() const = 0;
    virtual base::Ref<ITarget> SceneObject() const = 0;
};
