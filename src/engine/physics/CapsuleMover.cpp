#include "engine/physics/CapsuleMover.h"

#include "base/Describe.h"
#include "engine/physics/Physics.h"
#include "engine/physics/PhysicsWorld.h"
#include "engine/routine/Time.h"

#include <BulletCollision/CollisionShapes/btBvhTriangleMeshShape.h>

namespace engine {

DESCRIBE(CapsuleMover, Base<CapsuleCollider>, SlopeLimit, StepHeight, StopsOthers)

namespace {
constexpr float MaxWallNormalY = 0.05f; // a surface counts as vertical if the y of its normal is lower

/// True if the hit is on a vertical triangle of a mesh.
bool IsOnVerticalTriangle(const btCollisionWorld::LocalConvexResult& hit) {
    const btCollisionObject& object = *hit.m_hitCollisionObject;
    const btCollisionShape& shape = *object.getCollisionShape();
    if (!hit.m_localShapeInfo || shape.getShapeType() != TRIANGLE_MESH_SHAPE_PROXYTYPE) return false;
    const auto& triangles =
        static_cast<const btTriangleMesh&>(*static_cast<const btBvhTriangleMeshShape&>(shape).getMeshInterface());
    const btIndexedMesh& mesh = triangles.getIndexedMeshArray()[hit.m_localShapeInfo->m_shapePart];
    const auto* corners = reinterpret_cast<const int*>(
        mesh.m_triangleIndexBase + hit.m_localShapeInfo->m_triangleIndex * mesh.m_triangleIndexStride);
    const auto corner = [&](int i) {
        const auto* xyz = reinterpret_cast<const btScalar*>(mesh.m_vertexBase + corners[i] * mesh.m_vertexStride);
        return btVector3(xyz[0], xyz[1], xyz[2]) * triangles.getScaling();
    };
    const btVector3 a = corner(0), face = (corner(1) - a).cross(corner(2) - a);
    return std::abs((object.getWorldTransform().getBasis() * face).y()) < MaxWallNormalY * face.length();
}

struct Obstacles : btCollisionWorld::ClosestConvexResultCallback {
    Obstacles(const Solid& capsule, const btVector3& from, const btVector3& to)
        : ClosestConvexResultCallback(from, to), Capsule(capsule), Movement(to - from),
          Slack(Movement.x() == 0 && Movement.z() == 0 ? MaxWallNormalY * Movement.length() : 1e-6f) {}

