/*
 * Collects what is drawn in a frame: sprites, glyphs and flat meshes become vertices and indices
 * in common buffers, divided into runs, while other meshes are kept as a list. Begin must come
 * first, then the shapes in drawing order, since each extends the last run. BeginClip and EndClip
 * enclose shapes that are cut to a rectangle, and can be nested. Keep takes over ranges that are
 * unchanged since the previous frame, which depends on the same order, positions and clip numbers.
 */
#include "engine/render/DrawList.h"

#include "engine/render/GlyphAtlas.h"

namespace engine {

namespace {
uint8_t ToByte(float fraction) { return uint8_t(Mathf::Clamp01(fraction) * 255 + 0.5f); }

/// Premultiplied by the opacity, as the blending expects. A glow gets an opacity of 0, so that it only adds light.
std::array<uint8_t, 4> ToBytes(const Color& color, bool isGlow) {
    // The opacity is limited first, so that one above 1 can't brighten the colour. Red 1 at
    // opacity 0.5 gives 128.
    const float opacity = Mathf::Clamp01(color.Opacity);
    return {ToByte(color.Red * opacity), ToByte(color.Green * opacity), ToByte(color.Blue * opacity),
            isGlow ? uint8_t(0) : ToByte(opacity)};
}

// Kind, bits, grey and edge are those of `a`, so both corners should belong to the same shape.
Vertex2D Between(const Vertex2D& a, const Vertex2D& b, float t) {
    Vertex2D result = a;
    result.Position = a.Position + (b.Position - a.Position) * t;
    result.TexCoord = {a.TexCoord.X + (b.TexCoord.X - a.TexCoord.X) * t,
                       a.TexCoord.Y + (b.TexCoord.Y - a.TexCoord.Y) * t};
    for (size_t i = 0; i < a.Color.size(); ++i)
        result.Color[i] = uint8_t(std::lround(a.Color[i] + (b.Color[i] - a.Color[i]) * t));
    return result;
}
}

void DrawList::Begin(const Axes& facing, const Pixels& pixels, std::optional<Vector3f> focusPoint) {
    m_previousFrame = std::exchange(m_frame, ++s_lastFrame);
    m_facing = facing;
    m_pixels = pixels;
    m_focusPoint = focusPoint;
    m_hasSoft = m_hasOutlines = false;
    m_runsBelowOutlines.reset();
    m_vertices.Clear();
    m_indices.Clear();
    m_runs.clear();
    m_meshes.clear();
    m_bones.clear();
    m_clipEdges.clear();
    m_clipNumber = 0;
    // The last frame's clips stay for BeginClip to compare with. m_lastClipNumber isn't reset, so
    // that a new clip doesn't get the number of an old one.
    m_previousClips.swap(m_frameClips);
    m_frameClips.clear();
}

/// Reuses the range's vertices from the previous frame. They are still in the buffer, since everything is written in
/// order and nothing has overwritten them yet.
bool DrawList::Keep(DrawnRange& range) {
    // The position must match because the buffers are filled in order: if an earlier range grew by
    // four vertices, the ones after it have moved and are written anew. The clip must match
    // because the vertices were already cut by it.
    const bool isUnchanged = range.Frame != 0 && range.Frame == m_previousFrame &&
                             range.FirstVertex == m_vertices.Count() && range.FirstIndex == m_indices.Count() &&
                             range.Clip == m_clipNumber;
    if (!isUnchanged) return false;
    if (m_runs.empty()) m_runs.emplace_back();
    m_vertices.Keep(range.EndVertex - range.FirstVertex);
    m_indices.Keep(range.EndIndex - range.FirstIndex);
    m_runs.back().EndIndex = range.EndIndex;
    range.Frame = m_frame;
    return true;
}

Vertex2D* DrawList::AddVertices(size_t count) {
    // Marks the vertices as changed in this frame. Keep doesn't come through here, so a frame made
    // of kept ranges leaves the version as it was.
    m_version = m_frame;
    return m_vertices.Add(count);
}

// ---- Sprites and glyphs

/// Makes sure that the last run can draw the texture.
DrawList::Source DrawList::SourceOf(const Texture& texture) {
    const SpriteAtlas::Place* place = m_pictures.Find(texture);
    if (m_runs.empty()) m_runs.emplace_back();
    const Run& last = m_runs.back();
    // A run holds one atlas page or one texture of its own. If it has only glyphs so far, it takes
    // the picture; otherwise a different page or texture begins an empty run at the end of the
    // last one.
    const bool hasPictures = last.AtlasPage >= 0 || last.OwnTexture;
    if (hasPictures && (place ? last.AtlasPage != place->Page : last.OwnTexture != &texture))
        m_runs.push_back({.FirstIndex = last.EndIndex, .EndIndex = last.EndIndex});
    if (!place) {
        m_runs.back().OwnTexture = base::Ref<const Texture>(&texture);
        return {VertexKind::Picture, {{0, 0}, {1, 1}}};
    }
    m_runs.back().AtlasPage = place->Page;
    const Vector2f pageSize{SpriteAtlas::Width, float(SpriteAtlas::HeightOf(place->Page))};
    const auto toFraction = [&](int32_t x, int32_t y) {
        return Vector2f(float(x) / pageSize.X, float(y) / pageSize.Y);
    };
    const auto [x, y] = place->Corner;
    return {VertexKind::Picture, {toFraction(x, y), toFraction(x + texture.Size().X, y + texture.Size().Y)}};
}

static uint8_t EdgeOf(const Tint& tint) {
    // 0 means no cutoff, so cutoffs from 0 to 1 take the values 1 to 255: 0.5 becomes 1 + 127 =
    // 128.
    return tint.AlphaCutoff ? uint8_t(1 + std::lround(Mathf::Clamp01(*tint.AlphaCutoff) * 254)) : 0;
}
static uint8_t BitsOf(const Tint& tint) {
    return (tint.IsSoft ? DrawList::SoftBit : 0) | (tint.IsFlat ? DrawList::FlatBit : 0);
}

PictureLook DrawList::LookOf(const Texture& texture, const Tint& tint) {
    // This can begin a run, so the picture must be added before another texture is looked up.
    const Source source = SourceOf(texture);
    m_hasSoft |= tint.IsSoft;
    return {source.Area, ToBytes(tint.Color, tint.IsGlow), uint8_t(source.Kind), BitsOf(tint), ToByte(tint.Grey),
            EdgeOf(tint)};
}

void DrawList::AddPicture(const Affine& toWorld, const PictureLook& look, std::span<const Cut> columns,
                          std::span<const Cut> rows) {
    if (look.Color == decltype(look.Color){}) return; // such as invisible touch areas
    const Vector2f texCorner = look.Texture.Min, texSize = look.Texture.Size();
    const size_t count = columns.size() * rows.size();
    const uint32_t first = m_vertices.Count();
    // With a clip, the vertices go to m_grid first, since AddClipped writes its own for each cell.
    if (!m_clipEdges.empty()) m_grid.resize(count);
    Vertex2D* vertex = m_clipEdges.empty() ? AddVertices(count) : m_grid.data();
    const Vertex2D common{{}, {}, look.Color, look.Kind, look.Bits, look.Grey, look.Edge};
    for (const Cut& row : rows) {
        const Vector3f left = toWorld.Origin + toWorld.Y * row.Position;
        const float texY = texCorner.Y + texSize.Y * row.Fraction;
        for (const Cut& column : columns) {
            *vertex = common;
            vertex->Position = left + toWorld.X * column.Position;
            vertex++->TexCoord = {texCorner.X + texSize.X * column.Fraction, texY};
        }
    }
    AddGrid(uint32_t(columns.size()), uint32_t(rows.size()), first);
}

/// The cells of a grid share their vertices unless they are clipped one by one.
void DrawList::AddGrid(uint32_t columns, uint32_t rows, uint32_t first) {
    // A grid of 4 by 4 cuts has 9 cells and needs 54 indices for its 16 vertices. Both counts must
    // be at least 1, or the unsigned subtraction wraps.
    uint32_t* index = m_clipEdges.empty() ? m_indices.Add(size_t(6) * (columns - 1) * (rows - 1)) : nullptr;
    for (uint32_t row = 0; row + 1 < rows; ++row) {
        for (uint32_t column = 0; column + 1 < columns; ++column) {
            const uint32_t corner = row * columns + column, above = corner + columns;
            if (index)
                for (const uint32_t number : {corner, corner + 1, above + 1, corner, above + 1, above})
                    *index++ = first + number;
            else
                AddClipped(std::array{m_grid[corner], m_grid[corner + 1], m_grid[above + 1], m_grid[above]});
        }
    }
    m_runs.back().EndIndex = m_indices.Count();
}

void DrawList::AddFlatMesh(const Affine& toWorld, const Mesh& mesh, size_t part, const Texture* texture,
                           const Tint& tint) {
    if (m_runs.empty()) m_runs.emplace_back();
    // A mesh without a texture shows glyphs.
    const Source source = texture ? SourceOf(*texture) : Source{VertexKind::Glyph, {{0, 0}, {1, 1}}};
    const std::vector<uint32_t>& corners = mesh.Parts[part];
    for (size_t i = 0; i + 2 < corners.size(); i += 3) {
        std::array<Vertex2D, 3> triangle;
        for (size_t corner = 0; corner < 3; ++corner) {
            const Mesh::Vertex& from = mesh.Vertices[corners[i + corner]];
            const auto channel = [&](int number) { return float(from.Color[number]) / 0xFFFF; };
            const Color vertexColor{tint.Color.Red * channel(0), tint.Color.Green * channel(1),
                                    tint.Color.Blue * channel(2), tint.Color.Opacity * channel(3)};
            triangle[corner] = {.Position = toWorld.Point(from.Position),
                                .TexCoord = source.Area.PointAt(from.TexCoord.X, from.TexCoord.Y),
                                .Color = ToBytes(vertexColor, tint.IsGlow),
                                .Kind = uint8_t(source.Kind),
                                .Bits = BitsOf(tint),
                                .Grey = ToByte(tint.Grey),
                                .Edge = EdgeOf(tint)};
        }
        m_clipEdges.empty() ? AddPolygon(triangle) : AddClipped(triangle);
    }
}

// Upper must be declared before Lower, because members are initialised in the order of their
// declaration and Lower copies Upper if the tint has no second colour.
DrawList::GlyphColors::GlyphColors(const Tint& tint)
    : Upper(ToBytes(tint.Color, tint.IsGlow)), Lower(tint.Lower ? ToBytes(*tint.Lower, tint.IsGlow) : Upper),
      Grey(ToByte(tint.Grey)) {}

void DrawList::AddGlyph(const Affine& toWorld, const Rect& area, const Rect& pixels, const GlyphColors& colors,
                        float widening) {
    if (m_runs.empty()) m_runs.emplace_back();
    AddQuad(toWorld, area, pixels, colors,
            {.Kind = uint8_t(VertexKind::Glyph), .Edge = ToByte(widening / GlyphAtlas::Spread)});
}

// Takes finished corners, four for each glyph, in the order that AddQuad uses. Their number must
// be a multiple of 4, or the loop writes more indices than were added. Clips aren't applied here.
void DrawList::AddGlyphs(std::span<const Vertex2D> corners) {
    if (m_runs.empty()) m_runs.emplace_back();
    const uint32_t first = m_vertices.Count(), end = first + uint32_t(corners.size());
    std::ranges::copy(corners, AddVertices(corners.size()));
    uint32_t* index = m_indices.Add(corners.size() / 4 * 6);
    for (uint32_t corner = first; corner < end; corner += 4)
        for (const uint32_t number : {0, 1, 2, 0, 2, 3}) *index++ = corner + number;
    m_runs.back().EndIndex = m_indices.Count();
}

void DrawList::AddQuad(const Affine& toWorld, const Rect& area, const Rect& texture, const GlyphColors& colors,
                       const Vertex2D& common) {
    const Vector3f corner = toWorld.Origin + toWorld.X * area.Min.X + toWorld.Y * area.Min.Y;
    const Vector3f right = toWorld.X * (area.Max.X - area.Min.X), up = toWorld.Y * (area.Max.Y - area.Min.Y);
    const auto vertex = [&](Vector3f point, Vector2f texCoord, std::array<uint8_t, 4> color) {
        return Vertex2D{point, texCoord, color, common.Kind, common.Bits, colors.Grey, common.Edge};
    };
    // Goes around the quad from the lower left, so that neighbours in the list share an edge, as
    // AddClipped and AddPolygon need.
    const std::array<Vertex2D, 4> corners{vertex(corner, texture.Min, colors.Lower),
                                          vertex(corner + right, {texture.Max.X, texture.Min.Y}, colors.Lower),
                                          vertex(corner + right + up, texture.Max, colors.Upper),
                                          vertex(corner + up, {texture.Min.X, texture.Max.Y}, colors.Upper)};
    m_clipEdges.empty() ? AddPolygon(corners) : AddClipped(corners);
}

// Draws a convex polygon as a fan around its first corner: five corners give three triangles. It
// needs at least three.
void DrawList::AddPolygon(std::span<const Vertex2D> corners) {
    const uint32_t first = m_vertices.Count(), triangles = uint32_t(corners.size()) - 2;
    std::ranges::copy(corners, AddVertices(corners.size()));
    uint32_t* index = m_indices.Add(triangles * 3);
    for (uint32_t i = 0; i < triangles; ++i) {
        *index++ = first;
        *index++ = first + i + 1;
        *index++ = first + i + 2;
    }
    m_runs.back().EndIndex = m_indices.Count();
}

// ---- Meshes

/// Begins a new run for everything that is added from now on. Returns the number of runs before it.
size_t DrawList::EndRun() {
    if (m_runs.empty()) return 0;
    const uint32_t end = m_runs.back().EndIndex;
    m_runs.push_back({.FirstIndex = end, .EndIndex = end});
    return m_runs.size() - 1;
}

void DrawList::BeginAboveOutlines() {
    // The border is set once per frame, by the first call after an outlined mesh. Later calls
    // leave it where it is.
    if (m_hasOutlines && !m_runsBelowOutlines) m_runsBelowOutlines = EndRun();
}

void DrawList::AddMesh(MeshPart part, std::optional<OcclusionRole> role) {
    // Splits the runs here, so that the mesh can be drawn after the shapes added earlier and
    // before those added later. Opaque meshes don't split them.
    if (part.IsTransparent) part.RunsBefore = EndRun();
    m_hasOutlines |= part.Look.IsOutlined();
    // Fading takes precedence over a given role, and a given role over the computed one. The bones
    // must already be in m_bones, since the part refers to them by number.
    if (part.Look.Dissolved > 1) // above 1, it only fades: see MeshLook
        part.OcclusionRole = OcclusionRole::Faded;
    else if (m_focusPoint)
        part.OcclusionRole =
            role ? *role
                 : OcclusionRoleOf(*part.Mesh, part.Part, std::span(m_bones).subspan(part.FirstBone, part.BoneCount),
                                   m_pixels.Eye, *m_focusPoint);
    m_meshes.push_back(std::move(part));
}

// ---- Clipping

void DrawList::BeginClip(const Affine& toWorld, const Rect& inside) {
    // For an edge along (1, 0, 0) with (0.6, 0.8, 0) inwards, the two products give (0, 0.8, 0),
    // normalised (0, 1, 0). The distance makes the plane pass through the given corner.
    const auto edge = [&](Vector3f inwards, Vector3f along, Vector2f point) -> Plane {
        // Perpendicular to the edge, in the plane of the rectangle. If the object is sheared, `inwards` isn't.
        const Vector3f normal = Vector3f::Cross(Vector3f::Cross(along, inwards), along).normalized();
        return {normal, -Vector3f::Dot(normal, toWorld.Point({point.X, point.Y, 0}))};
    };
    const Vector3f x = toWorld.X.normalized(), y = toWorld.Y.normalized(); // or products of short vectors would be zero
    const std::array edges{edge(x, y, inside.Min), edge(-x, y, inside.Max), edge(y, x, inside.Min),
                           edge(-y, x, inside.Max)};
    m_clipEdges.insert(m_clipEdges.end(), edges.begin(), edges.end());

    const size_t index = m_frameClips.size();
    const Clip* previous = index < m_previousClips.size() ? &m_previousClips[index] : nullptr;
    // Clips are matched by their order in the frame. One with the same outer clip and edges keeps
    // its number, so that Keep can reuse what is inside it. The comparison by bytes is strict: 0
    // against -0 merely costs new vertices.
    const bool isSame =
        previous && previous->Outer == m_clipNumber && std::memcmp(&previous->Edges, &edges, sizeof edges) == 0;
    m_frameClips.push_back({edges, m_clipNumber, isSame ? previous->Number : ++m_lastClipNumber});
    m_clipNumber = m_frameClips.back().Number;
}
// Ends the innermost clip, so calls must pair with BeginClip. If clip 6 was begun within clip 5,
// its Outer is 5, which becomes current again.
void DrawList::EndClip() {
    m_clipEdges.resize(m_clipEdges.size() - 4);
    m_clipNumber = std::ranges::find(m_frameClips.rbegin(), m_frameClips.rend(), m_clipNumber, &Clip::Number)->Outer;
}

/// Clips the polygon at one edge after the other.
void DrawList::AddClipped(std::span<const Vertex2D> corners) {
    m_polygon.assign(corners.begin(), corners.end());
    for (const Plane& clip : m_clipEdges) {
        m_clippedPolygon.clear();
        for (size_t i = 0; i < m_polygon.size(); ++i) {
            const Vertex2D &from = m_polygon[i], &to = m_polygon[(i + 1) % m_polygon.size()];
            const float begin = clip.DistanceTo(from.Position), end = clip.DistanceTo(to.Position);
            if (begin >= 0) m_clippedPolygon.push_back(from);
            // The corners lie on different sides, so the divisor can't be zero. With distances of
            // 1 and -3, the new corner lies 1 / 4 of the way along.
            if ((begin >= 0) != (end >= 0)) m_clippedPolygon.push_back(Between(from, to, begin / (begin - end)));
        }
        m_polygon.swap(m_clippedPolygon);
        // Nothing is left to draw, and AddPolygon couldn't form a triangle.
        if (m_polygon.size() < 3) return;
    }
    AddPolygon(m_polygon);
}

}
