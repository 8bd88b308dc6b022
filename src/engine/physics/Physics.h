#pragma once

#include "engine/physics/Collider.h"
#include "engine/scene/Layers.h"

#include <span>

namespace engine {

/// What a ray or a sweep has met.
struct RayHit {
    Handle<engine::Collider> Collider;
    Vector3f Point;
    Vector3f Normal; // of the surface there
    float Distance = 0;
};

enum class Triggers { Seen, Skipped };

/// Asks where colliders are. Hits come nearest first. A ray that starts inside a collider doesn't hit it. Main thread
/// only.
struct Physics {
    struct Cast {
        Vector3f Origin;
        Vector3f Direction; // of any length
        float Distance = std::numeric_limits<float>::infinity();
        LayerMask Layers{~0u};
        engine::Triggers Triggers = engine::Triggers::Seen;
        /// From point to point.
        static Cast Between(Vector3f from, Vector3f to, LayerMask layers = {~0u}) {
            return {from, to - from, Vector3f::Distance(from, to), layers};
        }
    };
    static std::optional<RayHit> Ray(const Cast& cast);
    static BXList<RayHit> RayAll(const Cast& cast);
    /// Fills the buffer with the nearest, and tells how many there are in it.
    static int32_t RayInto(const Cast& cast, std::span<RayHit> buffer);
    /// A ball that goes the same way.
    static std::optional<RayHit> Sphere(const Cast& cast, float radius);

    /// While many things move, queries see all of them where they were. Ends with the last of these objects.
    struct Suspension {
        Suspension();
        Suspension(const Suspension&) = delete;
        ~Suspension();
    };
    static constexpr float Gravity = -9.81f;
};

/// On the object of a trigger, and on that of who comes into it, goes on in it with each fixed step, and leaves. What
/// is switched off or destroyed doesn't leave.
struct ITriggerListener {
    virtual ~ITriggerListener() = default;
    virtual void OnTriggerEnter(Collider& other) {}
    virtual void OnTriggerStay(Collider& other) {}
    virtual void OnTriggerExit(Collider& other) {}
};

/// On an object with a Body, when it has hit something.
struct IContactListener {
    virtual ~IContactListener() = default;
    struct Contact {
        Collider& Other;
        Vector3f Point;
        Vector3f Normal; // from the other to the body
    };
    virtual void OnContact(const Contact& contact) = 0;
};

}
