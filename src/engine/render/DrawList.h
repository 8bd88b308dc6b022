#pragma once

#include "engine/render/FlatLook.h"
#include "engine/render/Matrix.h"
#include "engine/render/Mesh.h"
#include "engine/render/MeshLook.h"
#include "engine/render/Occlusion.h"
#include "engine/render/SpriteAtlas.h"

namespace engine {

class GlyphAtlas;

/// Everything that a camera draws, in order. Renderers add to it. 2D content is drawn in as few runs as possible: a new
/// one begins only for a texture that isn't on the current atlas page, after a transparent mesh, and above outlines.
class DrawList {
public:
    static constexpr uint8_t SoftBit = 1, FlatBit = 2; // of Vertex2D::Bits

    /// Triangles that are drawn together, since their sprites use the same texture.
    struct Run {
        int32_t AtlasPage = -1;              // -1: unused
        base::Ref<const Texture> OwnTexture; // or a texture outside the atlas
        uint32_t FirstIndex = 0, EndIndex = 0;
    };

    /// A part of a mesh. Its bones transform from mesh space to world space.
    struct MeshPart {
        base::Ref<const engine::Mesh> Mesh;
        size_t Part;
        size_t FirstBone, BoneCount;
        MeshLook Look;
        ShaderKind Kind;
        bool IsTransparent;
        bool IsInstanced = true; // may share a draw call with others
        engine::OcclusionRole OcclusionRole{};
        base::Ref<const Texture> Reflection, Refraction; // water only: the reflection, and the ground below
        size_t RunsBefore = 0;                           // transparent parts only: the number of runs to draw first
    };

    DrawList(SpriteAtlas& pictures, GlyphAtlas& glyphs) : m_pictures(pictures), m_glyphs(glyphs) {}

    /// A cut through a sprite along one axis: its position in object space, and as a fraction of the texture.
    struct Cut {
        float Position, Fraction;
    };
    /// Returns the common data of a sprite's vertices. After this call, the last run can draw the texture.
    PictureLook LookOf(const Texture& texture, const Tint& tint);
    /// Adds a part of a texture, stretched across a rectangle. Each cell between the cuts stretches independently: two
    /// cuts per axis make one cell, four make nine.
    void AddPicture(const Affine& toWorld, const PictureLook& look, std::span<const Cut> columns,
                    std::span<const Cut> rows);

    /// The colours of a whole text, in the format of the vertices.
    struct GlyphColors {
        explicit GlyphColors(const Tint& tint);
        std::array<uint8_t, 4> Upper, Lower;
        uint8_t Grey;
    };
    /// Adds a glyph. `pixels` is its rectangle in the atlas. `widening` moves its edge outwards, in pixels of the
    /// atlas.
    void AddGlyph(const Affine& toWorld, const Rect& area, const Rect& pixels, const GlyphColors& colors,
                  float widening);

    bool IsClipped() const noexcept { return !m_clipEdges.empty(); }
    /// Adds glyphs again. `corners` are the vertices that AddGlyph has created for them, four per glyph. Nothing may be
    /// clipped, neither then nor now.
    void AddGlyphs(std::span<const Vertex2D> corners);

    /// Calls `add`, which adds 2D content to the last run. If the content is the same as in the previous frame and
    /// begins at the same position in the list, keeps its vertices instead, which are still in the buffer: most of an
    /// interface doesn't change.
    template <class Add> void AddOrKeep(DrawnRange& range, bool isSame, const Add& add) {
        if (isSame && Keep(range)) return;
        range = {};
        const uint32_t firstVertex = m_vertices.Count(), firstIndex = m_indices.Count();
        add();
        range = {m_frame, m_clipNumber, firstVertex, m_vertices.Count(), firstIndex, m_indices.Count()};
    }

    /// Adds a part of a 2D mesh with its vertex colours, whose fourth number is the opacity. Without a texture it shows
    /// glyphs, and the texture coordinates are pixels of the glyph atlas.
    void AddFlatMesh(const Affine& toWorld, const Mesh& mesh, size_t part, const Texture* texture, const Tint& tint);

    /// Mesh parts refer to their bones by index.
    void AddBone(const Affine& bone) { m_bones.push_back(bone); }
    /// Also sets the part's OcclusionRole. Without `role`, it is calculated.
    void AddMesh(MeshPart part, std::optional<OcclusionRole> role = {});

    /// Everything that is added after this call is drawn above the outlines of meshes, for example text. Sparks and
    /// smoke are added earlier, so the outlines cover them.
    void BeginAboveOutlines();
    size_t RunsBelowOutlines() const noexcept { return m_runsBelowOutlines.value_or(m_runs.size()); }
    bool HasOutlines() const noexcept { return m_hasOutlines; }

