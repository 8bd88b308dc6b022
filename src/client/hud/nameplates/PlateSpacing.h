#pragma once

#include "engine/render/Rect.h"

#include <span>

/// True if a health bar with the area `a` overlaps the area `b`. If `a` is empty, the bar is hidden and overlaps
/// nothing.
bool Overlaps(const engine::Rect& a, const engine::Rect& b);

/// Moves each health bar's area up on the screen until it doesn't overlap any of those before it. An area that would
/// move too far becomes empty, which hides the bar: players couldn't tell which character it belongs to.
void KeepApart(std::span<engine::Rect> areas);
