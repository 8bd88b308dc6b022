#include "engine/render/gl/MeshBuffers.h"

namespace engine {

using Vertex = Mesh::Vertex;

namespace {
/// Packs a direction with ten bits per axis.
uint32_t Packed(Vector3f direction) {
    const auto part = [](float value) { return uint32_t(std::lround(std::clamp(value, -1.0f, 1.0f) * 511)) & 0x3FF; };
    return part(direction.X) | part(direction.Y) << 10 | part(direction.Z) << 20;
}

/// A vertex in the format of the graphics card. Saves a quarter of the memory, measured in the arena.
struct Corner {
    explicit Corner(const Vertex& from)
        : Position(from.Position), Normal(Packed(from.Normal)),
          Color(from.Color), TexCoord{_Float16(from.TexCoord.X), _Float16(from.TexCoord.Y)}, Tone(from.Tone),
          Bones(from.Bones), Weights(from.Weights) {}

    Vector3f Position;
    uint32_t Normal;
    std::array<uint16_t, 4> Color;
    std::array<_Float16, 2> TexCoord;
    float Tone;
    std::array<uint8_t, 4> Bones, Weights;
};
}

static const void* OffsetPointer(size_t offset) { return reinterpret_cast<const void*>(offset); }

MeshBuffers::Page::Page(size_t vertexCapacity, size_t indexCapacity)
    : VertexCapacity(vertexCapacity), IndexCapacity(indexCapacity) {
    glBindVertexArray(Layout);
    glBindBuffer(GL_ARRAY_BUFFER, Vertices);
    glBufferData(GL_ARRAY_BUFFER, GLsizeiptr(vertexCapacity * sizeof(Corner)), nullptr, GL_STATIC_DRAW);
    glBindBuffer(GL_ELEMENT_ARRAY_BUFFER, Indices);
    glBufferData(GL_ELEMENT_ARRAY_BUFFER, GLsizeiptr(indexCapacity * sizeof(uint32_t)), nullptr, GL_STATIC_DRAW);

    const auto set = [](GLuint location, GLint count, GLenum type, size_t offset) {
        glEnableVertexAttribArray(location);
        const bool isNormalized = type != GL_FLOAT && type != GL_HALF_FLOAT;
        glVertexAttribPointer(location, count, type, isNormalized, sizeof(Corner), OffsetPointer(offset));
    };
    set(0, 3, GL_FLOAT, offsetof(Corner, Position));
    set(1, 4, GL_INT_2_10_10_10_REV, offsetof(Corner, Normal));
    set(2, 4, GL_UNSIGNED_SHORT, offsetof(Corner, Color));
    set(3, 2, GL_HALF_FLOAT, offsetof(Corner, TexCoord));
    glEnableVertexAttribArray(4);
    glVertexAttribIPointer(4, 4, GL_UNSIGNED_BYTE, sizeof(Corner), OffsetPointer(offsetof(Corner, Bones)));
    set(5, 4, GL_UNSIGNED_BYTE, offsetof(Corner, Weights));
    set(7, 1, GL_FLOAT, offsetof(Corner, Tone));
    for (GLuint row = FirstRow; row < FirstRow + RowCount; ++row) {
        set(row, 4, GL_FLOAT, 0); // a placeholder until MeshBatches::SetTransforms, since enabled arrays need a buffer
        glVertexAttribDivisor(row, 1);
    }
}

MeshBuffers::Page& MeshBuffers::PageFor(size_t vertexCount, size_t indexCount) {
    constexpr size_t PageVertices = 1 << 17; // 6 MB
    const auto hasRoom = [&](const Page& page) {
        return page.VertexCount + vertexCount <= page.VertexCapacity &&
               page.IndexCount + indexCount <= page.IndexCapacity;
    };
    if (m_pages.empty() || !hasRoom(m_pages.back()))
        m_pages.emplace_back(std::max(PageVertices, vertexCount), std::max(2 * PageVertices, indexCount));
    return m_pages.back();
}

MeshBuffers::UploadedMesh& MeshBuffers::Find(const Mesh& mesh) {
    const auto [found, isNew] = m_meshes.try_emplace(mesh.Id());
    UploadedMesh& uploaded = found->second;
    if (isNew) uploaded.Owner = base::Weak<const Mesh>(&mesh);
    if (isNew || uploaded.Version != mesh.Version()) Fill(uploaded, mesh);
    return uploaded;
}

/// Returns, for each vertex, the first one that has the same position and moves the same way. TexCoord.Y says whether
/// the wind moves it. There are many duplicates, since flat-shaded triangles have their own vertices.
static std::vector<uint32_t> FindDuplicateVertices(const std::vector<Vertex>& vertices) {
    constexpr uint32_t None = UINT32_MAX;
    const auto moveTogether = [](const Vertex& a, const Vertex& b) {
        return std::memcmp(&a.Position, &b.Position, sizeof a.Position) == 0 && a.TexCoord.Y == b.TexCoord.Y &&
               a.Bones == b.Bones && a.Weights == b.Weights;
    };
    std::vector<uint32_t> firsts, slots(std::bit_ceil(vertices.size() * 2 + 1), None);
    const size_t mask = slots.size() - 1;
    firsts.reserve(vertices.size());
    for (uint32_t i = 0; i < vertices.size(); ++i) {
        const std::string_view position(reinterpret_cast<const char*>(&vertices[i].Position), sizeof(Vector3f));
        size_t slot = std::hash<std::string_view>()(position) & mask;
        while (slots[slot] != None && !moveTogether(vertices[slots[slot]], vertices[i])) slot = (slot + 1) & mask;
        if (slots[slot] == None) slots[slot] = i;
        firsts.push_back(slots[slot]);
    }
    return firsts;
}

/// Returns the mean of each triangle's longest edge, weighted by area.
static float EdgeLengthOf(const Mesh& mesh) {
    float sum = 0, surface = 0;
    for (const auto& part : mesh.Parts)
        for (size_t i = 0; i + 2 < part.size(); i += 3) {
            const Vector3f &a = mesh.Vertices[part[i]].Position, &b = mesh.Vertices[part[i + 1]].Position,
                           &c = mesh.Vertices[part[i + 2]].Position;
            const float area = Vector3f::Cross(b - a, c - a).magnitude(); // doubled, which doesn't affect the mean
            sum += area * std::max({Vector3f::Distance(a, b), Vector3f::Distance(b, c), Vector3f::Distance(c, a)});
            surface += area;
        }
    return surface > 0 ? sum / surface : 0;
}

void MeshBuffers::Fill(UploadedMesh& uploaded, const Mesh& mesh) {
    m_hasChanged = true;
    if (uploaded.Page) uploaded.Page->UsedVertexCount -= uploaded.VertexCount;
    size_t indexCount = 0;
    for (const auto& part : mesh.Parts) indexCount += 2 * part.size(); // one list with and one without duplicates
    Page& page = PageFor(mesh.Vertices.size(), indexCount);
    uploaded.Version = mesh.Version();
    uploaded.Page = &page;
    uploaded.FirstVertex = page.VertexCount;
    uploaded.VertexCount = mesh.Vertices.size();
    uploaded.EdgeLength = EdgeLengthOf(mesh);
    uploaded.HasOutlineDirections = false;

    uploaded.Parts.clear();
    std::vector<uint32_t> indices;
    const auto add = [&](const std::vector<uint32_t>& part, const auto& replace) {
        const size_t first = page.IndexCount + indices.size();
        for (const uint32_t vertex : part) indices.push_back(uint32_t(page.VertexCount) + replace(vertex));
        return first;
    };
    const std::vector<uint32_t> firsts = FindDuplicateVertices(mesh.Vertices);
    for (const auto& part : mesh.Parts)
        uploaded.Parts.push_back(
            {part.size(), add(part, std::identity()), add(part, [&](uint32_t vertex) { return firsts[vertex]; })});
    glBindVertexArray(page.Layout);
    glBindBuffer(GL_ARRAY_BUFFER, page.Vertices);
    const std::vector<Corner> corners(mesh.Vertices.begin(), mesh.Vertices.end());
    glBufferSubData(GL_ARRAY_BUFFER, GLintptr(page.VertexCount * sizeof(Corner)),
                    GLsizeiptr(corners.size() * sizeof(Corner)), corners.data());
    glBufferSubData(GL_ELEMENT_ARRAY_BUFFER, GLintptr(page.IndexCount * sizeof(uint32_t)),
                    GLsizeiptr(indices.size() * sizeof(uint32_t)), indices.data());
    page.VertexCount += mesh.Vertices.size();
    page.UsedVertexCount += mesh.Vertices.size();
    page.IndexCount += indices.size();
}

void MeshBuffers::ReleaseUnused() {
    if (!std::exchange(m_hasChanged, false)) return;
    std::erase_if(m_meshes, [](const auto& entry) {
        const UploadedMesh& uploaded = entry.second;
        const bool isDestroyed = !uploaded.Owner.Lock();
        if (isDestroyed) uploaded.Page->UsedVertexCount -= uploaded.VertexCount;
        return isDestroyed;
    });
    // The remaining meshes of a mostly empty page are uploaded again when they are next drawn.
    const auto isMostlyEmpty = [](const Page& page) { return page.UsedVertexCount * 2 < page.VertexCount; };
    std::erase_if(m_meshes, [&](const auto& entry) { return isMostlyEmpty(*entry.second.Page); });
    m_pages.remove_if(isMostlyEmpty);
}

/// Returns the direction in which an outline moves each vertex: the mean normal of all triangles at its position,
/// weighted by their angle there. Vertices at the same position move together, otherwise the outline would have gaps.
static std::vector<uint32_t> FindOutlineDirections(const Mesh& mesh) {
    const auto keyOf = [](const Vector3f& position) {
        const auto part = [](float value) { return uint64_t(int64_t(std::lround(value * 1000))) & 0x1FFFFF; };
        return part(position.X) << 42 | part(position.Y) << 21 | part(position.Z);
    };
    std::unordered_map<uint64_t, Vector3f> directions; // by position
    for (const auto& part : mesh.Parts)
        for (size_t i = 0; i + 2 < part.size(); i += 3)
            for (size_t corner = 0; corner < 3; ++corner) {
                const auto positionOf = [&](size_t j) { return mesh.Vertices[part[i + (corner + j) % 3]].Position; };
                const Vector3f next = positionOf(1) - positionOf(0), previous = positionOf(2) - positionOf(0);
                const Vector3f normal = Vector3f::Cross(next, previous).normalized();
                directions[keyOf(positionOf(0))] += normal * Vector3f::Angle(next, previous);
            }
    std::vector<uint32_t> packed;
    for (const Vertex& vertex : mesh.Vertices)
        packed.push_back(Packed(directions[keyOf(vertex.Position)].normalized()));
    return packed;
}

void MeshBuffers::AddOutlineDirections(const Mesh& mesh) {
    UploadedMesh& uploaded = Find(mesh);
    if (std::exchange(uploaded.HasOutlineDirections, true)) return;
    Page& page = *uploaded.Page;
    if (!page.OutlineDirections) {
        page.OutlineDirections = GlBuffer::New();
        glBindVertexArray(page.Layout);
        glBindBuffer(GL_ARRAY_BUFFER, page.OutlineDirections);
        glBufferData(GL_ARRAY_BUFFER, GLsizeiptr(page.VertexCapacity * sizeof(uint32_t)), nullptr, GL_STATIC_DRAW);
        glEnableVertexAttribArray(6);
        glVertexAttribPointer(6, 4, GL_INT_2_10_10_10_REV, GL_TRUE, 0, nullptr);
    }
    const std::vector<uint32_t> directions = FindOutlineDirections(mesh);
    glBindBuffer(GL_ARRAY_BUFFER, page.OutlineDirections);
    glBufferSubData(GL_ARRAY_BUFFER, GLintptr(uploaded.FirstVertex * sizeof(uint32_t)),
                    GLsizeiptr(directions.size() * sizeof(uint32_t)), directions.data());
}

}
