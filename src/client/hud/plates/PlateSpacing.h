#pragma once

#include "engine/render/Rect.h"

#include <span>

/// Moves places on the screen up, as far as they would cover one of those before them.
void KeepApart(std::span<engine::Rect> places);
