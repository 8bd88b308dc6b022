/*
 * Builds the matrices that take points to clip space, and combines and applies them. Points are
 * column vectors, so the last row yields w, by which Project divides.
 */
#include "engine/render/Matrix.h"

#include <cmath>

namespace engine {

Matrix Matrix::From(const Affine& affine) {
    const auto& [x, y, z, origin] = affine;
    return {{x.X, x.Y, x.Z, 0, y.X, y.Y, y.Z, 0, z.X, z.Y, z.Z, 0, origin.X, origin.Y, origin.Z, 1}};
}

Matrix Matrix::Perspective(float fieldOfView, float aspect, float near, float far) {
    const float scale = 1 / std::tan(fieldOfView / 2 / Mathf::Rad2Deg);
    // With near 1 and far 3, depth is 2 and shift -3. As w equals z, z = 1 gives -1 / 1 = -1 and z
    // = 3 gives 3 / 3 = 1.
    const float depth = (far + near) / (far - near), shift = -2 * far * near / (far - near);
    return {{scale / aspect, 0, 0, 0, 0, scale, 0, 0, 0, 0, depth, 1, 0, 0, shift, 0}};
}

Matrix Matrix::Orthographic(float halfHeight, float aspect, float near, float far) {
    const float depth = 2 / (far - near), shift = -(far + near) / (far - near);
    return {{1 / (halfHeight * aspect), 0, 0, 0, 0, 1 / halfHeight, 0, 0, 0, 0, depth, 0, 0, 0, shift, 1}};
}

Matrix operator*(const Matrix& lhs, const Matrix& rhs) {
    Matrix product;
    for (int column = 0; column < 4; ++column)
        for (int row = 0; row < 4; ++row)
            for (int i = 0; i < 4; ++i) product.At(row, column) += lhs.At(row, i) * rhs.At(i, column);
    return product;
}

Vector3f Matrix::Project(Vector3f point) const {
    const auto row = [&](int i) { return At(i, 0) * point.X + At(i, 1) * point.Y + At(i, 2) * point.Z + At(i, 3); };
    const float w = row(3);
    // After Perspective, a point behind the camera has a negative w, which flips x and y. The test
    // avoids dividing by zero in the camera's own plane.
    return Vector3f(row(0), row(1), row(2)) / (w == 0 ? 1 : w);
}

}
