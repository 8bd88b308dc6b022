#include "ui/measures/UIRendererBoundsHelper.h"

namespace BX::Core::Engine::UILegacy {

namespace {

template <class T> bool IsMeasured(const engine::SceneObject& object) {
    return !std::same_as<T, engine::Renderer> || object.Tag() != "IgnoreBounds";
}

/// Calls `see` for each T below the object, children before their parents.
template <class T, class See> void ForEachInChildren(const engine::SceneObject& object, const See& see) {
    for (int32_t i = 0; i < object.ChildCount(); ++i) {
        const engine::SceneObject& child = object.Child(i);
        ForEachInChildren<T>(child, see);
        if (!IsMeasured<T>(child)) continue;
        if (const auto found = child.Get<T>()) see(found);
    }
}

/// Returns false if the object has a T that is ignored.
template <class T> bool Enclose(engine::Bounds& bounds, const engine::SceneObject& object, bool includeInactive) {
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
    engine::Bounds bounds{object.Position(), {}};
    if (Enclose<engine::Renderer>(bounds, object, includeInactive) && includeColliders)
        Enclose<engine::Collider2D>(bounds, object, includeInactive);
    return bounds;
}

engine::Rect UIRendererBoundsHelper::OnScreen(const engine::Bounds& bounds, const engine::Camera& camera) {
    const Vector3f one = camera.WorldToScreen(bounds.Center - bounds.Extents),
                   other = camera.WorldToScreen(bounds.Center + bounds.Extents);
    return {{std::min(one.X, other.X), std::min(one.Y, other.Y)}, {std::max(one.X, other.X), std::max(one.Y, other.Y)}};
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
