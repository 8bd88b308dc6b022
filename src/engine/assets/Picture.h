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
    std::vector<Pixel> Pixels; // row by row, from the bottom
    /// Text metadata of a PNG file, by name, such as "Border" and "PixelsPerUnit" of a sprite.
    std::map<std::string, std::string> Metadata;

    /// Reads PNG and JPEG, also from untrusted sources. Throws FormatException for any other format, and for pictures
    /// that can't be read or are too large, for example with a side longer than MaxSide.
    static Picture FromFile(base::ByteView content);
};

}
