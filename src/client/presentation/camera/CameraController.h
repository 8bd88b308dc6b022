#pragma once

#include "engine/scene/SceneObject.h"

/// On the root of a camera's template: moves the camera while it is the main one.
class CameraController : public engine::Component {
public:
    virtual void Tick() {}
    virtual void LateTick() {}
    /// Gives the camera the position and rotation of the given object.
    virtual void SetTransform(const engine::SceneObject& objectFrom);
    RECORD(CameraController)
};
