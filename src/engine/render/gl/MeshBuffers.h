#pragma once

#include "engine/render/DrawList.h"
#include "engine/render/gl/GlObject.h"

#include <unordered_map>

namespace engine {

/// The triangles of meshes on the graphics card, and what moves and colours them.
class MeshBuffers {
public:
    /// The block "Drawn" of the programs, for all parts of a list. Once for each list that is drawn.
    void Upload(const DrawList& list);
    /// Draws one of them.
    void Draw(const DrawList& list, size_t part);

    /// The same with a direction away from the mesh in each corner, which neighbours share: attribute 6.
    void DrawOutline(const DrawList& list, size_t part);

    static constexpr GLuint DrawnBlock = 0;
    static constexpr size_t MostBones = 64;

private:
    struct OnCard {
        base::Weak<const Mesh> Owner;
        uint32_t Version = 0;
        GlVertexArray Layout;
        GlBuffer Vertices, Indices;
        GlBuffer Outwards;                            // none until it is outlined
        std::vector<std::pair<size_t, size_t>> Parts; // first index and count
    };
    OnCard& Find(const Mesh& mesh);
    static void Fill(OnCard& onCard, const Mesh& mesh);

    const GlBuffer m_drawn = GlBuffer::New();
    std::vector<uint8_t> m_bytes;
    std::vector<size_t> m_places;                 // of each part's block
    std::unordered_map<int32_t, OnCard> m_meshes; // by Mesh::Id
};

}
