#pragma once

#include "core/math/Quaternion.h"
#include "engine/scene/Affine.h"
#include "engine/scene/Handle.h"
#include "engine/scene/Object.h"

#include <vector>

namespace engine {

class SceneObject;

/// What a scene object keeps when its parent changes.
enum class Keep { WorldPlace, LocalPlace };
/// The axes that a move or turn follows.
enum class Axes { Own, World };

/// Where a scene object stands, in the tree and in space. Each scene object is one; code holds it as SceneObject.
///
/// A place without further words is the one in the world; the local one is relative to the parent. Axes: x right, y up,
/// z forward; a yaw of +90 degrees turns z to x.
class Transform : public Object {
public:
    // ---- Tree

    /// None for an object at the root.
    Handle<SceneObject> Parent() const noexcept;
    /// Adds it as the last child. None puts it at the root. Callbacks run when this switches the object on or off.
    /// Throws ArgumentException for a parent that is the object itself or below it.
    void SetParent(Handle<SceneObject> parent, Keep keep = Keep::WorldPlace);
    /// Puts it below the parent, as far from it as `shift` and turned like it. Its own scale stays.
    void Attach(Handle<SceneObject> parent, Vector3f shift = {});
    int32_t ChildCount() const noexcept { return static_cast<int32_t>(m_children.size()); }
    /// Throws ArgumentOutOfRangeException.
    SceneObject& Child(int32_t index) const;
    /// The place among the parent's children, or among the objects at the root.
    int32_t SiblingIndex() const;
    /// Beyond the last one means the last.
    void SetSiblingIndex(int32_t index);
    /// True also for the object itself.
    bool IsBelow(const SceneObject& other) const noexcept;
    /// Another number whenever, at any depth, a child or component has come or gone or was switched, or a child stands
    /// elsewhere among the others or waits for its destruction.
    uint32_t TreeVersion() const noexcept { return m_treeVersion; }
    /// Another number whenever a component of this object or one below has told that it has another size or place.
    uint32_t ContentVersion() const noexcept { return m_contentVersion; }
    void MarkContentChanged() noexcept;
    /// The same for one that only would like another size: it gets one where a layout goes by wishes.
    uint32_t WishVersion() const noexcept { return m_wishVersion; }
    void MarkWishChanged() noexcept;

    // ---- Place in the world

    Vector3f Position() const { return ToWorld().Origin; }
    void SetPosition(Vector3f position);
    Quaternion Rotation() const;
    void SetRotation(Quaternion rotation);
    /// Degrees from 0 to 360. They turn about z first, then x, then y.
    Vector3f EulerAngles() const;
    void SetEulerAngles(Vector3f degrees);
    /// What the scales of the object and all above come to. Where they are uneven under rotations, it is an estimate.
    Vector3f Scale() const;

    // ---- Place in the parent

    Vector3f LocalPosition() const noexcept { return m_position; }
    void SetLocalPosition(Vector3f position);
    Quaternion LocalRotation() const noexcept { return m_rotation; }
    void SetLocalRotation(Quaternion rotation);
    Vector3f LocalEulerAngles() const;
    void SetLocalEulerAngles(Vector3f degrees);
    Vector3f LocalScale() const noexcept { return m_scale; }
    void SetLocalScale(Vector3f scale);

    // ---- Directions

    Vector3f Right() const { return Rotation() * Vector3f::right; }
    Vector3f Up() const { return Rotation() * Vector3f::up; }
    Vector3f Forward() const { return Rotation() * Vector3f::forward; }
    /// Turns the object so that it looks along a direction, which need not be of length 1.
    void LookAlong(Vector3f direction, Vector3f up = Vector3f::up);
    void LookAt(Vector3f point, Vector3f up = Vector3f::up) { LookAlong(point - Position(), up); }

    /// From the object's own space to the world.
    Vector3f PointToWorld(Vector3f point) const { return ToWorld().Point(point); }
    Vector3f PointToLocal(Vector3f point) const { return ToWorld().Inverse().Point(point); }
    /// Directions are turned and keep their length.
    Vector3f DirectionToWorld(Vector3f direction) const { return Rotation() * direction; }
    /// From the object's own space to the world, for drawing and physics.
    const Affine& ToWorld() const;

    // ---- Movement

    void Move(Vector3f by, Axes axes = Axes::Own);
    void Turn(Vector3f degrees, Axes axes = Axes::Own);
    /// Turns about a line through `point`.
    void TurnAbout(Vector3f point, Vector3f axis, float degrees);

    /// Another number whenever the place in the world has changed. For whoever keeps what follows from it.
    uint32_t PlaceVersion() const {
        ToWorld();
        return m_placeVersion;
    }

    /// Whoever keeps a copy of places, such as physics, finds here the watched objects that moved since they were last
    /// asked for their place. The asker empties the list.
    static std::vector<SceneObject*>& MovedObjects();
    void Watch();
    void Unwatch();
    RECORD(Transform)

protected:
    Transform() = default;

    using Siblings = std::vector<base::Ref<SceneObject>>;
    /// The parent's children, or the objects at the root of the scene.
    Siblings& SiblingsUnder(SceneObject* parent) const;

    /// Keeps the local place.
    void SetAbove(SceneObject* parent) noexcept;
    void MarkTreeChanged() noexcept;

    SceneObject* m_parent = nullptr;
    Siblings m_children;

private:
    SceneObject& Self() noexcept;
    void MarkMoved() noexcept;

    Vector3f m_position;
    Vector3f m_scale{1, 1, 1};
    Quaternion m_rotation = Quaternion::identity;
    mutable Quaternion m_worldRotation;
    mutable Affine m_world;
    mutable uint32_t m_placeVersion = 0;
    uint32_t m_treeVersion = 0;
    uint32_t m_contentVersion = 0, m_wishVersion = 0;
    mutable bool m_isWorldKnown = false; // false for an object means false for all below it
    uint8_t m_watchers = 0;
};

}
