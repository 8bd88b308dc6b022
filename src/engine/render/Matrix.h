#pragma once

#include "engine/scene/Affine.h"

#include <array>

namespace engine {

/// From the world to the picture, with perspective: 4 x 4, column by column, as shaders read it. Depth goes from -1,
/// near, to 1, far.
struct Matrix {
    std::array<float, 16> Columns{};

    bool operator==(const Matrix&) const = default;
    static Matrix From(const Affine& affine);
    /// Angles in degrees, the picture's width as a share of its height.
    static Matrix Perspective(float fieldOfView, float aspect, float near, float far);
    /// `height` is half of what the picture shows.
    static Matrix Orthographic(float height, float aspect, float near, float far);

    float& At(int row, int column) { return Columns[column * 4 + row]; }
    float At(int row, int column) const { return Columns[column * 4 + row]; }
    /// First rhs, then lhs.
    friend Matrix operator*(const Matrix& lhs, const Matrix& rhs);
    /// X and y from -1 to 1, and the depth.
    Vector3f Project(Vector3f point) const;
};

/// The points with Dot(Normal, point) + Distance >= 0 lie on its inner side.
struct Plane {
    Vector3f Normal;
    float Distance = 0;
    float DistanceTo(Vector3f point) const { return Vector3f::Dot(Normal, point) + Distance; }
};

}
