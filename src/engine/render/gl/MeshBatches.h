#pragma once

#include "engine/render/DrawList.h"
#include "engine/render/SceneView.h"
#include "engine/render/gl/GlProgram.h"
#include "engine/render/gl/MeshBuffers.h"

namespace engine {

/// Draws the meshes of a list with few draw calls. Opaque meshes with the same look share a call if they are instances
/// of the same mesh, such as characters of one kind, or different meshes with the same transformation, such as the
/// parts of a terrain.
class MeshBatches {
public:
    /// Uploads a mesh before it is drawn.
    void Upload(const Mesh& mesh) { m_buffers.Find(mesh); }
    /// Call it once for each list. Without a view, Draw only draws shapes, which is enough for shadows. Triangles
    /// outside the picture are skipped.
    void Prepare(const DrawList& list, const Matrix& worldToPicture, const SceneView* view = nullptr);
    /// The first mesh part of each draw call, as an index into DrawList::Meshes; all other parts are drawn together
    /// with one of these. They keep the order of the list, except that the terrain comes last: most objects are in
    /// front of it, so its hidden pixels needn't be computed.
    std::span<const size_t> FirstParts() const noexcept { return m_firstParts; }
    /// True if lighting per vertex is enough, apart from shadows.
    bool IsLitPerVertex(size_t first) const { return m_parts[first].IsLitPerVertex; }
    /// True if a fire may light any part of the call.
    bool IsNearFire(size_t first) const { return m_calls[m_parts[first].Call].IsNearFire; }
    void Draw(size_t first) const { Draw(CallOf(first), CallOf(first).Pieces); }
    /// Draws only the shape, after Prepare with a view. The part must be one that never shares a call, such as a
    /// transparent one.
    void DrawShape(size_t first) const { Draw(CallOf(first), CallOf(first).ShapePieces); }
    /// Like DrawShape, but adds the outward direction of each vertex: see MeshBuffers::AddOutlineDirections.
    void DrawOutline(const DrawList& list, size_t first);

    /// Connects the uniform blocks of a program.
    static void BindBlocks(const GlProgram& program);

private:
    static constexpr size_t None = SIZE_MAX;
    struct Pieces { // a range of m_counts and m_starts
        size_t First = 0, Count = 0;
    };
    struct Call {
        const MeshBuffers::Page* Page;
        size_t First, Last; // indices into the list
        size_t Count = 1;   // of its parts
        bool HasManyMeshes = false, IsNearFire = false, HasBones = false;
        size_t Look = 0, Transforms = 0; // the positions of its blocks
        MeshBatches::Pieces Pieces, ShapePieces;
    };
    struct Part {
        const MeshBuffers::UploadedMesh* Mesh;
        bool IsLitPerVertex;
        size_t Call = None, Next = None; // the next part of the same call
    };
    size_t FindOrAddCall(const DrawList& list, size_t index, bool isShape);
    void WriteBlocks(const DrawList& list, Call& call);
    Pieces AddPieces(const DrawList& list, const Call& call, const Matrix& worldToPicture, bool isShape);
    void AddPiecesOf(const DrawList& list, size_t index, const Matrix* worldToPicture, bool isShape);
    const Call& CallOf(size_t first) const { return m_calls[m_parts[first].Call]; }
    void Draw(const Call& call, const Pieces& pieces) const;
    void SetTransforms(size_t start) const;
    void FlushIfNeeded(GLsizei indexCount) const;
    size_t AllocateBlock(size_t size);

    MeshBuffers m_buffers;
    std::vector<Part> m_parts;
    std::vector<Call> m_calls;
    std::vector<size_t> m_firstParts;
    // The visible ranges of indices: their lengths and their starts.
    std::vector<GLsizei> m_counts;
    std::vector<const void*> m_starts;
    bool m_isLit = false; // false: only shapes are drawn, which is fast, so FlushIfNeeded does nothing
    mutable GLsizei m_unflushedIndices = 0;
    std::vector<std::byte> m_blocks;
    size_t m_blocksEnd = 0; // of the used part
    const GlBuffer m_blockBuffer = GlBuffer::New();
};

}
