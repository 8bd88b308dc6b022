#include "engine/render/gl/MeshCalls.h"

#include "engine/device/Device.h"
#include "engine/render/Camera.h"

namespace engine {

namespace {
constexpr GLuint LookBlock = 0, PlacesBlock = 1;
constexpr size_t Alignment = 256; // enough for every card

/// The blocks of the programs, byte by byte.
struct LookOnCard {
    Color Tint, Team, Emission, Rim;
    float RimPower, Brightness, Grey, Dissolved;
};
using BoneRows = std::array<float, 12>;
constexpr size_t MostBones = 341;
struct PlacesOnCard {
    uint32_t BoneCount, Rest[3];
    std::array<BoneRows, MostBones> Bones; // of one after the other
};
static_assert(sizeof(PlacesOnCard) == 16384); // which every card takes

BoneRows RowsOf(const Affine& bone) {
    const auto& [x, y, z, origin] = bone;
    return {x.X, y.X, z.X, origin.X, x.Y, y.Y, z.Y, origin.Y, x.Z, y.Z, z.Z, origin.Z};
}

size_t BoneCountOf(const DrawList::MeshPart& part) { return std::min(part.BoneCount, MostBones); }

/// Others are drawn in an order of their own.
bool CanShareCall(const DrawList::MeshPart& part) {
    return part.IsInstanced && !part.IsClear && part.Kind != ShaderKind::Water && !part.Look.IsOutlined() &&
           part.Sight == Sight::Free;
}
bool Reaches(const SceneView::Fire& fire, const Bounds& box) {
    return (box.ClosestPoint(fire.Place) - fire.Place).sqrMagnitude() < fire.Range * fire.Range;
}
/// Whether nobody can tell how light changes along edges of that length: they are short on the screen, or as short as
/// land is made of, and no fire is so small. Figures have a program of their own.
bool IsEven(float length, const DrawList& list, const DrawList::MeshPart& part, const SceneView& view) {
    constexpr float MostPixels = 8; // of a picture that is 720 high
    constexpr float MostMetres = 4, MostOfFire = 0.5f;
    if (part.BoneCount > 1) return false;
    const Affine& bone = list.Bones()[part.FirstBone];
    const DrawList::Pixels& pixels = list.PixelsOfPicture();
    const Bounds box = Transformed(part.Mesh->Box(), bone);
    length *= bone.X.magnitude();
    if (length < MostPixels * pixels.SizeAt(box.ClosestPoint(pixels.Eye))) return true;
    if (length > MostMetres) return false;
    return std::ranges::none_of(view.Fires, [&](const SceneView::Fire& fire) {
        return length > fire.Range * MostOfFire && Reaches(fire, box);
    });
}
bool IsNear(const DrawList& list, const DrawList::MeshPart& part, std::span<const SceneView::Fire> fires) {
    const Bounds box = Transformed(part.Mesh->Box(), list.Bones()[part.FirstBone]);
    return std::ranges::any_of(fires, [&](const SceneView::Fire& fire) { return Reaches(fire, box); });
}
bool AreAtOnePlace(const DrawList& list, const DrawList::MeshPart& a, const DrawList::MeshPart& b) {
    const Affine *first = &list.Bones()[a.FirstBone], *second = &list.Bones()[b.FirstBone];
    return a.BoneCount == 1 && b.BoneCount == 1 && std::memcmp(first, second, sizeof(Affine)) == 0;
}
}

void MeshCalls::BindBlocks(const GlProgram& program) {
    program.BindBlock("Look", LookBlock);
    program.BindBlock("Places", PlacesBlock);
}

void MeshCalls::Prepare(const DrawList& list, const Matrix& worldToPicture, const SceneView* view) {
    m_isLit = view;
    m_buffers.Tidy();
    m_parts.clear();
    m_calls.clear();
    for (size_t i = 0; i < list.Meshes().size(); ++i) {
        const MeshBuffers::OnCard& mesh = m_buffers.Find(*list.Meshes()[i].Mesh);
        m_parts.push_back({&mesh, view && IsEven(mesh.EdgeLength, list, list.Meshes()[i], *view)});
        m_parts[i].Call = CallFor(list, i, !view);
        Call& call = m_calls[m_parts[i].Call];
        call.IsNearFire = call.IsNearFire || (view && IsNear(list, list.Meshes()[i], view->Fires));
    }
    m_firsts.clear();
    for (const bool isLand : {false, true})
        for (const Call& call : m_calls)
            if (call.HasManyMeshes == isLand) m_firsts.push_back(call.First);

    m_counts.clear();
    m_starts.clear();
    m_blocksEnd = 0;
    for (Call& call : m_calls) {
        WriteBlocks(list, call);
        call.Pieces = AddPieces(list, call, worldToPicture, !view);
        if (!CanShareCall(list.Meshes()[call.First])) call.PiecesOfShape = AddPieces(list, call, worldToPicture, true);
    }
    glBindBuffer(GL_UNIFORM_BUFFER, m_blocksOnCard);
    FillBuffer(GL_UNIFORM_BUFFER, m_blocks, m_blocksEnd, m_roomOnCard);
}

/// One of the last ones, so that what is near still comes before what is far.
size_t MeshCalls::CallFor(const DrawList& list, size_t number, bool isShape) {
    constexpr size_t Remembered = 64;
    const DrawList::MeshPart& part = list.Meshes()[number];
    const MeshBuffers::Page* const page = m_parts[number].Mesh->Page;
    const auto takes = [&](const Call& call) {
        const DrawList::MeshPart& first = list.Meshes()[call.First];
        if (call.Page != page || !CanShareCall(first)) return false;
        if (!isShape && first.Look != part.Look) return false;
        if (m_parts[call.First].IsLitEvenly != m_parts[number].IsLitEvenly) return false;
        const bool isSameMesh = first.Mesh == part.Mesh && first.Part == part.Part && first.BoneCount == part.BoneCount;
        if (isSameMesh && !call.HasManyMeshes) return (call.Count + 1) * part.BoneCount <= MostBones;
        return (call.HasManyMeshes || call.Count == 1) && AreAtOnePlace(list, first, part);
    };
    for (size_t i = m_calls.size(); CanShareCall(part) && i > 0 && i + Remembered > m_calls.size(); --i) {
        Call& call = m_calls[i - 1];
        if (!takes(call)) continue;
        const DrawList::MeshPart& first = list.Meshes()[call.First];
        call.HasManyMeshes = call.HasManyMeshes || first.Mesh != part.Mesh || first.Part != part.Part;
        call.Count++;
        m_parts[std::exchange(call.Last, number)].Next = number;
        return i - 1;
    }
    m_calls.push_back({page, number, number});
    return m_calls.size() - 1;
}

/// Room for a block.
size_t MeshCalls::Take(size_t size) {
    const size_t start = std::exchange(m_blocksEnd, (m_blocksEnd + size + Alignment - 1) / Alignment * Alignment);
    const size_t end = m_blocksEnd + sizeof(PlacesOnCard); // the last block is as long as the programs say, too
    if (end > m_blocks.size())
        m_blocks.resize(std::bit_ceil(end)); // of one size the driver finds the same memory again
    return start;
}

void MeshCalls::WriteBlocks(const DrawList& list, Call& call) {
    const DrawList::MeshPart& first = list.Meshes()[call.First];
    const MeshLook& look = first.Look;
    call.Look = Take(sizeof(LookOnCard));
    new (&m_blocks[call.Look]) LookOnCard{look.Tint,     look.Team,       look.Emission, look.Rim,
                                          look.RimPower, look.Brightness, look.Grey,     look.Dissolved};
    call.HasBones = first.BoneCount > 1;
    const size_t boneCount = BoneCountOf(first), placeCount = call.HasManyMeshes ? 1 : call.Count;
    call.Places = Take(offsetof(PlacesOnCard, Bones) + placeCount * boneCount * sizeof(BoneRows));
    auto& places = reinterpret_cast<PlacesOnCard&>(m_blocks[call.Places]);
    places.BoneCount = uint32_t(boneCount);
    size_t part = call.First;
    for (size_t place = 0; place < placeCount; ++place, part = m_parts[part].Next)
        for (size_t i = 0; i < boneCount; ++i)
            places.Bones[place * boneCount + i] = RowsOf(list.Bones()[list.Meshes()[part].FirstBone + i]);
}

MeshCalls::Pieces MeshCalls::AddPieces(const DrawList& list, const Call& call, const Matrix& worldToPicture,
                                       bool isShape) {
    const size_t first = m_counts.size();
    const bool isInstanced = call.Count > 1 && !call.HasManyMeshes;
    for (size_t i = call.First; i != None; i = isInstanced ? None : m_parts[i].Next) {
        const bool isWhole = isInstanced || list.Meshes()[i].BoneCount > 1;
        AddPiecesOf(list, i, isWhole ? nullptr : &worldToPicture, isShape);
    }
    return {first, m_counts.size() - first};
}

/// The groups of triangles that may be seen, or all. Neighbours are drawn as one.
void MeshCalls::AddPiecesOf(const DrawList& list, size_t number, const Matrix* worldToPicture, bool isShape) {
    constexpr size_t Length = 3 * Mesh::GroupSize;
    const DrawList::MeshPart& part = list.Meshes()[number];
    const MeshBuffers::Triangles& triangles = m_parts[number].Mesh->Parts[part.Part];
    const size_t start = isShape ? triangles.FirstOfShape : triangles.First;
    const auto add = [&](size_t from, size_t to) {
        m_counts.push_back(GLsizei(to - from));
        m_starts.push_back(reinterpret_cast<const void*>((start + from) * sizeof(uint32_t)));
    };
    if (!worldToPicture || triangles.Count <= Length) return add(0, triangles.Count);
    const std::vector<Bounds>& groups = part.Mesh->GroupBoxes(part.Part);
    const auto planes = PlanesOf(*worldToPicture * Matrix::From(list.Bones()[part.FirstBone]));
    const auto isSeen = [&](const Bounds& group) { return CanSee(planes, group); };
    for (auto from = groups.begin(); (from = std::find_if(from, groups.end(), isSeen)) != groups.end();) {
        const auto to = std::find_if_not(from, groups.end(), isSeen);
        add((from - groups.begin()) * Length, std::min((to - groups.begin()) * Length, triangles.Count));
        from = to;
    }
}

/// What draws with a processor does nothing about pixels until it is told or asked. So it is told now and then, and
/// works on them while this thread goes on with the next corners.
void MeshCalls::LetDriverBegin(GLsizei cornerCount) const {
    constexpr GLsizei AtOnce = 40'000; // less keeps its threads waiting for each other
    m_cornersWaiting += cornerCount;
    if (m_cornersWaiting < AtOnce || !m_isLit || Device::Current().Facts.HasGraphicsChip) return;
    m_cornersWaiting = 0;
    glFlush();
}

/// Where they begin, for each place of the next call.
void MeshCalls::SetRows(size_t start) const {
    glBindBuffer(GL_ARRAY_BUFFER, m_blocksOnCard);
    for (GLuint i = 0; i < MeshBuffers::RowCount; ++i)
        glVertexAttribPointer(MeshBuffers::FirstRow + i, 4, GL_FLOAT, GL_FALSE, sizeof(BoneRows),
                              reinterpret_cast<const void*>(start + i * 4 * sizeof(float)));
}

void MeshCalls::Draw(const Call& call, const Pieces& pieces) const {
    if (pieces.Count == 0) return;
    glBindBufferRange(GL_UNIFORM_BUFFER, LookBlock, m_blocksOnCard, GLintptr(call.Look), sizeof(LookOnCard));
    glBindVertexArray(call.Page->Layout);
    if (call.HasBones)
        glBindBufferRange(GL_UNIFORM_BUFFER, PlacesBlock, m_blocksOnCard, GLintptr(call.Places), sizeof(PlacesOnCard));
    else
        SetRows(call.Places + offsetof(PlacesOnCard, Bones));
    const GLsizei* counts = &m_counts[pieces.First];
    const void* const* starts = &m_starts[pieces.First];
    if (call.Count > 1 && !call.HasManyMeshes)
        glDrawElementsInstanced(GL_TRIANGLES, *counts, GL_UNSIGNED_INT, *starts, GLsizei(call.Count));
    else
        glMultiDrawElements(GL_TRIANGLES, counts, GL_UNSIGNED_INT, starts, GLsizei(pieces.Count));
    LetDriverBegin(std::accumulate(counts, counts + pieces.Count, 0));
}

void MeshCalls::DrawOutline(const DrawList& list, size_t first) {
    m_buffers.AddOutwards(*list.Meshes()[first].Mesh);
    DrawShape(first);
}

}
