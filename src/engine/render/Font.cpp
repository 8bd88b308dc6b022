/*
 * Reads a font from memory with two libraries: HarfBuzz selects and positions glyphs, FreeType
 * renders them. Both use the glyph indices of the same file, so an index from Shape or GlyphOf
 * fits AdvanceOf and Draw. Shape and Draw are const but reuse one buffer and one glyph slot, so
 * their calls must not overlap. Find combines the advance with the glyph's place in the shared
 * atlas.
 */
#include "engine/render/Font.h"

#include "base/Errors.h"
#include "engine/render/Drawing.h"

#include <ft2build.h>
#include <hb.h>

#include FT_FREETYPE_H

namespace engine {

namespace {
/// The size of the em square in HarfBuzz units, which are integers.
constexpr int UnitsPerSize = 1 << 16;

template <auto Free> struct FreeBy {
    template <class T> void operator()(T* object) const { Free(object); }
};
template <class T, auto Free> using Owned = std::unique_ptr<T, FreeBy<Free>>;

// 32768 units are 0.5 of the font size.
float ToSize(hb_position_t units) { return float(units) / UnitsPerSize; }
}

struct Font::Libraries {
    explicit Libraries(const base::Bytes& file) {
        FT_Library library;
        if (FT_Init_FreeType(&library) != 0) throw std::bad_alloc();
        FreeType.reset(library);
        FT_Face face;
        // A face that opens but isn't scalable has no owner yet when this throws. FT_Done_FreeType
        // releases it together with the library.
        if (FT_New_Memory_Face(library, file.data(), file.size(), 0, &face) != 0 || !FT_IS_SCALABLE(face))
            throw base::FormatException("The font can't be read.");
        Face.reset(face);

        // Neither library copies the bytes, so the file must outlive this object.
        const Owned<hb_blob_t, hb_blob_destroy> blob(hb_blob_create(
            reinterpret_cast<const char*>(file.data()), file.size(), HB_MEMORY_MODE_READONLY, nullptr, nullptr));
        // HarfBuzz counts references: the font keeps the face and the face keeps the blob after
        // these local owners are gone.
        const Owned<hb_face_t, hb_face_destroy> shapingFace(hb_face_create(blob.get(), 0));
        Shapes.reset(hb_font_create(shapingFace.get()));
        hb_font_set_scale(Shapes.get(), UnitsPerSize, UnitsPerSize);
    }

