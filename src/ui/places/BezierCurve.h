#pragma once

#include "engine/scene/SceneObject.h"

/// A smooth line through the scene, from the first of its points to the last. Those between draw it towards them.
class BezierCurve final : public engine::Component {
public:
    /// From 0 to 1 along it.
    Vector3f GetPosition(float t) const;
    RECORD(BezierCurve)

private:
    BXList<engine::Handle<engine::SceneObject>> _points;
};
