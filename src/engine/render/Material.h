#pragma once

#include "core/collections/BXDictionary.h"
#include "engine/render/Shader.h"

namespace engine {

/// Defines how something is drawn: a shader and its values. Renderers can share a material and override single values
/// in their PropertyBlock. Designers write it as a file:
///
///     { "type": "Material", "Shader": "Sprites/Default", "Numbers": { "_Desaturation": 1 },
///       "Colors": { "_TintColor": [1, 0, 0, 1] }, "Textures": { "_MainTex": "res:gui/glow" } }
class Material final : public Asset {
public:
    Material() = default;
    /// Throws ArgumentException for an unknown shader, as SetShader does.
    explicit Material(std::string_view shader) { SetShader(std::string(shader)); }

    const engine::Shader& GetShader() const noexcept { return *m_shader; }
    std::string Shader() const { return std::string(m_shader->Name); }
    void SetShader(std::string name);

    /// True if the material sets the property or the shader defines it.
    bool HasProperty(PropertyBlock::Key key) const;
    /// Return the value set here, or else the shader's default. For unknown properties: 0, white or null.
    float Number(PropertyBlock::Key key) const { return Get<float>(key); }
    Color ColorOf(PropertyBlock::Key key) const { return Get<Color>(key); }
    base::Ref<Texture> TextureOf(PropertyBlock::Key key) const { return Get<base::Ref<Texture>>(key); }
    void SetNumber(PropertyBlock::Key key, float number) { Values.SetNumber(key, number); }
    void SetColor(PropertyBlock::Key key, Color color) { Values.SetColor(key, color); }
    void SetTexture(PropertyBlock::Key key, base::Ref<Texture> texture) { Values.SetTexture(key, std::move(texture)); }

    PropertyBlock Values;
    RECORD(Material)

private:
    template <class T> T Get(PropertyBlock::Key key) const;
    template <class T> BXDictionary<std::string, T> GetValues() const;
    template <class T> void SetValues(const BXDictionary<std::string, T>& values);

    // The values as they are stored in material files.
    BXDictionary<std::string, float> Numbers() const;
    void SetNumbers(BXDictionary<std::string, float> numbers);
    BXDictionary<std::string, Color> Colors() const;
    void SetColors(BXDictionary<std::string, Color> colors);
    BXDictionary<std::string, base::Ref<Texture>> Textures() const;
    void SetTextures(BXDictionary<std::string, base::Ref<Texture>> textures);

    const engine::Shader* m_shader = engine::Shader::Find("Sprites/Default");
};

}
