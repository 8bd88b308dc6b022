#pragma once

#include "engine/render/Rect.h"

#include <span>

/// True if `a` has a height and overlaps `b`.
bool Overlaps(const engine::Rect& a, const engine::Rect& b);

/// Moves rectangles on the screen up, as far as they would overlap one of those before them. A rectangle that would
/// move too far gets no size, since nobody would know what it belongs to.
void KeepApart(std::span<engine::Rect> areas);
