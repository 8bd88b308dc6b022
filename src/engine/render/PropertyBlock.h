#pragma once

#include "engine/assets/Texture.h"
#include "engine/scene/Color.h"

#include <string_view>
#include <variant>

namespace engine {

/// Values for shaders, by name, such as "_Desaturation". If you set the same values repeatedly, create their keys once.
/// A renderer's own block changes its look without a separate material:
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

        int32_t Number; // stays the same until the process ends
    };
    /// Vectors of four numbers are stored as colours.
    using Value = std::variant<float, Color, base::Ref<Texture>>;
    struct Entry {
        PropertyBlock::Key Key;
        PropertyBlock::Value Value;
    };

    /// Returns null if the value isn't set or has another type.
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
