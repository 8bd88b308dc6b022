#pragma once

#include "base/Enum.h"
#include "engine/physics/Collider.h"

namespace engine {

/// Which sides of a capsule have met something.
FLAGS(CollisionSides, int32_t, None = 0, Sides = 1, Above = 2, Below = 4)

/// A capsule that walks: it slides along walls, and climbs slopes and steps. It falls only when its caller says so.
class CapsuleMover : public CapsuleCollider {
public:
    float SlopeLimit = 45;   // degrees; what is steeper is a wall
    float StepHeight = 0.3f; // what is lower is no wall
    /// Whether others are stopped by it.
    bool StopsOthers = true;

    bool IsUpright() const override { return true; }

    /// Has moved when it returns.
    CollisionSides Move(Vector3f by);
    /// Walks with a speed, and falls. Whether it stands on the ground.
    bool SimpleMove(Vector3f metresPerSecond);
    // What the last Move has met:
    CollisionSides Sides() const noexcept { return m_sides; }
    bool IsGrounded() const noexcept { return HasAnyFlag(m_sides, CollisionSides::Below); }
    Vector3f Velocity() const noexcept { return m_velocity; }
    RECORD(CapsuleMover)

private:
    struct Hit {
        float Share; // of the way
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
