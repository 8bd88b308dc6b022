#pragma once

#include "engine/render/Rect.h"

#include <span>

/// Whether a place on the screen has a height, and covers a part of another.
bool Cover(const engine::Rect& a, const engine::Rect& b);

/// Moves places on the screen up, as far as they would cover one of those before them. One that came far from where it
/// belongs is left out, and so has no size: nobody would know whose it is.
void KeepApart(std::span<engine::Rect> places);
