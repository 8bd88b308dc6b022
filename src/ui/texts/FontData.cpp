/*
 * Looks up glyphs for text layout, first among the prepared characters and then in the engine's
 * default font, whose glyphs are cached for each FontData. The engine's font and its material are
 * static, so all instances share them, and Init sets them up. For packed fonts, it also builds
 * unpacked copies of materials for the renderer.
 */
#include "ui/texts/FontData.h"

#include "base/Describe.h"
#include "base/Text.h"
#include "engine/template/Instantiate.h"
#include "engine/text/TextStyle.h"
#include "logging/Logger.h"

namespace BX::Core::Engine {

DESCRIBE(FontChar, P0, P1, Uv0, Uv1, Flipped, GradientUv, Advance, Channel, IsDynamic)
DESCRIBE(FontKerning, First, Second, Amount)
DESCRIBE(FontData, Base<engine::Asset>, MainMaterial, StrokeMaterial, GradientTexture, TextureGradients, GradientCount,
         TexelSize, InvOrthoSize, LineHeight, LargestWidth, Kerning, IsPacked, PremultipliedAlpha, Chars, UseDictionary,
         m_charDictKeys, m_charDictValues, m_enableDynamicFont, m_dFontSize, m_dFontCharacterSize, m_dFontOffsetY,
         m_dFontStyle)

FontData& FontData::Inst() {
    if (!m_materialInst) Init();
    return *this;
}

void FontData::Init() {
    m_materialInst = MainMaterial;
    const auto font = engine::TextStyle::DefaultFont();
    // The shared material is created again only when the default font has changed.
    if (s_dFont == font) return;
    s_dFont = font;
    s_dFontMaterial = base::Make<engine::Material>("ZR/Text/Default");
}

static base::Ref<engine::Material> Unpack(const base::Ref<engine::Material>& packed) {
    auto material = engine::CopyAsset(packed);
    const auto texture = packed->TextureOf("_MainTex");
    if (!texture) return material;
    using Pixel = engine::Picture::Pixel;
    const engine::Picture& letters = texture->Picture();
    // The copy is four times as high: a 256 x 256 texture becomes 256 x 1024. The order of the
    // channels below must match the numbering that texts use for their texture coordinates.
    engine::Picture unpacked{.Size = {letters.Size.X, 4 * letters.Size.Y}};
    for (const auto channel : {&Pixel::Blue, &Pixel::Green, &Pixel::Red, &Pixel::Opacity})
        for (const Pixel& pixel : letters.Pixels) unpacked.Pixels.push_back({255, 255, 255, pixel.*channel});
    material->SetTexture("_MainTex", base::Make<engine::Texture>(std::move(unpacked)));
    return material;
}

base::Ref<engine::Material> FontData::GetRenderedMaterial(const base::Ref<engine::Material>& material) {
    if (!IsPacked || !material) return material;
    // Each source material is unpacked once, and the copy is kept until ResetPlatformData.
    if (!m_unpacked.ContainsKey(material)) m_unpacked.Add(material, Unpack(material));
    return m_unpacked[material];
}

void FontData::InitDictionary() {
    // Does nothing if the dictionary is already filled.
    if (!UseDictionary || !m_charDict.empty()) return;
    // Surplus keys or values without a partner are ignored.
    const size_t count = std::min(m_charDictKeys.size(), m_charDictValues.size());
    m_charDict.Reserve(count);
    for (size_t i = 0; i < count; ++i) m_charDict.Set(m_charDictKeys[i], m_charDictValues[i]);
}

// Fills only the serialised lists and leaves the lookup dictionary empty. InitDictionary must run
// afterwards before Find can see these characters.
void FontData::SetDictionary(const BXDictionary<int32_t, FontChar>& letters) {
    m_charDictKeys.clear();
    m_charDictValues.clear();
    m_charDict.Clear();
    for (const auto& [code, letter] : letters) {
        m_charDictKeys.Add(code);
        m_charDictValues.Add(letter);
    }
}

const FontChar* FontData::FindPrepared(char32_t letter) const {
    if (UseDictionary) return m_charDict.Find(int32_t(letter));
    // Null both for codes beyond the end of the list and for gaps in it.
    return letter < Chars.size() && Chars[letter] ? &*Chars[letter] : nullptr;
}

const FontChar& FontData::Find(char32_t letter) {
    if (const FontChar* prepared = FindPrepared(letter)) return *prepared;
    const auto [found, isNew] = m_dynamicChars.try_emplace(letter);
    if (isNew) {
        // Inst() comes first because it initialises the shared font that DFont() returns. Adding
        // more characters later doesn't move this entry, so references to it stay valid.
        found->second = GetFontChar(*Inst().DFont(), m_dFontCharacterSize, m_dFontOffsetY, m_dFontSize, letter);
    }
    return found->second;
}

float FontData::KerningOf(char32_t first, char32_t second) const {
    // The first matching pair wins, and the order of the two characters matters.
    for (const FontKerning& pair : Kerning)
        if (char32_t(pair.First) == first && char32_t(pair.Second) == second) return pair.Amount;
    return 0;
}

FontChar FontData::GetFontChar(const engine::Font& font, float characterSize, float offsetY, int32_t size,
                               char32_t letter) {
    if (!font.Has(letter)) letter = '?';
    FontChar character{.IsDynamic = true};
    const auto found = font.Find(letter, size);
    if (!found) {
        std::string name;
        base::AppendCharacter(name, letter);
        Logger::LogAssert("Dynamic font character info was not found for chat = '" + name + "'"); // meaning "char"
        // This glyph has no area and no advance, so the character takes up no space.
        return character;
    }
    // With a character size of 10 the scale is 0.1, so an advance of 12 pixels becomes 1.2. The
    // offset is added before scaling, so it is in pixels too.
    const float scale = characterSize * 0.01f;
    const auto& [box, uv, advance] = *found;
    character.P0 = {scale * box.Max.X, scale * (offsetY + box.Max.Y)};
    character.P1 = {scale * box.Min.X, scale * (offsetY + box.Min.Y)};
    character.Uv0 = uv.Max;
    character.Uv1 = uv.Min;
    character.Advance = scale * advance;
    return character;
}

}
