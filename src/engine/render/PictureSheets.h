#pragma once

#include "engine/assets/Texture.h"
#include "engine/render/FreeRoom.h"

namespace engine {

/// Puts the pictures of sprites side by side on large sheets, so that thousands of them are drawn in one piece. A
/// picture comes in when it is first drawn, and leaves some time after its texture has gone.
class PictureSheets {
public:
    static constexpr int32_t Width = 2048;
    /// The first is just enough for a battle. Others are low, since even an empty sheet takes all of its memory.
    static constexpr int32_t HeightOf(int32_t sheet) { return sheet == 0 ? 2304 : 512; }
    /// Few pictures that are larger would fill a sheet, so they are drawn by themselves.
    static constexpr int32_t LargestWidth = 1000, LargestHeight = 500, LargestArea = 200'000;
    /// Each picture is also kept at a half and a quarter of its size, for when it is drawn small. So places are
    /// multiples of four pixels, and four pixels around it repeat its edge.
    static constexpr int32_t LevelCount = 3, Border = 4;

    struct Place {
        int32_t Sheet;
        Vector2i Corner; // the picture's, behind the border
    };
    /// None for a texture that is drawn by itself: a large one, or what a camera sees.
    const Place* Find(const Texture& texture);

    struct Arrival {
        base::Ref<const Texture> Texture;
        PictureSheets::Place Place;
    };
    /// Pictures that came or changed since the last call.
    std::vector<Arrival> TakeArrivals() { return std::exchange(m_arrivals, {}); }

private:
    struct Entry {
        base::Weak<const Texture> Texture;
        int32_t Id;
        uint32_t Version;
        Vector2i Size;
        PictureSheets::Place Place;
    };

    PictureSheets::Place PlaceFor(Vector2i size);
    void ForgetGone();

    std::vector<FreeRoom> m_sheets; // in steps of the border's width
    std::vector<Entry> m_entries;   // by Texture::Slot
    std::vector<int32_t> m_freeEntries;
    std::vector<Arrival> m_arrivals;
};

}
