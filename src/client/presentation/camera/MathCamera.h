#pragma once

#include "core/math/Vector3f.h"

/// The area that a camera sees, regardless of heights: a wedge in the horizontal plane, along the camera's heading.
class MathCamera {
public:
    MathCamera() = default;
    MathCamera(float aspect, float fieldOfView)
        : m_vertical(EulerToRadian(fieldOfView)), m_horizontal(2 * std::atan(std::tan(m_vertical / 2) * aspect)) {}

    // In radians.
    float VerticalCameraAngle() const noexcept { return m_vertical; }
    float HorizontalCameraAngle() const noexcept { return m_horizontal; }

    /// How far the camera has to move back to see the point; 0 if it sees it already.
    float GetCameraDeviation(Vector3f enemyPos, Vector3f cameraPos, Vector3f eulerCameraAngle) const {
        return GetCameraDeviationWithoutCameraRotate(RotatePoint(enemyPos - cameraPos, eulerCameraAngle.Y));
    }
    /// Like GetCameraDeviation, for a camera at the origin that looks along z.
    float GetCameraDeviationWithoutCameraRotate(Vector3f enemyPos) const {
        return std::max(std::abs(enemyPos.X) * GetKoef() - enemyPos.Z, 0.0f);
    }
    /// Converts a point from world space to the axes of a camera with that heading.
    static Vector3f RotatePoint(Vector3f point, float heading) {
        const float c = std::cos(EulerToRadian(heading)), s = std::sin(EulerToRadian(heading));
        return {point.X * c - point.Z * s, 0, point.Z * c + point.X * s};
    }
    /// The slope of the right edge of the wedge; the left one has the opposite slope.
    float GetKoef() const { return std::tan((Pi - m_horizontal) * 0.5f); }
    static constexpr float EulerToRadian(float angle) { return angle * Pi / 180; }
    static constexpr float RadianToEuler(float angle) { return angle * 180 / Pi; }

private:
    static constexpr float Pi = 3.1415927f;
    float m_vertical = 0, m_horizontal = 0;
};
