#pragma once

#include "engine/render/Rect.h"

#include <span>

/// True if the areas overlap. An empty `a` overlaps nothing, because its health bar is hidden.
bool Overlaps(const engine::Rect& a, const engine::Rect& b);

/// Moves each health bar's area up on the screen until it doesn't overlap any of those before it. An area that would
/// move too far becomes empty, which hides the bar: players couldn't tell which character it belongs to.
void KeepApart(std::span<engine::Rect> areas);
