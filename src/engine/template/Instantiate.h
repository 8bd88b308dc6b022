#pragma once

#include "engine/scene/SceneObject.h"

#include <optional>

namespace engine {

/// Where to place a copy: Instantiate(*door, {.Parent = holder}), or {.Position = point, .Rotation = rotation}.
struct Placement {
    Handle<SceneObject> Parent;                       // null: the root of the scene
    engine::Keep Keep = engine::Keep::LocalTransform; // which transform of the source the copy gets
    // In world space. If set, they replace those of the source.
    std::optional<Vector3f> Position;
    std::optional<Quaternion> Rotation;
};

/// Copies a template or a scene object with all its descendants. The copy gets the source's name with "(Clone)"
/// appended. Described fields are copied deeply: references to parts of the source refer to the same parts of the copy,
/// all others stay the same. Fields and position are set before OnCreated runs, which happens inside this call if the
/// copy is active.
SceneObject& Instantiate(const SceneObject& source, const Placement& placement = {});
/// Copies the component's object, and returns the corresponding component of the copy.
Component& InstantiateObjectOf(const Component& source, const Placement& placement);
template <std::derived_from<Component> T> T& Instantiate(const T& source, const Placement& placement = {}) {
    return static_cast<T&>(InstantiateObjectOf(source, placement));
}

/// Returns a copy that isn't in a scene yet and keeps the source's name.
base::Ref<SceneObject> CopyTree(const SceneObject& source);

/// Returns a new asset with the same fields.
base::Ref<Object> CopyAsset(const Object& source);
template <class T> base::Ref<T> CopyAsset(const base::Ref<T>& source) {
    return base::As<T>(CopyAsset(static_cast<const Object&>(*source)));
}

/// Destroys a scene object with all its descendants, or a single component, at the end of the frame or shortly before.
/// Until then it stays fully usable: handles work, it counts as a child, and searches find it. A null handle is
/// ignored.
void Destroy(Handle<Object> target);
/// Destroys it immediately: callbacks run and handles become null inside the call. The memory is freed at the end of
/// the frame, since the caller may be a method of the destroyed object.
void DestroyNow(Handle<Object> target);

}
