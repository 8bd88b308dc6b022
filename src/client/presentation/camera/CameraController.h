#pragma once

#include "engine/scene/SceneObject.h"

/// On the root of a camera's template: moves the camera while it is the main one.
class CameraController : public engine::Component {
public:
    virtual void Tick() {}
    virtual void LateTick() {}
    /// Goes where the other object is.
    virtual void SetTransform(const engine::SceneObject& objectFrom);
    RECORD(CameraController)
};
