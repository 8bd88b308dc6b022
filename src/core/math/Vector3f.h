#pragma once

#include "base/Record.h"
#include "core/math/Mathf.h"

#include <string>
#include <string_view>

namespace BX::Core {

/// A position, direction or size, in the game's rules and in the engine. +X is right, +Y up, +Z forward; angles are in
/// degrees.
struct Vector3f {
    float X = 0, Y = 0, Z = 0;

    static const Vector3f zero, forward, up, down, right;

    constexpr float sqrMagnitude() const { return X * X + Y * Y + Z * Z; }
    float magnitude() const { return std::sqrt(sqrMagnitude()); }
    static constexpr float SqrMagnitude(Vector3f a) { return a.sqrMagnitude(); }
    static float Magnitude(Vector3f a) { return a.magnitude(); }

    /// Returns the same direction with length 1, or zero if the vector is too short to have a direction.
    static Vector3f Normalize(Vector3f value) {
        const float length = value.magnitude();
        return length > 0.00001f ? value / length : Vector3f();
    }
    Vector3f normalized() const { return Normalize(*this); }
    void Normalize() { *this = Normalize(*this); }

    static float Distance(Vector3f a, Vector3f b) { return (a - b).magnitude(); }
    static constexpr float Dot(Vector3f lhs, Vector3f rhs) { return lhs.X * rhs.X + lhs.Y * rhs.Y + lhs.Z * rhs.Z; }
    static constexpr Vector3f Cross(Vector3f lhs, Vector3f rhs) {
        return {lhs.Y * rhs.Z - lhs.Z * rhs.Y, lhs.Z * rhs.X - lhs.X * rhs.Z, lhs.X * rhs.Y - lhs.Y * rhs.X};
    }
    /// From 0 to 180 degrees, or 90 if one of the vectors has no direction.
    static float Angle(Vector3f from, Vector3f to);
    /// Like Mathf::Clamp, but checks `max` first. This matters only if `min` is greater than `max`.
    static constexpr float Clamp(float value, float min, float max) {
        return value >= max ? max : value <= min ? min : value;
    }
    /// Linear interpolation. `t` is clamped to 0 to 1.
    static constexpr Vector3f Lerp(Vector3f from, Vector3f to, float t) {
        return from + (to - from) * Mathf::Clamp01(t);
    }
    /// Normalises both vectors and makes the tangent orthogonal to the normal, in the plane of the two.
    static void OrthoNormalize(Vector3f& normal, Vector3f& tangent);

    friend constexpr Vector3f operator+(Vector3f a, Vector3f b) { return {a.X + b.X, a.Y + b.Y, a.Z + b.Z}; }
    friend constexpr Vector3f operator-(Vector3f a, Vector3f b) { return {a.X - b.X, a.Y - b.Y, a.Z - b.Z}; }
    friend constexpr Vector3f operator-(Vector3f a) { return {-a.X, -a.Y, -a.Z}; }
    friend constexpr Vector3f operator*(Vector3f a, float d) { return {a.X * d, a.Y * d, a.Z * d}; }
    friend constexpr Vector3f operator*(float d, Vector3f a) { return a * d; }
    friend constexpr Vector3f operator/(Vector3f a, float d) { return {a.X / d, a.Y / d, a.Z / d}; }
    Vector3f& operator+=(Vector3f other) { return *this = *this + other; }
    Vector3f& operator-=(Vector3f other) { return *this = *this - other; }
    Vector3f& operator*=(float d) { return *this = *this * d; }

    // Points are equal if their distance is less than 0.00001. If a component is NaN, both operators return false.
    friend constexpr bool operator==(Vector3f a, Vector3f b) { return (a - b).sqrMagnitude() < SquaredTolerance; }
    friend constexpr bool operator!=(Vector3f a, Vector3f b) { return (a - b).sqrMagnitude() >= SquaredTolerance; }
    /// True if all components are exactly the same.
    bool Equals(Vector3f other) const;
    int32_t GetHashCode() const;

    /// Returns "(1.0, 2.5, 0.0)", or the components in the given format.
    std::string ToString(std::string_view format = "F1") const;
    WIRE_RECORD(Vector3f)

private:
    static constexpr float SquaredTolerance = 9.9999994e-11f; // 0.00001f squared
};
inline constexpr Vector3f Vector3f::zero{0, 0, 0};
inline constexpr Vector3f Vector3f::forward{0, 0, 1};
inline constexpr Vector3f Vector3f::up{0, 1, 0};
inline constexpr Vector3f Vector3f::down{0, -1, 0};
inline constexpr Vector3f Vector3f::right{1, 0, 0};

}

using BX::Core::Vector3f;
