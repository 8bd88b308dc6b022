#pragma once

#include "engine/scene/Bounds.h"
#include "engine/scene/SceneObject.h"
#include "engine/ui/Rectangle.h"

namespace BX::Core::Engine {

/// Converts, compares and moves rectangles of a canvas, whatever their parents are.
struct RectUtils {
    /// Converts a point from the local space of the source to that of the destination.
    static Vector2f ToLocalSpaceFromOther(const engine::Rectangle& destination, const engine::Rectangle& source,
                                          Vector2f point);
    /// True if the content is completely visible. The right and upper edges of the viewport are exclusive.
    static bool Contains(const engine::Rectangle& viewport, const engine::Rectangle& content);
    /// Compares only the horizontal extents, with inclusive edges.
    static bool ContainsByX(const engine::Rectangle& viewport, const engine::Rectangle& content);
    /// Returns the bounding box of the source in the local space of the target. Empty without a source.
    static engine::Bounds TransformBoundsTo(const engine::Handle<engine::Rectangle>& source,
                                            const engine::SceneObject& target);
    /// Moves the rectangle until it is completely on its canvas. If it is too large, its upper left corner is aligned.
    static void KeepOnCanvas(const engine::Handle<engine::Rectangle>& rectangle);
};

}

using BX::Core::Engine::RectUtils;
