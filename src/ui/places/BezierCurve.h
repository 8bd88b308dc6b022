#pragma once

#include "engine/scene/SceneObject.h"

/// A smooth line through the scene, from the first of its points to the last. Those between draw it towards them.
class BezierCurve final : public engine::Component {
public:
    const BXList<engine::Handle<engine::SceneObject>>& Points() const noexcept { return m_points; }

    // All from 0 to 1 along it.

    Vector3f GetPosition(float t) const;
    /// In the space of the points' parents.
    Vector3f GetLocalPosition(float t) const;
    /// In the middle between those of the nearest points, so it jumps from one point to the next.
    Quaternion GetRotation(float t) const;
    /// How much that point counts there. All together count 1.
    float GetBezierBasis(int32_t point, float t) const;
    RECORD(BezierCurve)

private:
    BXList<engine::Handle<engine::SceneObject>> m_points;
};
