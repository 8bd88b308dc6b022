#pragma once

#include "engine/assets/Picture.h"

namespace engine {

/// A picture that is only shown small, whoever has sent it: it is made smaller until no side has more than `side`
/// pixels. Throws FormatException for what Picture::FromFile wouldn't read, and when a side has more than `longest`,
/// before memory is taken for it.
Picture ReadThumbnail(base::ByteView content, int32_t side, int32_t longest);

}
