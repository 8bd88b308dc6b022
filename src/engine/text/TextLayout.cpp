#include "engine/text/TextLayout.h"

#include "base/Describe.h"
#include "base/Errors.h"
#include "base/Text.h"
#include "engine/resources/Resources.h"

#include <linebreak.h>

namespace engine {

DESCRIBE(TextStyle, Font, Material, Size, Color, LowerColor, Anchor, LineSpacing, IsBold, IsItalic, HasTags, IsWrapped,
         IsFitted)

namespace {
/// The library aborts the program if these characters are next to most others: regional indicators, which form flags,
/// and the noncharacter U+FFFF.
bool IsUnsupportedByLineBreaker(char32_t letter) {
    return (letter >= 0x1F1E6 && letter <= 0x1F1FF) || letter == 0xFFFF;
}

/// Returns for each character whether a line may break after it.
std::vector<char> FindBreaks(std::u32string letters) {
    [[maybe_unused]] static const bool isReady = (init_linebreak(), true);
    std::ranges::replace_if(letters, IsUnsupportedByLineBreaker, U'a');
    std::vector<char> breaks(letters.size());
    set_linebreaks_utf32(reinterpret_cast<const utf32_t*>(letters.data()), letters.size(), "", breaks.data());
    return breaks;
}
}

/// Breaks the glyphs into lines.
class TextLayout::LineBreaker {
public:
    /// The font size is multiplied by `scale`.
    LineBreaker(TextLayout& layout, const TextStyle& style, float width, float scale)
        : m_layout(layout), m_text(layout.m_text), m_style(style), m_width(width), m_scale(scale) {
        static const PropertyBlock::Key outline("_Outline");
        if (style.Material) m_edge = style.Material->Number(outline) * scale;
        m_layout.m_glyphs.clear();
        m_layout.m_lines.clear();
        m_layout.m_isWrapped = false;
        m_layout.m_glyphs.reserve(m_text.Letters.size());
        m_shaped.clear();
    }

    void AddAllLines() {
        const std::u32string& letters = m_text.Letters;
        for (size_t begin = 0;;) {
            const size_t end = std::min(letters.find(U'\n', begin), letters.size());
            AddParagraph(begin, end);
            if (end == letters.size()) break;
            begin = end + 1;
        }
    }

private:
    void AddParagraph(size_t begin, size_t end) {
        m_shaped.clear();
        if (begin < end) m_layout.m_font->Shape(m_text.Letters, begin, end, m_shaped);
        float width = 0;
        for (const Font::ShapedGlyph& glyph : m_shaped) width += AdvanceOf(glyph);
        m_fits = m_width <= 0 || width <= m_width;
        for (size_t first = 0;;) {
            const size_t next = AddLine(first, first < m_shaped.size() ? m_shaped[first].Letter : begin);
            if (next >= m_shaped.size()) break;
            m_layout.m_isWrapped = true;
            first = next;
        }
    }

    /// Returns the index of the first glyph of the next line.
    size_t AddLine(size_t first, size_t firstLetter) {
        Line line{m_text.Units[firstLetter], uint32_t(m_layout.m_glyphs.size()), 0, 0, 0, 0};
        size_t end = first, lastBreak = first;
        float pen = 0, widthToBreak = 0;
        for (; end < m_shaped.size(); ++end) {
            const char32_t letter = m_text.Letters[m_shaped[end].Letter];
            const float advance = AdvanceOf(m_shaped[end]);
            if (!base::IsWhiteSpace(letter)) {
                if (!m_fits && pen + advance > m_width + Tolerance && end > first) break;
                line.Width = pen + advance;
            }
            pen += advance;
            if (CanBreakAfter(end)) {
                lastBreak = end + 1;
                widthToBreak = line.Width;
            }
        }
        if (end < m_shaped.size() && lastBreak > first) { // go back, unless one word is longer than the line
            end = lastBreak;
            line.Width = widthToBreak;
        }
        AddGlyphs(first, end, line);
        m_layout.m_lines.push_back(line);
        return end;
    }

    void AddGlyphs(size_t first, size_t end, Line& line) {
        float pen = 0, largest = first == end ? m_style.Size * m_scale : 0;
        for (size_t i = first; i < end; ++i) {
            const Font::ShapedGlyph& shaped = m_shaped[i];
            const float size = SizeOf(shaped.Letter), advance = AdvanceOf(shaped);
            m_layout.m_glyphs.push_back(
                {shaped.Glyph, shaped.Letter, {pen + shaped.Offset.X * size, shaped.Offset.Y * size}, size, advance});
            pen += advance;
            largest = std::max(largest, size);
        }
        line.Height = largest * m_layout.m_font->LineHeight() * m_style.LineSpacing;
    }

    /// The break positions are only computed when needed, since most texts fit on one line.
    bool CanBreakAfter(size_t glyph) {
        if (m_fits || glyph + 1 == m_shaped.size()) return false;
        const uint32_t next = m_shaped[glyph + 1].Letter;
        if (m_breaks.empty()) m_breaks = FindBreaks(m_text.Letters);
        return next > 0 && m_breaks[next - 1] == LINEBREAK_ALLOWBREAK;
    }
    float SizeOf(uint32_t letter) const {
        return m_text.Looks[m_text.LookIndices[letter]].Size.value_or(m_style.Size) * m_scale;
    }
    /// Outlines make the spaces between words look narrower, so each space is widened by the outline's width.
    float AdvanceOf(const Font::ShapedGlyph& glyph) const {
        return glyph.Advance * SizeOf(glyph.Letter) + (m_text.Letters[glyph.Letter] == U' ' ? m_edge : 0);
    }

