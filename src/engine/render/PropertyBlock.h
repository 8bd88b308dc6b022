#pragma once

#include "engine/assets/Texture.h"
#include "engine/scene/Color.h"

#include <string_view>
#include <variant>

namespace engine {

/// Values that shaders read, each by its name: "_Desaturation". Where the same ones are set again and again, look up
/// the number of the name once. A renderer's own block changes how it looks without a material of its own:
///
///     renderer.Block().SetNumber("_Desaturation", 1);
class PropertyBlock {
public:
    class Key {
    public:
        Key(const char* name) : Key(std::string_view(name)) {}
        Key(std::string_view name);
        explicit constexpr Key(int32_t number) : Number(number) {}
        const std::string& Name() const;
        bool operator==(const Key&) const = default;

        int32_t Number; // the same until the program ends
    };
    /// Four numbers without a name of their own are a colour too.
    using Value = std::variant<float, Color, base::Ref<Texture>>;
    struct Entry {
        PropertyBlock::Key Key;
        PropertyBlock::Value Value;
    };

    /// Null when it isn't set, or is of another kind.
    template <class T> const T* Find(Key key) const {
        for (const Entry& entry : m_entries)
            if (entry.Key == key) return std::get_if<T>(&entry.Value);
        return nullptr;
    }
    void Set(Key key, Value value);
    void SetNumber(Key key, float number) { Set(key, number); }
    void SetColor(Key key, Color color) { Set(key, color); }
    void SetTexture(Key key, base::Ref<Texture> texture) { Set(key, std::move(texture)); }
    void Remove(Key key);
    void Clear() { m_entries.clear(); }
    bool IsEmpty() const noexcept { return m_entries.empty(); }
    const std::vector<Entry>& Entries() const noexcept { return m_entries; }

private:
    std::vector<Entry> m_entries;
};

}
