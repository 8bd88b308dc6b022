#pragma once

#include "engine/render/Font.h"
#include "engine/render/Packer.h"

#include <optional>
#include <vector>

namespace engine {

/// An atlas of all glyphs drawn so far, as signed distance fields (see DistanceField.h), so that each serves all sizes.
/// Glyphs are added when they are first drawn and are never removed.
class GlyphAtlas {
public:
    static constexpr int32_t PixelsPerSize = 48; // the resolution of the atlas, for a font size of 1
    static constexpr int32_t Spread = 8;         // the reach of the distance field, in pixels
    static constexpr int32_t Width = 2048, MaxHeight = 8192;

    struct Place {
        Vector2f Min, Max; // the glyph's box relative to the pen position, for a font size of 1
        Vector2i Corner;   // the lower left one in the atlas, in pixels
        Vector2i Size;     // zero if the glyph is invisible or the atlas is full
    };
    /// The reference is valid until the next call.
    const Place& Find(const Font& font, uint32_t glyph);

    int32_t Height() const noexcept { return int32_t(m_pixels.size() / Width); }
    const base::Bytes& Pixels() const noexcept { return m_pixels; }
    /// Returns the rows written since the previous call: the first one, and the one after the last. The atlas may have
    /// grown too.
    std::pair<int32_t, int32_t> PopChangedRows() { return std::exchange(m_changedRows, {MaxHeight, 0}); }

private:
    Place Add(const Font::Coverage& field);

    Packer m_packer{{Width, MaxHeight}};
    base::Bytes m_pixels;
    std::pair<int32_t, int32_t> m_changedRows{MaxHeight, 0};
    struct FontGlyphs {
        int32_t Font; // its ID
        std::vector<std::optional<Place>> ByGlyph;
    };
    std::vector<FontGlyphs> m_fonts;
};

}
