#pragma once

#include "engine/scene/SceneObject.h"

/// A smooth curve from the first of its points to the last. The points in between pull it towards them.
class BezierCurve final : public engine::Component {
public:
    const BXList<engine::Handle<engine::SceneObject>>& Points() const noexcept { return m_points; }

    // In all functions, `t` goes from 0 at the start to 1 at the end.

    Vector3f GetPosition(float t) const;
    /// In the local space of the points' parents.
    Vector3f GetLocalPosition(float t) const;
    /// The average rotation of the two nearest points, so it changes abruptly at each point.
    Quaternion GetRotation(float t) const;
    /// The weight of a point at `t`. The sum of all weights is 1.
    float GetBezierBasis(int32_t point, float t) const;
    RECORD(BezierCurve)

private:
    BXList<engine::Handle<engine::SceneObject>> m_points;
};
