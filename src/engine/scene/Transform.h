#pragma once

#include "core/math/Quaternion.h"
#include "engine/scene/Affine.h"
#include "engine/scene/Handle.h"
#include "engine/scene/Object.h"

#include <vector>

namespace engine {

class SceneObject;

/// Which of its transforms a scene object keeps when its parent changes.
enum class Keep { WorldTransform, LocalTransform };
/// The axes for a movement or rotation.
enum class Axes { Own, World };

/// The position of a scene object in the hierarchy and in space. It is the base class of SceneObject; code refers to
/// objects as SceneObject.
///
/// Positions, rotations and scales are in world space; those with "Local" in their name are relative to the parent.
/// Axes: x right, y up, z forward. A yaw of +90 degrees turns z to x.
class Transform : public Object {
public:
    // ---- Hierarchy

    /// Null for a root object.
    Handle<SceneObject> Parent() const noexcept;
    /// Adds the object as the parent's last child, or to the root if the parent is null. Callbacks run if this
    /// activates or deactivates the object. Throws ArgumentException if the parent is the object itself or one of its
    /// descendants.
    void SetParent(Handle<SceneObject> parent, Keep keep = Keep::WorldTransform);
    /// Sets the parent, and the local position to `shift`. Resets the local rotation, but keeps the local scale.
    void Attach(Handle<SceneObject> parent, Vector3f shift = {});
    int32_t ChildCount() const noexcept { return static_cast<int32_t>(m_children.size()); }
    /// Throws ArgumentOutOfRangeException for an invalid index.
    SceneObject& Child(int32_t index) const;
    /// The index among the parent's children, or among the root objects.
    int32_t SiblingIndex() const;
    /// An index beyond the end moves the object to the end.
    void SetSiblingIndex(int32_t index);
    /// Also true for the object itself.
    bool IsPartOf(const SceneObject& other) const noexcept;
    /// Changes whenever, at any depth, a child or component is added, removed, enabled or disabled, or a child gets
    /// another sibling index or is marked for destruction.
    uint32_t TreeVersion() const noexcept { return m_treeVersion; }
    /// Changes whenever a component of this object or a descendant reports a new size or position.
    uint32_t ContentVersion() const noexcept { return m_contentVersion; }
    void MarkContentChanged() noexcept;
    /// Changes whenever a component of this object or a descendant reports a new preferred size. That only matters in
    /// layouts that use preferred sizes.
    uint32_t SizeHintVersion() const noexcept { return m_sizeHintVersion; }
    void MarkSizeHintChanged() noexcept;

    // ---- World space

    Vector3f Position() const { return ToWorld().Origin; }
    void SetPosition(Vector3f position);
    Quaternion Rotation() const;
    void SetRotation(Quaternion rotation);
    /// In degrees from 0 to 360, applied in the order z, x, y.
    Vector3f EulerAngles() const;
    void SetEulerAngles(Vector3f degrees);
    /// The combined scale of the object and all its parents. An approximation if a non-uniform scale is combined with
    /// rotations.
    Vector3f Scale() const;

    // ---- Relative to the parent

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
    /// Turns the object to face a direction, which needn't be normalised.
    void LookAlong(Vector3f direction, Vector3f up = Vector3f::up);
    void LookAt(Vector3f point, Vector3f up = Vector3f::up) { LookAlong(point - Position(), up); }

    /// Converts between the object's local space and world space.
    Vector3f PointToWorld(Vector3f point) const { return ToWorld().Point(point); }
    Vector3f PointToLocal(Vector3f point) const { return ToWorld().Inverse().Point(point); }
    /// Rotates a direction, keeping its length.
    Vector3f DirectionToWorld(Vector3f direction) const { return Rotation() * direction; }
    /// The transformation from local to world space, for drawing and physics.
    const Affine& ToWorld() const;

    // ---- Movement

    void Move(Vector3f by, Axes axes = Axes::Own);
    void Turn(Vector3f degrees, Axes axes = Axes::Own);
    /// Rotates about a line through `point`.
    void RotateAround(Vector3f point, Vector3f axis, float degrees);

    /// Changes whenever the world transform has changed. For code that caches something derived from it.
    uint32_t TransformVersion() const {
        ToWorld();
        return m_transformVersion;
    }

    /// The watched objects that have moved. The physics code updates its copies of their transforms and then clears the
    /// list.
    static std::vector<SceneObject*>& MovedObjects();
    void Watch();
    void Unwatch();
    RECORD(Transform)

protected:
    Transform() = default;

    using Siblings = std::vector<base::Ref<SceneObject>>;
    /// The parent's children, or the root objects of the scene.
    Siblings& ChildrenOf(SceneObject* parent) const;

    /// Keeps the local transform.
    void AssignParent(SceneObject* parent) noexcept;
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
    mutable Affine m_toWorld;
    mutable uint32_t m_transformVersion = 0;
    uint32_t m_treeVersion = 0;
    uint32_t m_contentVersion = 0, m_sizeHintVersion = 0;
    mutable bool m_isWorldKnown = false; // if false, it is also false for all descendants
    uint8_t m_watchers = 0;
};

}
