#pragma once

#include "engine/physics/Collider2D.h"
#include "engine/render/Camera.h"
#include "engine/render/Renderer.h"
#include "engine/scene/SceneObject.h"

namespace BX::Core::Engine::UILegacy {

/// Measures what an object and all below it cover in the world.
struct UIRendererBoundsHelper {
    /// Always holds the object's own place. What has the tag "IgnoreBounds" isn't measured, but what lies below it is.
    /// Where inactive things don't count and the object itself is one, nothing below it counts either.
    static engine::Bounds GetBounds(const engine::SceneObject& object, bool includeInactive = true,
                                    bool includeColliders = false);
    /// Where a camera shows it, in pixels.
    static engine::Rect OnScreen(const engine::Bounds& bounds, const engine::Camera& camera);

    // Things below the object come behind what the list has, children before their parents.
    static void CollectAllRenderersInChildren(const engine::SceneObject& object,
                                              BXList<engine::Handle<engine::Renderer>>& renderers);
    static void CollectAllCollider2DInChildren(const engine::SceneObject& object,
                                               BXList<engine::Handle<engine::Collider2D>>& colliders);
};

}
