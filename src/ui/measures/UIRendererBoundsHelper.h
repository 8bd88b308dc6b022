#pragma once

#include "engine/physics/Collider2D.h"
#include "engine/render/Camera.h"
#include "engine/render/Renderer.h"
#include "engine/scene/SceneObject.h"

namespace BX::Core::Engine::UILegacy {

/// Measures the bounds of an object, including everything below it, in world space.
struct UIRendererBoundsHelper {
    /// The result always contains the object's position. If a descendant has the tag "IgnoreBounds", its own renderer
    /// isn't measured, but those of its children are. Without `includeInactive`, inactive objects and everything below
    /// them are ignored.
    static engine::Bounds GetBounds(const engine::SceneObject& object, bool includeInactive = true,
                                    bool includeColliders = false);
    /// Returns the area in which a camera shows the bounds, in pixels.
    static engine::Rect OnScreen(const engine::Bounds& bounds, const engine::Camera& camera);

    // These append the renderers or colliders below the object to the list, children before their parents. Renderers
    // with the tag "IgnoreBounds" are left out.
    static void CollectAllRenderersInChildren(const engine::SceneObject& object,
                                              BXList<engine::Handle<engine::Renderer>>& renderers);
    static void CollectAllCollider2DInChildren(const engine::SceneObject& object,
                                               BXList<engine::Handle<engine::Collider2D>>& colliders);
};

}
