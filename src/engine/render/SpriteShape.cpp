#include "engine/render/SpriteShape.h"

#include "engine/render/Renderer.h"

namespace engine {

namespace {
/// Of the sprite, in shares of its texture.
Rect PartOf(const Sprite& sprite) {
    const Vector2i all = sprite.Texture->Size();
    const auto share = [&](int32_t x, int32_t y) { return Vector2f{float(x) / all.X, float(y) / all.Y}; };
    return {share(sprite.Corner.X, sprite.Corner.Y),
            share(sprite.Corner.X + sprite.Size.X, sprite.Corner.Y + sprite.Size.Y)};
}

using Cut = DrawList::Cut;

/// How large a pixel of the borders is. Where one side is too short for them, all become smaller, since corners that
/// are squeezed in one direction only lose their shape.
float BorderScale(const Sprite& sprite, Vector2f size, float pixelsPerUnit) {
    float scale = 1 / pixelsPerUnit;
    const auto fit = [&](float side, int32_t border) {
        if (border > 0) scale = std::min(scale, side / float(border));
    };
    fit(size.X, sprite.LowerBorder.X + sprite.UpperBorder.X);
    fit(size.Y, sprite.LowerBorder.Y + sprite.UpperBorder.Y);
    return scale;
}

/// Where one side is cut. `begin` and `end` are shares of the texture.
std::array<Cut, 4> CutsFor(float min, float max, float begin, float end, int32_t lower, int32_t upper, int32_t size,
                           float scale) {
    const float perPixel = (end - begin) / float(size);
    return {{{min, begin},
             {min + lower * scale, begin + lower * perPixel},
             {max - upper * scale, end - upper * perPixel},
             {max, end}}};
}
}

void AddSpritePart(DrawList& list, const Affine& toWorld, const Rect& place, const Sprite& sprite, const Tint& tint,
                   const Rect& part) {
    if (!sprite.Texture || sprite.Size.X <= 0 || sprite.Size.Y <= 0) return;
    const Rect own = PartOf(sprite);
    const Vector2f from = place.At(part.Min.X, part.Min.Y), to = place.At(part.Max.X, part.Max.Y);
    const Vector2f begin = own.At(part.Min.X, part.Min.Y), end = own.At(part.Max.X, part.Max.Y);
    const Cut columns[] = {{from.X, begin.X}, {to.X, end.X}}, rows[] = {{from.Y, begin.Y}, {to.Y, end.Y}};
    list.AddPicture(toWorld, *sprite.Texture, columns, rows, tint);
}

void AddSprite(DrawList& list, const Affine& toWorld, const Rect& place, const Sprite& sprite, const Tint& tint,
               float pixelsPerUnit) {
    const Vector2i lower = sprite.LowerBorder, upper = sprite.UpperBorder;
    if (lower == Vector2i() && upper == Vector2i())
        return AddSpritePart(list, toWorld, place, sprite, tint, {{0, 0}, {1, 1}});
    if (!sprite.Texture || sprite.Size.X <= 0 || sprite.Size.Y <= 0) return;
    const Rect own = PartOf(sprite);
    const float scale = BorderScale(sprite, place.Size(), pixelsPerUnit);
    list.AddPicture(toWorld, *sprite.Texture,
                    CutsFor(place.Min.X, place.Max.X, own.Min.X, own.Max.X, lower.X, upper.X, sprite.Size.X, scale),
                    CutsFor(place.Min.Y, place.Max.Y, own.Min.Y, own.Max.Y, lower.Y, upper.Y, sprite.Size.Y, scale),
                    tint);
}

void AddSpriteLine(DrawList& list, const Affine& toWorld, const Rect& place, const Sprite& sprite, Color color,
                   float pixelsPerUnit) {
    constexpr int Ways = 12;
    const float width = Renderer::Line::Width * list.PixelsOfPicture().SizeAt(toWorld.Origin);
    for (int i = 0; i < Ways; ++i) {
        const float angle = float(i) * 2 * std::numbers::pi_v<float> / Ways;
        Affine moved = toWorld;
        moved.Origin += (list.Facing().Right * std::cos(angle) + list.Facing().Up * std::sin(angle)) * width;
        AddSprite(list, moved, place, sprite, {.Color = color, .IsFlat = true}, pixelsPerUnit);
    }
}

}
