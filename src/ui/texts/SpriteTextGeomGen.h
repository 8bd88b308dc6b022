#pragma once

#include "ui/texts/SpriteTextData.h"

#include <array>
#include <span>

namespace BX::Core::Engine {

struct Color32 {
    uint8_t Red = 255, Green = 255, Blue = 255, Opacity = 255;
    bool operator==(const Color32&) const = default;
};

/// The letters of a text, four corners each. Those behind its end are cleared.
struct SpriteTextGeom {
    std::vector<Vector3f> Vertices;
    std::vector<Vector2f> Uvs, Uvs2; ///< the second only in fonts with gradients
    std::vector<Color32> Colors;
    std::array<std::vector<uint32_t>, 2> Triangles; ///< of the font's own letters, and of the engine's
};

/// Lays out a text in a prepared font, in the units of its mesh. With inline styling, codes change the colours of what
/// follows, by hexadecimal digits:
///
///     ^CRRGGBBAA  ^cRGBA             one colour
///     ^GRRGGBBAARRGGBBAA  ^gRGBARGBA  from one at the top to another at the feet
///     ^0 to ^9                        a row of the font's gradients
///     ^^                              a caret
///
/// Of other codes only the caret is left out.
class SpriteTextGeomGen {
public:
    /// Both must outlive it.
    SpriteTextGeomGen(const SpriteTextData& data, FontData& font) : m_data(data), m_font(font) {
        font.InitDictionary();
    }

    /// With line breaks where the frame ends.
    std::string FormatText(std::string_view text) const;
    /// The length of the code that begins with a letter, which counts. 0 for none.
    static size_t GetInlineStyleCommandLength(char32_t letter);

    // ---- Measures of a formatted text

    /// The height is negative.
    Vector2f GetMeshDimensionsForString(std::string_view text) const;
    /// How many letters take a place in the mesh. A line break counts in fonts that have nothing for it.
    int32_t CountLetters(std::string_view text) const;
    /// Where the first line stands.
    float GetYAnchorForHeight(float height) const;
    /// What a line is shifted by.
    float GetXAnchorForWidth(float width) const;
    float LineStep() const { return (m_font.LineHeight + m_data.LineSpacing) * m_data.CurrentScale.Y; }
    Vector2f FrameSize() const {
        return {m_font.TexelSize.X * float(std::max(m_data.TextFrameWidth, 0)),
                m_font.TexelSize.Y * float(std::max(m_data.TextFrameHeight, 0))};
    }

    // ---- The mesh

    struct GeomDesc {
        size_t VertexCount, IndexCount;
    };
    GeomDesc GetTextMeshGeomDesc() const;
    /// Gives the number of letters that are drawn. The memory of the last text is used again.
    int32_t SetTextMeshGeom(std::string_view formattedText, SpriteTextGeom& geom);
    /// Numbers the corners of all letters that there can be.
    void SetTextMeshIndices(std::span<uint32_t> indices, uint32_t firstVertex) const;
    static void PostAlignTextData(std::span<Vector3f> vertices, size_t firstLetter, size_t endLetter, float shift);

    /// Takes the code at the start of the text, behind its caret, and gives its length.
    size_t HandleStyleCommand(std::u32string_view text);

private:
    float StepAt(std::u32string_view text, size_t at) const;
    /// Goes to the end of a code, which shows nothing, or to the caret that two of them stand for.
    bool SkipCode(std::u32string_view text, size_t& at) const;
    void SetColorsFromStyleCommand(char32_t code, std::u32string_view digits);
    void SetGradientTexUFromStyleCommand(int32_t row);
    void SetLetter(SpriteTextGeom& geom, size_t letter, const FontChar& glyph, Vector2f pen) const;
    void ClearLetters(SpriteTextGeom& geom, size_t first) const;

    const SpriteTextData& m_data;
    FontData& m_font;
    Color32 m_topColor, m_bottomColor;
    float m_gradientTexU = 0;
};

}
