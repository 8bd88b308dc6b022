#pragma once

#include "engine/scene/Bounds.h"
#include "engine/scene/Component.h"

#include <memory>

class btCollisionShape;

namespace engine {

class Body;
class Mesh;
class Solid;

/// A shape that rays hit and that others can't walk through, or a trigger that notices who comes in. It moves with its
/// object; whoever asks sees it where it is now.
class Collider : public Component {
public:
    ~Collider() override;

    /// Around it in the world, also while it is switched off.
    Bounds Box() const;
    /// The nearest point of its box.
    Vector3f ClosestPoint(Vector3f point) const { return Box().ClosestPoint(point); }
    bool IsTrigger() const noexcept { return m_isTrigger; }
    void SetTrigger(bool isTrigger) { m_isTrigger = isTrigger; }
    /// The two pass through each other from now on, or no longer.
    static void Ignore(const Collider& one, const Collider& other, bool isIgnored = true);
    /// The body that it is a part of, on its object or above. None for what only game code moves.
    Handle<Body> OwnBody() const;

    // ---- For the engine

    /// None when it has no shape.
    Solid* Shape() const;
    /// In its object's own space, of that size.
    virtual std::unique_ptr<btCollisionShape> MakeShape() const = 0;
    virtual Vector3f Middle() const { return {}; }
    /// It doesn't lean with its object.
    virtual bool IsUpright() const { return false; }
    Vector3f MiddleInWorld() const;
    RECORD(Collider)

protected:
    Collider();
    /// After a change of its measures.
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

/// Upright.
class CapsuleCollider : public Collider {
public:
    Vector3f Center() const noexcept { return m_center; }
    void SetCenter(Vector3f center);
    float Radius() const noexcept { return m_radius; }
    void SetRadius(float radius);
    /// With both round ends.
    float Height() const noexcept { return m_height; }
    void SetHeight(float height);
    std::unique_ptr<btCollisionShape> MakeShape() const override;
    Vector3f Middle() const override { return m_center; }
    RECORD(CapsuleCollider)

private:
    Vector3f m_center;
    float m_radius = 0.5f, m_height = 2;
};

/// The surface of a mesh, such as the ground. It never moves by itself.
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
