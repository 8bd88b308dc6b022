#include "engine/physics/CapsuleMover.h"

#include "base/Describe.h"
#include "engine/physics/Physics.h"
#include "engine/physics/PhysicsWorld.h"
#include "engine/routine/Time.h"

namespace engine {

DESCRIBE(CapsuleMover, Base<CapsuleCollider>, SlopeLimit, StepHeight, StopsOthers)

namespace {
struct Obstacles : btCollisionWorld::ClosestConvexResultCallback {
    Obstacles(const Solid& own, const btVector3& from, const btVector3& to)
        : ClosestConvexResultCallback(from, to), Own(own), Way(to - from) {}

    bool needsCollision(btBroadphaseProxy* proxy) const override {
        const auto* object = static_cast<const btCollisionObject*>(proxy->m_clientObject);
        if (object == &Own.Object || btRigidBody::upcast(object)) return false;
        const Collider& other = Solid::Of(object)->Owner;
        if (other.IsTrigger() || !Own.Object.checkCollideWith(object)) return false;
        const auto* mover = dynamic_cast<const CapsuleMover*>(&other);
        if (mover && !mover->StopsOthers) return false;
        return Layers::Collide(Own.Owner.GetObject().Layer(), other.GetObject().Layer());
    }
    /// What it moves away from, or along, doesn't stop it.
    btScalar addSingleResult(btCollisionWorld::LocalConvexResult& result, bool isNormalInWorld) override {
        const btVector3 normal =
            isNormalInWorld ? result.m_hitNormalLocal
                            : result.m_hitCollisionObject->getWorldTransform().getBasis() * result.m_hitNormalLocal;
        if (normal.dot(Way) >= -1e-6f) return 1;
        return ClosestConvexResultCallback::addSingleResult(result, isNormalInWorld);
    }
    const Solid& Own;
    const btVector3 Way;
};
}

std::optional<CapsuleMover::Hit> CapsuleMover::Sweep(Vector3f from, Vector3f by) const {
    Solid* own = Shape();
    if (by == Vector3f() || !own) return {};
    const btVector3 start = ToBullet(from), end = ToBullet(from + by);
    Obstacles hit(*own, start, end);
    const auto* capsule = static_cast<const btConvexShape*>(own->Object.getCollisionShape());
    PhysicsWorld::Current().UpToDate().convexSweepTest(capsule, btTransform(btQuaternion::getIdentity(), start),
                                                       btTransform(btQuaternion::getIdentity(), end), hit);
    if (!hit.hasHit()) return {};
    return Hit{hit.m_closestHitFraction, FromBullet(hit.m_hitPointWorld), FromBullet(hit.m_hitNormalWorld)};
}

/// On an edge the round foot meets a slanted normal, so the surface behind the edge tells, up to the height of a step.
bool CapsuleMover::IsWalkable(const Hit& hit, float highestStep) const {
    const float steepest = std::cos(SlopeLimit * std::numbers::pi_v<float> / 180);
    if (hit.Normal.Y >= steepest) return true;
    if (hit.Point.Y > highestStep) return false;
    constexpr float Behind = 0.03f, Above = 0.05f;
    const Vector3f inwards = Vector3f(-hit.Normal.X, 0, -hit.Normal.Z).normalized() * Behind;
    const Physics::Cast down{
        hit.Point + inwards + Vector3f::up * Above, Vector3f::down, Above * 2, {~0u}, Triggers::Skipped};
    for (const RayHit& below : Physics::RayAll(down))
        if (below.Collider != this) return below.Normal.Y >= steepest;
    return false;
}

/// Along whatever stands in the way.
Vector3f CapsuleMover::Slide(Vector3f from, Vector3f by, float highestStep) {
    constexpr int Tries = 4;
    Vector3f before;
    for (int i = 0; i < Tries; ++i) {
        const auto hit = Sweep(from, by);
        if (!hit) return from + by;
        from = from + by * hit->Share;
        m_sides = m_sides | (hit->Normal.Y < -0.5f ? CollisionSides::Above : CollisionSides::Sides);
        Vector3f normal = hit->Normal;
        if (normal.Y > 0 && !IsWalkable(*hit, highestStep))
            normal = Vector3f(normal.X, 0, normal.Z).normalized(); // no climbing
        const Vector3f left = by * (1 - hit->Share);
        by = left - normal * Vector3f::Dot(left, normal);
        if (i > 0 && Vector3f::Dot(by, before) < 0) { // a corner: only its edge is left
            const Vector3f edge = Vector3f::Cross(before, normal).normalized();
            by = edge * Vector3f::Dot(left, edge);
        }
        before = normal;
    }
    return from;
}

/// Down to the ground, or along what is too steep to stand on. Both ways begin a little higher: whoever was put on a
/// slope stands a little in it, and a sweep doesn't see what it begins in.
Vector3f CapsuleMover::Lower(Vector3f from, float by, float highestStep) {
    constexpr Vector3f Sunken(0, 0.1f, 0);
    from = from + Sunken;
    by += Sunken.Y;
    const auto hit = Sweep(from, Vector3f::down * by);
    if (!hit) return from + Vector3f::down * by;
    from = from + Vector3f::down * (by * hit->Share);
    if (IsWalkable(*hit, highestStep)) {
        m_sides = m_sides | CollisionSides::Below;
        return from;
    }
    const Vector3f left = Vector3f::down * (by * (1 - hit->Share));
    const Vector3f along = left - hit->Normal * Vector3f::Dot(left, hit->Normal) - Sunken;
    const auto next = Sweep(from + Sunken, along);
    return from + Sunken + along * (next ? next->Share : 1);
}

CollisionSides CapsuleMover::Move(Vector3f by) {
    SceneObject& object = GetObject();
    const Vector3f start = MiddleInWorld();
    const bool mayStep = IsGrounded() && by.Y <= 0 && (by.X != 0 || by.Z != 0);
    m_sides = CollisionSides::None;

    const float highestStep = start.Y - Height() / 2 + StepHeight;
    const float rise = mayStep ? StepHeight : 0;
    const auto ceiling = Sweep(start, Vector3f::up * rise);
    const float risen = rise * (ceiling ? ceiling->Share : 1);
    Vector3f place = Slide(start + Vector3f::up * risen, {by.X, std::max(by.Y, 0.f), by.Z}, highestStep);
    // A little further, so that it stays on ground that falls away.
    constexpr float Reach = 0.02f;
    if (by.Y <= 0) {
        const Vector3f lowered = Lower(place, risen + std::max(-by.Y, Reach), highestStep);
        const bool isReachOnly = -by.Y < Reach && !IsGrounded();
        place = isReachOnly ? place + Vector3f::down * (risen - by.Y) : lowered;
    }

    const Vector3f moved = place - start;
    object.SetPosition(object.Position() + moved);
    const float seconds = Time::FrameTime();
    m_velocity = seconds > 0 ? moved * (1 / seconds) : Vector3f();
    return m_sides;
}

bool CapsuleMover::SimpleMove(Vector3f metresPerSecond) {
    const float seconds = Time::FrameTime();
    m_fallSpeed = IsGrounded() ? 0 : m_fallSpeed + Physics::Gravity * seconds;
    Move(Vector3f(metresPerSecond.X, m_fallSpeed, metresPerSecond.Z) * seconds);
    return IsGrounded();
}

}
