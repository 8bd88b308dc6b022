/*
 * Locks an object's body to a body found from its parent upwards, with a Bullet constraint that
 * fixes the position and limits the angles. Enabling only registers the joint; PhysicsWorld::Step
 * calls Connect before each simulation, which waits until both rigid bodies exist. Removing either
 * body also calls Disconnect, and a later step can then connect again.
 */
#include "engine/physics/Joint.h"

#include "base/Describe.h"
#include "engine/physics/PhysicsWorld.h"
#include "engine/scene/SceneObject.h"

#include <BulletDynamics/ConstraintSolver/btGeneric6DofSpring2Constraint.h>

namespace engine {

DESCRIBE(Joint, Base<Component>, Lowest, Highest)

Joint::Joint() = default;
Joint::~Joint() = default;

void Joint::OnEngineEnabled() { PhysicsWorld::Current().Add(*this); }
void Joint::OnEngineDisabled() {
    Disconnect();
    PhysicsWorld::Current().Remove(*this);
}

void Joint::Connect() {
    constexpr float Radians = 1 / Mathf::Rad2Deg;
    constexpr int FirstAngle = 3; // the library's first three limits are for the position
    if (m_constraint) return;
    const SceneObject& object = GetObject();
    const auto body = object.Get<Body>();
    if (!body || !body->RigidBody()) return;
    const auto parentBody = object.Parent() ? object.Parent()->GetInParents<Body>() : nullptr;
    if (!parentBody || !parentBody->RigidBody()) return;
    const btTransform transform(ToBullet(object.Rotation()), ToBullet(object.Position()));
    const btTransform inBody = body->RigidBody()->getWorldTransform().inverse() * transform;
    btTransform inParentBody = parentBody->RigidBody()->getWorldTransform().inverse() * transform;
    inParentBody.setRotation(btQuaternion::getIdentity()); // angles are relative to the parent body

    auto constraint = std::make_unique<btGeneric6DofSpring2Constraint>(*parentBody->RigidBody(), *body->RigidBody(),
                                                                       inParentBody, inBody);
    constraint->setLinearLowerLimit({0, 0, 0});
    constraint->setLinearUpperLimit({0, 0, 0});
    // getAngle in the loop below returns what this call computes.
    constraint->calculateTransforms();
    // The library's angles have the opposite sign.
    const btVector3 lowest = ToBullet(-Highest * Radians), highest = ToBullet(-Lowest * Radians);
    for (int axis = 0; axis < 3; axis++) { // extend the limits to the current angle, so that the body doesn't snap back
        const float angle = constraint->getAngle(axis);
        // With Lowest -30 and Highest 10, the library's range is -10 to 30 degrees; a current
        // angle of 40 widens it to -10 to 40.
        constraint->setLimit(FirstAngle + axis, std::min(lowest[axis], angle), std::max(highest[axis], angle));
    }
    // PhysicsWorld::Remove(Body&) gets from the constraint back to the joint through this pointer.
    constraint->setUserConstraintPtr(this);
    PhysicsWorld::Current().Add(*constraint);
    m_constraint = std::move(constraint);
}

void Joint::Disconnect() {
    if (!m_constraint) return;
    // The world holds a plain pointer, so it must drop the constraint before that is freed.
    PhysicsWorld::Current().Remove(*m_constraint);
    m_constraint = nullptr;
}

}
