#pragma once

#include "core/math/Quaternion.h"

namespace engine {

/// An affine transformation, which rotates, scales and moves points: a 4 x 4 matrix without its last row.
struct Affine {
    Vector3f X = Vector3f::right; // the transformed axes
    Vector3f Y = Vector3f::up;
    Vector3f Z = Vector3f::forward;
    Vector3f Origin;

    static Affine From(Vector3f position, Quaternion rotation, Vector3f scale);

    constexpr Vector3f Direction(Vector3f v) const { return X * v.X + Y * v.Y + Z * v.Z; }
    constexpr Vector3f Point(Vector3f v) const { return Direction(v) + Origin; }
    /// If there is no inverse, as with a scale of 0, all members are zero.
    Affine Inverse() const;
    /// Applies rhs first, then lhs.
    friend constexpr Affine operator*(const Affine& lhs, const Affine& rhs) {
        return {lhs.Direction(rhs.X), lhs.Direction(rhs.Y), lhs.Direction(rhs.Z), lhs.Point(rhs.Origin)};
    }
};

/// The inverse of a normalised rotation.
constexpr Quaternion Inverse(Quaternion rotation) { return {-rotation.X, -rotation.Y, -rotation.Z, rotation.W}; }

}
