#pragma once

#include "engine/physics/Collider2D.h"
#include "engine/scene/Layers.h"

#include <span>

namespace engine {

struct RayHit2D {
    Handle<Collider2D> Collider;
    Vector2f Point;
};

/// Queries for 2D colliders, by x and y in world space. Hits are sorted by their distance from a camera that looks
/// along z; at the same distance, the one that is drawn on top comes first.
struct Physics2D {
    /// Writes the first hits to the buffer and returns their number. If the direction is zero, tests a single point.
    static int32_t RayInto(Vector2f origin, Vector2f direction, float distance, LayerMask layers,
                           std::span<RayHit2D> buffer);
    static int32_t PointInto(Vector2f point, LayerMask layers, std::span<RayHit2D> buffer) {
        return RayInto(point, {}, 0, layers, buffer);
    }
};

}
