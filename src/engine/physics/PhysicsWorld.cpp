/*
 * Keeps Bullet's world in line with the scene and turns its results into listener calls. In a
 * step, bodies take over the state of their objects, joints connect, moved colliders are synced,
 * the simulation advances and bodies write back; contacts and then triggers are reported last.
 * Both reports compare the sorted pairs of this step with those of the previous one to tell new
 * pairs from lasting ones. The user pointer of a Bullet object is a Body for rigid bodies and a
 * Solid for colliders, so the kind must be tested before it is cast.
 */
#include "engine/physics/PhysicsWorld.h"

#include "base/Unhandled.h"
#include "engine/physics/Body.h"
#include "engine/physics/CapsuleMover.h"
#include "engine/physics/Joint.h"
#include "engine/routine/Time.h"
#include "engine/scene/SceneObject.h"

namespace engine {

namespace {
Body* BodyOf(const btCollisionObject* object) {
    return btRigidBody::upcast(object) ? static_cast<Body*>(object->getUserPointer()) : nullptr;
}

/// The collider that represents the object.
Collider* ColliderOf(const btCollisionObject* object) {
    if (const Body* body = BodyOf(object)) {
        // One collider stands for the whole body, even an inactive one. Callers must expect null,
        // as a body may have none.
        const Handle<Collider> part = body->GetObject().GetInChildren<Collider>(Inactive::Included);
        return part.Get();
    }
    return &Solid::Of(object)->Owner;
}

template <class F> void RunSafely(F callback) { base::Unhandled::Run(base::UnhandledKind::Frame, callback); }
}

/// By default, the library's pools have space for 4,096 contacts, which takes 4 MB. If these smaller pools are full,
/// the library allocates memory elsewhere.
static btDefaultCollisionConstructionInfo Pools() {
    btDefaultCollisionConstructionInfo pools;
    pools.m_defaultMaxPersistentManifoldPoolSize = pools.m_defaultMaxCollisionAlgorithmPoolSize = 1024;
    return pools;
}

PhysicsWorld::PhysicsWorld() : m_configuration(Pools()) {
    m_broadphase.getOverlappingPairCache()->setOverlapFilterCallback(&m_filter);
    m_world.setGravity(btVector3(0, Physics::Gravity, 0));
    // Spares Bullet from recomputing the boxes of inactive objects in each step. SyncedWorld
    // updates the box of a moved collider itself.
    m_world.setForceUpdateAllAabbs(false);
}

// ---- Adding and removing

void PhysicsWorld::Add(Solid& solid) {
    solid.IsInWorld = true;
    // Triggers ignore colliders that have never moved, but must notice every character.
    solid.HasMoved = dynamic_cast<const CapsuleMover*>(&solid.Owner);
    // There is no earlier result for this collider, so the next trigger check must really test it.
    solid.IsMoving = true;
    solid.Owner.GetObject().Watch();
    // Comes before addCollisionObject, which computes the object's box from its current transform.
    solid.SyncFromObject();
    m_solids.push_back(&solid);
    m_world.addCollisionObject(&solid.Object);
}

void PhysicsWorld::Remove(Solid& solid) {
    // Does nothing if the solid isn't in the world, so that each Unwatch matches one Watch in Add.
    if (!std::exchange(solid.IsInWorld, false)) return;
    solid.Owner.GetObject().Unwatch();
    std::erase(m_solids, &solid);
    m_world.removeCollisionObject(&solid.Object);
}

void PhysicsWorld::Add(Body& body) {
    m_bodies.push_back(&body);
    m_world.addRigidBody(body.RigidBody());
}
void PhysicsWorld::Remove(Body& body) {
    std::erase(m_bodies, &body);
    btRigidBody* const rigidBody = body.RigidBody();
    if (!rigidBody) return;
    // Disconnect takes the constraint out of the world, which also drops the body's reference to
    // it. The list therefore shrinks until it is empty, and index 0 is the next one each time. No
    // constraint may outlive the rigid body it refers to.
    while (rigidBody->getNumConstraintRefs() > 0)
        static_cast<Joint*>(rigidBody->getConstraintRef(0)->getUserConstraintPtr())->Disconnect();
    m_world.removeRigidBody(rigidBody);
}

/// Bodies collide with each other and with colliders that don't belong to a body. The colliders of a body are only used
/// by rays and triggers.
bool PhysicsWorld::PairFilter::needBroadphaseCollision(btBroadphaseProxy* one, btBroadphaseProxy* other) const {
    const auto* a = static_cast<const btCollisionObject*>(one->m_clientObject);
    const auto* b = static_cast<const btCollisionObject*>(other->m_clientObject);
    // Two colliders never form a pair here. FindTriggerContents looks for those by itself.
    if (!BodyOf(a) && !BodyOf(b)) return false;
    const auto blocksBodies = [](const btCollisionObject* object) {
        return BodyOf(object) || (!Solid::Of(object)->Owner.IsTrigger() && !Solid::Of(object)->Owner.OwnBody());
    };
    // A body counts with the layer of its own object, not with those of its colliders.
    const auto layerOf = [](const btCollisionObject* object) {
        const Body* body = BodyOf(object);
        return (body ? body->GetObject() : Solid::Of(object)->Owner.GetObject()).Layer();
    };
    return blocksBodies(a) && blocksBodies(b) && Layers::Collide(layerOf(a), layerOf(b));
}

btDynamicsWorld& PhysicsWorld::SyncedWorld() {
    // The list of moved objects is kept, so the first call after the last suspension catches up on
    // all of them.
    if (Suspensions > 0) return m_world;
    std::vector<SceneObject*>& moved = Transform::MovedObjects();
    for (const SceneObject* object : moved)
        for (const auto& component : object->Components()) {
            auto* collider = dynamic_cast<Collider*>(component.Get());
            Solid* solid = collider ? collider->GetSolid() : nullptr;
            // A solid outside the world can be skipped, since Add syncs it when it comes in.
            if (!solid || !solid->IsInWorld) continue;
            solid->SyncFromObject();
            solid->HasMoved = solid->IsMoving = true;
            // Queries search by box first, so with an old box they would miss the collider at its
            // new place.
            m_world.updateSingleAabb(&solid->Object);
        }
    moved.clear();
    return m_world;
}

// ---- Simulation step

void PhysicsWorld::Step() {
    // Bodies go before joints, because Connect measures its frames from the transforms of the
    // rigid bodies.
    for (Body* body : m_bodies) body->SyncFromObject();
    for (Joint* joint : m_joints) joint->Connect();
    SyncedWorld().stepSimulation(Time::FixedStep, 0); // 0: as a single step
    for (Body* body : m_bodies) body->SyncToObject();
    NotifyContacts();
    NotifyTriggers();
}

void PhysicsWorld::ContactPairs::Begin() {
    // The last list becomes Previous, and the storage of the one before it is reused for Current.
    Previous.swap(Current);
    Current.clear();
}
// Has needs this order for its binary search, so it must run before the list is searched. The ID
// pairs (5,9), (2,7), (5,9) become (2,7), (5,9).
void PhysicsWorld::ContactPairs::Sort() {
    std::ranges::sort(Current, {}, &ContactPair::Ids);
    const auto duplicates = std::ranges::unique(Current, {}, &ContactPair::Ids);
    Current.erase(duplicates.begin(), duplicates.end());
}
bool PhysicsWorld::ContactPairs::Has(const std::vector<ContactPair>& sorted, const ContactPair& pair) {
    return std::ranges::binary_search(sorted, pair.Ids, {}, &ContactPair::Ids);
}

void PhysicsWorld::NotifyContacts() {
    struct Notification {
        Handle<IContactListener> Listener;
        Handle<Collider> Other;
        Vector3f Point, Normal;
    };
    std::vector<Notification> notifications; // collected first, since listeners may change the world
    m_contacts.Begin();
    for (int i = 0; i < m_dispatcher.getNumManifolds(); ++i) {
        const btPersistentManifold& manifold = *m_dispatcher.getManifoldByIndexInternal(i);
        // Bullet also keeps manifolds for objects that are merely close. A positive distance is a
        // gap, so only touching or overlapping objects go on; the first point decides for the
        // whole manifold.
        if (manifold.getNumContacts() == 0 || manifold.getContactPoint(0).getDistance() > 0) continue;
        const btManifoldPoint& point = manifold.getContactPoint(0);
        // Looks at the manifold from both sides, so that when two bodies collide, each is told
        // about the other.
        for (const bool isFirst : {true, false}) {
            Body* body = BodyOf(isFirst ? manifold.getBody0() : manifold.getBody1());
            Collider* other = ColliderOf(isFirst ? manifold.getBody1() : manifold.getBody0());
            if (!body || !other) continue;
            const ContactPair pair{*body, *other};
            m_contacts.Current.push_back(pair);
            // Only the start of a contact is reported. The pair was still added to Current above,
            // or the next step would take the contact for a new one.
            if (ContactPairs::Has(m_contacts.Previous, pair)) continue;
            // Bullet's normal points from the second object to the first, so it is turned round
            // when the second is the body that gets notified.
            const Vector3f normal = FromBullet(point.m_normalWorldOnB);
            for (const auto& listener : body->GetObject().GetAll<IContactListener>())
                notifications.push_back(
                    {listener, *other, FromBullet(point.getPositionWorldOnB()), isFirst ? normal : -normal});
        }
    }
    m_contacts.Sort();
    for (const Notification& item : notifications)
        if (item.Listener && item.Other)
            RunSafely([&] { item.Listener->OnContact({*item.Other, item.Point, item.Normal}); });
}

namespace {
struct NearbyObjects : btBroadphaseAabbCallback {
    explicit NearbyObjects(std::vector<btCollisionObject*>& objects) : Objects(objects) { Objects.clear(); }
    bool process(const btBroadphaseProxy* proxy) override {
        return Objects.push_back(static_cast<btCollisionObject*>(proxy->m_clientObject)), true;
    }
    std::vector<btCollisionObject*>& Objects;
};

struct Touch : btCollisionWorld::ContactResultCallback {
    bool IsTouched = false;
    btScalar addSingleResult(btManifoldPoint& point, const btCollisionObjectWrapper*, int, int,
                             const btCollisionObjectWrapper*, int, int) override {
        // One point without a gap is enough, and later points can't undo it.
        IsTouched |= point.getDistance() <= 0;
        return 0;
    }
};
}

void PhysicsWorld::FindTriggerContents() {
    m_triggerContents.Begin();
    // Syncs once more, since objects may have moved after the simulation, for example in a contact
    // listener.
    btDynamicsWorld& world = SyncedWorld();
    for (Solid* trigger : m_solids) {
        if (!trigger->Owner.IsTrigger()) continue;
        const Bounds box = trigger->Box();
        NearbyObjects near(m_nearbyObjects);
        // Compares boxes only, so what it finds may still lie outside the trigger's real shape.
        m_broadphase.aabbTest(ToBullet(box.Min()), ToBullet(box.Max()), near);
        for (btCollisionObject* object : near.Objects) {
            if (BodyOf(object) || object == &trigger->Object) continue;
            const Solid& other = *Solid::Of(object);
            // Leaves out scenery: a pair counts only if one of the two has moved since it was
            // added or the other collider belongs to a body.
            if (!other.HasMoved && !trigger->HasMoved && !other.Owner.OwnBody()) continue;
            const ContactPair pair(trigger->Owner, other.Owner);
            Touch touch;
            // Only tests pairs that may have changed, since the ground has thousands of triangles.
            if (trigger->IsMoving || other.IsMoving)
                world.contactPairTest(&trigger->Object, object, touch);
            else
                touch.IsTouched = ContactPairs::Has(m_triggerContents.Previous, pair);
            // A pair at rest is added again in each step. Otherwise it would look as if the
            // collider had left, and OnTriggerExit would be raised.
            if (touch.IsTouched) m_triggerContents.Current.push_back(pair);
        }
    }
    // Waits until all triggers are done, since one collider may be near several. Whatever moves
    // during the notifications is marked again and tested in the next step.
    for (Solid* solid : m_solids) solid->IsMoving = false;
    m_triggerContents.Sort();
}

void PhysicsWorld::NotifyTriggers() {
    FindTriggerContents();
    const auto notify = [this](const ContactPair& pair, void (ITriggerListener::*operation)(Collider&)) {
        const auto* trigger = static_cast<Collider*>(pair.Subject.Get());
        // An earlier listener may have destroyed or disabled either collider since the pairs were
        // collected.
        if (!trigger || !pair.Other || !trigger->IsActiveAndEnabled() || !pair.Other->IsActiveAndEnabled()) return;
        const auto notifyOne = [&](const Collider& target, const Collider& other) {
            // The listeners are collected before the first call, because a callback may change the
            // object's components.
            m_listeners.clear();
            for (const auto& component : target.GetObject().Components())
                if (auto* listener = dynamic_cast<ITriggerListener*>(component.Get()))
                    m_listeners.emplace_back(listener, component.Get());
            for (const auto& listener : m_listeners) // a listener may destroy others
                if (listener) RunSafely([&] { (*listener.*operation)(const_cast<Collider&>(other)); });
        };
        const Handle<Collider> other = pair.Other;
        notifyOne(*trigger, *other);
        if (other) notifyOne(*other, *trigger);
    };
    // If the previous step had pairs A and B and this one has B and C, then A exits, B stays and C
    // enters. Exits come first, so a collider that changes from one trigger to another leaves the
    // old one before it enters the new one.
    const auto& [current, previous] = m_triggerContents;
    for (const ContactPair& pair : previous)
        if (!ContactPairs::Has(current, pair)) notify(pair, &ITriggerListener::OnTriggerExit);
    for (const ContactPair& pair : current)
        notify(pair, ContactPairs::Has(previous, pair) ? &ITriggerListener::OnTriggerStay
                                                       : &ITriggerListener::OnTriggerEnter);
}

}
