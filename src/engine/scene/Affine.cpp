#include "engine/scene/Affine.h"

namespace engine {

Affine Affine::From(Vector3f position, Quaternion rotation, Vector3f scale) {
    return {rotation * Vector3f::right * scale.X, rotation * Vector3f::up * scale.Y,
            rotation * Vector3f::forward * scale.Z, position};
}

Affine Affine::Inverse() const {
    const Vector3f yz = Vector3f::Cross(Y, Z), zx = Vector3f::Cross(Z, X), xy = Vector3f::Cross(X, Y);
    const float volume = Vector3f::Dot(X, yz);
    if (volume == 0) return {{}, {}, {}, {}};
    const float by = 1 / volume;
    Affine inverse{
        Vector3f(yz.X, zx.X, xy.X) * by, Vector3f(yz.Y, zx.Y, xy.Y) * by, Vector3f(yz.Z, zx.Z, xy.Z) * by, {}};
    inverse.Origin = -inverse.Direction(Origin);
    return inverse;
}

Quaternion FromEulerAngles(Vector3f degrees) {
    const auto turn = [](float angle, Vector3f axis) { return Quaternion::AngleAxis(angle, axis); };
    return turn(degrees.Y, Vector3f::up) * turn(degrees.X, Vector3f::right) * turn(degrees.Z, Vector3f::forward);
}

/// The angle of a direction in a plane, from 0 to 360.
static float AngleOf(float sine, float cosine) {
    const float degrees = std::atan2(sine, cosine) * Mathf::Rad2Deg;
    const float positive = degrees < 0 ? degrees + 360 : degrees;
    return positive < 360 ? positive : 0; // just below 0 rounds to 360
}

Vector3f ToEulerAngles(Quaternion rotation) {
    const Vector3f right = rotation * Vector3f::right, up = rotation * Vector3f::up,
                   forward = rotation * Vector3f::forward;
    const float level = std::hypot(forward.X, forward.Z);
    const float pitch = AngleOf(-forward.Y, level);
    // Straight up or down, yaw and roll turn about the same line: all of it is yaw.
    if (level < 0.00001f) return {pitch, AngleOf(-right.Z, right.X), 0};
    return {pitch, AngleOf(forward.X, forward.Z), AngleOf(right.Y, up.Y)};
}

}
