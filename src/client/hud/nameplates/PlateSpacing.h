#pragma once

#include "engine/render/Rect.h"

#include <span>

/// True if `a` has a height and overlaps `b`.
bool Overlaps(const engine::Rect& a, const engine::Rect& b);

/// Moves each rectangle up on the screen until it doesn't overlap any of those before it. A rectangle that would move
/// too far gets an empty size, since players couldn't tell what it belongs to.
void KeepApart(std::span<engine::Rect> areas);