    bool needsCollision(btBroadphaseProxy* proxy) const override {
        const auto* object = static_cast<const btCollisionObject*>(proxy->m_clientObject);
        // Skips bodies, since their colliders are hit instead.
        if (object == &Capsule.Object || btRigidBody::upcast(object)) return false;
        const Collider& other = Solid::Of(object)->Owner;
        if (other.IsTrigger() || !Capsule.Object.checkCollideWith(object)) return false;
        const auto* mover = dynamic_cast<const CapsuleMover*>(&other);
        if (mover && !mover->StopsOthers) return false;
        return Layers::Collide(Capsule.Owner.GetObject().Layer(), other.GetObject().Layer());
    }
    /// Ignores surfaces that the capsule moves away from or along. A capsule that touches a wall may be slightly inside
    /// it. The normals are then not quite horizontal, and the edge between two triangles of the wall looks like a slope
    /// that leads up the wall.
    btScalar addSingleResult(btCollisionWorld::LocalConvexResult& result, bool isNormalInWorld) override {
        btVector3& normal = result.m_hitNormalLocal;
        if (!isNormalInWorld) normal = result.m_hitCollisionObject->getWorldTransform().getBasis() * normal;
        if (normal.y() != 0 && IsOnVerticalTriangle(result)) {
            normal.setY(0);
            if (normal.fuzzyZero()) return 1; // the top of the wall
            normal.normalize();
        }
        if (normal.dot(Movement) >= -Slack) return 1;
        return ClosestConvexResultCallback::addSingleResult(result, true);
    }
    const Solid& Capsule;
    const btVector3 Movement;
    const float Slack; // surfaces that face the movement less than this are ignored
};
}

std::optional<CapsuleMover::Hit> CapsuleMover::Sweep(Vector3f from, Vector3f by) const {
    Solid* shape = GetSolid();
    if (by == Vector3f() || !shape) return {};
    const btVector3 start = ToBullet(from), end = ToBullet(from + by);
    Obstacles hit(*shape, start, end);
    const auto* capsule = static_cast<const btConvexShape*>(shape->Object.getCollisionShape());
    PhysicsWorld::Current().SyncedWorld().convexSweepTest(capsule, btTransform(btQuaternion::getIdentity(), start),
                                                          btTransform(btQuaternion::getIdentity(), end), hit);
    if (!hit.hasHit()) return {};
    return Hit{hit.m_closestHitFraction, FromBullet(hit.m_hitPointWorld), FromBullet(hit.m_hitNormalWorld)};
}

/// At an edge, the round end of the capsule yields a slanted normal. So up to the height of a step, the surface behind
/// the edge decides.
bool CapsuleMover::IsWalkable(const Hit& hit, float highestStep) const {
    const float minNormalY = std::cos(SlopeLimit * std::numbers::pi_v<float> / 180);
    if (hit.Normal.Y >= minNormalY) return true;
    if (hit.Point.Y > highestStep) return false;
    constexpr float Behind = 0.03f, Above = 0.05f;
    const Vector3f inwards = Vector3f(-hit.Normal.X, 0, -hit.Normal.Z).normalized() * Behind;
    const Physics::Cast down{hit.Point + inwards + Vector3f::up * Above, Vector3f::down, Above * 2, /*Layers*/ {~0u},
                             Triggers::Skipped};
    for (const RayHit& below : Physics::CastRayAll(down))
        if (below.Collider != this) return below.Normal.Y >= minNormalY;
    return false;
}

/// Slides along obstacles, and slightly away from them, since the next normal of the same wall may differ a little and
/// would stop the capsule.
Vector3f CapsuleMover::Slide(Vector3f from, Vector3f by, float highestStep) {
    constexpr int Tries = 4;
    constexpr float Clearance = 0.001f; // relative to the remaining distance
    Vector3f previousNormal;
    for (int i = 0; i < Tries; ++i) {
        const auto hit = Sweep(from, by);
        if (!hit) return from + by;
        from = from + by * hit->Fraction;
        m_sides = m_sides | (hit->Normal.Y < -0.5f ? CollisionSides::Above : CollisionSides::Sides);
        Vector3f normal = hit->Normal;
        if (normal.Y > 0 && !IsWalkable(*hit, highestStep))
            normal = Vector3f(normal.X, 0, normal.Z).normalized(); // don't climb
        const Vector3f remaining = by * (1 - hit->Fraction);
        by = remaining - normal * (Vector3f::Dot(remaining, normal) - Clearance * remaining.magnitude());
        if (i > 0 && Vector3f::Dot(by, previousNormal) < 0) { // in a corner, it can only move along the edge
            const Vector3f edge = Vector3f::Cross(previousNormal, normal).normalized();
            by = edge * Vector3f::Dot(remaining, edge);
        }
        previousNormal = normal;
    }
    return from;
}

/// Lowers the capsule to the ground, or along a slope that is too steep to stand on. Both sweeps start slightly higher,
/// since a capsule placed on a slope is partly inside it, and a sweep ignores what it starts in.
Vector3f CapsuleMover::Lower(Vector3f from, float by, float highestStep) {
    constexpr Vector3f Raise(0, 0.1f, 0);
    from = from + Raise;
    by += Raise.Y;
    const auto hit = Sweep(from, Vector3f::down * by);
    if (!hit) return from + Vector3f::down * by;
    from = from + Vector3f::down * (by * hit->Fraction);
    if (IsWalkable(*hit, highestStep)) {
        m_sides = m_sides | CollisionSides::Below;
        return from;
    }
    const Vector3f remaining = Vector3f::down * (by * (1 - hit->Fraction));
    const Vector3f along = remaining - hit->Normal * Vector3f::Dot(remaining, hit->Normal) - Raise;
    const auto next = Sweep(from + Raise, along);
    return from + Raise + along * (next ? next->Fraction : 1);
}

/// Moves the capsule, first raising it by up to `rise` to get onto a step.
Vector3f CapsuleMover::Walk(Vector3f start, Vector3f by, float rise) {
    m_sides = CollisionSides::None;
    const float highestStep = start.Y - Height() / 2 + StepHeight;
    const auto ceiling = Sweep(start, Vector3f::up * rise);
    const float risen = rise * (ceiling ? ceiling->Fraction : 1);
    const Vector3f position = Slide(start + Vector3f::up * risen, {by.X, std::max(by.Y, 0.f), by.Z}, highestStep);
    if (by.Y > 0) return position;
    // Moves down a little further, so that it stays on the ground when walking downhill.
    constexpr float ExtraDrop = 0.02f;
    Vector3f lowered = Lower(position, risen + std::max(-by.Y, ExtraDrop), highestStep);
    if (IsGrounded()) return lowered;
    if (-by.Y < ExtraDrop) return position + Vector3f::down * (risen - by.Y); // no ground, so no extra drop
    lowered.Y = std::min(lowered.Y, position.Y);                              // Lower may end higher than it started
    return lowered;
}

CollisionSides CapsuleMover::Move(Vector3f by) {
    SceneObject& object = GetObject();
    const Vector3f start = CenterInWorld();
    const bool mayStep = IsGrounded() && by.Y <= 0 && (by.X != 0 || by.Z != 0);
    Vector3f position = Walk(start, by, mayStep ? StepHeight : 0);
    // If it is slightly inside a wall, or between two walls, stepping up would make it climb them.
    if (mayStep && position.Y > start.Y && !IsGrounded()) position = Walk(start, by, 0);

    const Vector3f moved = position - start;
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
