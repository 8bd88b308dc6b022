#pragma once

#include "engine/assets/Sprite.h"
#include "engine/render/FlatLook.h"

namespace engine {

class DrawList;

/// All that the corners of a drawn sprite follow from. It has no gaps, so that two can be compared to the bit.
struct SpriteShape {
    Affine ToWorld;
    Rect Place;
    Rect Part;           // of the rectangle and the picture, from 0 to 1
    float PixelsPerUnit; // 0: without regard to borders
    Vector2i TextureSize, Corner, Size, LowerBorder, UpperBorder;
    PictureLook Look;
};
/// How somebody's sprite was drawn last, for him to keep: as long as it looks the same, it costs next to nothing.
struct DrawnSprite {
    FlatSpot Spot;
    SpriteShape Shape{};
};

/// Draws a sprite across a rectangle. Where it has borders, these keep their size and the rest stretches.
/// `pixelsPerUnit` tells how large the borders are in the object's space.
void AddSprite(DrawList& list, const Affine& toWorld, const Rect& place, const Sprite& sprite, const Tint& tint,
               float pixelsPerUnit, DrawnSprite* last = nullptr);
/// A line around it, as wide as around everything that is highlighted: its outline, moved a little to all sides. Drawn
/// before the sprite.
void AddSpriteLine(DrawList& list, const Affine& toWorld, const Rect& place, const Sprite& sprite, Color color,
                   float pixelsPerUnit);
/// The same as AddSprite without regard to borders, and only a part of it: from 0 to 1, as of the rectangle so of the
/// picture.
void AddSpritePart(DrawList& list, const Affine& toWorld, const Rect& place, const Sprite& sprite, const Tint& tint,
                   const Rect& part, DrawnSprite* last = nullptr);

}
