#pragma once

#include "engine/render/Font.h"
#include "engine/render/Packer.h"

#include <optional>
#include <vector>

namespace engine {

/// All letters that were drawn so far, as distances from their edges (see DistanceField.h), so that each serves every
/// size. A letter comes in when somebody first draws it, and stays.
class GlyphSheet {
public:
    static constexpr int32_t PixelsPerSize = 48; // what a letter of size 1 has here
    static constexpr int32_t Spread = 8;         // how far from the edge distances are known, in pixels
    static constexpr int32_t Width = 2048, MaxHeight = 8192;

    struct Place {
        Vector2f Min, Max; // its box around the pen, for a letter of size 1
        Vector2i Corner;   // its lower left one in the sheet, in pixels
        Vector2i Size;     // zero for one that shows nothing
    };
    /// The reference is valid until the next call.
    const Place& Find(const Font& font, uint32_t glyph);

    int32_t Height() const noexcept { return int32_t(m_pixels.size() / Width); }
    const base::Bytes& Pixels() const noexcept { return m_pixels; }
    /// The rows that were written since the last call, and the one behind the last. The sheet may have grown too.
    std::pair<int32_t, int32_t> TakeChangedRows() { return std::exchange(m_changedRows, {MaxHeight, 0}); }

private:
    Place Add(const Font::Coverage& field);

    Packer m_packer{{Width, MaxHeight}};
    base::Bytes m_pixels;
    std::pair<int32_t, int32_t> m_changedRows{MaxHeight, 0};
    struct FontPlaces {
        int32_t Font; // its id
        std::vector<std::optional<Place>> ByGlyph;
    };
    std::vector<FontPlaces> m_fonts;
};

}
