/*
 * Draws a sprite in the scene, tinted, mirrored and masked as its fields demand. Box and Draw
 * derive their geometry from the same two helpers, RectOf and Mirrored, so the bounds match what
 * is drawn. The shape drawn last is kept in m_drawnSprite, which lets an unchanged sprite be drawn
 * cheaply.
 */
#include "engine/render/SpriteRenderer.h"

#include "base/Describe.h"
#include "engine/render/FlatLook.h"
#include "engine/render/SpriteShape.h"
#include "engine/scene/SceneObject.h"

namespace engine {

DESCRIBE(SpriteRenderer, Base<Renderer>, Sprite, Color, FlipX, FlipY, Size, Masked)

/// The rectangle of the sprite, in object space.
static Rect RectOf(const SpriteRenderer& renderer) {
    const Sprite& sprite = *renderer.Sprite;
    // Each side falls back on its own: with a width of 0, 100 pixels at 50 pixels per unit give 2
    // units, even if the height is set.
    const auto side = [&](float size, int32_t pixels) { return size > 0 ? size : pixels / sprite.PixelsPerUnit; };
    const Vector2f size{side(renderer.Size.X, sprite.Size.X), side(renderer.Size.Y, sprite.Size.Y)};
    const Vector2f corner{-size.X * sprite.Pivot.X, -size.Y * sprite.Pivot.Y};
    return {corner, {corner.X + size.X, corner.Y + size.Y}};
}

// Negating an axis mirrors the sprite around the object's origin, which is its pivot and not
// necessarily its centre.
static Affine Mirrored(Affine toWorld, bool flipX, bool flipY) {
    if (flipX) toWorld.X = -toWorld.X;
    if (flipY) toWorld.Y = -toWorld.Y;
    return toWorld;
}

Bounds SpriteRenderer::Box() const {
    const Affine toWorld = Mirrored(GetObject().ToWorld(), FlipX, FlipY);
    // Without a sprite, the box shrinks to a point at the object's position.
    return Sprite ? BoxOf(toWorld, RectOf(*this)) : Bounds{toWorld.Origin, {}};
}

void SpriteRenderer::Draw(DrawList& list) const {
    if (!Sprite) return;
    // SpriteMask may call this several times, once per clip rectangle. The outline comes first so
    // that the sprite covers its inner part.
    const auto draw = [&] {
        const Affine toWorld = Mirrored(GetObject().ToWorld(), FlipX, FlipY);
        if (Highlight) AddSpriteOutline(list, toWorld, RectOf(*this), *Sprite, Highlight->Color, Sprite->PixelsPerUnit);
        AddSprite(list, toWorld, RectOf(*this), *Sprite, TintOf(Color, FirstMaterial(), Block()), Sprite->PixelsPerUnit,
                  &m_drawnSprite);
    };
    if (Masked == MaskMode::None)
        draw();
    else
        SpriteMask::Draw(list, Masked, SortingLayer(), SortingOrder, draw);
}

}
