#pragma once

#include "engine/scene/SceneObject.h"

#include <optional>

namespace engine {

/// Where a copy goes: Instantiate(*door, {.Parent = holder}), or {.Position = point, .Rotation = rotation}.
struct Placing {
    Handle<SceneObject> Parent; // none: the root of the scene
    Keep Kept = Keep::LocalPlace;
    std::optional<Vector3f> Position; // in the world, in place of the source's
    std::optional<Quaternion> Rotation;
};

/// Copies a template, or an object of the scene, with all below it. The copy is named as the source with "(Clone)"
/// behind it. Its described fields are copied deep: references into the source point into the copy, others stay. All
/// that and its place are set before OnCreated runs, which happens inside this call when the copy is active.
SceneObject& Instantiate(const SceneObject& source, const Placing& placing = {});
/// Copies the component's whole object, and gives the same component of the copy.
Component& InstantiateObjectOf(const Component& source, const Placing& placing);
template <std::derived_from<Component> T> T& Instantiate(const T& source, const Placing& placing = {}) {
    return static_cast<T&>(InstantiateObjectOf(source, placing));
}

/// A copy that belongs to no scene yet. It keeps the name.
base::Ref<SceneObject> CopyTree(const SceneObject& source);

/// A new asset with the same fields.
base::Ref<Object> CopyAsset(const Object& source);
template <class T> base::Ref<T> CopyAsset(const base::Ref<T>& source) {
    return base::As<T>(CopyAsset(static_cast<const Object&>(*source)));
}

/// Destroys a scene object with all below it, or a component alone, late in this frame or at its end. Until then it
/// stays whole: handles work, it counts as a child, and searches find it. None is ignored.
void Destroy(Handle<Object> target);
/// The same at once: callbacks run, and handles read as none, inside the call. The memory stays until the frame ends,
/// since the caller may be a method of what is destroyed.
void DestroyNow(Handle<Object> target);

}
