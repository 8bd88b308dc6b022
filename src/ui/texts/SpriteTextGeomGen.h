#pragma once

#include "ui/texts/SpriteTextData.h"

#include <array>
#include <span>

namespace BX::Core::Engine {

struct Color32 {
    uint8_t Red = 255, Green = 255, Blue = 255, Opacity = 255;
    bool operator==(const Color32&) const = default;
};

/// The geometry of a text, with four vertices per character. Unused vertices at the end are cleared.
struct SpriteTextGeom {
    std::vector<Vector3f> Vertices;
    std::vector<Vector2f> Uvs, Uvs2; ///< Uvs2 is used only by fonts with gradients
    std::vector<Color32> Colors;
    std::array<std::vector<uint32_t>, 2> Triangles; ///< for glyphs of this font and of the engine's font
};

/// Creates the layout and mesh of a text with a prerendered font, in mesh units. With inline styling, codes with
/// hexadecimal digits change the colour of the following text:
///
///     ^CRRGGBBAA  ^cRGBA              one colour
///     ^GRRGGBBAARRGGBBAA  ^gRGBARGBA  a vertical gradient, from top to bottom
///     ^0 to ^9                        a gradient from the font's gradient texture
///     ^^                              a caret
///
/// If a code is unknown, only its caret is omitted.
class SpriteTextGeomGen {
public:
    /// The colours of letters in packed fonts. Each selects one channel of the texture.
    static constexpr std::array<Color32, 4> ChannelSelectColors{
        {{0, 0, 255, 0}, {0, 255, 0, 0}, {255, 0, 0, 0}, {0, 0, 0, 255}}};

    /// Both arguments must outlive this object.
    SpriteTextGeomGen(const SpriteTextData& data, FontData& font) : m_data(data), m_font(font) {
        font.InitDictionary();
    }

    /// Inserts line breaks where the text reaches the edge of its frame.
    std::string FormatText(std::string_view text) const;
    /// Returns the length of the colour code that starts with this letter, including the letter itself. Returns 0
    /// for all other characters, even for the digit of "^3": a text with this code is measured as if the digit were
    /// visible.
    static size_t GetInlineStyleCommandLength(char32_t letter);

    // ---- Measuring formatted text

    /// The height is negative.
    Vector2f GetMeshDimensionsForString(std::string_view text) const;
    /// Returns the number of characters without colour codes. Line breaks count only if the font has no glyph for them.
    int32_t CountLetters(std::string_view text) const;
    /// Returns the vertical position of the first line.
    float GetYAnchorForHeight(float height) const;
    /// Returns the horizontal offset of a line.
    float GetXAnchorForWidth(float width) const;
    float LineStep() const { return (m_font.LineHeight + m_data.LineSpacing) * m_data.CurrentScale.Y; }
    Vector2f FrameSize() const {
        return {m_font.TexelSize.X * float(std::max(m_data.TextFrameWidth, 0)),
                m_font.TexelSize.Y * float(std::max(m_data.TextFrameHeight, 0))};
    }

    // ---- Mesh

    struct GeomDesc {
        size_t VertexCount, IndexCount;
    };
    GeomDesc GetTextMeshGeomDesc() const;
    /// Returns the number of rendered characters. Reuses the memory of the previous text.
    int32_t SetTextMeshGeom(std::string_view formattedText, SpriteTextGeom& geom);
    /// Sets the indices for the maximum number of characters.
    void SetTextMeshIndices(std::span<uint32_t> indices, uint32_t firstVertex) const;
    static void PostAlignTextData(std::span<Vector3f> vertices, size_t firstLetter, size_t endLetter, float shift);

    /// Applies the code after a caret, and returns its length.
    size_t HandleStyleCommand(std::u32string_view text);

private:
    float StepAt(std::u32string_view text, size_t index) const;
    /// If a colour code starts at the index, moves the index by GetInlineStyleCommandLength and returns true. For "^^",
    /// moves it to the second caret and returns false.
    bool SkipCode(std::u32string_view text, size_t& index) const;
    void SetColorsFromStyleCommand(char32_t code, std::u32string_view digits);
    void SetGradientTexUFromStyleCommand(int32_t index);
    void SetLetter(SpriteTextGeom& geom, size_t letter, const FontChar& glyph, Vector2f pen) const;
    void ClearLetters(SpriteTextGeom& geom, size_t first) const;

    const SpriteTextData& m_data;
    FontData& m_font;
    Color32 m_topColor, m_bottomColor;
    float m_gradientTexU = 0;
};

}
