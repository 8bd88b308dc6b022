#pragma once

#include "engine/render/FlatLook.h"
#include "engine/render/Matrix.h"
#include "engine/render/Mesh.h"
#include "engine/render/MeshLook.h"
#include "engine/render/PictureSheets.h"
#include "engine/render/Sight.h"

namespace engine {

class GlyphSheet;

/// What a camera draws, in order. Renderers add to it; whatever is flat goes to the graphics card in one piece, as long
/// as no texture of its own comes between.
class DrawList {
public:
    static constexpr uint8_t SoftBit = 1, FlatBit = 2;
    /// Triangles with the same texture for all that are pictures.
    struct Run {
        int32_t Sheet = -1;           // of pictures; -1: it uses none
        base::Ref<const Texture> Own; // or a texture that lies on no sheet
        uint32_t FirstIndex = 0, EndIndex = 0;
    };

    /// A part of a mesh. Bones lead from the mesh to the world.
    struct MeshPart {
        base::Ref<const engine::Mesh> Mesh;
        size_t Part;
        size_t FirstBone, BoneCount;
        MeshLook Look;
        ShaderKind Kind;
        bool IsClear;
        bool IsInstanced = true; // others may share its call
        engine::Sight Sight{};
        base::Ref<const Texture> Mirrored, Below; // of water: what it reflects, and what lies under it
        size_t RunsBefore = 0;                    // of a clear one: how many runs are drawn first
    };

    DrawList(PictureSheets& pictures, GlyphSheet& glyphs) : m_pictures(pictures), m_glyphs(glyphs) {}

    /// Where a picture is cut, on one side: in the object's space, and as a share of the texture.
    struct Cut {
        float Place, Share;
    };
    /// The last run can take pictures of the texture from then on.
    PictureLook LookOf(const Texture& texture, const Tint& tint);
    /// A part of a texture across a rectangle. What lies between two cuts stretches by itself: two on each side make
    /// one piece, four make nine.
    void AddPicture(const Affine& toWorld, const PictureLook& look, std::span<const Cut> columns,
                    std::span<const Cut> rows);

    /// The colours of letters as the card gets them, for a whole text.
    struct Ink {
        explicit Ink(const Tint& tint);
        std::array<uint8_t, 4> Upper, Lower;
        uint8_t Grey;
    };
    /// A letter, given by its rectangle of the sheet. Its edge is moved outwards by `widening` pixels of the sheet.
    void AddGlyph(const Affine& toWorld, const Rect& place, const Rect& pixels, const Ink& ink, float widening);

    /// Letters that were added before, as long as nothing cuts them. Four corners each.
    bool IsClipped() const noexcept { return !m_clips.empty(); }
    void AddGlyphs(std::span<const FlatVertex> corners);

    /// Lets `add` add something flat to the last run. Where it would add the same as in the frame before, and comes to
    /// the same place of the list, that lies there still and nothing is done: most of an interface stands still.
    template <class Add> void AddOrKeep(FlatSpot& spot, bool isSame, const Add& add) {
        if (isSame && Keep(spot)) return;
        spot = {};
        const uint32_t firstVertex = m_vertices.Count(), firstIndex = m_indices.Count();
        add();
        spot = {m_frame, m_clip, firstVertex, m_vertices.Count(), firstIndex, m_indices.Count()};
    }

    /// A part of a flat mesh with the colours of its corners, whose last number is then their opacity. Without a
    /// texture it shows letters, and the corners tell pixels of the sheet.
    void AddFlatMesh(const Affine& toWorld, const Mesh& mesh, size_t part, const Texture* texture, const Tint& tint);

    /// Parts of meshes tell which of them move them.
    void AddBone(const Affine& bone) { m_bones.push_back(bone); }
    /// `sight`: where its renderer knows that.
    void AddMesh(MeshPart part, std::optional<Sight> sight = {});

    /// What follows lies above the lines around meshes, as words do; sparks and smoke lie below them.
    void BeginAboveLines();
    size_t RunsBelowLines() const noexcept { return m_runsBelowLines.value_or(m_runs.size()); }
    bool HasLines() const noexcept { return m_hasLines; }

    /// From now on only what lies in the rectangle is drawn, until EndClip. Such pairs may stand in each other.
    void BeginClip(const Affine& toWorld, const Rect& inside);
    void EndClip();

