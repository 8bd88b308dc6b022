/*
 * Builds a mesh that lies on the ground inside the projector's box and draws it with the sprite's
 * texture. Draw compares the current transform with that of the last build and calls BuildMesh
 * only if they differ. BuildMesh lets FindGround collect triangles in world space, clips them in
 * the space of the box, and moves the result back to world space. The mesh, its transform and the
 * collected triangles are caches, which the const methods may change.
 */
#include "engine/render/Projector.h"

#include "base/Describe.h"
#include "engine/render/DrawList.h"
#include "engine/render/Drawing.h"
#include "engine/render/FlatLook.h"
#include "engine/render/Quality.h"
#include "engine/scene/SceneObject.h"

namespace engine {

DESCRIBE(Projector, Base<Renderer>, IsMoving, Sprite, Color, Size, CullingAngle, Offset)

namespace {
bool AreSame(const Affine& a, const Affine& b) {
    return a.X.Equals(b.X) && a.Y.Equals(b.Y) && a.Z.Equals(b.Z) && a.Origin.Equals(b.Origin);
}

/// A triangle clipped by the six sides of a box, each of which can add a corner.
struct Polygon {
    void Add(Vector3f corner) { Corners[Count++] = corner; }
    // Three corners and one more for each of the six sides make nine at most.
    std::array<Vector3f, 9> Corners;
    size_t Count = 0;
};

/// Clips the polygon to the box from -0.5 to 0.5.
Polygon CutToBox(Polygon polygon) {
    for (float Vector3f::*axis : {&Vector3f::X, &Vector3f::Y, &Vector3f::Z}) {
        for (const float side : {-1.0f, 1.0f}) {
            if (polygon.Count == 0) return polygon;
            Polygon rest;
            for (size_t i = 0; i < polygon.Count; ++i) {
                const Vector3f from = polygon.Corners[i], to = polygon.Corners[(i + 1) % polygon.Count];
                // The distances of both ends from this side of the box; negative ones are outside.
                const float begin = 0.5f - side * from.*axis, end = 0.5f - side * to.*axis; // positive inside
                if (begin >= 0) rest.Add(from);
                // The edge crosses the side, so the signs differ and the divisor can't be zero.
                // From 0.3 to 0.8 at the upper side, begin is 0.2 and end is -0.3, so the cut is
                // at 0.2 / 0.5 = 0.4 of the way, which is 0.5.
                if ((begin >= 0) != (end >= 0)) rest.Add(from + (to - from) * (begin / (begin - end)));
            }
            polygon = rest;
        }
    }
    return polygon;
}
}

Affine Projector::BoxToWorld() const {
    const Affine& object = GetObject().ToWorld();
    return {object.X * Size.X, object.Y * Size.Y, object.Z * Size.Z, object.Origin};
}

Bounds Projector::Box() const { return Transformed({{}, {0.5f, 0.5f, 0.5f}}, BoxToWorld()); }

/// Memory for this many triangles is reserved at once: each character that appears has marks on the ground, which would
/// otherwise cost many allocations.
constexpr size_t ReservedTriangles = 64;

/// Once the projector has moved, it searches a larger area than it needs now, since it will probably move again.
void Projector::FindGround() const {
    constexpr float Margin = 1;
    const Bounds box = Box();
    // While the box stays within the area searched last, its triangles are used again.
    if (m_groundBox.Contains(box.Min()) && m_groundBox.Contains(box.Max())) return;
    // The first search has no margin, so projectors that never move don't collect triangles in
    // vain.
    m_groundBox = {box.Center, box.Extents + (m_meshTransform ? Vector3f{Margin, Margin, Margin} : Vector3f{})};
    m_ground.clear();
    m_ground.reserve(ReservedTriangles);
    const auto add = [&](const Triangle& triangle) { m_ground.push_back(triangle); };
    Drawing::Current().ForEachTriangle(m_groundBox, add);
}

void Projector::BuildMesh(const Affine& boxToWorld) const {
    if (!m_mesh) m_mesh = base::Make<Mesh>();
    m_mesh->Vertices.clear();
    m_mesh->Vertices.reserve(ReservedTriangles);
    m_mesh->Parts.resize(1);
    std::vector<uint32_t>& corners = m_mesh->Parts[0];
    corners.clear();
    corners.reserve(3 * ReservedTriangles);
    const Affine toBox = boxToWorld.Inverse();
    const Vector3f up = boxToWorld.Y.normalized();
    // The dot product of two unit vectors is the cosine of their angle, so a larger angle gives a
    // smaller limit: 80 degrees give about 0.17. Surfaces that face down have a negative product
    // and are left out too.
    const float minNormalUp = std::cos(CullingAngle / Mathf::Rad2Deg);
    FindGround();
    const Vector3f min = Box().Min(), max = Box().Max();
    for (const Triangle& triangle : m_ground) {
        // A cheap test before the clipping, since m_ground can cover more than the current box.
        if (IsOutside(triangle, min, max)) continue;
        const Vector3f normal = Vector3f::Cross(triangle[1] - triangle[0], triangle[2] - triangle[0]).normalized();
        if (Vector3f::Dot(normal, up) < minNormalUp) continue;
        // In the space of the box its sides are at -0.5 and 0.5, however the object is turned or
        // scaled.
        const Polygon polygon =
            CutToBox({{toBox.Point(triangle[0]), toBox.Point(triangle[1]), toBox.Point(triangle[2])}, 3});
        const uint32_t first = uint32_t(m_mesh->Vertices.size());
        for (const Vector3f& point : std::span(polygon.Corners).first(polygon.Count))
            m_mesh->Vertices.push_back({.Position = boxToWorld.Point(point) + normal * Offset,
                                        .Color = {0xFFFF, 0xFFFF, 0xFFFF, 0xFFFF},
                                        .TexCoord = {point.X + 0.5f, point.Z + 0.5f}});
        // A fan around the first corner: five corners give the triangles 0 1 2, 0 2 3 and 0 3 4. A
        // polygon that was clipped away adds nothing.
        for (uint32_t i = 2; i < polygon.Count; ++i) corners.insert(corners.end(), {first, first + i - 1, first + i});
    }
}

void Projector::Draw(DrawList& list) const {
    if ((IsMoving && !Quality::Current().HasMovingProjectors) || !Sprite || !Sprite->Texture) return;
    const Affine boxToWorld = BoxToWorld();
    if (!m_meshTransform || !AreSame(*m_meshTransform, boxToWorld)) {
        BuildMesh(boxToWorld);
        // Must follow BuildMesh: FindGround recognises the first build by the missing transform.
        m_meshTransform = boxToWorld;
    }
    // The vertices are already in world space, so no transform is passed.
    list.AddFlatMesh({}, *m_mesh, 0, Sprite->Texture.Get(), TintOf(Color, FirstMaterial(), Block()));
}

}
