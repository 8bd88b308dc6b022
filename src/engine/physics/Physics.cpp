/*
 * Answers ray and sphere queries with Bullet's world, which SyncedWorld first brings up to date.
 * The three ray functions share FindRayHits, which collects the hits in a vector owned by the
 * world and sorts them, so each ray overwrites the results of the last. The sphere sweep keeps
 * only the nearest hit. IsWanted filters both kinds of query. A Suspension syncs once, then raises
 * a counter that stops further updates until it is destroyed.
 */
#include "engine/physics/Physics.h"

#include "engine/physics/PhysicsWorld.h"
#include "engine/scene/SceneObject.h"

#include <BulletCollision/NarrowPhaseCollision/btRaycastCallback.h>

namespace engine {

namespace {
// Replaces the default infinite distance, as the segment needs a finite end point.
constexpr float MaxRayLength = 10000;

struct RaySegment {
    explicit RaySegment(const Physics::Cast& cast)
        : Length(std::min(cast.Distance, MaxRayLength)), From(ToBullet(cast.Origin)),
          To(ToBullet(cast.Origin + cast.Direction.normalized() * Length)) {}
    // Must stay declared before To, whose initialiser reads it.
    float Length;
    btVector3 From, To;
};

/// Skips bodies, since rays hit their colliders instead.
bool IsWanted(const btBroadphaseProxy* proxy, const Physics::Cast& cast) {
    const auto* object = static_cast<const btCollisionObject*>(proxy->m_clientObject);
    if (btRigidBody::upcast(object)) return false;
    // The user pointer is a Solid only if the object isn't a rigid body, so this has to follow the
    // check above.
    const Collider& collider = Solid::Of(object)->Owner;
    return cast.Layers.Has(collider.GetObject().Layer()) && (cast.Triggers == Triggers::Seen || !collider.IsTrigger());
}

struct AllHits : btCollisionWorld::RayResultCallback {
    AllHits(const Physics::Cast& cast, std::vector<RayHit>& found) : Cast(cast), Segment(cast), Found(found) {
        m_flags |= btTriangleRaycastCallback::kF_FilterBackfaces;
        found.clear();
    }
    bool needsCollision(btBroadphaseProxy* proxy) const override { return IsWanted(proxy, Cast); }
    btScalar addSingleResult(btCollisionWorld::LocalRayResult& result, bool isNormalInWorld) override {
        // A normal is a direction, so a local one is only rotated into world space, without the
        // object's position.
        const btVector3 normal =
            isNormalInWorld ? result.m_hitNormalLocal
                            : result.m_collisionObject->getWorldTransform().getBasis() * result.m_hitNormalLocal;
        const float fraction = result.m_hitFraction;
        Found.push_back({Solid::Of(result.m_collisionObject)->Owner,
                         FromBullet(Segment.From.lerp(Segment.To, fraction)), FromBullet(normal),
                         fraction * Segment.Length});
        return m_closestHitFraction; // still 1, so that the ray also finds what is behind this hit
    }
    const Physics::Cast& Cast;
    const engine::RaySegment Segment;
    std::vector<RayHit>& Found;
};

/// Returns the hits, the nearest first. Valid until the next ray.
const std::vector<RayHit>& FindRayHits(const Physics::Cast& cast) {
    PhysicsWorld& world = PhysicsWorld::Current();
    std::vector<RayHit>& found = world.RayHits;
    AllHits hits(cast, found);
    // A zero direction gives no hits, as the constructor of AllHits has already cleared the list.
    if (cast.Direction != Vector3f()) world.SyncedWorld().rayTest(hits.Segment.From, hits.Segment.To, hits);
    std::ranges::sort(found, {}, &RayHit::Distance);
    return found;
}

struct ClosestSweep : btCollisionWorld::ClosestConvexResultCallback {
    ClosestSweep(const Physics::Cast& cast, const engine::RaySegment& segment)
        : ClosestConvexResultCallback(segment.From, segment.To), Cast(cast) {}
    bool needsCollision(btBroadphaseProxy* proxy) const override { return IsWanted(proxy, Cast); }
    const Physics::Cast& Cast;
};
}

std::optional<RayHit> Physics::CastRay(const Cast& cast) {
    const auto& hits = FindRayHits(cast);
    return hits.empty() ? std::nullopt : std::optional(hits.front());
}

BXList<RayHit> Physics::CastRayAll(const Cast& cast) {
    BXList<RayHit> all;
    for (const RayHit& hit : FindRayHits(cast)) all.Add(hit);
    return all;
}

int32_t Physics::CastRayInto(const Cast& cast, std::span<RayHit> buffer) {
    const auto& hits = FindRayHits(cast);
    // With 5 hits and room for 3, the nearest 3 are written; an empty buffer gives 0.
    const size_t count = std::min(hits.size(), buffer.size());
    std::copy_n(hits.begin(), count, buffer.begin());
    return int32_t(count);
}

std::optional<RayHit> Physics::CastSphere(const Cast& cast, float radius) {
    if (cast.Direction == Vector3f()) return {};
    const RaySegment segment(cast);
    ClosestSweep sweep(cast, segment);
    const btSphereShape ball(radius);
    PhysicsWorld::Current().SyncedWorld().convexSweepTest(&ball, btTransform(btQuaternion::getIdentity(), segment.From),
                                                          btTransform(btQuaternion::getIdentity(), segment.To), sweep);
    if (!sweep.hasHit()) return {};
    // The distance is how far the centre of the sphere travels until it touches, not how far away
    // the hit point is.
    return RayHit{Solid::Of(sweep.m_hitCollisionObject)->Owner, FromBullet(sweep.m_hitPointWorld),
                  FromBullet(sweep.m_hitNormalWorld), sweep.m_closestHitFraction * segment.Length};
}

Physics::Suspension::Suspension() {
    PhysicsWorld& world = PhysicsWorld::Current();
    // Has to come before the increment, since SyncedWorld skips the update while the count is
    // above zero. In a nested suspension it is already skipped, so the outer one's positions stay
    // in use.
    world.SyncedWorld(); // updates the colliders one last time
    ++world.Suspensions;
}
Physics::Suspension::~Suspension() { --PhysicsWorld::Current().Suspensions; }

}