    // Members are destroyed in reverse order, so the face goes before its library. Otherwise
    // FT_Done_Face would get a face that was already freed.
    Owned<FT_LibraryRec_, FT_Done_FreeType> FreeType;
    Owned<FT_FaceRec_, FT_Done_Face> Face;    // renders glyphs
    Owned<hb_font_t, hb_font_destroy> Shapes; // selects and positions them
    Owned<hb_buffer_t, hb_buffer_destroy> Buffer{hb_buffer_create()};
};

// Relies on m_file being declared before m_libraries: it is filled before the libraries read it
// and destroyed after them.
Font::Font(base::Bytes file) : m_file(std::move(file)), m_libraries(std::make_unique<Libraries>(m_file)) {
    const FT_Face face = m_libraries->Face.get();
    const float unitsPerEm = face->units_per_EM;
    m_ascent = face->ascender / unitsPerEm;
    // FreeType's descender is negative below the baseline. With 1000 units per em, -200 becomes a
    // descent of 0.2.
    m_descent = -face->descender / unitsPerEm;
    m_lineHeight = face->height / unitsPerEm;
}
Font::~Font() = default;

uint32_t Font::GlyphOf(char32_t letter) const {
    hb_codepoint_t glyph = 0;
    // A failed lookup gives 0, the index that fonts reserve for missing glyphs. Has and Find test
    // for it.
    hb_font_get_nominal_glyph(m_libraries->Shapes.get(), letter, &glyph);
    return glyph;
}
bool Font::Has(char32_t letter) const { return GlyphOf(letter) != 0; }
float Font::AdvanceOf(uint32_t glyph) const {
    return ToSize(hb_font_get_glyph_h_advance(m_libraries->Shapes.get(), glyph));
}

void Font::Shape(std::u32string_view text, size_t begin, size_t end, std::vector<ShapedGlyph>& glyphs) const {
    hb_buffer_t* const buffer = m_libraries->Buffer.get();
    hb_buffer_clear_contents(buffer);
    // Gets the whole text plus a range, so clusters count from the start of the text: with begin =
    // 4, the first character has cluster 4, not 0.
    hb_buffer_add_utf32(buffer, reinterpret_cast<const uint32_t*>(text.data()), text.size(), begin, end - begin);
    // Picks script and language from the text. For Hebrew it would also pick right to left, which
    // the next line overrides.
    hb_buffer_guess_segment_properties(buffer);
    hb_buffer_set_direction(buffer, HB_DIRECTION_LTR);
    hb_shape(m_libraries->Shapes.get(), buffer, nullptr, 0);

    unsigned count = 0;
    const hb_glyph_info_t* info = hb_buffer_get_glyph_infos(buffer, &count);
    const hb_glyph_position_t* positions = hb_buffer_get_glyph_positions(buffer, &count);
    // After shaping, codepoint holds a glyph index instead of a character.
    for (unsigned i = 0; i < count; ++i)
        glyphs.push_back({info[i].codepoint,
                          info[i].cluster,
                          ToSize(positions[i].x_advance),
                          {ToSize(positions[i].x_offset), ToSize(positions[i].y_offset)}});
}

Font::Coverage Font::Draw(uint32_t glyph, int32_t pixelsPerSize) const {
    const FT_Face face = m_libraries->Face.get();
    FT_Set_Pixel_Sizes(face, 0, pixelsPerSize);
    // Broken glyphs are empty. So are those far larger than the font size: a few of them would block a frame for
    // seconds.
    if (FT_Load_Glyph(face, glyph, FT_LOAD_NO_HINTING) != 0) return {};
    const FT_GlyphSlot slot = face->glyph;
    constexpr FT_Pos PixelUnits = 64, MaxRelativeSize = 8;
    // Metrics are in 1/64 pixel: at 96 pixels per size, the limit is 8 * 96 * 64 = 49152, or 768
    // pixels. It is tested before the slow step, rendering.
    if (std::max(slot->metrics.width, slot->metrics.height) > MaxRelativeSize * pixelsPerSize * PixelUnits) return {};
    if (FT_Render_Glyph(slot, FT_RENDER_MODE_NORMAL) != 0) return {};
    const FT_Bitmap& bitmap = slot->bitmap;
    // bitmap_top is the height of the top edge above the baseline. With 70 and 90 rows, the lower
    // edge is at -20.
    Coverage coverage{{slot->bitmap_left, slot->bitmap_top - int32_t(bitmap.rows)},
                      {int32_t(bitmap.width), int32_t(bitmap.rows)},
                      {}};
    coverage.Pixels.reserve(size_t(bitmap.width) * bitmap.rows);
    // FreeType's first row is the top one, so the rows are copied in reverse. The pitch may exceed
    // the width; the padding is left out.
    for (int row = int(bitmap.rows) - 1; row >= 0; --row) {
        const uint8_t* pixels = bitmap.buffer + ptrdiff_t(row) * bitmap.pitch;
        coverage.Pixels.insert(coverage.Pixels.end(), pixels, pixels + bitmap.width);
    }
    return coverage;
}

ActionNative<Font&> Font::EventTextureRebuilt;

std::optional<Font::Character> Font::Find(char32_t letter, int32_t size) const {
    const uint32_t glyph = GlyphOf(letter);
    if (glyph == 0) return {};
    // The place is for a font size of 1, so its box is scaled, while the area in atlas pixels
    // stays the same for all sizes.
    const GlyphAtlas::Place& place = Drawing::Current().Glyphs().Find(*this, glyph);
    const float scale = float(size);
    const auto point = [](Vector2i pixels) { return Vector2f{float(pixels.X), float(pixels.Y)}; };
    return Character{{{place.Min.X * scale, place.Min.Y * scale}, {place.Max.X * scale, place.Max.Y * scale}},
                     {point(place.Corner), point({place.Corner.X + place.Size.X, place.Corner.Y + place.Size.Y})},
                     AdvanceOf(glyph) * scale};
}

}
