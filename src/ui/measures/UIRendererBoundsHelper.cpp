/*
 * Walks the tree below an object to gather renderers or colliders, either into a growing box or
 * into the caller's list. GetBounds and both collecting methods share one recursive traversal, so
 * they agree on order and on the tag. OnScreen is independent of it and turns a box into a pixel
 * area.
 */
#include "ui/measures/UIRendererBoundsHelper.h"

namespace BX::Core::Engine::UILegacy {

namespace {

/// The tag only excludes renderers, not colliders.
template <class T> bool IsMeasured(const engine::SceneObject& object) {
    return !std::same_as<T, engine::Renderer> || object.Tag() != "IgnoreBounds";
}

/// Calls `visit` for each T below the object, children before their parents.
template <class T, class Visitor> void ForEachInChildren(const engine::SceneObject& object, const Visitor& visit) {
    for (int32_t i = 0; i < object.ChildCount(); ++i) {
        const engine::SceneObject& child = object.Child(i);
        ForEachInChildren<T>(child, visit);
        // Tested after the recursion, so a tagged object is skipped while its children have
        // already been visited.
        if (!IsMeasured<T>(child)) continue;
        if (const auto found = child.Get<T>()) visit(found);
    }
}

/// Returns false if the object has a T that is ignored because it is inactive.
template <class T> bool Enclose(engine::Bounds& bounds, const engine::SceneObject& object, bool includeInactive) {
    // The tag isn't tested for the object itself.
    if (const auto component = object.Get<T>()) {
        if (!includeInactive && !object.IsActiveInHierarchy()) return false;
        bounds.Enclose(component->Box());
    }
    ForEachInChildren<T>(object, [&](const engine::Handle<T>& found) {
        if (includeInactive || found->GetObject().IsActiveInHierarchy()) bounds.Enclose(found->Box());
    });
    return true;
}

}

engine::Bounds UIRendererBoundsHelper::GetBounds(const engine::SceneObject& object, bool includeInactive,
                                                 bool includeColliders) {
    // Starts as a point and only grows: with the object at x = 0 and a renderer from 2 to 4, the
    // result spans 0 to 4.
    engine::Bounds bounds{object.Position(), {}};
    if (Enclose<engine::Renderer>(bounds, object, includeInactive) && includeColliders)
        Enclose<engine::Collider2D>(bounds, object, includeInactive);
    return bounds;
}

engine::Rect UIRendererBoundsHelper::OnScreen(const engine::Bounds& bounds, const engine::Camera& camera) {
    const Vector3f corner = camera.WorldToScreen(bounds.Center - bounds.Extents),
                   opposite = camera.WorldToScreen(bounds.Center + bounds.Extents);
    // The projection can swap the corners, so each axis is sorted: (300, 50) and (100, 200) become
    // (100, 50) and (300, 200).
    return {{std::min(corner.X, opposite.X), std::min(corner.Y, opposite.Y)},
            {std::max(corner.X, opposite.X), std::max(corner.Y, opposite.Y)}};
}

void UIRendererBoundsHelper::CollectAllRenderersInChildren(const engine::SceneObject& object,
                                                           BXList<engine::Handle<engine::Renderer>>& renderers) {
    ForEachInChildren<engine::Renderer>(object, [&](const auto& found) { renderers.Add(found); });
}

void UIRendererBoundsHelper::CollectAllCollider2DInChildren(const engine::SceneObject& object,
                                                            BXList<engine::Handle<engine::Collider2D>>& colliders) {
    ForEachInChildren<engine::Collider2D>(object, [&](const auto& found) { colliders.Add(found); });
}

}
