#include "engine/render/Mesh.h"

#include <unordered_map>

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
    m_lods = {};
    std::vector<Vector3f> points;
    for (const Vertex& vertex : Vertices) points.push_back(vertex.Position);
    m_box = BoxAround(points);

    std::vector<std::vector<Vector3f>> bonePoints(BindPoses.size());
    for (const Vertex& vertex : Vertices)
        for (size_t i = 0; i < vertex.Bones.size(); ++i)
            if (const uint8_t bone = vertex.Bones[i]; vertex.Weights[i] > 0 && bone < bonePoints.size())
                bonePoints[bone].push_back(BindPoses[bone].Point(vertex.Position));
    m_boneBoxes.clear();
    for (const auto& movedPoints : bonePoints) m_boneBoxes.push_back(BoxAround(movedPoints));
}

const std::vector<Bounds>& Mesh::GroupBoxes(size_t part) const {
    if (m_groupBoxes.empty())
        for (const std::vector<uint32_t>& corners : Parts) {
            std::vector<Bounds>& boxes = m_groupBoxes.emplace_back();
            for (size_t i = 0; i < corners.size(); ++i) {
                const Bounds corner{Vertices[corners[i]].Position, {}};
                i % (3 * GroupSize) == 0 ? boxes.push_back(corner) : boxes.back().Enclose(corner);
            }
        }
    return m_groupBoxes[part];
}

namespace {
/// Simplifies a mesh by merging the vertices in each cell of a grid. Vertices with clearly different colours or normals
/// move to the same position but stay separate, otherwise the colours of clothes would blend and their folds would
/// vanish.
class MeshSimplifier {
public:
    MeshSimplifier(const Mesh& mesh, float fraction)
        : m_mesh(mesh), m_gridOrigin(mesh.Box().Min()), m_cellSize(2 * mesh.Box().Extents.Y * fraction) {}

    base::Ref<const Mesh> Make() {
        m_result->BindPoses = m_mesh.BindPoses;
        for (const Mesh::Vertex& vertex : m_mesh.Vertices) m_newVertices.push_back(FindOrAddVertex(vertex));
        for (size_t i = 0; i < m_cells.size(); ++i) m_result->Vertices[i].Position = m_cellMeans[m_cells[i]].Value;
        for (const auto& part : m_mesh.Parts) AddPart(part);
        m_result->OnChanged();
        return m_result;
    }

private:
    struct Mean {
        Vector3f Value;
        float Count = 0;
        void Add(Vector3f value) { Value += (value - Value) / ++Count; }
    };

    uint32_t FindOrAddVertex(const Mesh::Vertex& from) {
        const Vector3f cellPosition = (from.Position - m_gridOrigin) / m_cellSize;
        const uint64_t cell =
            uint64_t(cellPosition.X) << 32 | uint64_t(cellPosition.Y) << 16 | uint64_t(cellPosition.Z);
        const uint32_t cellNumber = m_cellNumbers.try_emplace(cell, uint32_t(m_cellMeans.size())).first->second;
        if (cellNumber == m_cellMeans.size()) m_cellMeans.emplace_back();
        m_cellMeans[cellNumber].Add(from.Position);
        uint64_t look = cellNumber;
        for (const uint16_t channel : from.Color) // in steps of perceived brightness
            look = look << 3 | uint64_t(std::lround(std::sqrt(float(channel) / 0xFFFF) * 7));
        for (const float axis : {from.Normal.X, from.Normal.Y, from.Normal.Z})
            look = look << 2 | uint64_t(std::lround(axis + 1));
        const auto [found, isNew] = m_vertexNumbers.try_emplace(look, uint32_t(m_cells.size()));
        if (isNew) {
            m_result->Vertices.push_back(from);
            m_cells.push_back(cellNumber);
        }
        Vector3f& normal = m_result->Vertices[found->second].Normal;
        normal = (normal + from.Normal).normalized();
        return found->second;
    }
    void AddPart(const std::vector<uint32_t>& part) {
        std::vector<uint32_t>& corners = m_result->Parts.emplace_back();
        std::unordered_map<uint64_t, size_t> starts; // start indices of triangles, by their cells
        for (size_t i = 0; i + 2 < part.size(); i += 3) {
            const std::array triangle{m_newVertices[part[i]], m_newVertices[part[i + 1]], m_newVertices[part[i + 2]]};
            std::array cells{m_cells[triangle[0]], m_cells[triangle[1]], m_cells[triangle[2]]};
            std::ranges::rotate(cells, std::ranges::min_element(cells)); // preserves the winding order
            const auto [a, b, c] = cells;
            if (a == b || b == c || c == a) continue;
            const uint64_t key = uint64_t(a) << 42 | uint64_t(b) << 21 | c;
            const size_t start = starts.try_emplace(key, corners.size()).first->second;
            if (start == corners.size()) corners.resize(start + 3);
            // May replace an earlier triangle in the same cells: clothes come after the body that they cover.
            std::ranges::copy(triangle, corners.begin() + ptrdiff_t(start));
        }
    }

    const Mesh& m_mesh;
    const Vector3f m_gridOrigin;
    const float m_cellSize;
    const base::Ref<Mesh> m_result = base::Make<Mesh>();
    std::unordered_map<uint64_t, uint32_t> m_cellNumbers;   // by position in the grid
    std::unordered_map<uint64_t, uint32_t> m_vertexNumbers; // of new vertices, by cell and look
    std::vector<Mean> m_cellMeans;                          // the mean position in each cell
    std::vector<uint32_t> m_cells;                          // the cell of each new vertex
    std::vector<uint32_t> m_newVertices;                    // the new vertex for each original one
};
}

const Mesh& Mesh::GetLod(size_t step) const {
    if (m_box.Extents.Y == 0) return *this; // a flat mesh has no height that the cells could be a fraction of
    base::Ref<const Mesh>& lod = m_lods[step];
    if (!lod) lod = MeshSimplifier(*this, LodCellSizes[step]).Make();
    return *lod;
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
