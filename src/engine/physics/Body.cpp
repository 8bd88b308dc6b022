/*
 * Connects a scene object with a Bullet rigid body. The Bullet objects exist only while the
 * component is enabled: enabling joins the shapes of the colliders that belong to this body into
 * one compound shape, moves its origin to the centre of mass and adds the body to the physics
 * world. SyncFromObject and SyncToObject carry the transform between both sides and use a version
 * number to tell outside changes from their own. The setters store their value and apply all
 * settings again, while velocities and forces go straight to Bullet.
 */
#include "engine/physics/Body.h"

#include "base/Describe.h"
#include "engine/physics/Physics.h"
#include "engine/physics/PhysicsWorld.h"
#include "engine/physics/Solid.h"
#include "engine/scene/SceneObject.h"

#include <BulletCollision/CollisionShapes/btCompoundShape.h>

namespace engine {

DESCRIBE(Body, Base<Component>, Named(m_mass, "Mass"), Named(m_isKinematic, "IsKinematic"),
         Named(m_hasGravity, "HasGravity"), Named(m_drag, "Drag"), Named(m_angularDrag, "AngularDrag"))

struct Body::State {
    // The compound shape and the rigid body refer to their shapes by raw pointer. Members are
    // destroyed in reverse order, so the body goes first, then the compound shape, then the parts.
    std::vector<std::unique_ptr<btCollisionShape>> Parts;
    btCompoundShape Shape;
    std::unique_ptr<btRigidBody> RigidBody;
    uint32_t TransformVersion = 0;                         // the object's version when it last matched the body
    btTransform CenterOfMass = btTransform::getIdentity(); // the centre of mass, relative to the object

