#pragma once

#include "engine/render/DrawList.h"
#include "engine/render/SceneView.h"
#include "engine/render/gl/GlProgram.h"
#include "engine/render/gl/MeshBuffers.h"

namespace engine {

/// Draws the meshes of a list in few calls. Solid things that look alike are drawn at once when they are the same mesh
/// at several places, as fighters of one kind, or several meshes at one place, as the pieces of a land.
class MeshCalls {
public:
    /// Brings it to the card before it is drawn.
    void Upload(const Mesh& mesh) { m_buffers.Find(mesh); }
    /// Once for each list that is drawn. Without the view whose light falls on them only shapes are wanted, so all look
    /// alike. What lies beside the picture is left out.
    void Prepare(const DrawList& list, const Matrix& worldToPicture, const SceneView* view = nullptr);
    /// The parts of the list that begin a call; all others are drawn together with one of these. They are in its order,
    /// but the land comes last: most things stand before it, and so it isn't worked out where they hide it.
    std::span<const size_t> Firsts() const noexcept { return m_firsts; }
    /// Whether light, but for shadows, changes so evenly across its triangles that their corners tell all.
    bool IsLitEvenly(size_t first) const { return m_parts[first].IsLitEvenly; }
    /// Whether a fire may shine on any of it.
    bool IsNearFire(size_t first) const { return m_calls[m_parts[first].Call].IsNearFire; }
    void Draw(size_t first) const { Draw(CallOf(first), CallOf(first).Pieces); }
    /// Only where it is, from fewer corners. All that is drawn alone can be.
    void DrawShape(size_t first) const { Draw(CallOf(first), CallOf(first).PiecesOfShape); }
    /// The same, with attribute 6 of the MeshBuffers.
    void DrawOutline(const DrawList& list, size_t first);

    /// Lets a program know what it draws.
    static void BindBlocks(const GlProgram& program);

private:
    static constexpr size_t None = SIZE_MAX;
    struct Pieces {
        size_t First = 0, Count = 0;
    };
    struct Call {
        const MeshBuffers::Page* Page;
        size_t First, Last, Count = 1; // of the list's parts
        bool HasManyMeshes = false, IsNearFire = false, HasBones = false;
        size_t Look = 0, Places = 0; // where its blocks are
        MeshCalls::Pieces Pieces, PiecesOfShape;
    };
    struct Part {
        const MeshBuffers::OnCard* Mesh;
        bool IsLitEvenly;
        size_t Call = None, Next = None; // the next part of that call
    };
    size_t CallFor(const DrawList& list, size_t number, bool isShape);
    void WriteBlocks(const DrawList& list, Call& call);
    Pieces AddPieces(const DrawList& list, const Call& call, const Matrix& worldToPicture, bool isShape);
    void AddPiecesOf(const DrawList& list, size_t number, const Matrix* worldToPicture, bool isShape);
    const Call& CallOf(size_t first) const { return m_calls[m_parts[first].Call]; }
    void Draw(const Call& call, const Pieces& pieces) const;
    void SetRows(size_t start) const;
    void LetDriverBegin(GLsizei cornerCount) const;
    size_t Take(size_t size);

    MeshBuffers m_buffers;
    std::vector<Part> m_parts;
    std::vector<Call> m_calls;
    std::vector<size_t> m_firsts;
    // Pieces that are seen: how many corners they have, and where these begin.
    std::vector<GLsizei> m_counts;
    std::vector<const void*> m_starts;
    bool m_isLit = false; // shapes alone are quickly done
    mutable GLsizei m_cornersWaiting = 0;
    std::vector<std::byte> m_blocks;
    size_t m_blocksEnd = 0; // of what is in use
    const GlBuffer m_blocksOnCard = GlBuffer::New();
    size_t m_roomOnCard = 0;
};

}
