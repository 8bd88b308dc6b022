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

/// One letter: two opposite corners around the pen, in the units of a mesh, and what the texture has there.
struct FontChar {
    Vector2f P0, P1, Uv0, Uv1;
    bool Flipped = false;        ///< lies turned by a quarter in the texture
    BXList<Vector2f> GradientUv; ///< of each corner, in fonts with gradients
    float Advance = 0;
    int32_t Channel = 0; ///< of a packed texture: blue, green, red or alpha
    bool IsDynamic = false;
    RECORD(FontChar)
};

struct FontKerning {
    int32_t First = 0, Second = 0;
    float Amount = 0;
    RECORD(FontKerning)
};

/// A prepared font, shared by all texts in it. Letters that it lacks come from one font of the engine, and are drawn
/// with that one's material. Main thread only.
class FontData final : public engine::Asset {
public:
    base::Ref<engine::Material> MainMaterial, StrokeMaterial; ///< the second, for outlines, may be missing
    base::Ref<engine::Texture> GradientTexture;
    bool TextureGradients = false;
    int32_t GradientCount = 1; ///< rows of the gradient texture
    Vector2f TexelSize;        ///< of one pixel of the texture, in the units of a mesh, as all measures here
    float InvOrthoSize = 1;    ///< makes the scale of a text from half the height that a camera sees
    float LineHeight = 0;
    float LargestWidth = 0;
    BXList<FontKerning> Kerning;
    bool IsPacked = false; ///< the texture has other letters in each of its colours
    bool PremultipliedAlpha = false;

    BXList<std::optional<FontChar>> Chars; ///< by their codes
    bool UseDictionary = false;            ///< in place of Chars

    /// Ready for use.
    FontData& Inst();
    void Init();
    void ResetPlatformData() { m_materialInst = nullptr; }
    const base::Ref<engine::Material>& MaterialInst() const noexcept { return m_materialInst; }
    void InitDictionary();
    void SetDictionary(const BXDictionary<int32_t, FontChar>& letters);

    /// The reference is valid until a setting changes.
    const FontChar& Find(char32_t letter);
    /// Whether the font itself has it.
    bool Has(char32_t letter) const { return FindPrepared(letter); }
    /// What two neighbours are moved by.
    float KerningOf(char32_t first, char32_t second) const;

    // ---- Letters of the engine's font

    /// Whether one of these has changed. Who follows the changes clears it.
    bool IsDFontChanged = false;
    bool EnableDynamicFont() const noexcept { return m_enableDynamicFont; }
    void SetEnableDynamicFont(bool value) { Change(m_enableDynamicFont, value); }
    int32_t DFontSize() const noexcept { return m_dFontSize; }
    void SetDFontSize(int32_t value) { Change(m_dFontSize, value); }
    /// In hundredths of a mesh unit for each of its pixels.
    float DFontCharacterSize() const noexcept { return m_dFontCharacterSize; }
    void SetDFontCharacterSize(float value) { Change(m_dFontCharacterSize, value); }
    float DFontOffsetY() const noexcept { return m_dFontOffsetY; }
    void SetDFontOffsetY(float value) { Change(m_dFontOffsetY, value); }
    /// A wish: the engine's font only comes in its normal style.
    Engine::FontStyle DFontStyle() const noexcept { return m_dFontStyle; }
    void SetDFontStyle(Engine::FontStyle value) { Change(m_dFontStyle, value); }

    /// They have moved in their texture.
    void ForgetDynamicChars() { m_dynamicChars.clear(); }
    /// None before a font was initialised.
    static const base::Ref<engine::Font>& DFont() noexcept { return s_dFont; }
    static const base::Ref<engine::Material>& DFontMaterial() noexcept { return s_dFontMaterial; }
    /// Shows '?' for what the font lacks too.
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

    BXList<int32_t> m_charDictKeys; // the dictionary as it is stored
    BXList<FontChar> m_charDictValues;
    BXDictionary<int32_t, FontChar> m_charDict;
    base::Ref<engine::Material> m_materialInst;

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
