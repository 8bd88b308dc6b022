#pragma once

#include "engine/render/Font.h"

namespace engine {

/// Converts a glyph to a signed distance field, which can be drawn at any size. Pixels are 128 on the edge of the
/// glyph, higher inside, and reach 1 or 255 at a distance of `spread` pixels. The glyph must have twice the resolution
/// of the result. The result is larger than the glyph by the spread on each side.
Font::Coverage ToDistances(const Font::Coverage& glyph, int32_t spread);

}
