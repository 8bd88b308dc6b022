#include "engine/render/Mesh.h"

#include <unordered_map>
#include <unordered_set>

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
    m_distantForms = {};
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

namespace {
/// Brings the corners together that lie in one cell of a grid.
class Coarser {
public:
    Coarser(const Mesh& mesh, float share)
        : m_mesh(mesh), m_corner(mesh.Box().Min()), m_cell(2 * mesh.Box().Extents.Y * share) {}

    base::Ref<const Mesh> Make() {
        m_made->BindPoses = m_mesh.BindPoses;
        for (const auto& part : m_mesh.Parts) AddPart(part);
        m_made->OnChanged();
        return m_made;
    }

private:
    void AddPart(const std::vector<uint32_t>& part) {
        std::vector<uint32_t>& corners = m_made->Parts.emplace_back();
        for (size_t i = 0; i + 2 < part.size(); i += 3) {
            std::array triangle{CornerFor(part[i]), CornerFor(part[i + 1]), CornerFor(part[i + 2])};
            std::ranges::rotate(triangle, std::ranges::min_element(triangle));
            const auto [a, b, c] = triangle; // what is thin has two that lie on each other, and look to either side
            if (a != b && b != c && c != a && m_known.insert(uint64_t(a) << 42 | uint64_t(b) << 21 | c).second)
                corners.insert(corners.end(), triangle.begin(), triangle.end());
        }
    }
    uint32_t CornerFor(uint32_t number) {
        const Mesh::Vertex& from = m_mesh.Vertices[number];
        const Vector3f at = (from.Place - m_corner) / m_cell;
        const uint64_t cell = uint64_t(at.X) << 42 | uint64_t(at.Y) << 21 | uint64_t(at.Z);
        const auto [found, isNew] = m_cells.try_emplace(cell, uint32_t(m_made->Vertices.size()));
        if (isNew) {
            m_made->Vertices.push_back(from);
            m_counts.push_back(0);
        }
        Mesh::Vertex& mean = m_made->Vertices[found->second];
        const float share = 1 / float(++m_counts[found->second]);
        mean.Place += (from.Place - mean.Place) * share;
        mean.Normal += (from.Normal - mean.Normal) * share;
        for (size_t i = 0; i < mean.Color.size(); ++i)
            mean.Color[i] = uint16_t(float(mean.Color[i]) * (1 - share) + float(from.Color[i]) * share);
        return found->second;
    }

    const Mesh& m_mesh;
    const Vector3f m_corner;
    const float m_cell;
    const base::Ref<Mesh> m_made = base::Make<Mesh>();
    std::unordered_map<uint64_t, uint32_t> m_cells;
    std::vector<int> m_counts; // of the corners that became one
    std::unordered_set<uint64_t> m_known;
};
}

const Mesh& Mesh::DistantForm(size_t step) const {
    base::Ref<const Mesh>& form = m_distantForms[step];
    if (!form) form = Coarser(*this, DistantCorners[step]).Make();
    return *form;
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
