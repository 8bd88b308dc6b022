/*
 * Wraps a text into lines, measures it, and fills vertex, colour and index arrays with one quad
 * per drawn character. Wrapping comes first: measuring and mesh building only follow the line
 * breaks they find. Both take their pen steps from the same function and stop at the same
 * character limit. Mesh building measures the whole text before placing anything, because its
 * height decides where the first line goes, and shifts each line sideways once its width is known.
 * Colour codes stay in the text through all stages; only mesh building applies them, through the
 * current colours and gradient offset kept in the generator, which it resets at the start.
 */
#include "ui/texts/SpriteTextGeomGen.h"

#include "base/Describe.h"
#include "base/Text.h"

namespace BX::Core::Engine {

DESCRIBE(SpriteTextData, Font, Text, IsTranslate, Color, Color2, Color3, UseGradient, TextureGradient, NeedStroke,
         InlineStyling, Anchor, RenderLayer, Scale, CurrentScale, Kerning, MaxChars, TextFrameWidth, TextFrameHeight,
         EnableTextFrame, Spacing, LineSpacing)

namespace {

// Makes a malformed colour code visible in the rendered text.
constexpr Color32 ErrorColor{255, 0, 255, 255};
// Corners 0 and 1 are the upper left and right, 2 and 3 the lower left and right. The two
// triangles share the diagonal from 0 to 3.
constexpr uint32_t QuadOrder[] = {0, 1, 3, 2, 0, 3};

std::u32string ToLetters(std::string_view text) {
    std::u32string letters;
    letters.reserve(text.size());
    while (!text.empty()) letters += base::PopCharacter(text);
    return letters;
}

std::string ToText(std::u32string_view letters) {
    std::string text;
    for (const char32_t letter : letters) base::AppendCharacter(text, letter);
    return text;
}

// A line may break after these characters, which stay at the end of the line. Line breaks are
// handled before this test.
bool EndsWord(char32_t letter) { return std::u32string_view(U" !,.:;").find(letter) != std::u32string_view::npos; }

// An empty result marks an invalid digit, since 0 is a valid value.
std::optional<uint8_t> ReadHexDigit(char32_t digit) {
    if (digit >= '0' && digit <= '9') return digit - '0';
    if (digit >= 'a' && digit <= 'f') return digit - 'a' + 10;
    if (digit >= 'A' && digit <= 'F') return digit - 'A' + 10;
    return {};
}

/// Expects four components of one or two digits each.
std::optional<Color32> GetStyleHexColor(std::u32string_view digits, size_t digitsPerPart) {
    if (digits.size() < 4 * digitsPerPart) return {};
    uint8_t parts[4];
    for (size_t i = 0; i < 4; ++i) {
        const auto first = ReadHexDigit(digits[i * digitsPerPart]);
        // With one digit per part, first and last are the same digit, so "8" becomes 16 * 8 + 8 =
        // 136 and "F" becomes 255. With two digits, "80" becomes 128.
        const auto last = ReadHexDigit(digits[(i + 1) * digitsPerPart - 1]);
        if (!first || !last) return {};
        parts[i] = uint8_t(16 * *first + *last);
    }
    return Color32{parts[0], parts[1], parts[2], parts[3]};
}

/// For fonts without a texture, the texel size is 0 and the position isn't rounded.
float SnapDown(float position, float texel) { return texel == 0 ? position : texel * std::floor(position / texel); }

/// Breaks a text into lines, between words if possible.
class LineBreaker {
public:
    LineBreaker(const SpriteTextData& data, FontData& font, std::u32string_view text, float limit)
        : m_data(data), m_font(font), m_text(text), m_limit(limit) {}

