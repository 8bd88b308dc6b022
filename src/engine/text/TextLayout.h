#pragma once

#include "engine/text/MarkedText.h"
#include "engine/text/TextStyle.h"

namespace engine {

/// A text broken into lines: the position of each glyph, the size of the text, and the positions of the caret.
/// Positions are relative to the upper left corner of the text area; x points right and y points up. Characters are
/// counted in UTF-16 units, including tags.
///
///     const TextLayout layout(message, label.Style, {300, 0});      // 300 wide, as high as necessary
///     SetHeight(layout.Size().Y);
class TextLayout {
public:
    struct Glyph {
        uint32_t Number; // its index in the font
        uint32_t Letter; // the first character it represents: an index into ParsedText::Letters, not a UTF-16 position
        Vector2f Pen;
        float Size;
        float Advance;
    };
    struct Line {
        int32_t FirstCharacter;
        uint32_t FirstGlyph;
        float Left, Width; // without trailing spaces
        float Top, Height; // it extends from Top down to Top - Height
    };

    TextLayout() = default; // call Set before using it
    /// If `areaSize` is zero, the text isn't wrapped, and is aligned to the origin according to its anchor.
    TextLayout(std::string_view text, const TextStyle& style, Vector2f areaSize = {}) { Set(text, style, areaSize); }
    /// Lays out another text, reusing the memory.
    void Set(std::string_view text, const TextStyle& style, Vector2f areaSize);

    Vector2f Size() const noexcept { return m_size; }
    /// True if the text would have another size in a wider area.
    bool IsWrapped() const noexcept { return m_isWrapped; }
    /// Never empty: there is at least one line.
    std::span<const Line> Lines() const noexcept { return m_lines; }
    std::span<const Glyph> Glyphs() const noexcept { return m_glyphs; }
    int32_t CharacterCount() const noexcept { return m_text.Units.back(); }
    const ParsedText::Look& LookOf(const Glyph& glyph) const { return m_text.Looks[m_text.LookIndices[glyph.Letter]]; }
    const engine::Font& Font() const noexcept { return *m_font; }

    /// The character before which the caret is placed when the player clicks at a point.
    int32_t CharacterAt(Vector2f point) const;
    struct Caret {
        Vector2f Top;
        float Height;
    };
    Caret CaretBefore(int32_t character) const;

private:
    class LineBreaker;
    void SetLines(const TextStyle& style, Vector2f areaSize);
    /// Returns false if the text doesn't fit.
    bool TrySize(const TextStyle& style, Vector2f areaSize, float scale);
    void Truncate(const TextStyle& style, Vector2f areaSize);
    size_t EndOf(const Line& line) const; // the index after its last glyph

    base::Ref<engine::Font> m_font;
    ParsedText m_text;
    std::vector<Glyph> m_glyphs;
    std::vector<Line> m_lines;
    Vector2f m_size;
    bool m_isWrapped = false;
};

}
