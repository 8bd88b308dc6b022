#pragma once

#include "engine/scene/Bounds.h"
#include "engine/scene/SceneObject.h"
#include "engine/ui/Rectangle.h"

namespace BX::Core::Engine {

/// How rectangles of a canvas lie to each other, wherever they hang.
struct RectUtils {
    /// A point of the source's own space in that of the destination.
    static Vector2f ToLocalSpaceFromOther(const engine::Rectangle& destination, const engine::Rectangle& source,
                                          Vector2f point);
    /// Whether all of the content can be seen. The viewport's right and upper edges lie outside of it.
    static bool Contains(const engine::Rectangle& viewport, const engine::Rectangle& content);
    /// The same from left to right only, edges included.
    static bool ContainsByX(const engine::Rectangle& viewport, const engine::Rectangle& content);
    /// The box around the source in the target's own space. Empty without a source.
    static engine::Bounds TransformBoundsTo(const engine::Handle<engine::Rectangle>& source,
                                            const engine::SceneObject& target);
    /// Moves it until all of it lies on its canvas. One that is too large begins at the upper left corner.
    static void KeepOnCanvas(const engine::Handle<engine::Rectangle>& rectangle);
};

}

using BX::Core::Engine::RectUtils;
