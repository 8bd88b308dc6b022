/*
 * Stores position, rotation and scale relative to the parent and computes the world transform on
 * demand. ToWorld caches it for the object and its ancestors, and MarkMoved discards it for a
 * subtree. This keeps a rule that both rely on: if an object's world transform is unknown, so are
 * those of all its descendants. Setters for world values convert them with the parent's transform
 * and end in the local setters, which call MarkMoved. SetParent relinks the tree, then updates the
 * inherited state and refreshes the world.
 */
#include "engine/scene/Transform.h"

#include "base/Describe.h"
#include "base/Errors.h"
#include "core/math/Rotation.h"
#include "engine/scene/World.h"

namespace engine {

DESCRIBE(Transform, Base<Object>, Named(PROPERTY(LocalPosition), "position"),
         Named(PROPERTY(LocalEulerAngles), "rotation"), Named(PROPERTY(LocalScale), "scale"))

// ---- Hierarchy

Handle<SceneObject> Transform::Parent() const noexcept { return m_parent; }

SceneObject& Transform::Child(int32_t index) const {
    if (index < 0 || index >= ChildCount()) throw base::ArgumentOutOfRangeException("index");
    return *m_children[index];
}

// Requires that this transform is part of a SceneObject, as the cast isn't checked.
SceneObject& Transform::Self() noexcept { return static_cast<SceneObject&>(*this); }

// Counts up to the root, so that comparing the version of one object reveals changes anywhere
// below it.
void Transform::MarkTreeChanged() noexcept {
    for (Transform* changed = this; changed; changed = changed->m_parent) ++changed->m_treeVersion;
}
void Transform::MarkContentChanged() noexcept {
    for (Transform* changed = this; changed; changed = changed->m_parent) ++changed->m_contentVersion;
}
void Transform::MarkSizeHintChanged() noexcept {
    for (Transform* changed = this; changed; changed = changed->m_parent) ++changed->m_sizeHintVersion;
}

// Objects without a parent are siblings among the roots of their world. The root of a template has
// neither, so there is no list to return.
Transform::Siblings& Transform::ChildrenOf(SceneObject* parent) const {
    if (parent) return parent->m_children;
    engine::World* world = static_cast<const SceneObject&>(*this).m_world;
    if (!world) throw base::InvalidOperationException("A child can't be detached from its template.");
    return world->m_roots;
}

// Doesn't touch the lists of children; the caller must have put the object into the new one. The
// old parent is marked by RemoveFromSiblings.
void Transform::AssignParent(SceneObject* parent) noexcept {
    m_parent = parent;
    if (parent) parent->MarkTreeChanged();
    MarkMoved();
}

void Transform::SetParent(Handle<SceneObject> parent, Keep keep) {
    SceneObject& self = Self();
    SceneObject* const newParent = parent.Get();
    if (newParent == m_parent) return;
    if (newParent && newParent->IsPartOf(self))
        throw base::ArgumentException("An object can't be its own parent or descendant.");
    if (newParent && newParent->m_world != self.m_world)
        throw base::ArgumentException("A template can't be the parent or child of an object in the scene.");

    // The world values must be read before the parent changes, since they are computed through it.
    const bool keepsWorld = keep == Keep::WorldTransform;
    const Vector3f position = keepsWorld ? Position() : Vector3f(), scale = keepsWorld ? Scale() : Vector3f();
    const Quaternion rotation = keepsWorld ? Rotation() : Quaternion::identity;
    // This throws for a template that would lose its parent, so it comes before the object leaves
    // its old list. The new list is a different one, so the removal doesn't invalidate the
    // reference.
    Siblings& siblings = ChildrenOf(newParent);
    // Must be read while the old root can still be reached.
    self.m_isKept = self.IsKeptAcrossScenes(); // an object that leaves a kept parent is kept as well
    siblings.push_back(self.RemoveFromSiblings());
    AssignParent(newParent);
    if (keepsWorld) {
        const Vector3f parentScale = newParent ? newParent->Scale() : Vector3f{1, 1, 1};
        const auto divide = [](float whole, float by) { return by == 0 ? whole : whole / by; };
        // A world scale of 6 under a parent scale of 2 becomes 3; under a parent scale of 0 it
        // stays 6, as dividing would give infinity. The field can be set directly because
        // AssignParent has already discarded the world transform.
        m_scale = {divide(scale.X, parentScale.X), divide(scale.Y, parentScale.Y), divide(scale.Z, parentScale.Z)};
        SetPosition(position);
        SetRotation(rotation);
    }
    // Refresh needs the state inherited from the new parent, so it comes second.
    self.UpdateFromParents();
    if (self.m_world) self.m_world->Refresh(self);
}

void Transform::Attach(Handle<SceneObject> parent, Vector3f shift) {
    // Returns early if the parent is the same, but the position and rotation are still reset
    // below. The local scale is kept.
    SetParent(std::move(parent), Keep::LocalTransform);
    SetLocalPosition(shift);
    SetLocalRotation(Quaternion::identity);
}

int32_t Transform::SiblingIndex() const {
    const Siblings& siblings = ChildrenOf(m_parent);
    const auto position =
        std::ranges::find(siblings, static_cast<const Transform*>(this), &base::Ref<SceneObject>::Get);
    return static_cast<int32_t>(position - siblings.begin());
}

void Transform::SetSiblingIndex(int32_t index) {
    Siblings& siblings = ChildrenOf(m_parent);
    // Removed first, so the index counts the other siblings only. With three siblings, two remain,
    // and an index of 9 is clamped to 2, the end of the list.
    base::Ref<SceneObject> self = Self().RemoveFromSiblings();
    siblings.insert(siblings.begin() + std::clamp<int32_t>(index, 0, siblings.size()), std::move(self));
}

// Also true for the object itself, which is why SetParent rejects an object as its own parent.
bool Transform::IsPartOf(const SceneObject& other) const noexcept {
    const Transform* object = this;
    while (object && object != &other) object = object->m_parent;
    return object;
}

// ---- World transform

void Transform::MarkMoved() noexcept {
    if (!std::exchange(m_isWorldKnown, false)) return; // the children's world transforms are unknown, too
    // An object is listed once until its world transform is computed again, however often it is
    // moved in between.
    if (m_watchers > 0) MovedObjects().push_back(&Self());
    for (const auto& child : m_children) child->MarkMoved();
}

std::vector<SceneObject*>& Transform::MovedObjects() {
    // Never destroyed, so that objects destroyed late at the end of the program can still use it.
    static auto& moved = *new std::vector<SceneObject*>;
    return moved;
}
void Transform::Watch() {
    ++m_watchers;
    ToWorld(); // compute it, so that the next change is noticed
}
void Transform::Unwatch() {
    // Without watchers the object must not stay in the list, which holds plain pointers.
    if (--m_watchers == 0) std::erase(MovedObjects(), &Self());
}

const Affine& Transform::ToWorld() const {
    if (m_isWorldKnown) return m_toWorld;
    m_toWorld = Affine::From(m_position, m_rotation, m_scale);
    m_worldRotation = m_rotation;
    if (m_parent) {
        // This call also updates the parent's m_worldRotation, which the next line reads, so the
        // order matters.
        m_toWorld = m_parent->ToWorld() * m_toWorld;
        m_worldRotation = m_parent->m_worldRotation * m_rotation;
    }
    m_isWorldKnown = true;
    // Counts computations, not changes: three moves without a read in between raise it by one.
    ++m_transformVersion;
    return m_toWorld;
}

Quaternion Transform::Rotation() const {
    ToWorld();
    return m_worldRotation;
}

Vector3f Transform::EulerAngles() const { return ToEulerAngles(Rotation()); }
Vector3f Transform::LocalEulerAngles() const { return ToEulerAngles(m_rotation); }

Vector3f Transform::Scale() const {
    // Rotation has already filled the cache, so the next line only returns it. Undoing the world
    // rotation leaves the scale along the object's own axes.
    const Quaternion toLocal = Inverse(Rotation());
    const Affine& world = ToWorld();
    return {(toLocal * world.X).X, (toLocal * world.Y).Y, (toLocal * world.Z).Z};
}

/// Compares the exact bits, so that setting the same value causes no updates.
template <class T> static bool AreSame(const T& a, const T& b) { return std::memcmp(&a, &b, sizeof a) == 0; }

// As bits are compared, NaN equals the same NaN and causes no repeated updates, while 0 and -0
// count as different.
void Transform::SetLocalPosition(Vector3f position) {
    if (AreSame(m_position, position)) return;
    m_position = position;
    MarkMoved();
}
void Transform::SetLocalRotation(Quaternion rotation) {
    const float length = rotation.Length();
    // A rotation of length 2 is multiplied by 0.5, and one of length 0 becomes the identity. This
    // comes before the comparison, so that the stored and the new value are both normalized.
    if (!Mathf::IsNearOne(length)) rotation = length > 0 ? rotation * (1 / length) : Quaternion::identity;
    if (AreSame(m_rotation, rotation)) return;
    m_rotation = rotation;
    MarkMoved();
}
void Transform::SetLocalScale(Vector3f scale) {
    if (AreSame(m_scale, scale)) return;
    m_scale = scale;
    MarkMoved();
}

void Transform::SetPosition(Vector3f position) {
    SetLocalPosition(m_parent ? m_parent->PointToLocal(position) : position);
}
void Transform::SetRotation(Quaternion rotation) {
    // The world rotation is the parent's times the local one, so multiplying by the parent's
    // inverse from the left leaves the local one.
    SetLocalRotation(m_parent ? Inverse(m_parent->Rotation()) * rotation : rotation);
}
void Transform::SetEulerAngles(Vector3f degrees) { SetRotation(FromEulerAngles(degrees)); }
void Transform::SetLocalEulerAngles(Vector3f degrees) { SetLocalRotation(FromEulerAngles(degrees)); }

void Transform::LookAlong(Vector3f direction, Vector3f up) { SetRotation(Quaternion::LookRotation(direction, up)); }

// ---- Movement

void Transform::Move(Vector3f by, Axes axes) {
    SetPosition(Position() + (axes == Axes::Own ? DirectionToWorld(by) : by));
}

void Transform::Turn(Vector3f degrees, Axes axes) {
    const Quaternion rotation = FromEulerAngles(degrees);
    if (axes == Axes::Own)
        SetLocalRotation(m_rotation * rotation);
    else
        SetRotation(rotation * Rotation());
}

void Transform::RotateAround(Vector3f point, Vector3f axis, float degrees) {
    const Quaternion rotation = Quaternion::AngleAxis(degrees, Vector3f::Normalize(axis));
    // Rotates the offset from the point. Around (1, 0, 0), an object at (3, 0, 0) has the offset
    // (2, 0, 0); half a turn about a perpendicular axis makes it (-2, 0, 0), so the object lands
    // at (-1, 0, 0).
    SetPosition(point + rotation * (Position() - point));
    SetRotation(rotation * Rotation());
}

}