    void AddPart(std::unique_ptr<btCollisionShape> part, const btTransform& transform);
    void ComputeCenterOfMass();
};

void Body::State::AddPart(std::unique_ptr<btCollisionShape> part, const btTransform& transform) {
    Shape.addChildShape(transform, part.get());
    Parts.push_back(std::move(part));
}

/// Assumes that the mass of each part is proportional to its bounding box.
void Body::State::ComputeCenterOfMass() {
    btVector3 sum(0, 0, 0);
    float weight = 0;
    for (int i = 0; i < Shape.getNumChildShapes(); i++) {
        btVector3 low, high;
        // Measured along the part's own axes, so its rotation doesn't change its weight.
        Shape.getChildShape(i)->getAabb(btTransform::getIdentity(), low, high);
        const btVector3 size = high - low;
        // A part of volume 2 at x = 0 and one of volume 1 at x = 3 give a sum of 3 and a weight of
        // 3, so the centre is at x = 1.
        sum += Shape.getChildTransform(i).getOrigin() * (size.x() * size.y() * size.z());
        weight += size.x() * size.y() * size.z();
    }
    // Without parts, or with flat ones only, the centre stays at the object's position. This also
    // avoids a division by zero.
    if (weight <= 0) return;
    CenterOfMass.setOrigin(sum / weight);
    // Bullet rotates a body around the origin of its shape, so the parts move the opposite way: in
    // the example to x = -1 and x = 2. The bounds are computed once after the loop, not for each
    // part.
    for (int i = 0; i < Shape.getNumChildShapes(); i++)
        Shape.updateChildTransform(i, CenterOfMass.inverse() * Shape.getChildTransform(i), false);
    Shape.recalculateLocalAabb();
}

Body::Body() = default;
Body::~Body() = default;

btRigidBody* Body::RigidBody() const { return m_state ? m_state->RigidBody.get() : nullptr; }

void Body::OnEngineEnabled() {
    m_state = std::make_unique<State>();
    // Expresses the parts in the axes of this object. Scale isn't part of a Bullet transform, so
    // it goes into each shape instead.
    const Quaternion turnToBody = Inverse(GetObject().Rotation());
    for (const Handle<Collider>& collider : GetObject().GetAllInChildren<Collider>(Inactive::Included)) {
        // A collider below another body belongs to that body, and triggers have no part in the
        // solid shape.
        auto shape = collider->IsTrigger() || collider->OwnBody().Get() != this ? nullptr : collider->MakeShape();
        if (!shape) continue;
        const SceneObject& part = collider->GetObject();
        shape->setLocalScaling(ToBullet(part.Scale()));
        // The middle goes through world space, so that the scale and rotation of all objects in
        // between are included.
        const Vector3f middle = turnToBody * (part.ToWorld().Point(collider->Middle()) - GetObject().Position());
        m_state->AddPart(std::move(shape), btTransform(ToBullet(turnToBody * part.Rotation()), ToBullet(middle)));
    }
    m_state->ComputeCenterOfMass();
    // There is no motion state, so transforms are exchanged only by the two Sync functions.
    // ApplySettings fills in the inertia.
    btRigidBody::btRigidBodyConstructionInfo info(m_mass, nullptr, &m_state->Shape);
    m_state->RigidBody = std::make_unique<btRigidBody>(info);
    m_state->RigidBody->setUserPointer(this);
    // The body gets its place before it enters the world. The settings follow afterwards, because
    // Bullet gives a body the gravity of the world when it is added, which would replace the
    // body's own.
    SyncFromObject();
    PhysicsWorld::Current().Add(*this);
    ApplySettings();
}

void Body::OnEngineDisabled() {
    // The world must let go of the body before it is destroyed.
    PhysicsWorld::Current().Remove(*this);
    m_state = nullptr;
}

void Body::ApplySettings() {
    // While disabled, the values are just stored. Enabling applies them.
    if (!m_state) return;
    btRigidBody& body = *m_state->RigidBody;
    btVector3 inertia(0, 0, 0);
    const float mass = m_isKinematic ? 0 : m_mass;
    if (mass > 0 && !m_state->Parts.empty()) m_state->Shape.calculateLocalInertia(mass, inertia);
    // Without parts there is no extent to compute from. A zero inertia would keep the body from
    // turning, so a mass of 2 gives 2 around each axis.
    if (mass > 0 && m_state->Parts.empty()) inertia = btVector3(mass, mass, mass);
    body.setMassProps(mass, inertia);
    body.updateInertiaTensor();
    const int flags = body.getCollisionFlags();
    // Must come after setMassProps, which itself marks a body without mass as static. Both flags
    // are cleared when the body becomes dynamic again.
    body.setCollisionFlags(
        m_isKinematic ? flags | btCollisionObject::CF_KINEMATIC_OBJECT
                      : flags & ~(btCollisionObject::CF_KINEMATIC_OBJECT | btCollisionObject::CF_STATIC_OBJECT));
    body.setGravity(btVector3(0, m_hasGravity ? Physics::Gravity : 0, 0));
    body.setDamping(std::min(m_drag, 1.f), std::min(m_angularDrag, 1.f));
    // A sleeping body would otherwise ignore the new settings until something touches it.
    body.activate(true);
}

// ---- Synchronising the object and the body

void Body::SyncFromObject() {
    const SceneObject& object = GetObject();
    // An equal version means that nobody has moved the object since the last exchange, so the
    // simulated transform is kept.
    if (m_state->TransformVersion == object.TransformVersion()) return;
    m_state->TransformVersion = object.TransformVersion();
    // Bullet stores the position of the centre of mass. With a centre at x = 1 and no rotation, an
    // object at x = 5 gives a body at x = 6, and SyncToObject subtracts the offset again.
    const btTransform transform =
        btTransform(ToBullet(object.Rotation()), ToBullet(object.Position())) * m_state->CenterOfMass;
    m_state->RigidBody->setWorldTransform(transform);
    m_state->RigidBody->setInterpolationWorldTransform(transform);
    m_state->RigidBody->activate();
}

void Body::SyncToObject() {
    // A kinematic body follows its object, not the other way round, and a sleeping one hasn't
    // moved.
    if (m_isKinematic || !m_state->RigidBody->isActive()) return;
    const btTransform transform = m_state->RigidBody->getWorldTransform() * m_state->CenterOfMass.inverse();
    GetObject().SetPosition(FromBullet(transform.getOrigin()));
    GetObject().SetRotation(FromBullet(transform.getRotation()));
    // Writing to the object changes its version. If it weren't noted here, SyncFromObject would
    // take the movement for an outside change and set the body again.
    m_state->TransformVersion = GetObject().TransformVersion();
}

// ---- Settings

void Body::SetKinematic(bool isKinematic) {
    m_isKinematic = isKinematic;
    ApplySettings();
}
void Body::SetGravity(bool hasGravity) {
    m_hasGravity = hasGravity;
    ApplySettings();
}
void Body::SetDrag(float drag) {
    m_drag = drag;
    ApplySettings();
}
void Body::SetAngularDrag(float drag) {
    m_angularDrag = drag;
    ApplySettings();
}

// ---- Movement

Vector3f Body::Velocity() const { return m_state ? FromBullet(m_state->RigidBody->getLinearVelocity()) : Vector3f(); }
Vector3f Body::AngularVelocity() const {
    return m_state ? FromBullet(m_state->RigidBody->getAngularVelocity()) : Vector3f();
}

/// Kinematic and disabled bodies can't be pushed.
template <class F> static void Push(btRigidBody* body, F push) {
    if (!body || body->isStaticOrKinematicObject()) return;
    // Bullet doesn't move sleeping bodies, so the body has to be awake before it is pushed.
    body->activate(true);
    push(*body);
}

void Body::SetVelocity(Vector3f metresPerSecond) {
    Push(RigidBody(), [&](btRigidBody& body) { body.setLinearVelocity(ToBullet(metresPerSecond)); });
}
void Body::SetAngularVelocity(Vector3f radiansPerSecond) {
    Push(RigidBody(), [&](btRigidBody& body) { body.setAngularVelocity(ToBullet(radiansPerSecond)); });
}
void Body::AddForce(Vector3f newtons) {
    // Bullet applies a force during the simulation step and then clears it, so a lasting force
    // must be added again for each step.
    Push(RigidBody(), [&](btRigidBody& body) { body.applyCentralForce(ToBullet(newtons)); });
}
void Body::AddImpulse(Vector3f newtonSeconds) {
    // Changes the velocity at once by impulse divided by mass: 10 newton seconds make a body of 2
    // kg faster by 5 metres per second.
    Push(RigidBody(), [&](btRigidBody& body) { body.applyCentralImpulse(ToBullet(newtonSeconds)); });
}
void Body::AddTorqueImpulse(Vector3f impulse) {
    Push(RigidBody(), [&](btRigidBody& body) { body.applyTorqueImpulse(ToBullet(impulse)); });
}
void Body::Sleep() {
    if (!m_state) return;
    // The velocities come first, because setting them wakes the body. If they weren't cleared, it
    // would continue its old movement when it wakes up.
    SetVelocity({});
    SetAngularVelocity({});
    m_state->RigidBody->forceActivationState(ISLAND_SLEEPING);
}

}
