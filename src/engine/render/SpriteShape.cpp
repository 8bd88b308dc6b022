/*
 * Turns sprites into textured grids of a DrawList. Every public function ends in Add, which picks
 * a plain quad or a grid with fixed borders. If the caller passes a DrawnSprite, Add compares the
 * new shape with the stored one and lets the list keep the earlier vertices if nothing changed.
 * Outlines are made of shifted copies of the sprite and use no such memory.
 */
#include "engine/render/SpriteShape.h"

#include "engine/render/DrawList.h"
#include "engine/render/Renderer.h"

namespace engine {

namespace {
constexpr Rect FullRect{{0, 0}, {1, 1}};

/// The rectangle of the sprite, as fractions of its texture.
Rect TexturePartOf(const SpriteShape& sprite) {
    // Divides by the size of the whole texture, since a sprite may be just a section of it: a
    // corner at pixel 64 of 256 becomes 0.25.
    const Vector2i textureSize = sprite.TextureSize;
    const auto toFraction = [&](int32_t x, int32_t y) {
        return Vector2f{float(x) / textureSize.X, float(y) / textureSize.Y};
    };
    return {toFraction(sprite.Corner.X, sprite.Corner.Y),
            toFraction(sprite.Corner.X + sprite.Size.X, sprite.Corner.Y + sprite.Size.Y)};
}

using Cut = DrawList::Cut;

/// The size of a border pixel in object space. If the rectangle is too small for its borders in one direction, they
/// shrink in both, which preserves the shape of the corners.
float BorderScale(const SpriteShape& sprite) {
    // For example, 100 pixels per unit give a scale of 0.01. If borders of 20 + 20 pixels must fit
    // into a width of 0.3, it drops to 0.3 / 40 = 0.0075, for the rows as well. `pixelsPerUnit`
    // must not be 0 here, which Add ensures.
    const Vector2f size = sprite.Area.Size();
    float scale = 1 / sprite.PixelsPerUnit;
    const auto fit = [&](float side, int32_t border) {
        // An axis without borders sets no limit, and skipping it avoids a division by zero.
        if (border > 0) scale = std::min(scale, side / float(border));
    };
    fit(size.X, sprite.LowerBorder.X + sprite.UpperBorder.X);
    fit(size.Y, sprite.LowerBorder.Y + sprite.UpperBorder.Y);
    return scale;
}

/// The cuts along one axis. `begin` and `end` are fractions of the texture.
std::array<Cut, 4> CutsFor(float min, float max, float begin, float end, int32_t lower, int32_t upper, int32_t size,
                           float scale) {
    // Pairs positions with texture fractions. For an area from 0 to 2, a 50-pixel sprite on
    // fractions 0 to 0.5, borders of 10 and a scale of 0.01, the cuts are (0, 0), (0.1, 0.1),
    // (1.9, 0.4) and (2, 0.5). Only the middle stretches.
    const float perPixel = (end - begin) / float(size);
    return {{{min, begin},
             {min + lower * scale, begin + lower * perPixel},
             {max - upper * scale, end - upper * perPixel},
             {max, end}}};
}

// Applies the same fractions to the rectangle and to the texture, so a smaller part crops the
// picture instead of squeezing it. A part up to 0.5 of a 200 wide area ends at 100 and shows half
// of the sprite.
void AddPart(DrawList& list, const SpriteShape& sprite) {
    const Rect texturePart = TexturePartOf(sprite), &area = sprite.Area, &part = sprite.Part;
    const Vector2f from = area.PointAt(part.Min.X, part.Min.Y), to = area.PointAt(part.Max.X, part.Max.Y);
    const Vector2f begin = texturePart.PointAt(part.Min.X, part.Min.Y),
                   end = texturePart.PointAt(part.Max.X, part.Max.Y);
    const Cut columns[] = {{from.X, begin.X}, {to.X, end.X}}, rows[] = {{from.Y, begin.Y}, {to.Y, end.Y}};
    list.AddPicture(sprite.ToWorld, sprite.Look, columns, rows);
}

// Four cuts per axis make nine cells: the corners keep their shape, the edges stretch in one
// direction and the centre in both. `Part` plays no role here, as only whole sprites arrive with
// borders.
void AddWithBorders(DrawList& list, const SpriteShape& sprite) {
    const Vector2i lower = sprite.LowerBorder, upper = sprite.UpperBorder;
    const Rect texturePart = TexturePartOf(sprite), &area = sprite.Area;
    const float scale = BorderScale(sprite);
    list.AddPicture(
        sprite.ToWorld, sprite.Look,
        CutsFor(area.Min.X, area.Max.X, texturePart.Min.X, texturePart.Max.X, lower.X, upper.X, sprite.Size.X, scale),
        CutsFor(area.Min.Y, area.Max.Y, texturePart.Min.Y, texturePart.Max.Y, lower.Y, upper.Y, sprite.Size.Y, scale));
}

void Add(DrawList& list, const Affine& toWorld, const Rect& area, const Sprite& sprite, const Tint& tint,
         const Rect& part, float pixelsPerUnit, DrawnSprite* last) {
    // LookOf needs the texture, and CutsFor divides by the sprite's size.
    if (!sprite.Texture || sprite.Size.X <= 0 || sprite.Size.Y <= 0) return;
    const SpriteShape shape{.ToWorld = toWorld,
                            .Area = area,
                            .Part = part,
                            .PixelsPerUnit = pixelsPerUnit,
                            .TextureSize = sprite.Texture->Size(),
                            .Corner = sprite.Corner,
                            .Size = sprite.Size,
                            .LowerBorder = sprite.LowerBorder,
                            .UpperBorder = sprite.UpperBorder,
                            .Look = list.LookOf(*sprite.Texture, tint)};
    // AddSpritePart passes 0 pixels per unit and therefore always gets the plain quad.
    const bool hasBorders = pixelsPerUnit > 0 && (shape.LowerBorder != Vector2i() || shape.UpperBorder != Vector2i());
    const auto add = [&] { hasBorders ? AddWithBorders(list, shape) : AddPart(list, shape); };
    if (!last) return add();
    // A moving sprite will probably move again, so it isn't worth comparing or keeping more than its position.
    if (std::memcmp(&last->Shape.ToWorld, &toWorld, sizeof toWorld) != 0) {
        // The old range belongs to the former position, so it is dropped. The other stored fields
        // may be outdated now, which does no harm: once the sprite rests, the whole shape is
        // compared.
        last->Shape.ToWorld = toWorld;
        last->Range = {};
        return add();
    }
    // Padding bytes have no defined value and could make equal shapes look different. Whoever adds
    // a field has to adapt the number and keep the struct dense.
    static_assert(sizeof shape == 37 * sizeof(float), "memcmp needs a struct without padding");
    // Compares bits, not values: 0 and -0 count as different, which merely costs a redraw.
    const bool isSame = std::memcmp(&last->Shape, &shape, sizeof shape) == 0;
    if (!isSame) last->Shape = shape;
    list.AddOrKeep(last->Range, isSame, add);
}
}

void AddSpritePart(DrawList& list, const Affine& toWorld, const Rect& area, const Sprite& sprite, const Tint& tint,
                   const Rect& part, DrawnSprite* last) {
    Add(list, toWorld, area, sprite, tint, part, /*pixelsPerUnit*/ 0, last);
}

void AddSprite(DrawList& list, const Affine& toWorld, const Rect& area, const Sprite& sprite, const Tint& tint,
               float pixelsPerUnit, DrawnSprite* last) {
    Add(list, toWorld, area, sprite, tint, FullRect, pixelsPerUnit, last);
}

void AddSpriteOutline(DrawList& list, const Affine& toWorld, const Rect& area, const Sprite& sprite, Color color,
                      float pixelsPerUnit) {
    constexpr int CopyCount = 12;
    // Converts the line width from pixels to world units at the sprite's origin, so the outline
    // looks equally wide at any distance.
    const float width = Renderer::Line::Width * list.PixelScale().SizeAt(toWorld.Origin);
    for (int i = 0; i < CopyCount; ++i) {
        // The copies are 30 degrees apart: number 0 moves to the right, number 3 straight up.
        const float angle = float(i) * 2 * std::numbers::pi_v<float> / CopyCount;
        Affine moved = toWorld;
        // The offset follows the picture's axes rather than the sprite's, so a tilted sprite gets
        // an even outline too.
        moved.Origin += (list.Facing().Right * std::cos(angle) + list.Facing().Up * std::sin(angle)) * width;
        AddSprite(list, moved, area, sprite, {.Color = color, .IsFlat = true}, pixelsPerUnit);
    }
}

}
