#pragma once

#include "base/Enum.h"
#include "core/collections/BXDictionary.h"
#include "core/math/SmallVectors.h"
#include "engine/assets/Texture.h"
#include "engine/render/Font.h"
#include "engine/render/Material.h"

#include <unordered_map>

namespace BX::Core::Engine {

ENUM(FontStyle, int32_t, Normal, Bold, Italic, BoldAndItalic)

/// A glyph: two opposite corners relative to the pen position, in mesh units, and the matching corners in the texture.
struct FontChar {
    Vector2f P0, P1, Uv0, Uv1;
    bool Flipped = false;        ///< rotated by 90 degrees in the texture
    BXList<Vector2f> GradientUv; ///< one per corner, for fonts with gradients
    float Advance = 0;
    int32_t Channel = 0;    ///< the channel of a packed texture: blue, green, red or alpha
    bool IsDynamic = false; ///< from the engine's font
    RECORD(FontChar)
};

struct FontKerning {
    int32_t First = 0, Second = 0;
    float Amount = 0;
    RECORD(FontKerning)
};

/// A prerendered font, shared by all texts that use it. Missing characters come from a single font of the engine, and
/// are rendered with its material. Main thread only.
class FontData final : public engine::Asset {
public:
    base::Ref<engine::Material> MainMaterial, StrokeMaterial; ///< StrokeMaterial is for outlines and can be null
    base::Ref<engine::Texture> GradientTexture;               ///< colours the corners of each letter
    bool TextureGradients = false;                            ///< GradientTexture is used
    int32_t GradientCount = 1; ///< the number of gradients, side by side in GradientTexture
    Vector2f TexelSize;        ///< the size of a texture pixel in mesh units, like all sizes here
    /// Pixel-perfect texts are scaled by this factor, multiplied by half the height that the camera shows.
    float InvOrthoSize = 1;
    float LineHeight = 0;
    float LargestWidth = 0;
    BXList<FontKerning> Kerning;
    bool IsPacked = false; ///< each channel of the texture contains different characters
    bool PremultipliedAlpha = false;

    BXList<std::optional<FontChar>> Chars; ///< by character code
    bool UseDictionary = false;            ///< use the dictionary instead of Chars

    /// Initialises the font if necessary.
    FontData& Inst();
    void Init();
    void ResetPlatformData() {
        m_materialInst = nullptr;
        m_unpacked.clear();
    }
    const base::Ref<engine::Material>& MaterialInst() const noexcept { return m_materialInst; }
    /// Returns the material itself, or for a packed font a copy whose texture has the characters of all four channels
    /// in white, one above the other: blue, green, red and alpha. The renderer can't select a channel.
    base::Ref<engine::Material> GetRenderedMaterial(const base::Ref<engine::Material>& material);
    void InitDictionary();
    void SetDictionary(const BXDictionary<int32_t, FontChar>& letters);

    /// The reference is valid until a setting changes or ClearDynamicChars is called.
    const FontChar& Find(char32_t letter);
    /// True if the font itself contains the character.
    bool Has(char32_t letter) const { return FindPrepared(letter); }
    /// Returns the kerning between two neighbours.
    float KerningOf(char32_t first, char32_t second) const;

    // ---- Characters from the engine's font

    /// True once one of these settings has changed.
    bool IsDFontChanged = false;
    bool EnableDynamicFont() const noexcept { return m_enableDynamicFont; }
    void SetEnableDynamicFont(bool value) { Change(m_enableDynamicFont, value); }
    int32_t DFontSize() const noexcept { return m_dFontSize; }
    void SetDFontSize(int32_t value) { Change(m_dFontSize, value); }
    /// In hundredths of a mesh unit per pixel.
    float DFontCharacterSize() const noexcept { return m_dFontCharacterSize; }
    void SetDFontCharacterSize(float value) { Change(m_dFontCharacterSize, value); }
    float DFontOffsetY() const noexcept { return m_dFontOffsetY; }
    void SetDFontOffsetY(float value) { Change(m_dFontOffsetY, value); }
    /// Has no effect: the engine's font is available only in its regular style.
    Engine::FontStyle DFontStyle() const noexcept { return m_dFontStyle; }
    void SetDFontStyle(Engine::FontStyle value) { Change(m_dFontStyle, value); }

    /// Must be called after the characters have moved in the texture of the engine's font.
    void ClearDynamicChars() { m_dynamicChars.clear(); }
    /// Null until the first font has been initialised.
    static const base::Ref<engine::Font>& DFont() noexcept { return s_dFont; }
    static const base::Ref<engine::Material>& DFontMaterial() noexcept { return s_dFontMaterial; }
    /// Returns the glyph of '?' if the engine's font doesn't contain the character either.
    static FontChar GetFontChar(const engine::Font& font, float characterSize, float offsetY, int32_t size,
                                char32_t letter);
    RECORD(FontData)

private:
    template <class T> void Change(T& setting, T value) {
        if (setting == value) return;
        setting = value;
        IsDFontChanged = true;
        m_dynamicChars.clear();
    }
    const FontChar* FindPrepared(char32_t letter) const;

    BXList<int32_t> m_charDictKeys; // the serialised dictionary
    BXList<FontChar> m_charDictValues;
    BXDictionary<int32_t, FontChar> m_charDict;
    base::Ref<engine::Material> m_materialInst;
    BXDictionary<base::Ref<engine::Material>, base::Ref<engine::Material>> m_unpacked; // see GetRenderedMaterial

    bool m_enableDynamicFont = false;
    int32_t m_dFontSize = 0;
    float m_dFontCharacterSize = 0, m_dFontOffsetY = 0;
    Engine::FontStyle m_dFontStyle = Engine::FontStyle::Normal;
    std::unordered_map<char32_t, FontChar> m_dynamicChars;

    [[clang::no_destroy]] static inline base::Ref<engine::Font> s_dFont;
    [[clang::no_destroy]] static inline base::Ref<engine::Material> s_dFontMaterial;
};

}

using BX::Core::Engine::FontData;
