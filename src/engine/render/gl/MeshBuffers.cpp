#include "engine/render/gl/MeshBuffers.h"

namespace engine {

namespace {
/// As the programs have it, before the bones: each is three rows of four numbers.
struct Drawn {
    Color Tint, Team, Emission, Rim;
    float RimPower, Brightness, Grey, Dissolved;
};
using BoneRows = std::array<float, 12>;
constexpr size_t SizeOfBlock = sizeof(Drawn) + MeshBuffers::MostBones * sizeof(BoneRows);
constexpr size_t Alignment = 256; // enough for every card

BoneRows RowsOf(const Affine& bone) {
    const auto& [x, y, z, origin] = bone;
    return {x.X, y.X, z.X, origin.X, x.Y, y.Y, z.Y, origin.Y, x.Z, y.Z, z.Z, origin.Z};
}

const void* At(size_t offset) { return reinterpret_cast<const void*>(offset); }
}

void MeshBuffers::Upload(const DrawList& list) {
    m_bytes.clear();
    m_places.clear();
    for (const DrawList::MeshPart& part : list.Meshes()) {
        const MeshLook& look = part.Look;
        const Drawn drawn{look.Tint,     look.Team,       look.Emission, look.Rim,
                          look.RimPower, look.Brightness, look.Grey,     look.Dissolved};
        const size_t place = (m_bytes.size() + Alignment - 1) / Alignment * Alignment;
        const size_t count = std::min(part.BoneCount, MostBones);
        m_places.push_back(place);
        m_bytes.resize(place + sizeof drawn + count * sizeof(BoneRows));
        std::memcpy(&m_bytes[place], &drawn, sizeof drawn);
        for (size_t i = 0; i < count; ++i) {
            const BoneRows rows = RowsOf(list.Bones()[part.FirstBone + i]);
            std::memcpy(&m_bytes[place + sizeof drawn + i * sizeof rows], &rows, sizeof rows);
        }
    }
    m_bytes.resize(m_bytes.size() + SizeOfBlock); // the last block is as long as the programs say, too
    glBindBuffer(GL_UNIFORM_BUFFER, m_drawn);
    glBufferData(GL_UNIFORM_BUFFER, GLsizeiptr(m_bytes.size()), m_bytes.data(), GL_STREAM_DRAW);
}

void MeshBuffers::Draw(const DrawList& list, size_t number) {
    const DrawList::MeshPart& part = list.Meshes()[number];
    const OnCard& mesh = Find(*part.Mesh);
    const auto [first, count] = mesh.Parts[part.Part];
    glBindBufferRange(GL_UNIFORM_BUFFER, DrawnBlock, m_drawn, GLintptr(m_places[number]), SizeOfBlock);
    glBindVertexArray(mesh.Layout);
    glDrawElements(GL_TRIANGLES, GLsizei(count), GL_UNSIGNED_INT, At(first * sizeof(uint32_t)));
}

/// Facets have corners of their own. What lies at one place moves one way, or an outline would have gaps.
static std::vector<Vector3f> DirectionsOutwards(const Mesh& mesh) {
    const auto keyOf = [](const Vector3f& place) {
        const auto part = [](float value) { return uint64_t(int64_t(std::lround(value * 1000))) & 0x1FFFFF; };
        return part(place.X) << 42 | part(place.Y) << 21 | part(place.Z);
    };
    std::unordered_map<uint64_t, Vector3f> sums;
    for (const Mesh::Vertex& vertex : mesh.Vertices) sums[keyOf(vertex.Place)] += vertex.Normal;
    std::vector<Vector3f> directions;
    for (const Mesh::Vertex& vertex : mesh.Vertices) directions.push_back(sums[keyOf(vertex.Place)].normalized());
    return directions;
}

void MeshBuffers::DrawOutline(const DrawList& list, size_t number) {
    const Mesh& mesh = *list.Meshes()[number].Mesh;
    OnCard& onCard = Find(mesh);
    if (!onCard.Outwards) {
        onCard.Outwards = GlBuffer::New();
        const std::vector<Vector3f> directions = DirectionsOutwards(mesh);
        glBindVertexArray(onCard.Layout);
        glBindBuffer(GL_ARRAY_BUFFER, onCard.Outwards);
        glBufferData(GL_ARRAY_BUFFER, GLsizeiptr(directions.size() * sizeof directions[0]), directions.data(),
                     GL_STATIC_DRAW);
        glEnableVertexAttribArray(6);
        glVertexAttribPointer(6, 3, GL_FLOAT, GL_FALSE, 0, nullptr);
    }
    Draw(list, number);
}

MeshBuffers::OnCard& MeshBuffers::Find(const Mesh& mesh) {
    const auto [found, isNew] = m_meshes.try_emplace(mesh.Id());
    OnCard& onCard = found->second;
    if (isNew) {
        onCard.Owner = base::Weak<const Mesh>(&mesh);
        std::erase_if(m_meshes, [](const auto& entry) { return !entry.second.Owner.Lock(); });
    }
    if (isNew || onCard.Version != mesh.Version()) Fill(onCard, mesh);
    return onCard;
}

void MeshBuffers::Fill(OnCard& onCard, const Mesh& mesh) {
    std::vector<uint32_t> indices;
    onCard.Version = mesh.Version();
    onCard.Parts.clear();
    for (const auto& part : mesh.Parts) {
        onCard.Parts.emplace_back(indices.size(), part.size());
        indices.insert(indices.end(), part.begin(), part.end());
    }

    onCard.Layout = GlVertexArray::New();
    onCard.Vertices = GlBuffer::New();
    onCard.Indices = GlBuffer::New();
    onCard.Outwards = {};
    glBindVertexArray(onCard.Layout);
    glBindBuffer(GL_ARRAY_BUFFER, onCard.Vertices);
    glBufferData(GL_ARRAY_BUFFER, GLsizeiptr(mesh.Vertices.size() * sizeof(Mesh::Vertex)), mesh.Vertices.data(),
                 GL_STATIC_DRAW);
    glBindBuffer(GL_ELEMENT_ARRAY_BUFFER, onCard.Indices);
    glBufferData(GL_ELEMENT_ARRAY_BUFFER, GLsizeiptr(indices.size() * sizeof(uint32_t)), indices.data(),
                 GL_STATIC_DRAW);

    using Vertex = Mesh::Vertex;
    const auto set = [](GLuint place, GLint count, GLenum type, size_t offset) {
        glEnableVertexAttribArray(place);
        glVertexAttribPointer(place, count, type, type != GL_FLOAT, sizeof(Vertex), At(offset));
    };
    set(0, 3, GL_FLOAT, offsetof(Vertex, Place));
    set(1, 3, GL_FLOAT, offsetof(Vertex, Normal));
    set(2, 4, GL_UNSIGNED_SHORT, offsetof(Vertex, Color));
    set(3, 2, GL_FLOAT, offsetof(Vertex, At));
    glEnableVertexAttribArray(4);
    glVertexAttribIPointer(4, 4, GL_UNSIGNED_BYTE, sizeof(Vertex), At(offsetof(Vertex, Bones)));
    set(5, 4, GL_UNSIGNED_BYTE, offsetof(Vertex, Weights));
}

}
