#pragma once

#include "engine/assets/Picture.h"

namespace engine {

/// Reads a picture that is only shown at a small size: halves it until no side is longer than `side` pixels. The
/// picture can come from any source: throws FormatException if Picture::FromFile would, and if a side is longer than
/// `maxSourceSide`, before allocating memory for it.
Picture ReadThumbnail(base::ByteView content, int32_t side, int32_t maxSourceSide);

}
