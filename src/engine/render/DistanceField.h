#pragma once

#include "engine/render/Font.h"

namespace engine {

/// Makes the picture of a glyph serve all sizes: each pixel tells how far it lies from the glyph's edge, as 128 on the
/// edge, more inside, and 1 or 255 at the distance of `spread` pixels. The glyph is given at twice the size of the
/// result, which is larger by the spread on each side.
Font::Coverage ToDistances(const Font::Coverage& glyph, int32_t spread);

}
