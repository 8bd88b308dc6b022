/*
 * Finds the flat colliders that a ray hits, without using a physics library. Enabled colliders
 * register in a shared roster, which Physics2D::RayInto walks through. For each one on a wanted
 * layer, Collider2D::Intersect converts the ray to the collider's local space and leaves the
 * geometry to the shape's Contains and IntersectEdge. The hits are then sorted from front to back
 * and copied to the caller's buffer.
 */
#include "engine/physics/Collider2D.h"

#include "base/Describe.h"
#include "engine/physics/Physics2D.h"
#include "engine/render/FlatLook.h"
#include "engine/render/Renderer.h"
#include "engine/scene/SceneObject.h"

namespace engine {

DESCRIBE(Collider2D, Base<Component>, Offset)
DESCRIBE(BoxCollider2D, Base<Collider2D>, Size)
DESCRIBE(CircleCollider2D, Base<Collider2D>, Radius)
DESCRIBE(PolygonCollider2D, Base<Collider2D>, Points)

namespace {
/// All enabled colliders.
Roster<Collider2D>& AllColliders() {
    // Never deleted, so colliders that are disabled while the program exits can still leave it.
    static auto& colliders = *new Roster<Collider2D>;
    return colliders;
}

/// Returns where two line segments intersect, as a fraction of the first, or nullopt.
std::optional<float> IntersectSegments(Vector2f from, Vector2f to, Vector2f start, Vector2f end) {
    const Vector2f offset{to.X - from.X, to.Y - from.Y}, edge{end.X - start.X, end.Y - start.Y};
    // The cross product of both directions. It is 0 for parallel segments and for those without
    // length, which count as a miss even if they overlap. From (0, 0) to (4, 0) against an edge
    // from (1, -1) to (1, 1), it is 8, onSegment is 2 / 8 = 0.25 and onEdge is 4 / 8 = 0.5, so the
    // hit is at x = 1.
    const float scale = offset.X * edge.Y - offset.Y * edge.X;
    if (scale == 0) return {};
    const Vector2f startOffset{start.X - from.X, start.Y - from.Y};
    const float onSegment = (startOffset.X * edge.Y - startOffset.Y * edge.X) / scale;
    const float onEdge = (startOffset.X * offset.Y - startOffset.Y * offset.X) / scale;
    return onSegment >= 0 && onSegment <= 1 && onEdge >= 0 && onEdge <= 1 ? std::optional(onSegment) : std::nullopt;
}

std::optional<float> IntersectPolygon(Vector2f from, Vector2f to, std::span<const Vector2f> corners) {
    std::optional<float> nearest;
    for (size_t i = 0; i < corners.size(); ++i)
        if (const auto fraction = IntersectSegments(from, to, corners[i], corners[(i + 1) % corners.size()]))
            nearest = nearest ? std::min(*nearest, *fraction) : *fraction;
    return nearest;
}
}

void Collider2D::OnEngineEnabled() { AllColliders().Add(*this); }
void Collider2D::OnEngineDisabled() { AllColliders().Remove(*this); }

Bounds Collider2D::Box() const {
    Rect area = Area();
    // Area() leaves out the offset, which is in local units and so has to be added before the
    // transform.
    area = {{area.Min.X + Offset.X, area.Min.Y + Offset.Y}, {area.Max.X + Offset.X, area.Max.Y + Offset.Y}};
    return BoxOf(GetObject().ToWorld(), area);
}

std::optional<float> Collider2D::Intersect(Vector2f from, Vector2f to) const {
    const Affine& world = GetObject().ToWorld();
    // The determinant of the x and y axes. It is 0 if the object is flattened to a line or seen
    // edge-on, and then there is no inverse and nothing to hit.
    const float scale = world.X.X * world.Y.Y - world.X.Y * world.Y.X;
    if (scale == 0) return {};
    const auto toLocal = [&](Vector2f point) {
        const float x = point.X - world.Origin.X, y = point.Y - world.Origin.Y;
        // Applies the inverse of the 2D part of the transform. For an object at (10, 0) with scale
        // 2 and no offset, (14, 0) becomes (4 * 2) / 4 = 2 on the x axis. Such a transform keeps
        // proportions along a line, so a fraction found in local space also holds in the world.
        return Vector2f{(x * world.Y.Y - y * world.Y.X) / scale - Offset.X,
                        (y * world.X.X - x * world.X.Y) / scale - Offset.Y};
    };
    const Vector2f start = toLocal(from), end = toLocal(to);
    if (Contains(start)) return 0;
    // A ray without length can only hit what contains it. Stopping here also keeps the circle from
    // dividing by zero.
    return start.Equals(end) ? std::nullopt : IntersectEdge(start, end);
}

// ---- Shapes

bool BoxCollider2D::Contains(Vector2f point) const {
    return std::abs(point.X) <= Size.X / 2 && std::abs(point.Y) <= Size.Y / 2;
}
std::optional<float> BoxCollider2D::IntersectEdge(Vector2f from, Vector2f to) const {
    // The corners must go around the box, or the polygon's edges would include its diagonals.
    const auto [min, max] = Area();
    return IntersectPolygon(from, to,
                            std::array<Vector2f, 4>{min, Vector2f{min.X, max.Y}, max, Vector2f{max.X, min.Y}});
}

std::optional<float> CircleCollider2D::IntersectEdge(Vector2f from, Vector2f to) const {
    const Vector2f offset{to.X - from.X, to.Y - from.Y};
    const float a = offset.X * offset.X + offset.Y * offset.Y, b = from.X * offset.X + from.Y * offset.Y;
    // Solves a * t² + 2 * b * t + c = 0, where the factor 2 cancels out the usual 4. With radius
    // 1, a ray from (-3, 0) to (3, 0) has a = 36, b = -18, c = 8 and discriminant 36, so it enters
    // at (18 - 6) / 36 = 1/3, which is x = -1.
    const float c = from.X * from.X + from.Y * from.Y - Radius * Radius, discriminant = b * b - a * c;
    if (discriminant < 0) return {};
    // Only the smaller root, the entry, is needed, since Intersect has already dealt with rays
    // that start inside.
    const float fraction = (-b - std::sqrt(discriminant)) / a;
    return fraction >= 0 && fraction <= 1 ? std::optional(fraction) : std::nullopt;
}

Rect PolygonCollider2D::Area() const {
    if (Points.empty()) return {};
    // Starts at a real corner, since an empty Rect would pull the origin into the area.
    Rect area{Points[0], Points[0]};
    for (const Vector2f point : Points)
        area = {{std::min(area.Min.X, point.X), std::min(area.Min.Y, point.Y)},
                {std::max(area.Max.X, point.X), std::max(area.Max.Y, point.Y)}};
    return area;
}

/// A ray from a point inside crosses an odd number of edges.
bool PolygonCollider2D::Contains(Vector2f point) const {
    bool isInside = false;
    for (int32_t i = 0, previous = Points.Count() - 1; i < Points.Count(); previous = i++) {
        const Vector2f a = Points[i], b = Points[previous];
        // Only one end may be above the point, so a corner shared by two edges isn't counted
        // twice, and level edges are skipped before the division by their height.
        if ((a.Y > point.Y) != (b.Y > point.Y) && point.X < (b.X - a.X) * (point.Y - a.Y) / (b.Y - a.Y) + a.X)
            isInside = !isInside;
    }
    return isInside;
}
std::optional<float> PolygonCollider2D::IntersectEdge(Vector2f from, Vector2f to) const {
    return IntersectPolygon(from, to, {Points.data(), size_t(Points.Count())});
}

// ---- Rays

/// Compares the order in the hierarchy, which is the drawing order on a canvas.
static bool IsDrawnAfter(const SceneObject& a, const SceneObject& b) {
    const auto pathFromRoot = [](const SceneObject& object) {
        std::vector<const SceneObject*> path{&object};
        while (const auto parent = path.back()->Parent()) path.push_back(parent.Get());
        std::ranges::reverse(path);
        return path;
    };
    const auto pathToA = pathFromRoot(a), pathToB = pathFromRoot(b);
    const auto [branchA, branchB] = std::ranges::mismatch(pathToA, pathToB);
    // One object is an ancestor of the other, or they are the same. The descendant is drawn later;
    // for the same object the result is false, as sorting requires.
    if (branchA == pathToA.end() || branchB == pathToB.end()) return pathToA.size() > pathToB.size();
    return (*branchA)->SiblingIndex() > (*branchB)->SiblingIndex();
}

int32_t Physics2D::RayInto(Vector2f origin, Vector2f direction, float distance, LayerMask layers,
                           std::span<RayHit2D> buffer) {
    struct Hit {
        float Z;
        int32_t Layer, Order; // the drawing order
        engine::Collider2D* Collider;
        float Fraction;
    };
    // Being shared by all calls, it doesn't allow two of them to overlap.
    static std::vector<Hit> hits; // reused, since this is called for every finger in every frame
    hits.clear();
    // The direction needn't have length 1: (3, 4) with distance 10 gives reach 2 and an end 10
    // units away. With a zero direction, the ray is just the origin.
    const float length = std::hypot(direction.X, direction.Y), reach = length > 0 ? distance / length : 0;
    const Vector2f end{origin.X + direction.X * reach, origin.Y + direction.Y * reach};
    for (Collider2D* collider : AllColliders()) {
        const SceneObject& object = collider->GetObject();
        if (!layers.Has(object.Layer())) continue;
        const auto fraction = collider->Intersect(origin, end);
        if (!fraction) continue;
        const Handle<Renderer> renderer = object.Get<Renderer>();
        hits.push_back({object.Position().Z, renderer ? renderer->SortingLayerNumber() : 0,
                        renderer ? renderer->SortingOrder : 0, collider, *fraction});
    }
    std::ranges::sort(hits, [](const Hit& a, const Hit& b) {
        // The lowest Z comes first. Layer and order are negated to put the highest first: order 5
        // beats order 2, since -5 < -2. Colliders that contain the origin all have fraction 0, so
        // the hierarchy often decides between them.
        const std::tuple keyA(a.Z, -a.Layer, -a.Order, a.Fraction), keyB(b.Z, -b.Layer, -b.Order, b.Fraction);
        if (keyA != keyB) return keyA < keyB;
        return IsDrawnAfter(a.Collider->GetObject(), b.Collider->GetObject());
    });
    // Cut off only after sorting, so a small buffer still gets the frontmost hits.
    const size_t count = std::min(hits.size(), buffer.size());
    for (size_t i = 0; i < count; ++i)
        buffer[i] = {*hits[i].Collider,
                     {std::lerp(origin.X, end.X, hits[i].Fraction), std::lerp(origin.Y, end.Y, hits[i].Fraction)}};
    return int32_t(count);
}

}
