#pragma once

#include "engine/render/Packer.h"
#include "engine/resources/Texture.h"

namespace engine {

/// Puts the pictures of sprites side by side on large sheets, so that thousands of them are drawn in one piece. A
/// picture comes in when it is first drawn, and leaves some time after its texture has gone.
class PictureSheets {
public:
    static constexpr int32_t Side = 2048;    // of a layer
    static constexpr int32_t LayerCount = 2; // of a sheet; a battle fills one
    static constexpr int32_t LargestSide = 1024;
    /// Each picture is also kept at a half and a quarter of its size, for when it is drawn small. So places are
    /// multiples of four pixels, and four pixels around it repeat its edge.
    static constexpr int32_t LevelCount = 3, Border = 4;

    struct Place {
        int32_t Sheet, Layer;
        Vector2i Corner; // the picture's, behind the border
        Vector2i Room;   // with the border, in grains of its width; it may be larger than it needs
    };
    /// None for a texture that is drawn by itself: a large one, or what a camera sees.
    const Place* Find(const Texture& texture);

    struct Arrival {
        base::Ref<const Texture> Texture;
        PictureSheets::Place Place;
    };
    /// Those that came or changed since the last call.
    std::vector<Arrival> TakeArrivals() { return std::exchange(m_arrivals, {}); }

private:
    struct Entry {
        base::Weak<const Texture> Texture;
        int32_t Id;
        uint32_t Version;
        Vector2i Size;
        PictureSheets::Place Place;
    };
    struct Layer {
        std::optional<Packer> Packer; // none: it is empty
        int32_t PictureCount = 0;
    };

    PictureSheets::Place PlaceFor(Vector2i size);
    std::optional<PictureSheets::Place> FindHole(Vector2i room, int32_t mostArea);
    std::optional<PictureSheets::Place> FindRoom(Vector2i room);
    void ForgetGone();

    std::vector<Layer> m_layers;               // those of a sheet follow one another
    std::vector<PictureSheets::Place> m_holes; // that pictures left
    std::vector<Entry> m_entries;              // by Texture::Slot
    std::vector<int32_t> m_freeEntries;
    std::vector<Arrival> m_arrivals;
};

}
