#pragma once

#include "base/Enum.h"
#include "engine/physics/Collider.h"

namespace engine {

/// The sides of a capsule that have hit something.
FLAGS(CollisionSides, int32_t, None = 0, Sides = 1, Above = 2, Below = 4)

/// A character controller: a capsule that slides along walls and climbs slopes and steps. Only SimpleMove applies
/// gravity.
class CapsuleMover : public CapsuleCollider {
public:
    float SlopeLimit = 45;   // in degrees; steeper surfaces are walls
    float StepHeight = 0.3f; // lower obstacles are climbed
    /// Whether other movers collide with it.
    bool StopsOthers = true;

    bool IsUpright() const override { return true; }

    /// Moves the capsule immediately, and returns the sides that were hit.
    CollisionSides Move(Vector3f by);
    /// Moves with a horizontal speed, and applies gravity. Returns true if it is standing on the ground.
    bool SimpleMove(Vector3f metresPerSecond);
    // The results of the last Move:
    CollisionSides Sides() const noexcept { return m_sides; }
    bool IsGrounded() const noexcept { return HasAnyFlag(m_sides, CollisionSides::Below); }
    Vector3f Velocity() const noexcept { return m_velocity; }
    RECORD(CapsuleMover)

private:
    struct Hit {
        float Fraction; // of the sweep, before the hit
        Vector3f Point, Normal;
    };
    std::optional<Hit> Sweep(Vector3f from, Vector3f by) const;
    bool IsWalkable(const Hit& hit, float highestStep) const;
    Vector3f Walk(Vector3f start, Vector3f by, float rise);
    Vector3f Slide(Vector3f from, Vector3f by, float highestStep);
    Vector3f Lower(Vector3f from, float by, float highestStep);

    CollisionSides m_sides{};
    Vector3f m_velocity;
    float m_fallSpeed = 0;
};

}
