#pragma once

#include "engine/physics/Collider.h"
#include "engine/scene/Layers.h"

#include <span>

namespace engine {

/// A hit of a ray or sweep.
struct RayHit {
    Handle<engine::Collider> Collider;
    Vector3f Point;
    Vector3f Normal; // of the surface at that point
    float Distance = 0;
};

enum class Triggers { Seen, Skipped };

/// Physics queries. The nearest hit comes first. A ray that starts inside a collider doesn't hit it. Main thread only.
struct Physics {
    struct Cast {
        Vector3f Origin;
        Vector3f Direction; // needn't be normalised
        float Distance = std::numeric_limits<float>::infinity();
        LayerMask Layers{~0u};
        engine::Triggers Triggers = engine::Triggers::Seen;
        /// A ray between two points.
        static Cast Between(Vector3f from, Vector3f to, LayerMask layers = {~0u}) {
            return {from, to - from, Vector3f::Distance(from, to), layers};
        }
    };
    static std::optional<RayHit> CastRay(const Cast& cast);
    static BXList<RayHit> CastRayAll(const Cast& cast);
    /// Writes the nearest hits to the buffer and returns their number.
    static int32_t CastRayInto(const Cast& cast, std::span<RayHit> buffer);
    /// Sweeps a sphere along the ray.
    static std::optional<RayHit> CastSphere(const Cast& cast, float radius);

    /// While an object of this type exists, queries use the positions that all colliders had when it was created. This
    /// saves time while many objects are moved.
    struct Suspension {
        Suspension();
        Suspension(const Suspension&) = delete;
        ~Suspension();
    };
    static constexpr float Gravity = -9.81f;
};

/// Implemented by components on a trigger's object, and on objects that enter a trigger. Called when a collider enters,
/// in each fixed step while it stays, and when it leaves. Disabling or destroying a collider doesn't raise an exit
/// event.
struct ITriggerListener {
    virtual ~ITriggerListener() = default;
    virtual void OnTriggerEnter(Collider& other) {}
    virtual void OnTriggerStay(Collider& other) {}
    virtual void OnTriggerExit(Collider& other) {}
};

/// Implemented by components on an object with a Body. Called when the body hits something.
struct IContactListener {
    virtual ~IContactListener() = default;
    struct Contact {
        Collider& Other;
        Vector3f Point;
        Vector3f Normal; // pointing from the other collider to the body
    };
    virtual void OnContact(const Contact& contact) = 0;
};

}
