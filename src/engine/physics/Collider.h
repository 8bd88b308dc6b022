#pragma once

#include "engine/scene/Bounds.h"
#include "engine/scene/Component.h"

#include <memory>

class btCollisionShape;

namespace engine {

class Body;
class Mesh;
class Solid;

/// A shape that rays can hit and that blocks others, or a trigger that detects what enters it. It moves with its
/// object. Queries use its current position, except during a Physics::Suspension.
class Collider : public Component {
public:
    ~Collider() override;

    /// Its bounding box in world space, also while it is disabled.
    Bounds Box() const;
    /// The nearest point of its bounding box.
    Vector3f ClosestPoint(Vector3f point) const { return Box().ClosestPoint(point); }
    bool IsTrigger() const noexcept { return m_isTrigger; }
    void SetTrigger(bool isTrigger) { m_isTrigger = isTrigger; }
    /// Disables collisions between the two, or enables them again.
    static void Ignore(const Collider& one, const Collider& other, bool isIgnored = true);
    /// The body that it belongs to, on its object or a parent. Null if only game code moves it.
    Handle<Body> OwnBody() const;

    // ---- For the engine

    /// The collider in the physics library. Null if it has no shape.
    Solid* GetSolid() const;
    /// Creates the shape relative to Middle(), without the scale of its object.
    virtual std::unique_ptr<btCollisionShape> MakeShape() const = 0;
    /// The centre of the shape in the local space of its object.
    virtual Vector3f Middle() const { return {}; }
    /// True if it stays upright when its object is tilted.
    virtual bool IsUpright() const { return false; }
    Vector3f CenterInWorld() const;
    RECORD(Collider)

protected:
    Collider();
    /// Call it after changing the dimensions.
    void OnShapeChanged();

private:
    void OnEngineEnabled() final;
    void OnEngineDisabled() final;

    bool m_isTrigger = false;
    mutable std::unique_ptr<Solid> m_solid;
};

class BoxCollider : public Collider {
public:
    Vector3f Center() const noexcept { return m_center; }
    void SetCenter(Vector3f center);
    Vector3f Size() const noexcept { return m_size; }
    void SetSize(Vector3f size);
    std::unique_ptr<btCollisionShape> MakeShape() const override;
    Vector3f Middle() const override { return m_center; }
    RECORD(BoxCollider)

private:
    Vector3f m_center, m_size{1, 1, 1};
};

class SphereCollider : public Collider {
public:
    Vector3f Center() const noexcept { return m_center; }
    void SetCenter(Vector3f center);
    float Radius() const noexcept { return m_radius; }
    void SetRadius(float radius);
    std::unique_ptr<btCollisionShape> MakeShape() const override;
    Vector3f Middle() const override { return m_center; }
    RECORD(SphereCollider)

private:
    Vector3f m_center;
    float m_radius = 0.5f;
};

/// A capsule along its object's y axis.
class CapsuleCollider : public Collider {
public:
    Vector3f Center() const noexcept { return m_center; }
    void SetCenter(Vector3f center);
    float Radius() const noexcept { return m_radius; }
    void SetRadius(float radius);
    /// Including both round ends.
    float Height() const noexcept { return m_height; }
    void SetHeight(float height);
    std::unique_ptr<btCollisionShape> MakeShape() const override;
    Vector3f Middle() const override { return m_center; }
    RECORD(CapsuleCollider)

private:
    Vector3f m_center;
    float m_radius = 0.5f, m_height = 2;
};

/// The surface of a mesh, such as the ground. Physics never moves it.
class MeshCollider : public Collider {
public:
    const base::Ref<Mesh>& Surface() const noexcept { return m_surface; }
    void SetSurface(base::Ref<Mesh> mesh);
    std::unique_ptr<btCollisionShape> MakeShape() const override;
    RECORD(MeshCollider)

private:
    base::Ref<Mesh> m_surface;
};

}
