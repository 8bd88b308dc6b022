#pragma once

#include "base/Bytes.h"
#include "core/math/SmallVectors.h"

namespace engine {

/// Pixels of 4 bytes each: red, green, blue and opacity. The lowest row comes first.
struct Picture {
    static constexpr int32_t MaxSide = 8192;

    Vector2i Size;
    base::Bytes Pixels;

    /// Reads PNG and JPEG, which may come from anybody. Throws FormatException for anything else, and for a picture
    /// with a side longer than MaxSide.
    static Picture FromFile(base::ByteView content);
};

}