    /// Ensures that a text fits into the size that was measured for it.
    static constexpr float Tolerance = 0.01f;

    TextLayout& m_layout;
    const ParsedText& m_text;
    const TextStyle& m_style;
    const float m_width; // 0: only break lines at line breaks in the text
    const float m_scale;
    float m_edge = 0;   // the outline's width
    bool m_fits = true; // whether the paragraph fits on one line
    std::vector<char> m_breaks;
    static inline std::vector<Font::ShapedGlyph> m_shaped; // of one paragraph; the memory is reused for all texts
};

base::Ref<Font> TextStyle::DefaultFont() {
    constexpr const char* Path = "fonts/AlegreyaSans-Medium";
    static base::Weak<engine::Font> cached; // since every text needs it
    if (auto font = cached.Lock()) return font;
    auto font = Resources::Load<engine::Font>(Path);
    if (!font) throw base::FileNotFoundException(std::string("The content has no font \"") + Path + "\".");
    cached = font;
    return font;
}

void TextLayout::Set(std::string_view text, const TextStyle& style, Vector2f areaSize) {
    m_font = style.Font ? style.Font : TextStyle::DefaultFont();
    m_text.Set(text, style.HasTags);
    SetLines(style, areaSize);

    const float column = float(int(style.Anchor) % 3) / 2, row = float(int(style.Anchor) / 3) / 2;
    float top = (m_size.Y - areaSize.Y) * row;
    for (Line& line : m_lines) {
        line.Left = (areaSize.X - line.Width) * column;
        line.Top = top;
        // If the line is higher than the characters, they are centred vertically.
        const float size = line.Height / (m_font->LineHeight() * style.LineSpacing);
        const float extraHeight = line.Height - (m_font->Ascent() + m_font->Descent()) * size;
        const float baseline = top - extraHeight / 2 - m_font->Ascent() * size;
        for (size_t i = line.FirstGlyph, end = EndOf(line); i < end; ++i)
            m_glyphs[i].Pen = {m_glyphs[i].Pen.X + line.Left, m_glyphs[i].Pen.Y + baseline};
        top -= line.Height;
    }
}

/// The minimum size of a fitted text, relative to its normal size.
static constexpr float MinScale = 0.8f;

void TextLayout::SetLines(const TextStyle& style, Vector2f areaSize) {
    if (TrySize(style, areaSize, 1) || !style.IsFitted || areaSize.X <= 0) return;
    constexpr float Step = 0.04f;
    bool fits = false;
    for (float scale = 1 - Step; scale > MinScale && !fits; scale -= Step) fits = TrySize(style, areaSize, scale);
    if (!fits && !TrySize(style, areaSize, MinScale)) Truncate(style, areaSize);
    m_isWrapped = true; // it would be larger in a wider area
}

bool TextLayout::TrySize(const TextStyle& style, Vector2f areaSize, float scale) {
    constexpr float Tolerance = 0.5f;
    LineBreaker(*this, style, style.IsWrapped ? areaSize.X : 0, scale).AddAllLines();
    m_size = {};
    for (const Line& line : m_lines) m_size = {std::max(m_size.X, line.Width), m_size.Y + line.Height};
    return m_size.X <= areaSize.X + Tolerance && (m_lines.size() == 1 || m_size.Y <= areaSize.Y + Tolerance);
}

/// Finds the longest prefix that fits, followed by an ellipsis.
void TextLayout::Truncate(const TextStyle& style, Vector2f areaSize) {
    const ParsedText fullText = m_text;
    const auto fits = [&](size_t count) {
        while (count > 0 && base::IsWhiteSpace(fullText.Letters[count - 1])) --count;
        m_text = fullText;
        m_text.Letters.replace(count, std::u32string::npos, U"…");
        m_text.LookIndices.resize(count + 1);
        m_text.Units.erase(m_text.Units.begin() + count + 1, m_text.Units.end() - 1);
        return TrySize(style, areaSize, MinScale);
    };
    size_t fittingCount = 0;
    for (size_t tooLargeCount = fullText.Letters.size(); fittingCount + 1 < tooLargeCount;) {
        const size_t middle = std::midpoint(fittingCount, tooLargeCount);
        (fits(middle) ? fittingCount : tooLargeCount) = middle;
    }
    fits(fittingCount);
}

size_t TextLayout::EndOf(const Line& line) const {
    return &line == &m_lines.back() ? m_glyphs.size() : (&line)[1].FirstGlyph;
}

// ---- The caret

int32_t TextLayout::CharacterAt(Vector2f point) const {
    const Line* line = &m_lines.front();
    while (line != &m_lines.back() && point.Y < line->Top - line->Height) ++line;
    for (size_t i = line->FirstGlyph, end = EndOf(*line); i < end; ++i)
        if (point.X < m_glyphs[i].Pen.X + m_glyphs[i].Advance / 2) return m_text.Units[m_glyphs[i].Letter];
    // Without "- 1", the caret would be on the next line.
    return line == &m_lines.back() ? CharacterCount() : line[1].FirstCharacter - 1;
}

TextLayout::Caret TextLayout::CaretBefore(int32_t character) const {
    const Line* line = &m_lines.back();
    while (line != &m_lines.front() && line->FirstCharacter > character) --line;
    float x = line->Left;
    for (size_t i = line->FirstGlyph, end = EndOf(*line); i < end; ++i)
        if (m_text.Units[m_glyphs[i].Letter] < character) x = m_glyphs[i].Pen.X + m_glyphs[i].Advance;
    return {{x, line->Top}, line->Height};
}

}
