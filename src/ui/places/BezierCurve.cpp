#include "ui/places/BezierCurve.h"

#include "base/Describe.h"

DESCRIBE(BezierCurve, Base<engine::Component>, _points)

Vector3f BezierCurve::GetPosition(float t) const {
    BXList<Vector3f> points;
    for (const auto& point : _points) points.Add(point->Position());
    for (int32_t left = points.Count(); left > 1; left--)
        for (int32_t i = 0; i + 1 < left; i++) points[i] = Vector3f::Lerp(points[i], points[i + 1], t);
    return points[0];
}
