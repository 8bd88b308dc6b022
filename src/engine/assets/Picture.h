#pragma once

#include "base/Bytes.h"
#include "core/math/SmallVectors.h"

namespace engine {

struct Picture {
    static constexpr int32_t MaxSide = 8192;
    struct Pixel {
        uint8_t Red, Green, Blue, Opacity;
        bool operator==(const Pixel&) const = default;
    };

    Vector2i Size;
    std::vector<Pixel> Pixels; // row by row, the lowest first
    /// What its maker wrote into a PNG file, by name: "Border" and "PixelsPerUnit" of a sprite.
    std::map<std::string, std::string> Notes;

    /// Reads PNG and JPEG, which may come from anybody. Throws FormatException for anything else, and for a picture
    /// with a side longer than MaxSide.
    static Picture FromFile(base::ByteView content);
};

}