    /// Where the camera's right and top are, for what always faces it.
    struct Axes {
        Vector3f Right = Vector3f::right, Up = Vector3f::up;
    };
    const Axes& Facing() const noexcept { return m_facing; }
    /// How large a pixel of the picture is in the world, if the picture is 720 high.
    struct Pixels {
        static constexpr float HalfHeight = 360;
        float Size = 0; // at a depth of 1
        Plane Depth{{}, 1};
        Vector3f Eye;
        float SizeAt(Vector3f place) const { return Size * Depth.DistanceTo(place); }
    };
    const Pixels& PixelsOfPicture() const noexcept { return m_pixels; }
    /// Whether any of it is soft.
    bool HasSoft() const noexcept { return m_hasSoft; }

    GlyphSheet& Glyphs() const noexcept { return m_glyphs; }
    /// `watched` has to stay in sight.
    void Begin(const Axes& facing, const Pixels& pixels, std::optional<Vector3f> watched = {});
    /// Another number whenever vertices or indices are others, and never that of another list.
    uint64_t Version() const noexcept { return m_version; }
    std::span<const FlatVertex> Vertices() const noexcept { return m_vertices.All(); }
    std::span<const uint32_t> Indices() const noexcept { return m_indices.All(); }
    const std::vector<Run>& Runs() const noexcept { return m_runs; }
    const std::vector<MeshPart>& Meshes() const noexcept { return m_meshes; }
    const std::vector<Affine>& Bones() const noexcept { return m_bones; }

private:
    /// Where the card finds a texture.
    struct Source {
        FlatKind Kind;
        Rect Whole;
    };
    Source SourceOf(const Texture& texture);
    bool Keep(FlatSpot& spot);
    FlatVertex* AddVertices(size_t count);
    void AddGrid(uint32_t columns, uint32_t rows, uint32_t first);
    void AddQuad(const Affine& toWorld, const Rect& place, const Rect& at, const Ink& ink, const FlatVertex& like);
    void AddPolygon(std::span<const FlatVertex> corners);
    void AddClipped(std::span<const FlatVertex> corners);
    size_t EndRun();

    Axes m_facing;
    Pixels m_pixels;
    std::optional<Vector3f> m_watched;
    bool m_hasSoft = false, m_hasLines = false;
    std::optional<size_t> m_runsBelowLines; // none: all
    PictureSheets& m_pictures;
    GlyphSheet& m_glyphs;
    /// Grows by pieces that somebody fills at once.
    template <class T> class Heap {
    public:
        T* Add(size_t count) {
            if (m_count + count > m_items.size()) m_items.resize(2 * (m_count + count));
            return &m_items[std::exchange(m_count, m_count + count)];
        }
        /// Keeps the next `count` items that were there before the last Clear.
        void Keep(size_t count) noexcept { m_count += count; }
        void Clear() noexcept { m_count = 0; }
        uint32_t Count() const noexcept { return uint32_t(m_count); }
        std::span<const T> All() const noexcept { return {m_items.data(), m_count}; }

    private:
        std::vector<T> m_items;
        size_t m_count = 0;
    };
    static inline uint64_t s_lastFrame = 0; // of any list
    uint64_t m_frame = 0, m_frameBefore = 0, m_version = 0;
    Heap<FlatVertex> m_vertices;
    Heap<uint32_t> m_indices;
    std::vector<FlatVertex> m_grid; // of a picture that is clipped
    std::vector<Run> m_runs;
    std::vector<MeshPart> m_meshes;
    std::vector<Affine> m_bones;
    /// A rectangle outside of which nothing is drawn. One that is the same as in the frame before keeps its number.
    struct Clip {
        std::array<Plane, 4> Edges;
        uint64_t Outer; // the number of the one around it, or 0
        uint64_t Number;
    };
    std::vector<Clip> m_clipsOfFrame, m_clipsBefore; // in the order of their BeginClip
    uint64_t m_clip = 0, m_lastClip = 0;             // the number of the one that counts now, and the highest
    std::vector<Plane> m_clips;                      // the edges of all that count now
    std::vector<FlatVertex> m_polygon, m_rest;       // while something is clipped
};

}
