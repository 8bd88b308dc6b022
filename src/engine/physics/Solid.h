#pragma once

#include "engine/physics/Collider.h"
#include "engine/scene/SceneObject.h"

#include <btBulletDynamicsCommon.h>

namespace engine {

inline btVector3 ToBullet(Vector3f v) { return {v.X, v.Y, v.Z}; }
inline btQuaternion ToBullet(Quaternion q) { return {q.X, q.Y, q.Z, q.W}; }
inline Vector3f FromBullet(const btVector3& v) { return {v.x(), v.y(), v.z()}; }
inline Quaternion FromBullet(const btQuaternion& q) { return {q.x(), q.y(), q.z(), q.w()}; }

/// A collider's representation in the physics library.
class Solid {
public:
    Solid(Collider& owner, std::unique_ptr<btCollisionShape> shape);
    Solid(const Solid&) = delete;

    Collider& Owner;
    btCollisionObject Object;
    bool IsInWorld = false;
    bool HasMoved = false; // since it was added; always true for a CapsuleMover
    bool IsMoving = true;  // has moved since triggers were last checked

    static Solid* Of(const btCollisionObject* object) { return static_cast<Solid*>(object->getUserPointer()); }
    /// Takes over the position, rotation and scale of the collider's scene object.
    void SyncFromObject();
    Bounds Box() const;

private:
    const std::unique_ptr<btCollisionShape> m_shape;
    Vector3f m_scale{1, 1, 1};
};

}
