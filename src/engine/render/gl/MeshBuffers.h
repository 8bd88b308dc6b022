#pragma once

#include "engine/render/Mesh.h"
#include "engine/render/gl/GlObject.h"

#include <list>
#include <unordered_map>

namespace engine {

/// The triangles of meshes on the graphics card. Many lie side by side on a page, so that one call can draw them.
class MeshBuffers {
public:
    /// The attributes that don't change from corner to corner: what leads a thing without bones to the world, row by
    /// row.
    static constexpr GLuint FirstRow = 8, RowCount = 3;
    /// Corners and the numbers that make triangles of them. Neither moves, and what has gone leaves a gap.
    struct Page {
        Page(size_t vertexRoom, size_t indexRoom);
        GlVertexArray Layout = GlVertexArray::New();
        GlBuffer Vertices = GlBuffer::New(), Indices = GlBuffer::New();
        GlBuffer Outwards; // none until something on it is outlined
        size_t VertexRoom, IndexRoom;
        size_t VertexCount = 0, IndexCount = 0;
        size_t LivingCount = 0; // of vertices whose mesh is still there
    };
    struct Triangles {
        size_t Count;        // of corners
        size_t First;        // on the page
        size_t FirstOfShape; // the same, where neither colours nor normals count: from fewer corners
    };
    struct OnCard {
        base::Weak<const Mesh> Owner;
        uint32_t Version = 0;
        MeshBuffers::Page* Page = nullptr;
        size_t FirstVertex = 0, VertexCount = 0;
        std::vector<Triangles> Parts;
        float EdgeLength = 0; // of its triangles, in metres: the large ones count most
        bool HasOutwards = false;
    };
    /// Brings it there if need be. Valid until the next Tidy.
    OnCard& Find(const Mesh& mesh);
    /// Gives each corner a direction away from the mesh, which neighbours share: attribute 6.
    void AddOutwards(const Mesh& mesh);
    /// Makes room where meshes have gone. Costs nothing as long as none come.
    void Tidy();

private:
    Page& PageFor(size_t vertexCount, size_t indexCount);
    void Fill(OnCard& onCard, const Mesh& mesh);

    std::list<Page> m_pages;                      // the last takes what comes
    std::unordered_map<int32_t, OnCard> m_meshes; // by Mesh::Id
    bool m_hasChanged = false;                    // since the last Tidy
};

}
