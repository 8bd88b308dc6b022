#pragma once

#include "engine/assets/Sprite.h"
#include "engine/render/FlatLook.h"

namespace engine {

class DrawList;

/// Everything that the vertices of a drawn sprite depend on. It has no padding, so that two can be compared bit by bit.
struct SpriteShape {
    Affine ToWorld;
    Rect Area;
    Rect Part;           // the visible part, from 0 to 1, of both the rectangle and the sprite
    float PixelsPerUnit; // 0: ignores borders
    Vector2i TextureSize, Corner, Size, LowerBorder, UpperBorder;
    PictureLook Look;
};
/// How a sprite was drawn in the last frame. The owner of the sprite keeps it: drawing an unchanged sprite costs almost
/// nothing.
struct DrawnSprite {
    DrawnRange Range;
    SpriteShape Shape{};
};

/// Draws a sprite across a rectangle. If it has borders, they keep their size and the rest stretches. `pixelsPerUnit`
/// defines the size of the borders in object space.
void AddSprite(DrawList& list, const Affine& toWorld, const Rect& area, const Sprite& sprite, const Tint& tint,
               float pixelsPerUnit, DrawnSprite* last = nullptr);
/// Draws the outline of a highlighted sprite, by drawing its shape several times with a small offset in all directions.
/// Call it before drawing the sprite itself.
void AddSpriteOutline(DrawList& list, const Affine& toWorld, const Rect& area, const Sprite& sprite, Color color,
                      float pixelsPerUnit);
/// Draws only a part of a sprite, ignoring its borders. The part goes from 0 to 1 and applies to both the rectangle and
/// the sprite.
void AddSpritePart(DrawList& list, const Affine& toWorld, const Rect& area, const Sprite& sprite, const Tint& tint,
                   const Rect& part, DrawnSprite* last = nullptr);

}
