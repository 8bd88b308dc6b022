/*
 * Builds a transformation from position, rotation and scale, and inverts one using cross products
 * of its axes.
 */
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
    // Direction ignores the origin, so it can be used before this is set. The inverse then maps
    // the old origin to zero.
    inverse.Origin = -inverse.Direction(Origin);
    return inverse;
}

}
