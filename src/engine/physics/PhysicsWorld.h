#pragma once

#include "core/utils/Singleton.h"
#include "engine/physics/Physics.h"
#include "engine/physics/Solid.h"

namespace engine {

class Joint;

/// All enabled colliders and bodies. The application updates it in each fixed step.
class PhysicsWorld {
public:
    PhysicsWorld();
    PhysicsWorld(const PhysicsWorld&) = delete;
    static PhysicsWorld& Current() { return *BX::Core::SingletonManual<PhysicsWorld>::Instance(); }

    void Step();

    void Add(Solid& solid);
    void Remove(Solid& solid);
    void Add(Body& body);
    /// Also disconnects its joints.
    void Remove(Body& body);
    void Add(Joint& joint) { m_joints.push_back(&joint); }
    void Remove(Joint& joint) { std::erase(m_joints, &joint); }
    void Add(btTypedConstraint& constraint) {
        m_world.addConstraint(&constraint, /*disableCollisionsBetweenLinkedBodies*/ true);
    }
    void Remove(btTypedConstraint& constraint) { m_world.removeConstraint(&constraint); }

    /// Returns Bullet's world after updating all colliders to the positions of their objects.
    btDynamicsWorld& SyncedWorld();
    int32_t Suspensions = 0;     // while there are any, SyncedWorld skips the update; see Physics::Suspension
    std::vector<RayHit> RayHits; // reused by every ray

private:
    struct PairFilter : btOverlapFilterCallback {
        bool needBroadphaseCollision(btBroadphaseProxy* one, btBroadphaseProxy* other) const override;
    };
    /// A trigger or body, and the collider that it touches. The IDs make the order the same in every run.
    struct ContactPair {
        ContactPair(Component& subject, Collider& other)
            : Subject(subject), Other(other), Ids(subject.Id(), other.Id()) {}
        Handle<Component> Subject; // the trigger or body
        Handle<Collider> Other;
        std::pair<int32_t, int32_t> Ids;
    };
    /// The contacts of this step and the previous one, sorted and without duplicates. The lists keep their memory.
    struct ContactPairs {
        std::vector<ContactPair> Current, Previous;
        void Begin();
        void Sort();
        static bool Has(const std::vector<ContactPair>& sorted, const ContactPair& pair);
    };
    void NotifyContacts();
    void NotifyTriggers();
    void FindTriggerContents();

    btDefaultCollisionConfiguration m_configuration;
    btCollisionDispatcher m_dispatcher{&m_configuration};
    btDbvtBroadphase m_broadphase;
    btSequentialImpulseConstraintSolver m_solver;
    btDiscreteDynamicsWorld m_world{&m_dispatcher, &m_broadphase, &m_solver, &m_configuration};
    PairFilter m_filter;
    std::vector<Solid*> m_solids;
    std::vector<Body*> m_bodies;
    std::vector<Joint*> m_joints;
    ContactPairs m_contacts, m_triggerContents;
    std::vector<btCollisionObject*> m_nearbyObjects;   // the objects near a trigger
    std::vector<Handle<ITriggerListener>> m_listeners; // the listeners of one collider
    BX::Core::Registered<PhysicsWorld> m_registered{*this};
};

}
