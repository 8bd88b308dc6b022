#pragma once

#include "engine/render/Terrain.h"

/// Returns the position, with its height replaced by that of the terrain.
inline Vector3f OnGround(Vector3f position) {
    position.Y = engine::Terrain::Active()->HeightAt(position);
    return position;
}
inline Vector3f OnGround(float x, float z) { return OnGround({x, 0, z}); }
