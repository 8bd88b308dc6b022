#pragma once

#include "core/collections/BXList.h"
#include "engine/render/Rect.h"
#include "engine/scene/Bounds.h"
#include "engine/scene/Component.h"
#include "engine/scene/Roster.h"

namespace engine {

/// A 2D shape in the plane of its object, used to find out what the player clicks. It doesn't need the physics engine,
/// and follows its object immediately.
class Collider2D : public Component, public Roster<Collider2D>::Member {
public:
    Vector2f Offset;

    /// In world space.
    Bounds Box() const;
    /// Returns where a line between two points in world space first hits the collider, from 0 to 1. 0 if the line
    /// starts inside, nullopt if it misses.
    std::optional<float> Intersect(Vector2f from, Vector2f to) const;
    RECORD(Collider2D)

protected:
    // In the object's local space, without the offset.
    virtual Rect Area() const = 0;
    virtual bool Contains(Vector2f point) const = 0;
    virtual std::optional<float> IntersectEdge(Vector2f from, Vector2f to) const = 0;

private:
    void OnEngineEnabled() final;
    void OnEngineDisabled() final;
};

class BoxCollider2D : public Collider2D {
public:
    Vector2f Size{1, 1};
    RECORD(BoxCollider2D)

protected:
    Rect Area() const override { return {{-Size.X / 2, -Size.Y / 2}, {Size.X / 2, Size.Y / 2}}; }
    bool Contains(Vector2f point) const override;
    std::optional<float> IntersectEdge(Vector2f from, Vector2f to) const override;
};

class CircleCollider2D : public Collider2D {
public:
    float Radius = 0.5f;
    RECORD(CircleCollider2D)

protected:
    Rect Area() const override { return {{-Radius, -Radius}, {Radius, Radius}}; }
    bool Contains(Vector2f point) const override { return std::hypot(point.X, point.Y) <= Radius; }
    std::optional<float> IntersectEdge(Vector2f from, Vector2f to) const override;
};

class PolygonCollider2D : public Collider2D {
public:
    BXList<Vector2f> Points;
    RECORD(PolygonCollider2D)

protected:
    Rect Area() const override;
    bool Contains(Vector2f point) const override;
    std::optional<float> IntersectEdge(Vector2f from, Vector2f to) const override;
};

}
