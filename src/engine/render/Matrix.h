#pragma once

#include "engine/scene/Affine.h"

#include <array>

namespace engine {

/// A 4 x 4 matrix in column-major order, as shaders expect it. In clip space, depth goes from -1, near, to 1, far.
struct Matrix {
    std::array<float, 16> Columns{};

    bool operator==(const Matrix&) const = default;
    static Matrix From(const Affine& affine);
    /// The angle is in degrees. The aspect is the width divided by the height.
    static Matrix Perspective(float fieldOfView, float aspect, float near, float far);
    static Matrix Orthographic(float halfHeight, float aspect, float near, float far);

    float& At(int row, int column) { return Columns[column * 4 + row]; }
    float At(int row, int column) const { return Columns[column * 4 + row]; }
    /// Applies rhs first, then lhs.
    friend Matrix operator*(const Matrix& lhs, const Matrix& rhs);
    /// Returns x and y from -1 to 1, and the depth.
    Vector3f Project(Vector3f point) const;
};

/// Points with Dot(Normal, point) + Distance >= 0 are on its inner side.
struct Plane {
    Vector3f Normal;
    float Distance = 0;
    float DistanceTo(Vector3f point) const { return Vector3f::Dot(Normal, point) + Distance; }
};

}
