#pragma once

#include "base/Enum.h"

/// Screens of the village have a part on each side, and so do the scenes behind them.
ENUM(PanelSide, int32_t, Left, Right)

constexpr PanelSide Opposite(PanelSide side) { return side == PanelSide::Right ? PanelSide::Left : PanelSide::Right; }
