/*
 * Converts rectangles between the local spaces of scene objects, to test whether content lies
 * within a viewport and to move a rectangle back onto its canvas. Points pass through world space,
 * so the two objects needn't be related.
 */
#include "ui/measures/RectUtils.h"

namespace BX::Core::Engine {

/// Returns the area of the content in the local space of the viewport.
static engine::Rect AreaIn(const engine::Rectangle& viewport, const engine::Rectangle& content) {
    // Converts just two opposite corners, which assumes that the content isn't rotated against the
    // viewport.
    const engine::Rect area = content.Area();
    return {RectUtils::ToLocalSpaceFromOther(viewport, content, area.Min),
            RectUtils::ToLocalSpaceFromOther(viewport, content, area.Max)};
}

// The lower edges belong to the area and the upper ones don't: from 0 to 100, 0 is inside and 100
// is outside. ContainsByX accepts both edges.
static bool ContainsPoint(const engine::Rect& area, Vector2f point) {
    return point.X >= area.Min.X && point.X < area.Max.X && point.Y >= area.Min.Y && point.Y < area.Max.Y;
}

Vector2f RectUtils::ToLocalSpaceFromOther(const engine::Rectangle& destination, const engine::Rectangle& source,
                                          Vector2f point) {
    const Vector3f inWorld = source.GetObject().PointToWorld({point.X, point.Y, 0});
    const Vector3f local = destination.GetObject().PointToLocal(inWorld);
    return {local.X, local.Y};
}

bool RectUtils::Contains(const engine::Rectangle& viewport, const engine::Rectangle& content) {
    const engine::Rect area = viewport.Area(), inner = AreaIn(viewport, content);
    return ContainsPoint(area, inner.Max) && ContainsPoint(area, inner.Min);
}

bool RectUtils::ContainsByX(const engine::Rectangle& viewport, const engine::Rectangle& content) {
    const engine::Rect area = viewport.Area(), inner = AreaIn(viewport, content);
    return area.Max.X >= inner.Max.X && area.Min.X <= inner.Min.X;
}

engine::Bounds RectUtils::TransformBoundsTo(const engine::Handle<engine::Rectangle>& source,
                                            const engine::SceneObject& target) {
    if (!source) return {};
    const auto corners = source->WorldCorners();
    // Starts at a corner, because empty bounds at the origin would wrongly include the origin.
    engine::Bounds bounds{target.PointToLocal(corners[0]), {}};
    for (const Vector3f corner : corners) bounds.Enclose(target.PointToLocal(corner));
    return bounds;
}

void RectUtils::KeepOnCanvas(const engine::Handle<engine::Rectangle>& rectangle) {
    const engine::Rectangle& canvas = rectangle->Top();
    const engine::Rect screen = canvas.Area();
    const engine::Bounds bounds = TransformBoundsTo(rectangle, canvas.GetObject());
    // The outer max and min align the upper left corner of a rectangle that is too large.
    const float shiftRight = std::max(screen.Min.X - bounds.Min().X, std::min(screen.Max.X - bounds.Max().X, 0.0f));
    // On a screen from 0 to 100, bounds from -30 to 50 move up by 30. Bounds from -30 to 110 are
    // too tall: the inner max gives 30, but the outer min picks -10, which puts the top at 100.
    const float shiftUp = std::min(screen.Max.Y - bounds.Max().Y, std::max(screen.Min.Y - bounds.Min().Y, 0.0f));
    const Vector2f position = rectangle->AnchoredPosition();
    rectangle->SetAnchoredPosition({position.X + shiftRight, position.Y + shiftUp});
}

}
