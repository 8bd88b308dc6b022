/*
 * Gives each glyph a lasting place in one shared image. On the first request, a glyph is rendered
 * at double resolution, turned into a distance field, packed and copied; later requests only read
 * the stored place. Add also widens the range of changed rows, which PopChangedRows hands out and
 * resets.
 */
#include "engine/render/GlyphAtlas.h"

#include "engine/render/DistanceField.h"

#include <bit>

namespace engine {

static constexpr int32_t FirstHeight = 1024; // enough for all glyphs of a few fonts, since growing is slow

const GlyphAtlas::Place& GlyphAtlas::Find(const Font& font, uint32_t glyph) {
    auto fontGlyphs = std::ranges::find(m_fonts, font.Id(), &FontGlyphs::Font); // linear search, since there are few
    if (fontGlyphs == m_fonts.end()) fontGlyphs = m_fonts.insert(fontGlyphs, FontGlyphs{font.Id(), {}});
    if (glyph >= fontGlyphs->ByGlyph.size()) fontGlyphs->ByGlyph.resize(glyph + 1);
    // An empty optional means not tried yet. Invisible glyphs, and those that found no room, store
    // a Place of size zero and aren't drawn again.
    std::optional<Place>& place = fontGlyphs->ByGlyph[glyph];
    // ToDistances halves the resolution.
    if (!place) place = Add(ToDistances(font.Draw(glyph, 2 * PixelsPerSize), Spread));
    return *place;
}

GlyphAtlas::Place GlyphAtlas::Add(const Font::Coverage& field) {
    if (field.Pixels.empty()) return {};
    const auto corner = m_packer.Place({field.Size.X + 1, field.Size.Y + 1}); // a gap keeps neighbours from bleeding in
    if (!corner) return {};
    const int32_t top = corner->Y + field.Size.Y;
    // The height grows to a power of two: a top of 1500 gives 2048 rows. The width is fixed, so
    // existing rows keep their position.
    if (top > Height()) m_pixels.resize(std::bit_ceil(size_t(std::max(top, FirstHeight))) * Width);
    for (int32_t row = 0; row < field.Size.Y; ++row)
        std::copy_n(&field.Pixels[size_t(row) * field.Size.X], field.Size.X,
                    &m_pixels[size_t(corner->Y + row) * Width + corner->X]);
    m_changedRows = {std::min(m_changedRows.first, corner->Y), std::max(m_changedRows.second, top)};

    const auto toSize = [](Vector2i pixels) {
        return Vector2f{float(pixels.X) / PixelsPerSize, float(pixels.Y) / PixelsPerSize};
    };
    return {toSize(field.Corner), toSize({field.Corner.X + field.Size.X, field.Corner.Y + field.Size.Y}), *corner,
            field.Size};
}

}