    // Can be called only once per object, as it moves the lines out.
    std::u32string Run() {
        while (m_position < m_text.size()) ReadNext();
        return std::move(m_lines);
    }

private:
    void ReadNext() {
        const char32_t letter = m_text[m_position];
        const char32_t code =
            letter == '^' && m_data.InlineStyling && m_position + 1 < m_text.size() ? m_text[m_position + 1] : 0;
        if (letter == '\n') {
            Copy(1);
            StartLine();
        } else if (code && code != '^') {
            // For an unknown code the length is 0, so only the caret is copied and the next
            // character is read as normal text. Codes add nothing to the width.
            Copy(1 + SpriteTextGeomGen::GetInlineStyleCommandLength(code));
        } else if (EndsWord(letter)) {
            AddWordEnd(m_font.Find(letter));
        } else {
            AddLetter(m_font.Find(letter), code ? 2 : 1); // the code "^^" is a single caret
        }
    }

    // The character stays on its line even if it is too wide, and the break follows it. With a
    // limit of 100, a width of 95 and a space whose right edge is at 8, 103 exceeds the limit, so
    // the next line starts after the space.
    void AddWordEnd(const FontChar& glyph) {
        const bool endsLine = IsTooLong(glyph);
        Copy(1);
        if (endsLine) m_lines += '\n';
        // The width of a new line includes the character, although it ends the previous line.
        m_width = endsLine ? glyph.Advance * m_data.CurrentScale.X : m_width + StepOf(glyph);
        // Saved after the break is added, so returning to this point keeps the break.
        m_wordEnd = {m_position, m_lines.size(), m_width, endsLine};
    }

    // With a limit of 45 and 10 units per character, "ab cd" overflows at "d" (40 + 10). The lines
    // are cut back to "ab ", reading resumes at "c", and the result is "ab \ncd". A word that
    // doesn't fit on a line of its own is split before the letter that overflows.
    void AddLetter(const FontChar& glyph, size_t length) {
        if (IsTooLong(glyph)) {
            const bool breaksWord = m_wordEnd.Width <= 0;
            if (!breaksWord) { // the whole word moves to the next line
                m_lines.resize(m_wordEnd.LinesLength);
                m_position = m_wordEnd.Position;
            }
            // If the last word end already added a break, a second one would leave an empty line.
            if (breaksWord || !m_wordEnd.EndsLine) m_lines += '\n';
            StartLine();
            // The current letter isn't copied yet; it is read again with the rest of its word.
            if (!breaksWord) return;
        }
        m_width += StepOf(glyph);
        Copy(length);
    }

    // Clearing the word end as well prevents a later overflow from going back beyond this break.
    // It also guarantees progress: the next overflow without a complete word splits the word.
    void StartLine() { m_width = m_wordEnd.Width = 0; }
    void Copy(size_t length) {
        // A code cut off by the end of the text is copied as far as it goes. The position may then
        // lie beyond the end, which stops the loop.
        m_lines += m_text.substr(m_position, length);
        m_position += length;
    }
    // Tests the right edge of the glyph instead of its advance, so the spacing after the last
    // letter doesn't cause a break. A glyph that ends exactly at the limit still fits.
    bool IsTooLong(const FontChar& glyph) const { return m_width + glyph.P1.X * m_data.CurrentScale.X > m_limit; }
    float StepOf(const FontChar& glyph) const { return (glyph.Advance + m_data.Spacing) * m_data.CurrentScale.X; }

