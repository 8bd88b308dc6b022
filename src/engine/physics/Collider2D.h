#pragma once

#include "core/collections/BXList.h"
#include "engine/render/Rect.h"
#include "engine/scene/Bounds.h"
#include "engine/scene/Component.h"
#include "engine/scene/Roster.h"

namespace engine {

/// A flat shape in the plane of its object, for fingers to hit. It needs no physics, and is always where its object is.
class Collider2D : public Component, public Roster<Collider2D>::Member {
public:
    Vector2f Offset;

    /// In the world.
    Bounds Box() const;
    /// How far along the way from one point of the world to another it is met, from 0 to 1. 0 for a way that starts
    /// inside. None for a miss.
    std::optional<float> Meet(Vector2f from, Vector2f to) const;
    RECORD(Collider2D)

protected:
    // In the object's own space, without the offset.
    virtual Rect Area() const = 0;
    virtual bool Contains(Vector2f point) const = 0;
    virtual std::optional<float> MeetEdge(Vector2f from, Vector2f to) const = 0;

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
    std::optional<float> MeetEdge(Vector2f from, Vector2f to) const override;
};

class CircleCollider2D : public Collider2D {
public:
    float Radius = 0.5f;
    RECORD(CircleCollider2D)

protected:
    Rect Area() const override { return {{-Radius, -Radius}, {Radius, Radius}}; }
    bool Contains(Vector2f point) const override { return std::hypot(point.X, point.Y) <= Radius; }
    std::optional<float> MeetEdge(Vector2f from, Vector2f to) const override;
};

class PolygonCollider2D : public Collider2D {
public:
    BXList<Vector2f> Points;
    RECORD(PolygonCollider2D)

protected:
    Rect Area() const override;
    bool Contains(Vector2f point) const override;
    std::optional<float> MeetEdge(Vector2f from, Vector2f to) const override;
};

}
