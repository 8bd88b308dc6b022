/*
 * Looks up shader properties by key and converts them to and from the form of material files. In
 * memory, numbers, colours and textures share one block; in files, each type has its own
 * dictionary. Lookups fall back from the block to the shader's defaults.
 */
#include "engine/render/Material.h"

#include "base/Describe.h"
#include "base/Errors.h"

namespace engine {

DESCRIBE(Material, Base<Asset>, PROPERTY(Shader), PROPERTY(Numbers), PROPERTY(Colors), PROPERTY(Textures))

void Material::SetShader(std::string name) {
    const engine::Shader* shader = engine::Shader::Find(name);
    // Tested before the assignment, so a failed call keeps the previous shader and m_shader
    // doesn't become null here.
    if (!shader) throw base::ArgumentException("There is no shader \"" + name + "\".");
    m_shader = shader;
}

// Ignores the type: a key that holds a colour counts, though Number would return 0 for it.
bool Material::HasProperty(PropertyBlock::Key key) const {
    return std::ranges::count(m_shader->Properties, key, &Shader::Property::Key) > 0 ||
           std::ranges::count(Values.Entries(), key, &PropertyBlock::Entry::Key) > 0;
}

template <class T> T Material::Get(PropertyBlock::Key key) const {
    if (const T* value = Values.Find<T>(key)) return *value;
    for (const Shader::Property& property : m_shader->Properties)
        if (const T* value = std::get_if<T>(&property.Default); value && property.Key == key) return *value;
    return T();
}

// The header's inline getters call Get from other source files, which can't see its body, so the
// three types are instantiated here.
template float Material::Get(PropertyBlock::Key key) const;
template Color Material::Get(PropertyBlock::Key key) const;
template base::Ref<Texture> Material::Get(PropertyBlock::Key key) const;

// ---- Material files

template <class T> BXDictionary<std::string, T> Material::GetValues() const {
    BXDictionary<std::string, T> values;
    for (const PropertyBlock::Entry& entry : Values.Entries())
        if (const T* value = std::get_if<T>(&entry.Value)) values.Add(entry.Key.Name(), *value);
    return values;
}
template <class T> void Material::SetValues(const BXDictionary<std::string, T>& values) {
    // Doesn't clear Values first, since the setters for all three types fill the same block and
    // would erase each other's entries.
    for (const auto& [name, value] : values) Values.Set(std::string_view(name), value);
}

BXDictionary<std::string, float> Material::Numbers() const { return GetValues<float>(); }
void Material::SetNumbers(BXDictionary<std::string, float> numbers) { SetValues(numbers); }
BXDictionary<std::string, Color> Material::Colors() const { return GetValues<Color>(); }
void Material::SetColors(BXDictionary<std::string, Color> colors) { SetValues(colors); }
BXDictionary<std::string, base::Ref<Texture>> Material::Textures() const { return GetValues<base::Ref<Texture>>(); }
void Material::SetTextures(BXDictionary<std::string, base::Ref<Texture>> textures) { SetValues(textures); }

}
