#pragma once

#include "engine/render/Mesh.h"
#include "engine/render/gl/GlObject.h"

#include <list>
#include <unordered_map>

namespace engine {

/// The triangles of meshes on the graphics card. Many meshes share a page, so that a single call can draw them.
class MeshBuffers {
public:
    /// The per-instance attributes: the rows of the transformation to world space, for objects without bones.
    static constexpr GLuint FirstRow = 8, RowCount = 3;
    /// A buffer of vertices and one of indices. Their content never moves; removed meshes leave gaps.
    struct Page {
        Page(size_t vertexCapacity, size_t indexCapacity);
        GlVertexArray Layout = GlVertexArray::New();
        GlBuffer Vertices = GlBuffer::New(), Indices = GlBuffer::New();
        GlBuffer OutlineDirections; // null until a mesh on the page is outlined
        size_t VertexCapacity, IndexCapacity;
        size_t VertexCount = 0, IndexCount = 0;
        size_t UsedVertexCount = 0; // vertices whose mesh still exists
    };
    struct Triangles {
        size_t Count;      // of indices
        size_t First;      // on the page
        size_t ShapeFirst; // like First, for drawing without colours and normals, which needs fewer vertices
    };
    struct UploadedMesh {
        base::Weak<const Mesh> Owner;
        uint32_t Version = 0;
        MeshBuffers::Page* Page = nullptr;
        size_t FirstVertex = 0, VertexCount = 0;
        std::vector<Triangles> Parts;
        float EdgeLength = 0; // the mean of the triangles' longest edges, weighted by area, in metres
        bool HasOutlineDirections = false;
    };
    /// Uploads the mesh if necessary. The result is valid until the next ReleaseUnused.
    UploadedMesh& Find(const Mesh& mesh);
    /// Adds attribute 6: an outward direction for each vertex, which vertices at the same position share.
    void AddOutlineDirections(const Mesh& mesh);
    /// Removes destroyed meshes, and frees pages that are mostly gaps. Find uploads the remaining meshes of such a page
    /// again. Does nothing if no meshes were uploaded since the last call.
    void ReleaseUnused();

private:
    Page& PageFor(size_t vertexCount, size_t indexCount);
    void Fill(UploadedMesh& uploaded, const Mesh& mesh);

    std::list<Page> m_pages;                            // new meshes go to the last one
    std::unordered_map<int32_t, UploadedMesh> m_meshes; // by Mesh::Id
    bool m_hasChanged = false;                          // since the last cleanup
};

}
