#pragma once

#include "engine/scene/SceneObject.h"

class Character;

/// What shows a fighter, as his plates see it: they hang on it.
struct IHealthBarOwner {
    virtual ~IHealthBarOwner() = default;
    virtual ::Character& ShownCharacter() const = 0;
    virtual engine::Handle<engine::SceneObject> HealthBarTag() const = 0; ///< above his head
    virtual engine::Handle<engine::SceneObject> FlagTag() const = 0;      ///< where numbers rise from
    virtual bool HidesHealthBar() const { return false; }
    virtual bool HidesName() const { return false; }
    virtual bool IsDrawn() const = 0;
};
