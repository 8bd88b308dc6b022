#pragma once

#include "core/math/Vector3f.h"

namespace BX::Core {

/// A rotation; W is the scalar part.
struct Quaternion {
    float X = 0, Y = 0, Z = 0, W = 0;

    static const Quaternion identity;

    constexpr Quaternion() = default;
    constexpr Quaternion(float x, float y, float z, float w) : X(x), Y(y), Z(z), W(w) {}
    constexpr Quaternion(Vector3f xyz, float w) : X(xyz.X), Y(xyz.Y), Z(xyz.Z), W(w) {}

    constexpr Vector3f XYZ() const { return {X, Y, Z}; }

    /// A rotation by `angle` degrees about `axis`, which must have length 1.
    static Quaternion AngleAxis(float angle, Vector3f axis);
    /// Turns the z axis to `forward` and the y axis as close to `up` as possible.
    static Quaternion LookRotation(Vector3f forward, Vector3f up = Vector3f::up);
    /// The angle between two rotations in degrees.
    static float Angle(Quaternion a, Quaternion b);
    static Quaternion RotateTowards(Quaternion from, Quaternion to, float maxDegreesDelta);
    /// Interpolates between the rotations; `t` may be outside of 0 to 1.
    static Quaternion SLerpUnclamped(Quaternion a, Quaternion b, float t);

    static constexpr float Dot(Quaternion a, Quaternion b) { return a.X * b.X + a.Y * b.Y + a.Z * b.Z + a.W * b.W; }
    float Length() const { return std::sqrt(Dot(*this, *this)); }
    /// The length must not be 0.
    static Quaternion Normalize(Quaternion q) { return q * (1 / q.Length()); }

    /// Rotates by `rhs` first, then by `lhs`.
    friend Quaternion operator*(Quaternion lhs, Quaternion rhs);
    friend Vector3f operator*(Quaternion rotation, Vector3f point);
    friend constexpr Quaternion operator*(Quaternion q, float d) { return {q.X * d, q.Y * d, q.Z * d, q.W * d}; }
    friend constexpr Quaternion operator+(Quaternion a, Quaternion b) {
        return {a.X + b.X, a.Y + b.Y, a.Z + b.Z, a.W + b.W};
    }
    friend constexpr Quaternion operator-(Quaternion q) { return {-q.X, -q.Y, -q.Z, -q.W}; }

    /// True if all components are exactly the same.
    bool Equals(Quaternion other) const;
    int32_t GetHashCode() const;

    WIRE_RECORD(Quaternion)
};
inline constexpr Quaternion Quaternion::identity{0, 0, 0, 1};

}

using BX::Core::Quaternion;