    const SpriteTextData& m_data;
    FontData& m_font;
    const std::u32string_view m_text;
    const float m_limit;
    size_t m_position = 0;
    std::u32string m_lines;
    float m_width = 0; // the width of the last line
    struct {
        size_t Position, LinesLength; // after the word's end, in the text and in the lines
        float Width;                  // 0: the last line has no complete word
        bool EndsLine;
    } m_wordEnd{};
};

}

// ---- Lines

size_t SpriteTextGeomGen::GetInlineStyleCommandLength(char32_t letter) {
    // One letter plus the digits: 1 + 8 for 'C', 1 + 16 for 'G', 1 + 4 for 'c' and 1 + 8 for 'g'.
    switch (letter) {
    case 'C': return 9;
    case 'G': return 17;
    case 'c': return 5;
    case 'g': return 9;
    default: return 0;
    }
}

std::string SpriteTextGeomGen::FormatText(std::string_view text) const {
    const Vector2f texel = m_font.TexelSize;
    // Without a texel size the frame would have no width, and each letter would overflow.
    if (m_data.TextFrameWidth <= 0 || texel.X * texel.X + texel.Y * texel.Y < 1e-10f) return std::string(text);

    const std::u32string letters = ToLetters(text);
    return ToText(LineBreaker(m_data, m_font, letters, FrameSize().X).Run());
}

// ---- Measuring

float SpriteTextGeomGen::StepAt(std::u32string_view text, size_t index) const {
    float step = m_font.Find(text[index]).Advance + m_data.Spacing;
    if (m_data.Kerning && index + 1 < text.size()) step += m_font.KerningOf(text[index], text[index + 1]);
    return step * m_data.CurrentScale.X;
}

bool SpriteTextGeomGen::SkipCode(std::u32string_view text, size_t& index) const {
    if (text[index] != '^' || !m_data.InlineStyling || index + 1 == text.size()) return false;
    const char32_t code = text[index + 1];
    // Stops at the last character of the code, because the caller's loop adds one more. For
    // "^cF00F" at index 0, the index becomes 5 and the loop continues at 6. A code that is cut off
    // can move the index beyond the text, so callers must not read there after true is returned.
    index += code == '^' ? 1 : GetInlineStyleCommandLength(code);
    return code != '^';
}

Vector2f SpriteTextGeomGen::GetMeshDimensionsForString(std::string_view text) const {
    const std::u32string letters = ToLetters(text);
    // Starts with one line, so even an empty text has the height of a line. With a line step of
    // 20, "a\nb" has the height -40.
    float widest = 0, width = 0, height = -LineStep();
    int32_t count = 0;
    for (size_t i = 0; i < letters.size() && count < m_data.MaxChars; ++i) {
        if (letters[i] == '\n') {
            widest = std::max(widest, width);
            width = 0;
            height -= LineStep();
            continue;
        }
        if (SkipCode(letters, i)) continue;
        width += StepAt(letters, i);
        ++count;
    }
    return {std::max(widest, width), height};
}

int32_t SpriteTextGeomGen::CountLetters(std::string_view text) const {
    // Without a dictionary, the character code is the index in Chars. A line break has the code
    // 10, so it has an entry only if there are at least 11.
    const bool countsBreaks = m_font.UseDictionary ? !m_font.Has('\n') : m_font.Chars.size() <= '\n';
    const std::u32string letters = ToLetters(text);
    int32_t count = 0;
    for (size_t i = 0; i < letters.size(); ++i) {
        if (!SkipCode(letters, i) && (letters[i] != '\n' || countsBreaks)) ++count;
    }
    return count;
}

/// The height is negative. Without a frame, a text with an upper anchor is above the object's position, and a text with
/// a lower anchor is below it.
float SpriteTextGeomGen::GetYAnchorForHeight(float height) const {
    const float frame = FrameSize().Y / 2, step = LineStep();
    // Anchors are numbered row by row, three per row. For three lines with a step of 20, the
    // height is -60. Without a frame, the first line is at 40 for upper, 10 for middle and -20 for
    // lower anchors.
    switch (int32_t(m_data.Anchor) / 3) {
    case 0: return m_data.EnableTextFrame ? frame - step : -height - step;
    case 1: return SnapDown(-height / 2 - step, m_font.TexelSize.Y * m_data.CurrentScale.Y);
    default: return m_data.EnableTextFrame ? -frame - height - step : -step;
    }
}

float SpriteTextGeomGen::GetXAnchorForWidth(float width) const {
    const float frame = FrameSize().X / 2;
    switch (int32_t(m_data.Anchor) % 3) {
    case 0: return m_data.EnableTextFrame ? -frame : -width;
    // The frame is centred on the object's position, so it doesn't matter here. Rounding to whole
    // texels keeps centred glyphs aligned with the pixels of the font: with a texel of 1, a width
    // of 5 gives -3 instead of -2.5.
    case 1: return SnapDown(-width / 2, m_font.TexelSize.X * m_data.CurrentScale.X);
    default: return m_data.EnableTextFrame ? frame - width : 0;
    }
}

// ---- Style codes

size_t SpriteTextGeomGen::HandleStyleCommand(std::u32string_view text) {
    if (text.empty()) return 0;
    if (text[0] == '^') return 1;
    if (text[0] >= '0' && text[0] <= '9') {
        SetGradientTexUFromStyleCommand(int32_t(text[0] - '0'));
        // Digits are consumed here, although GetInlineStyleCommandLength returns 0 for them.
        return 1;
    }
    const size_t length = GetInlineStyleCommandLength(text[0]);
    // If the text ends early, fewer digits are passed on, which results in the error colour.
    if (length > 0) SetColorsFromStyleCommand(text[0], text.substr(1, length - 1));
    return length;
}

void SpriteTextGeomGen::SetColorsFromStyleCommand(char32_t code, std::u32string_view digits) {
    const size_t digitsPerPart = code == 'C' || code == 'G' ? 2 : 1;
    const bool isGradient = code == 'G' || code == 'g';
    const auto top = GetStyleHexColor(digits, digitsPerPart);
    // The second colour is read only after the first was valid, which guarantees that the digits
    // are long enough for substr.
    const auto bottom = top && isGradient ? GetStyleHexColor(digits.substr(4 * digitsPerPart), digitsPerPart) : top;
    // The bottom is empty if either colour is invalid, so one wrong digit replaces both.
    m_topColor = bottom ? *top : ErrorColor;
    m_bottomColor = bottom.value_or(ErrorColor);
}

void SpriteTextGeomGen::SetGradientTexUFromStyleCommand(int32_t index) {
    // The fraction of the texture's width at which the gradient starts: 0.375 for index 3 of 8.
    // The minimum of 1 avoids a division by zero.
    m_gradientTexU = float(index) / float(std::max(m_font.GradientCount, 1));
}

// ---- Mesh

SpriteTextGeomGen::GeomDesc SpriteTextGeomGen::GetTextMeshGeomDesc() const {
    const size_t letters = size_t(std::max(m_data.MaxChars, 0));
    return {4 * letters, 6 * letters};
}

int32_t SpriteTextGeomGen::SetTextMeshGeom(std::string_view formattedText, SpriteTextGeom& geom) {
    const std::u32string text = ToLetters(formattedText);
    // The arrays never shrink, so vertices left from a longer text must be cleared below.
    const size_t vertexCount = std::max(GetTextMeshGeomDesc().VertexCount, geom.Vertices.size());
    geom.Vertices.resize(vertexCount);
    geom.Uvs.resize(vertexCount);
    geom.Uvs2.resize(m_font.TextureGradients ? vertexCount : 0);
    geom.Colors.resize(vertexCount);
    // Zeros remove the previous text's indices. A triangle with three equal indices draws nothing,
    // so unused places need no further handling.
    for (auto& triangles : geom.Triangles) triangles.assign(std::max(triangles.size(), 6 * text.size()), 0);

    m_topColor = m_bottomColor = {};
    SetGradientTexUFromStyleCommand(m_data.TextureGradient);
    Vector2f pen{0, GetYAnchorForHeight(GetMeshDimensionsForString(formattedText).Y)};
    size_t letterCount = 0, lineStart = 0;
    const auto endLine = [&] {
        PostAlignTextData(geom.Vertices, lineStart, letterCount, GetXAnchorForWidth(pen.X));
        lineStart = letterCount;
        pen = {0, pen.Y - LineStep()};
    };
    for (size_t i = 0; i < text.size() && int32_t(letterCount) < m_data.MaxChars; ++i) {
        if (text[i] == '\n') {
            endLine();
            continue;
        }
        if (text[i] == '^' && m_data.InlineStyling) {
            const auto code = std::u32string_view(text).substr(i + 1);
            // Moves to the last character of the code. For "^^" this is the second caret, which is
            // then drawn like a letter.
            i += HandleStyleCommand(code);
            if (!code.starts_with('^')) continue;
        }
        const FontChar& glyph = m_font.Find(text[i]);
        SetLetter(geom, letterCount, glyph, pen);
        // Each character of the text has its triangles. Those of colour codes and line breaks stay empty.
        for (size_t corner = 0; corner < 6; ++corner)
            geom.Triangles[glyph.IsDynamic][6 * i + corner] = uint32_t(4 * letterCount) + QuadOrder[corner];
        pen.X += StepAt(text, i);
        ++letterCount;
    }
    // The last line has no break after it and still has to be aligned.
    endLine();
    ClearLetters(geom, letterCount);
    return int32_t(letterCount);
}

void SpriteTextGeomGen::SetLetter(SpriteTextGeom& geom, size_t letter, const FontChar& glyph, Vector2f pen) const {
    const Vector3f scale = m_data.CurrentScale;
    const Vector2f &uv0 = glyph.Uv0, &uv1 = glyph.Uv1;
    const Vector2f upright[] = {uv0, {uv1.X, uv0.Y}, {uv0.X, uv1.Y}, uv1};
    // Exchanges the coordinates of corners 0 and 3, for glyphs stored with rows and columns
    // swapped.
    const Vector2f turned[] = {uv1, {uv1.X, uv0.Y}, {uv0.X, uv1.Y}, uv0};
    for (size_t corner = 0; corner < 4; ++corner) {
        const size_t vertex = 4 * letter + corner;
        const bool isLower = corner >= 2;
        geom.Vertices[vertex] = {pen.X + (corner % 2 ? glyph.P1 : glyph.P0).X * scale.X,
                                 pen.Y + (isLower ? glyph.P1 : glyph.P0).Y * scale.Y, 0};
        geom.Uvs[vertex] = (glyph.Flipped ? turned : upright)[corner];
        if (m_font.TextureGradients) {
            const Vector2f gradient = corner < glyph.GradientUv.size() ? glyph.GradientUv[corner] : Vector2f();
            geom.Uvs2[vertex] = {gradient.X + m_gradientTexU, gradient.Y};
        }
        // In packed fonts the vertex colour selects the channel, so colour codes don't show in it.
        // The mask keeps the index within the four entries.
        geom.Colors[vertex] = m_font.IsPacked ? ChannelSelectColors[glyph.Channel & 3]
                              : isLower       ? m_bottomColor
                                              : m_topColor;
    }
}

void SpriteTextGeomGen::ClearLetters(SpriteTextGeom& geom, size_t first) const {
    // All remaining vertices move to one point, so quads that still refer to them have no area.
    for (size_t vertex = 4 * first; vertex < geom.Vertices.size(); ++vertex) {
        geom.Vertices[vertex] = {};
        geom.Uvs[vertex] = {};
        if (m_font.TextureGradients) geom.Uvs2[vertex] = {};
        geom.Colors[vertex] = m_font.IsPacked ? Color32{0, 0, 0, 0} : vertex % 4 >= 2 ? m_bottomColor : m_topColor;
    }
}

// Needs room for six indices per allowed character, whatever the text is. With a first vertex of
// 100, the third character gets 108, 109, 111, 110, 108, 111.
void SpriteTextGeomGen::SetTextMeshIndices(std::span<uint32_t> indices, uint32_t firstVertex) const {
    for (size_t i = 0; i < GetTextMeshGeomDesc().IndexCount; ++i)
        indices[i] = firstVertex + uint32_t(4 * (i / 6)) + QuadOrder[i % 6];
}

void SpriteTextGeomGen::PostAlignTextData(std::span<Vector3f> vertices, size_t firstLetter, size_t endLetter,
                                          float shift) {
    // Letters 2 to 4 (an end of 5) cover the 12 vertices from 8. An empty line shifts nothing.
    for (Vector3f& vertex : vertices.subspan(4 * firstLetter, 4 * (endLetter - firstLetter))) vertex.X += shift;
}

}
