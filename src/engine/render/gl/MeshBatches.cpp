#include "engine/render/gl/MeshBatches.h"

#include "engine/device/Device.h"
#include "engine/render/Camera.h"

namespace engine {

namespace {
constexpr GLuint LookBlock = 0, TransformBlock = 1;
constexpr size_t Alignment = 256; // enough for all graphics cards

// LookData and TransformData are the shaders' uniform blocks Look and Transforms, with the same memory layout.
struct LookData {
    Color Tint, Team, Emission, Rim;
    float RimPower, Brightness, Grey, Dissolved;
};
using BoneRows = std::array<float, 12>;
constexpr size_t MaxBones = 341;
struct TransformData {
    uint32_t BoneCount, Padding[3];
    std::array<BoneRows, MaxBones> Bones; // of all instances, one after the other
};
static_assert(sizeof(TransformData) == 16384); // the size that all graphics cards support

BoneRows RowsOf(const Affine& bone) {
    const auto& [x, y, z, origin] = bone;
    return {x.X, y.X, z.X, origin.X, x.Y, y.Y, z.Y, origin.Y, x.Z, y.Z, z.Z, origin.Z};
}

size_t BoneCountOf(const DrawList::MeshPart& part) { return std::min(part.BoneCount, MaxBones); }

/// False for parts that must be drawn separately, in a certain order.
bool CanShareCall(const DrawList::MeshPart& part) {
    return part.IsInstanced && !part.IsTransparent && part.Kind != ShaderKind::Water && !part.Look.IsOutlined() &&
           part.OcclusionRole == OcclusionRole::Unaffected;
}
bool Reaches(const SceneView::Fire& fire, const Bounds& box) {
    return (box.ClosestPoint(fire.Position) - fire.Position).sqrMagnitude() < fire.Range * fire.Range;
}
/// True if lighting per vertex looks the same as per pixel, because the triangles are small. Their edges, of this
/// `length`, must be short on the screen; or they must be no longer than those of the terrain, and short compared to
/// the range of nearby fires. Always false for characters, which have a separate program.
bool CanLightPerVertex(float length, const DrawList& list, const DrawList::MeshPart& part, const SceneView& view) {
    constexpr float MaxPixels = 8; // of a picture that is 720 pixels high
    constexpr float MaxMetres = 4, MaxShareOfRange = 0.5f;
    if (part.BoneCount > 1) return false;
    const Affine& bone = list.Bones()[part.FirstBone];
    const DrawList::Pixels& pixels = list.PixelScale();
    const Bounds box = Transformed(part.Mesh->Box(), bone);
    length *= bone.X.magnitude();
    if (length < MaxPixels * pixels.SizeAt(box.ClosestPoint(pixels.Eye))) return true;
    if (length > MaxMetres) return false;
    return std::ranges::none_of(view.Fires, [&](const SceneView::Fire& fire) {
        return length > fire.Range * MaxShareOfRange && Reaches(fire, box);
    });
}
bool IsNear(const DrawList& list, const DrawList::MeshPart& part, std::span<const SceneView::Fire> fires) {
    const Bounds box = Transformed(part.Mesh->Box(), list.Bones()[part.FirstBone]);
    return std::ranges::any_of(fires, [&](const SceneView::Fire& fire) { return Reaches(fire, box); });
}
bool HaveSameTransform(const DrawList& list, const DrawList::MeshPart& a, const DrawList::MeshPart& b) {
    const Affine *first = &list.Bones()[a.FirstBone], *second = &list.Bones()[b.FirstBone];
    return a.BoneCount == 1 && b.BoneCount == 1 && std::memcmp(first, second, sizeof(Affine)) == 0;
}
}

void MeshBatches::BindBlocks(const GlProgram& program) {
    program.BindBlock("Look", LookBlock);
    program.BindBlock("Transforms", TransformBlock);
}

void MeshBatches::Prepare(const DrawList& list, const Matrix& worldToPicture, const SceneView* view) {
    m_isLit = view;
    m_buffers.ReleaseUnused();
    m_parts.clear();
    m_calls.clear();
    for (size_t i = 0; i < list.Meshes().size(); ++i) {
        const MeshBuffers::UploadedMesh& mesh = m_buffers.Find(*list.Meshes()[i].Mesh);
        m_parts.push_back({&mesh, view && CanLightPerVertex(mesh.EdgeLength, list, list.Meshes()[i], *view)});
        m_parts[i].Call = FindOrAddCall(list, i, /*isShape*/ !view);
        Call& call = m_calls[m_parts[i].Call];
        call.IsNearFire = call.IsNearFire || (view && IsNear(list, list.Meshes()[i], view->Fires));
    }
    m_firstParts.clear();
    for (const bool hasManyMeshes : {false, true}) // the terrain has many, and comes last
        for (const Call& call : m_calls)
            if (call.HasManyMeshes == hasManyMeshes) m_firstParts.push_back(call.First);

    m_counts.clear();
    m_starts.clear();
    m_blocksEnd = 0;
    for (Call& call : m_calls) {
        WriteBlocks(list, call);
        call.Pieces = AddPieces(list, call, worldToPicture, /*isShape*/ !view);
        if (!CanShareCall(list.Meshes()[call.First]))
            call.ShapePieces = AddPieces(list, call, worldToPicture, /*isShape*/ true);
    }
    glBindBuffer(GL_UNIFORM_BUFFER, m_blockBuffer);
    glBufferData(GL_UNIFORM_BUFFER, GLsizeiptr(m_blocks.size()), m_blocks.data(), GL_STREAM_DRAW);
}

/// Only looks at the most recent calls, so that the order from near to far is roughly preserved.
size_t MeshBatches::FindOrAddCall(const DrawList& list, size_t index, bool isShape) {
    constexpr size_t SearchedCalls = 64;
    const DrawList::MeshPart& part = list.Meshes()[index];
    const MeshBuffers::Page* const page = m_parts[index].Mesh->Page;
    const auto canTake = [&](const Call& call) {
        const DrawList::MeshPart& first = list.Meshes()[call.First];
        if (call.Page != page || !CanShareCall(first)) return false;
        if (!isShape && first.Look != part.Look) return false;
        if (m_parts[call.First].IsLitPerVertex != m_parts[index].IsLitPerVertex) return false;
        const bool isSameMesh = first.Mesh == part.Mesh && first.Part == part.Part && first.BoneCount == part.BoneCount;
        if (isSameMesh && !call.HasManyMeshes) return (call.Count + 1) * part.BoneCount <= MaxBones;
        return (call.HasManyMeshes || call.Count == 1) && HaveSameTransform(list, first, part);
    };
    for (size_t i = m_calls.size(); CanShareCall(part) && i > 0 && i + SearchedCalls > m_calls.size(); --i) {
        Call& call = m_calls[i - 1];
        if (!canTake(call)) continue;
        const DrawList::MeshPart& first = list.Meshes()[call.First];
        call.HasManyMeshes = call.HasManyMeshes || first.Mesh != part.Mesh || first.Part != part.Part;
        call.Count++;
        m_parts[std::exchange(call.Last, index)].Next = index;
        return i - 1;
    }
    m_calls.push_back({page, index, index});
    return m_calls.size() - 1;
}

/// Reserves space for a uniform block and returns its position.
size_t MeshBatches::AllocateBlock(size_t size) {
    const size_t start = std::exchange(m_blocksEnd, (m_blocksEnd + size + Alignment - 1) / Alignment * Alignment);
    const size_t end = m_blocksEnd + sizeof(TransformData);         // the last block needs its full declared size too
    if (end > m_blocks.size()) m_blocks.resize(std::bit_ceil(end)); // the driver reuses memory of the same size
    return start;
}

void MeshBatches::WriteBlocks(const DrawList& list, Call& call) {
    const DrawList::MeshPart& first = list.Meshes()[call.First];
    const MeshLook& look = first.Look;
    call.Look = AllocateBlock(sizeof(LookData));
    new (&m_blocks[call.Look]) LookData{look.Tint,     look.Team,       look.Emission, look.Rim,
                                        look.RimPower, look.Brightness, look.Grey,     look.Dissolved};
    call.HasBones = first.BoneCount > 1;
    const size_t boneCount = BoneCountOf(first), placeCount = call.HasManyMeshes ? 1 : call.Count;
    call.Transforms = AllocateBlock(offsetof(TransformData, Bones) + placeCount * boneCount * sizeof(BoneRows));
    auto& transforms = reinterpret_cast<TransformData&>(m_blocks[call.Transforms]);
    transforms.BoneCount = uint32_t(boneCount);
    size_t part = call.First;
    for (size_t instance = 0; instance < placeCount; ++instance, part = m_parts[part].Next)
        for (size_t i = 0; i < boneCount; ++i)
            transforms.Bones[instance * boneCount + i] = RowsOf(list.Bones()[list.Meshes()[part].FirstBone + i]);
}

MeshBatches::Pieces MeshBatches::AddPieces(const DrawList& list, const Call& call, const Matrix& worldToPicture,
                                           bool isShape) {
    const size_t first = m_counts.size();
    const bool isInstanced = call.Count > 1 && !call.HasManyMeshes;
    for (size_t i = call.First; i != None; i = isInstanced ? None : m_parts[i].Next) {
        const bool isWhole = isInstanced || list.Meshes()[i].BoneCount > 1;
        AddPiecesOf(list, i, isWhole ? nullptr : &worldToPicture, isShape);
    }
    return {first, m_counts.size() - first};
}

/// Adds the groups of triangles that may be visible, or all groups if `worldToPicture` is null. Merges adjacent groups.
void MeshBatches::AddPiecesOf(const DrawList& list, size_t index, const Matrix* worldToPicture, bool isShape) {
    constexpr size_t IndicesPerGroup = 3 * Mesh::GroupSize;
    const DrawList::MeshPart& part = list.Meshes()[index];
    const MeshBuffers::Triangles& triangles = m_parts[index].Mesh->Parts[part.Part];
    const size_t start = isShape ? triangles.ShapeFirst : triangles.First;
    const auto add = [&](size_t from, size_t to) {
        m_counts.push_back(GLsizei(to - from));
        m_starts.push_back(reinterpret_cast<const void*>((start + from) * sizeof(uint32_t)));
    };
    if (!worldToPicture || triangles.Count <= IndicesPerGroup) return add(0, triangles.Count);
    const std::vector<Bounds>& groups = part.Mesh->GroupBoxes(part.Part);
    const auto planes = PlanesOf(*worldToPicture * Matrix::From(list.Bones()[part.FirstBone]));
    const auto isSeen = [&](const Bounds& group) { return CanSee(planes, group); };
    for (auto from = groups.begin(); (from = std::find_if(from, groups.end(), isSeen)) != groups.end();) {
        const auto to = std::find_if_not(from, groups.end(), isSeen);
        add((from - groups.begin()) * IndicesPerGroup,
            std::min((to - groups.begin()) * IndicesPerGroup, triangles.Count));
        from = to;
    }
}

/// Software renderers only process pixels after a flush. Flushing now and then lets them do it in parallel while this
/// thread submits the next vertices.
void MeshBatches::FlushIfNeeded(GLsizei indexCount) const {
    constexpr GLsizei MinIndices = 40'000; // smaller batches keep the renderer's threads waiting
    m_unflushedIndices += indexCount;
    if (m_unflushedIndices < MinIndices || !m_isLit || Device::Current().Facts.HasGraphicsChip) return;
    m_unflushedIndices = 0;
    glFlush();
}

/// Sets where the transformations of the next call's instances begin.
void MeshBatches::SetTransforms(size_t start) const {
    glBindBuffer(GL_ARRAY_BUFFER, m_blockBuffer);
    for (GLuint i = 0; i < MeshBuffers::RowCount; ++i)
        glVertexAttribPointer(MeshBuffers::FirstRow + i, 4, GL_FLOAT, GL_FALSE, sizeof(BoneRows),
                              reinterpret_cast<const void*>(start + i * 4 * sizeof(float)));
}

void MeshBatches::Draw(const Call& call, const Pieces& pieces) const {
    if (pieces.Count == 0) return;
    glBindBufferRange(GL_UNIFORM_BUFFER, LookBlock, m_blockBuffer, GLintptr(call.Look), sizeof(LookData));
    glBindVertexArray(call.Page->Layout);
    if (call.HasBones)
        glBindBufferRange(GL_UNIFORM_BUFFER, TransformBlock, m_blockBuffer, GLintptr(call.Transforms),
                          sizeof(TransformData));
    else
        SetTransforms(call.Transforms + offsetof(TransformData, Bones));
    const GLsizei* counts = &m_counts[pieces.First];
    const void* const* starts = &m_starts[pieces.First];
    if (call.Count > 1 && !call.HasManyMeshes)
        glDrawElementsInstanced(GL_TRIANGLES, *counts, GL_UNSIGNED_INT, *starts, GLsizei(call.Count));
    else
        glMultiDrawElements(GL_TRIANGLES, counts, GL_UNSIGNED_INT, starts, GLsizei(pieces.Count));
    FlushIfNeeded(std::accumulate(counts, counts + pieces.Count, 0));
}

void MeshBatches::DrawOutline(const DrawList& list, size_t first) {
    m_buffers.AddOutlineDirections(*list.Meshes()[first].Mesh);
    DrawShape(first);
}

}
