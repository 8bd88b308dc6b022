#pragma once

#include "engine/render/DrawList.h"
#include "engine/render/Material.h"
#include "engine/scene/Bounds.h"

namespace engine {

/// The colours of something flat, from its own colour, its material and what its property block changes in that.
Tint TintOf(Color color, const Material* material, const PropertyBlock& block = {});

/// The box in the world around a rectangle.
Bounds BoxOf(const Affine& toWorld, const Rect& place);

}
