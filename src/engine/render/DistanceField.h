#pragma once

#include "engine/render/Font.h"

namespace engine {

/// Converts a glyph to a signed distance field of half its resolution, which can be drawn at any size. The values are
/// 128 on the edge of the glyph, higher inside, and reach 1 or 255 at a distance of `spread` pixels of the field. The
/// field has a margin of the same width around the glyph.
Font::Coverage ToDistances(const Font::Coverage& glyph, int32_t spread);

}
