#include "engine/render/Projector.h"

#include "base/Describe.h"
#include "engine/render/Drawing.h"
#include "engine/render/FlatLook.h"
#include "engine/render/MeshRenderer.h"
#include "engine/scene/SceneObject.h"

namespace engine {

DESCRIBE(Projector, Base<Renderer>, IsMoving, Sprite, Color, Size, CullingAngle, Offset)

namespace {
bool AreSame(const Affine& a, const Affine& b) {
    return a.X.Equals(b.X) && a.Y.Equals(b.Y) && a.Z.Equals(b.Z) && a.Origin.Equals(b.Origin);
}

/// The part of a triangle that lies in the box from -0.5 to 0.5.
std::vector<Vector3f> CutToBox(std::vector<Vector3f> polygon) {
    std::vector<Vector3f> rest;
    for (float Vector3f::*axis : {&Vector3f::X, &Vector3f::Y, &Vector3f::Z}) {
        for (const float side : {-1.0f, 1.0f}) {
            rest.clear();
            for (size_t i = 0; i < polygon.size(); ++i) {
                const Vector3f &from = polygon[i], &to = polygon[(i + 1) % polygon.size()];
                const float begin = 0.5f - side * from.*axis, end = 0.5f - side * to.*axis; // inside above 0
                if (begin >= 0) rest.push_back(from);
                if ((begin >= 0) != (end >= 0)) rest.push_back(from + (to - from) * (begin / (begin - end)));
            }
            polygon.swap(rest);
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

void Projector::Lay(const Affine& boxToWorld) const {
    m_mesh = base::Make<Mesh>();
    std::vector<uint32_t>& corners = m_mesh->Parts.emplace_back();
    const Affine toBox = boxToWorld.Inverse();
    const Vector3f up = boxToWorld.Y.normalized();
    const float leastRise = std::cos(CullingAngle / Mathf::Rad2Deg);
    Drawing::Current().ForEachTriangle(Box(), [&](const std::array<Vector3f, 3>& triangle) {
        const Vector3f normal = Vector3f::Cross(triangle[1] - triangle[0], triangle[2] - triangle[0]).normalized();
        if (Vector3f::Dot(normal, up) < leastRise) return;
        const auto polygon = CutToBox({toBox.Point(triangle[0]), toBox.Point(triangle[1]), toBox.Point(triangle[2])});
        const uint32_t first = uint32_t(m_mesh->Vertices.size());
        for (const Vector3f& point : polygon)
            m_mesh->Vertices.push_back({.Place = boxToWorld.Point(point) + normal * Offset,
                                        .Color = {0xFFFF, 0xFFFF, 0xFFFF, 0xFFFF},
                                        .At = {point.X + 0.5f, point.Z + 0.5f}});
        for (uint32_t i = 2; i < polygon.size(); ++i) corners.insert(corners.end(), {first, first + i - 1, first + i});
    });
}

void Projector::Draw(DrawList& list) const {
    if ((IsMoving && !AreMovingOn) || !Sprite || !Sprite->Texture) return;
    const Affine boxToWorld = BoxToWorld();
    if (!m_laidFor || !AreSame(*m_laidFor, boxToWorld)) {
        Lay(boxToWorld);
        m_laidFor = boxToWorld;
    }
    list.AddFlatMesh({}, *m_mesh, 0, Sprite->Texture.Get(), TintOf(Color, FirstMaterial(), Block()));
}

}
