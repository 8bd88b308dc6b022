/*
 * Evaluates a Bézier curve of any degree: a position is the sum of all points, each multiplied by
 * its weight from GetBezierBasis. Rotations don't use these weights, only the neighbouring points.
 */
#include "ui/places/BezierCurve.h"

#include "base/Describe.h"

DESCRIBE(BezierCurve, Base<engine::Component>, m_points)

Vector3f BezierCurve::GetPosition(float t) const {
    Vector3f position;
    for (int32_t i = 0; i < m_points.Count(); ++i) position += GetBezierBasis(i, t) * m_points[i]->Position();
    return position;
}

Vector3f BezierCurve::GetLocalPosition(float t) const {
    Vector3f position;
    for (int32_t i = 0; i < m_points.Count(); ++i) position += GetBezierBasis(i, t) * m_points[i]->LocalPosition();
    return position;
}

float BezierCurve::GetBezierBasis(int32_t point, float t) const {
    const int32_t last = m_points.Count() - 1;
    float binomial = 1;
    // Builds the binomial coefficient step by step, without factorials. For point 2 of 4, last is
    // 3 and the value goes from 1 to 2 to 3.
    for (int32_t i = 1; i <= point; ++i) binomial = binomial * float(last - point + i) / float(i);
    return binomial * std::pow(t, float(point)) * std::pow(1 - t, float(last - point));
}

Quaternion BezierCurve::GetRotation(float t) const {
    if (m_points.empty()) return Quaternion::identity;
    // Clamped so that the indices stay within the list. With 3 points, t = 0.25 gives 0.5, between
    // points 0 and 1; t = 0.5 gives exactly 1, so that point's own rotation is returned.
    const float position = Mathf::Clamp01(t) * float(m_points.Count() - 1);
    const auto rotationOf = [&](float point) { return m_points[int32_t(point)]->Rotation(); };
    // Always the average of both rotations, no matter which point is nearer.
    return Quaternion::SLerpUnclamped(rotationOf(std::floor(position)), rotationOf(std::ceil(position)), 0.5f);
}
