#pragma once

#include "engine/assets/Texture.h"
#include "engine/render/AtlasSpace.h"

namespace engine {

/// Packs the textures of sprites into large atlas pages, so that thousands of sprites need a single draw call. A
/// texture is added when it is first drawn, and removed some time after it was destroyed.
class SpriteAtlas {
public:
    static constexpr int32_t Width = 2048;
    /// The first page is just large enough for a battle. Others are smaller, since even an empty page takes its full
    /// memory.
    static constexpr int32_t HeightOf(int32_t page) { return page == 0 ? 2304 : 512; }
    /// Larger textures are drawn separately: a few of them would fill a page.
    static constexpr int32_t MaxWidth = 1000, MaxHeight = 500, MaxArea = 200'000;
    /// Each texture is also stored at a half and a quarter of its size, as mipmaps. So all positions are multiples of
    /// four pixels, and a border of four pixels repeats the edge of the texture.
    static constexpr int32_t LevelCount = 3, Border = 4;

    struct Place {
        int32_t Page;
        Vector2i Corner; // of the texture, inside the border
    };
    /// Adds the texture if it is new. Returns null for textures that aren't added but drawn separately: large ones and
    /// the targets of cameras.
    const Place* Find(const Texture& texture);

    struct Arrival {
        base::Ref<const Texture> Texture;
        SpriteAtlas::Place Place;
    };
    /// Returns the textures that were added or changed since the last call.
    std::vector<Arrival> PopArrivals() { return std::exchange(m_arrivals, {}); }

private:
    struct Entry {
        base::Weak<const Texture> Texture;
        int32_t Id;
        uint32_t Version;
        Vector2i Size;
        SpriteAtlas::Place Place;
    };

    SpriteAtlas::Place Allocate(Vector2i size);
    void ReleaseUnused();

    std::vector<AtlasSpace> m_pages; // in units of the border's width
    std::vector<Entry> m_entries;    // by Texture::Slot
    std::vector<int32_t> m_freeEntries;
    std::vector<Arrival> m_arrivals;
};

}