    /// Clips everything that follows to the rectangle, until EndClip. Calls can be nested.
    void BeginClip(const Affine& toWorld, const Rect& inside);
    void EndClip();

    /// The camera's right and up directions, for content that always faces the camera.
    struct Axes {
        Vector3f Right = Vector3f::right, Up = Vector3f::up;
    };
    const Axes& Facing() const noexcept { return m_facing; }
    /// The size of a pixel in the world, for a picture that is 720 pixels high.
    struct Pixels {
        static constexpr float HalfHeight = 360;
        float Size = 0;     // at a depth of 1
        Plane Depth{{}, 1}; // its distance to a position is the depth; without perspective, always 1
        Vector3f Eye;
        float SizeAt(Vector3f position) const { return Size * Depth.DistanceTo(position); }
    };
    const Pixels& PixelScale() const noexcept { return m_pixels; }
    /// True if any of the content is soft, see Tint.
    bool HasSoft() const noexcept { return m_hasSoft; }

    GlyphAtlas& Glyphs() const noexcept { return m_glyphs; }
    /// Clears the list for a new frame. `focusPoint` is the point that must stay visible, see Camera.
    void Begin(const Axes& facing, const Pixels& pixels, std::optional<Vector3f> focusPoint = {});
    /// Changes whenever the vertices or indices change. Unique across all lists.
    uint64_t Version() const noexcept { return m_version; }
    std::span<const Vertex2D> Vertices() const noexcept { return m_vertices.Items(); }
    std::span<const uint32_t> Indices() const noexcept { return m_indices.Items(); }
    const std::vector<Run>& Runs() const noexcept { return m_runs; }
    const std::vector<MeshPart>& Meshes() const noexcept { return m_meshes; }
    const std::vector<Affine>& Bones() const noexcept { return m_bones; }

private:
    /// The location of a texture on the graphics card.
    struct Source {
        VertexKind Kind;
        Rect Area;
    };
    Source SourceOf(const Texture& texture);
    bool Keep(DrawnRange& range);
    Vertex2D* AddVertices(size_t count);
    void AddGrid(uint32_t columns, uint32_t rows, uint32_t first);
    void AddQuad(const Affine& toWorld, const Rect& area, const Rect& texture, const GlyphColors& colors,
                 const Vertex2D& common);
    void AddPolygon(std::span<const Vertex2D> corners);
    void AddClipped(std::span<const Vertex2D> corners);
    size_t EndRun();

    Axes m_facing;
    Pixels m_pixels;
    std::optional<Vector3f> m_focusPoint;
    bool m_hasSoft = false, m_hasOutlines = false;
    std::optional<size_t> m_runsBelowOutlines; // empty: all
    SpriteAtlas& m_pictures;
    GlyphAtlas& m_glyphs;
    /// A growing buffer. The caller fills each added range immediately.
    template <class T> class GrowingBuffer {
    public:
        T* Add(size_t count) {
            if (m_count + count > m_items.size()) m_items.resize(2 * (m_count + count));
            return &m_items[std::exchange(m_count, m_count + count)];
        }
        /// Keeps the next `count` items from before the last Clear.
        void Keep(size_t count) noexcept { m_count += count; }
        void Clear() noexcept { m_count = 0; }
        uint32_t Count() const noexcept { return uint32_t(m_count); }
        std::span<const T> Items() const noexcept { return {m_items.data(), m_count}; }

    private:
        std::vector<T> m_items;
        size_t m_count = 0;
    };
    static inline uint64_t s_lastFrame = 0; // of all lists
    uint64_t m_frame = 0, m_previousFrame = 0, m_version = 0;
    GrowingBuffer<Vertex2D> m_vertices;
    GrowingBuffer<uint32_t> m_indices;
    std::vector<Vertex2D> m_grid; // of a sprite being clipped
    std::vector<Run> m_runs;
    std::vector<MeshPart> m_meshes;
    std::vector<Affine> m_bones;
    /// A rectangle outside of which nothing is drawn. Keeps its number while it is the same in each frame.
    struct Clip {
        std::array<Plane, 4> Edges;
        uint64_t Outer; // the number of the enclosing clip, or 0
        uint64_t Number;
    };
    std::vector<Clip> m_frameClips, m_previousClips;   // in the order of BeginClip calls
    uint64_t m_clipNumber = 0, m_lastClipNumber = 0;   // the current number, and the highest
    std::vector<Plane> m_clipEdges;                    // the edges of all current clips
    std::vector<Vertex2D> m_polygon, m_clippedPolygon; // temporary, for clipping
};

}
