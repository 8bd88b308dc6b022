#include "core/math/Rotation.h"

namespace BX::Core {

Quaternion FromEulerAngles(Vector3f degrees) {
    const auto turn = [](float angle, Vector3f axis) { return Quaternion::AngleAxis(angle, axis); };
    return turn(degrees.Y, Vector3f::up) * turn(degrees.X, Vector3f::right) * turn(degrees.Z, Vector3f::forward);
}

/// The angle of a direction in a plane, from 0 to below 360 degrees.
static float AngleOf(float sine, float cosine) {
    const float degrees = std::atan2(sine, cosine) * Mathf::Rad2Deg;
    const float positive = degrees < 0 ? degrees + 360 : degrees;
    return positive < 360 ? positive : 0; // a tiny negative angle is rounded to 360
}

Vector3f ToEulerAngles(Quaternion rotation) {
    const Vector3f right = rotation * Vector3f::right, up = rotation * Vector3f::up,
                   forward = rotation * Vector3f::forward;
    const float level = std::hypot(forward.X, forward.Z);
    const float pitch = AngleOf(-forward.Y, level);
    // Gimbal lock: looking straight up or down, yaw and roll have the same axis. All of the rotation becomes yaw.
    if (level < 0.00001f) return {pitch, AngleOf(-right.Z, right.X), 0};
    return {pitch, AngleOf(forward.X, forward.Z), AngleOf(right.Y, up.Y)};
}

Vector3f Slerp(Vector3f from, Vector3f to, float t) {
    t = Mathf::Clamp01(t);
    const Vector3f a = from.normalized(), b = to.normalized();
    Vector3f axis = Vector3f::Cross(a, b);
    const float sine = axis.magnitude(), cosine = Vector3f::Dot(a, b);
    if (sine < 0.0001f) { // parallel or opposite
        if (cosine >= 0) return Vector3f::Lerp(from, to, t);
        // Upright characters turn around on the spot instead of flipping over.
        axis = std::abs(a.Z) > 0.7f ? Vector3f(0, -a.Z, a.Y) : Vector3f(-a.Y, a.X, 0);
    }
    const float degrees = std::atan2(sine, cosine) * Mathf::Rad2Deg;
    const float length = from.magnitude() * (1 - t) + to.magnitude() * t;
    return Quaternion::AngleAxis(degrees * t, axis.normalized()) * a * length;
}

}
