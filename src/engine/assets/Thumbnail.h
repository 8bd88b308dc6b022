#pragma once

#include "engine/assets/Picture.h"

namespace engine {

/// Reads a picture that is only shown at a small size: halves it until no side is longer than `side` pixels. Throws
/// FormatException like Picture::FromFile, and also if a side is longer than `maxSourceSide`. That is checked before
/// memory is allocated, because the picture may come from an untrusted source.
Picture ReadThumbnail(base::ByteView content, int32_t side, int32_t maxSourceSide);

}
