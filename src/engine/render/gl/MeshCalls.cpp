#include "engine/render/gl/MeshCalls.h"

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
/// Whether nobody can tell how light changes along edges of that length: they are short on the screen, or as short as
/// land is made of, and no fire is so small. But figures shine, and snow ends where it likes.
bool IsEven(float length, const DrawList& list, const DrawList::MeshPart& part, const SceneView& view) {
    constexpr float MostPixels = 8; // of a picture that is 720 high
    constexpr float MostMetres = 4, MostOfFire = 0.5f;
    const Affine& bone = list.Bones()[part.FirstBone];
    const DrawList::Pixels& pixels = list.PixelsOfPicture();
    const bool isFigure = part.BoneCount > 1;
    const Bounds box = isFigure ? Bounds{bone.Origin, {}} : Transformed(part.Mesh->Box(), bone);
    length *= bone.X.magnitude();
    if (length < MostPixels * pixels.SizeAt(box.ClosestPoint(pixels.Eye))) return true;
    if (isFigure || length > MostMetres || view.Atmosphere->Snow > 0) return false;
    return std::ranges::none_of(view.Fires, [&](const SceneView::Fire& fire) {
        return length > fire.Range * MostOfFire &&
               (box.ClosestPoint(fire.Place) - fire.Place).sqrMagnitude() < fire.Range * fire.Range;
    });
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

void MeshCalls::Prepare(const DrawList& list, const SceneView* view) {
    m_buffers.Tidy();
    m_parts.clear();
    m_calls.clear();
    for (size_t i = 0; i < list.Meshes().size(); ++i) {
        const MeshBuffers::OnCard& mesh = m_buffers.Find(*list.Meshes()[i].Mesh);
        m_parts.push_back({&mesh, view && IsEven(mesh.EdgeLength, list, list.Meshes()[i], *view)});
        m_parts[i].Call = CallFor(list, i, !view);
    }
    m_firsts.clear();
    for (const bool isLand : {false, true})
        for (const Call& call : m_calls)
            if (call.HasManyMeshes == isLand) m_firsts.push_back(call.First);
    Arrange(list);
    for (size_t i = 0; i < list.Meshes().size(); ++i) Write(list, i, !view);
    glBindBuffer(GL_UNIFORM_BUFFER, m_blocksOnCard);
    glBufferData(GL_UNIFORM_BUFFER, GLsizeiptr(m_blocks.size()), m_blocks.data(), GL_STREAM_DRAW);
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
        return i - 1;
    }
    m_calls.push_back({page, number});
    return m_calls.size() - 1;
}

void MeshCalls::Arrange(const DrawList& list) {
    size_t end = 0, pieces = 0;
    const auto take = [&](size_t size) {
        return std::exchange(end, (end + size + Alignment - 1) / Alignment * Alignment);
    };
    for (Call& call : m_calls) {
        const size_t places = call.HasManyMeshes ? 1 : call.Count;
        call.Look = take(sizeof(LookOnCard));
        call.Places =
            take(offsetof(PlacesOnCard, Bones) + places * BoneCountOf(list.Meshes()[call.First]) * sizeof(BoneRows));
        call.FirstPiece = std::exchange(pieces, pieces + (call.HasManyMeshes ? call.Count : 1));
        call.Count = 0; // until they are written
    }
    end += sizeof(PlacesOnCard); // the last block is as long as the programs say, too
    if (end > m_blocks.size())
        m_blocks.resize(std::bit_ceil(end)); // of one size the driver finds the same memory again
    m_counts.resize(pieces);
    m_starts.resize(pieces);
}

void MeshCalls::Write(const DrawList& list, size_t number, bool isShape) {
    const DrawList::MeshPart& part = list.Meshes()[number];
    Call& call = m_calls[m_parts[number].Call];
    const size_t place = call.Count++;
    if (place == 0) {
        const MeshLook& look = part.Look;
        new (&m_blocks[call.Look]) LookOnCard{look.Tint,     look.Team,       look.Emission, look.Rim,
                                              look.RimPower, look.Brightness, look.Grey,     look.Dissolved};
    }
    if (place == 0 || call.HasManyMeshes) {
        const MeshBuffers::OnCard& mesh = *m_parts[number].Mesh;
        const auto [count, start] = (isShape ? mesh.Shapes : mesh.Parts)[part.Part];
        m_counts[call.FirstPiece + place] = count;
        m_starts[call.FirstPiece + place] = start;
    }
    if (place == 0 || !call.HasManyMeshes) {
        auto& places = reinterpret_cast<PlacesOnCard&>(m_blocks[call.Places]);
        const size_t count = BoneCountOf(part);
        places.BoneCount = uint32_t(count);
        for (size_t i = 0; i < count; ++i) places.Bones[place * count + i] = RowsOf(list.Bones()[part.FirstBone + i]);
    }
}

void MeshCalls::Draw(size_t first) const {
    const Call& call = m_calls[m_parts[first].Call];
    glBindBufferRange(GL_UNIFORM_BUFFER, LookBlock, m_blocksOnCard, GLintptr(call.Look), sizeof(LookOnCard));
    glBindBufferRange(GL_UNIFORM_BUFFER, PlacesBlock, m_blocksOnCard, GLintptr(call.Places), sizeof(PlacesOnCard));
    glBindVertexArray(call.Page->Layout);
    const auto count = GLsizei(call.Count);
    if (call.HasManyMeshes)
        glMultiDrawElements(GL_TRIANGLES, &m_counts[call.FirstPiece], GL_UNSIGNED_INT, &m_starts[call.FirstPiece],
                            count);
    else
        glDrawElementsInstanced(GL_TRIANGLES, m_counts[call.FirstPiece], GL_UNSIGNED_INT, m_starts[call.FirstPiece],
                                count);
}

void MeshCalls::DrawOutline(const DrawList& list, size_t first) {
    m_buffers.AddOutwards(*list.Meshes()[first].Mesh);
    Draw(first);
}

}
