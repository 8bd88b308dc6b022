#pragma once

#include "engine/physics/Collider2D.h"
#include "engine/scene/Layers.h"

#include <span>

namespace engine {

struct RayHit2D {
    Handle<Collider2D> Collider;
    Vector2f Point;
};

/// Asks where flat colliders are, by x and y in the world. What a camera that looks along z has nearer comes first; at
/// the same distance, what is drawn later.
struct Physics2D {
    /// Fills the buffer with the first hits, and tells how many there are in it. Without a direction it asks for one
    /// point.
    static int32_t RayInto(Vector2f origin, Vector2f direction, float distance, LayerMask layers,
                           std::span<RayHit2D> buffer);
    static int32_t PointInto(Vector2f point, LayerMask layers, std::span<RayHit2D> buffer) {
        return RayInto(point, {}, 0, layers, buffer);
    }
};

}
