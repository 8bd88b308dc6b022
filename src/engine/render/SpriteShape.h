#pragma once

#include "engine/render/DrawList.h"
#include "engine/resources/Sprite.h"

namespace engine {

/// Draws a sprite across a rectangle. Where it has borders, these keep their size and the rest stretches.
/// `pixelsPerUnit` tells how large the borders are in the object's space.
void AddSprite(DrawList& list, const Affine& toWorld, const Rect& place, const Sprite& sprite, const Tint& tint,
               float pixelsPerUnit);
/// A line around it, as wide as around everything that is highlighted: its outline, moved a little to all sides. Drawn
/// before the sprite.
void AddSpriteLine(DrawList& list, const Affine& toWorld, const Rect& place, const Sprite& sprite, Color color,
                   float pixelsPerUnit);
/// The same as AddSprite without regard to borders, and only a part of it: from 0 to 1, as of the rectangle so of the
/// picture.
void AddSpritePart(DrawList& list, const Affine& toWorld, const Rect& place, const Sprite& sprite, const Tint& tint,
                   const Rect& part);

}
