#include "engine/render/SpriteShape.h"

namespace engine {

namespace {
/// Of the sprite, in shares of its texture.
Rect PartOf(const Sprite& sprite) {
    const Vector2i all = sprite.Texture->Size();
    const auto share = [&](int32_t x, int32_t y) { return Vector2f{float(x) / all.X, float(y) / all.Y}; };
    return {share(sprite.Corner.X, sprite.Corner.Y),
            share(sprite.Corner.X + sprite.Size.X, sprite.Corner.Y + sprite.Size.Y)};
}

/// Where one side is cut: places, and the same in shares of the sprite.
struct Cuts {
    std::array<float, 4> Places, Shares;
};
Cuts CutsFor(float min, float max, int32_t lower, int32_t upper, int32_t size, float pixelsPerUnit) {
    // Borders that don't fit become smaller together.
    const float wanted = (lower + upper) / pixelsPerUnit;
    const float scale = wanted > max - min ? (max - min) / wanted / pixelsPerUnit : 1 / pixelsPerUnit;
    return {{min, min + lower * scale, max - upper * scale, max}, {0, float(lower) / size, 1 - float(upper) / size, 1}};
}
}

void AddSpritePart(DrawList& list, const Affine& toWorld, const Rect& place, const Sprite& sprite, const Tint& tint,
                   const Rect& part) {
    if (!sprite.Texture || sprite.Size.X <= 0 || sprite.Size.Y <= 0) return;
    const Rect own = PartOf(sprite);
    const auto inside = [&](const Rect& rect) {
        return Rect{rect.At(part.Min.X, part.Min.Y), rect.At(part.Max.X, part.Max.Y)};
    };
    list.AddPicture(toWorld, inside(place), *sprite.Texture, inside(own), tint);
}

void AddSprite(DrawList& list, const Affine& toWorld, const Rect& place, const Sprite& sprite, const Tint& tint,
               float pixelsPerUnit) {
    const Vector2i lower = sprite.LowerBorder, upper = sprite.UpperBorder;
    if (lower == Vector2i() && upper == Vector2i())
        return AddSpritePart(list, toWorld, place, sprite, tint, {{0, 0}, {1, 1}});
    if (!sprite.Texture || sprite.Size.X <= 0 || sprite.Size.Y <= 0) return;

    const Rect own = PartOf(sprite);
    const Cuts x = CutsFor(place.Min.X, place.Max.X, lower.X, upper.X, sprite.Size.X, pixelsPerUnit);
    const Cuts y = CutsFor(place.Min.Y, place.Max.Y, lower.Y, upper.Y, sprite.Size.Y, pixelsPerUnit);
    for (int row = 0; row < 3; ++row) {
        for (int column = 0; column < 3; ++column) {
            const Rect piece{{x.Places[column], y.Places[row]}, {x.Places[column + 1], y.Places[row + 1]}};
            if (piece.Max.X <= piece.Min.X || piece.Max.Y <= piece.Min.Y) continue;
            const Rect part{own.At(x.Shares[column], y.Shares[row]), own.At(x.Shares[column + 1], y.Shares[row + 1])};
            list.AddPicture(toWorld, piece, *sprite.Texture, part, tint);
        }
    }
}

}
