#pragma once

#include "base/Bytes.h"
#include "core/events/Event.h"
#include "engine/assets/Asset.h"
#include "engine/render/Rect.h"

#include <memory>
#include <optional>
#include <vector>

namespace engine {

/// A typeface. All measurements are for a font size of 1: multiply them by the size of the text. Main thread only,
/// except for the constructor.
class Font final : public Asset {
public:
    /// Reads a TrueType or OpenType file. Throws FormatException.
    explicit Font(base::Bytes file);
    ~Font() override;

    bool Has(char32_t letter) const;
    /// The distances from the baseline to the top and bottom of the letters, and between two baselines.
    float Ascent() const noexcept { return m_ascent; }
    float Descent() const noexcept { return m_descent; }
    float LineHeight() const noexcept { return m_lineHeight; }

    /// A glyph, which shows one or more characters.
    struct ShapedGlyph {
        uint32_t Glyph;
        uint32_t Letter; // the index of its first character
        float Advance;   // to the next glyph
        Vector2f Offset; // from the pen position
    };
    /// Appends the glyphs for the characters from `begin` to `end`, from left to right. Takes the neighbouring
    /// characters into account, for kerning.
    void Shape(std::u32string_view text, size_t begin, size_t end, std::vector<ShapedGlyph>& glyphs) const;
    /// 0 if the font lacks the character.
    uint32_t GlyphOf(char32_t letter) const;
    float AdvanceOf(uint32_t glyph) const;

    /// The fraction of each pixel that the glyph covers.
    struct Coverage {
        Vector2i Corner; // the lower left one, in pixels from the pen position
        Vector2i Size;
        base::Bytes Pixels; // row by row, from the bottom
    };
    /// `pixelsPerSize` is the font size in pixels.
    Coverage Draw(uint32_t glyph, int32_t pixelsPerSize) const;

    /// For code that positions text itself. Box and Advance are for the font size that is passed to Find.
    struct Character {
        Rect Box;       // relative to the pen position
        Rect AtlasArea; // in pixels of the glyph atlas, which materials with the shader "ZR/Text/Default" show
        float Advance;
    };
    /// Returns nullopt if the font lacks the character.
    std::optional<Character> Find(char32_t letter, int32_t size) const;
    /// For when the glyphs of a font move in their texture. They never do at the moment, so nothing raises it.
    static ActionNative<Font&> EventTextureRebuilt;

    size_t MemorySize() const override { return m_file.size(); }

private:
    struct Libraries;

    const base::Bytes m_file;
    const std::unique_ptr<Libraries> m_libraries;
    float m_ascent, m_descent, m_lineHeight;
};

}
