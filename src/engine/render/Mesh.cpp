#include "engine/render/Mesh.h"

namespace engine {

static Bounds BoxAround(const std::vector<Vector3f>& points) {
    if (points.empty()) return {};
    Bounds box{points[0], {}};
    for (const Vector3f& point : points) box.Enclose(point);
    return box;
}

void Mesh::OnChanged() {
    ++m_version;
    m_groupBoxes.clear();
    std::vector<Vector3f> points;
    for (const Vertex& vertex : Vertices) points.push_back(vertex.Place);
    m_box = BoxAround(points);

    std::vector<std::vector<Vector3f>> moved(BindPoses.size());
    for (const Vertex& vertex : Vertices)
        for (size_t i = 0; i < vertex.Bones.size(); ++i)
            if (const uint8_t bone = vertex.Bones[i]; vertex.Weights[i] > 0 && bone < moved.size())
                moved[bone].push_back(BindPoses[bone].Point(vertex.Place));
    m_boneBoxes.clear();
    for (const auto& ofBone : moved) m_boneBoxes.push_back(BoxAround(ofBone));
}

const std::vector<Bounds>& Mesh::GroupBoxes(size_t part) const {
    if (m_groupBoxes.empty())
        for (const std::vector<uint32_t>& corners : Parts) {
            std::vector<Bounds>& boxes = m_groupBoxes.emplace_back();
            for (size_t i = 0; i < corners.size(); ++i) {
                const Bounds corner{Vertices[corners[i]].Place, {}};
                i % (3 * GroupSize) == 0 ? boxes.push_back(corner) : boxes.back().Enclose(corner);
            }
        }
    return m_groupBoxes[part];
}

size_t Mesh::MemorySize() const {
    size_t size = Vertices.size() * sizeof(Vertex);
    for (const auto& part : Parts) size += part.size() * sizeof part[0];
    return size;
}

Bounds Transformed(const Bounds& box, const Affine& toWorld) {
    const Vector3f reach = box.Extents;
    const auto along = [&](float Vector3f::*axis) {
        return std::abs(toWorld.X.*axis) * reach.X + std::abs(toWorld.Y.*axis) * reach.Y +
               std::abs(toWorld.Z.*axis) * reach.Z;
    };
    return {toWorld.Point(box.Center), {along(&Vector3f::X), along(&Vector3f::Y), along(&Vector3f::Z)}};
}

}
