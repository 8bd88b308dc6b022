#pragma once

#include "engine/text/MarkedText.h"
#include "engine/text/TextStyle.h"

namespace engine {

/// A text in lines: where each letter stands, how much room the text takes, and where a caret would be. Places are
/// counted from the upper left corner of the text's room, to the right and up. Characters are counted in UTF-16 units,
/// with the tags.
///
///     const TextLayout layout(message, label.Style, {300, 0});      // 300 wide, as high as it gets
///     SetHeight(layout.Size().Y);
class TextLayout {
public:
    struct Glyph {
        uint32_t Number; // in the font
        uint32_t Letter; // the first that it shows
        Vector2f Pen;
        float Size;
        float Advance;
    };
    struct Line {
        int32_t FirstCharacter;
        uint32_t FirstGlyph;
        float Left, Width; // without the spaces at its end
        float Top, Height; // it reaches from Top down to Top - Height
    };

    TextLayout() = default; // Set comes first
    /// Without a room the text isn't wrapped, and lies around the corner as its anchor says.
    TextLayout(std::string_view text, const TextStyle& style, Vector2f room = {}) { Set(text, style, room); }
    /// Another text in the same memory.
    void Set(std::string_view text, const TextStyle& style, Vector2f room);

    Vector2f Size() const noexcept { return m_size; }
    /// In a wider room it would have another size.
    bool IsBroken() const noexcept { return m_isBroken; }
    /// At least one.
    std::span<const Line> Lines() const noexcept { return m_lines; }
    std::span<const Glyph> Glyphs() const noexcept { return m_glyphs; }
    int32_t CharacterCount() const noexcept { return m_text.Units.back(); }
    const MarkedText::Look& LookOf(const Glyph& glyph) const { return m_text.Looks[m_text.LookOf[glyph.Letter]]; }
    const engine::Font& Font() const noexcept { return *m_font; }

    /// Before which character the caret stands for somebody who points there.
    int32_t CharacterAt(Vector2f point) const;
    struct Caret {
        Vector2f Top;
        float Height;
    };
    Caret CaretBefore(int32_t character) const;

private:
    class Setter;
    void SetLines(const TextStyle& style, Vector2f room);
    /// Gives false when the room is too small for it.
    bool TrySize(const TextStyle& style, Vector2f room, float share);
    void Shorten(const TextStyle& style, Vector2f room);
    size_t EndOf(const Line& line) const; // behind its last glyph

    base::Ref<engine::Font> m_font;
    MarkedText m_text;
    std::vector<Glyph> m_glyphs;
    std::vector<Line> m_lines;
    Vector2f m_size;
    bool m_isBroken = false;
};

}
