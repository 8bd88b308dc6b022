#pragma once

#include "base/Enum.h"

/// The left or right half of a village screen, or of the scene behind it.
ENUM(PanelSide, int32_t, Left, Right)

constexpr PanelSide Opposite(PanelSide side) { return side == PanelSide::Right ? PanelSide::Left : PanelSide::Right; }
