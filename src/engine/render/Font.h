#pragma once

#include "base/Bytes.h"
#include "core/events/Event.h"
#include "engine/assets/Asset.h"
#include "engine/render/Rect.h"

#include <memory>
#include <optional>
#include <vector>

namespace engine {

/// A typeface. All measures are for letters of size 1: multiply them by the size of the text. Main thread only, except
/// for its making.
class Font final : public Asset {
public:
    /// Reads a TrueType or OpenType file. Throws FormatException.
    explicit Font(base::Bytes file);
    ~Font() override;

    bool Has(char32_t letter) const;
    /// How far letters reach above and below the line that they stand on, and the step from line to line.
    float Ascent() const noexcept { return m_ascent; }
    float Descent() const noexcept { return m_descent; }
    float LineHeight() const noexcept { return m_lineHeight; }

    /// A picture of one or more letters.
    struct ShapedGlyph {
        uint32_t Glyph;
        uint32_t Letter; // the first that it shows, by its place in the text
        float Advance;   // to the next one
        Vector2f Offset; // from the pen
    };
    /// The glyphs of the letters from `begin` to `end`, from left to right, behind those already in the list. Their
    /// neighbours in the text count: pairs of letters move together.
    void Shape(std::u32string_view text, size_t begin, size_t end, std::vector<ShapedGlyph>& glyphs) const;
    /// 0 for a letter that the font lacks.
    uint32_t GlyphOf(char32_t letter) const;
    float AdvanceOf(uint32_t glyph) const;

    /// How much of each pixel the glyph covers.
    struct Coverage {
        Vector2i Corner; // the lower left one, in pixels from the pen
        Vector2i Size;
        base::Bytes Pixels; // row by row, the lowest first
    };
    Coverage Draw(uint32_t glyph, int32_t pixelsPerSize) const;

    /// A letter for those who place it themselves, in pixels at a size.
    struct Character {
        Rect Box; // around the pen
        Rect At;  // of its picture, in pixels of the sheet that a material with the shader "ZR/Text/Default" shows
        float Advance;
    };
    /// None when the font lacks it.
    std::optional<Character> Find(char32_t letter, int32_t size) const;
    /// Raised with the font whose letters have moved in their texture. They never do of themselves.
    static ActionNative<Font&> EventTextureRebuilt;

    size_t MemorySize() const override { return m_file.size(); }

private:
    struct Libraries;

    const base::Bytes m_file;
    const std::unique_ptr<Libraries> m_libraries;
    float m_ascent, m_descent, m_lineHeight;
};

}
