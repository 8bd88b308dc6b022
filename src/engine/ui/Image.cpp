#include "engine/ui/Image.h"

#include "base/Describe.h"
#include "engine/render/SpriteShape.h"

namespace engine {

DESCRIBE(Image, Base<Widget>, Sprite, KeepsAspect, Fill, FillFrom)

/// A canvas unit is a hundredth of a scene unit, to which Sprite::PixelsPerUnit refers.
static float PixelsPerCanvasUnit(const Sprite& sprite) { return sprite.PixelsPerUnit / 100; }

SizeHint Image::SizeHintFor(int axis, float) const {
    return {0, Sprite ? float(axis == 0 ? Sprite->Size.X : Sprite->Size.Y) / PixelsPerCanvasUnit(*Sprite) : 0, 0};
}

Rect Image::VisiblePart() const {
    switch (FillFrom) {
    case FillFrom::Left: return {{0, 0}, {Fill, 1}};
    case FillFrom::Right: return {{1 - Fill, 0}, {1, 1}};
    case FillFrom::Bottom: return {{0, 0}, {1, Fill}};
    case FillFrom::Top: return {{0, 1 - Fill}, {1, 1}};
    }
    return {{0, 0}, {1, 1}};
}

static Rect WithAspect(const Rect& area, Vector2i picture) {
    const Vector2f size = area.Size();
    const float scale = std::min(size.X / float(picture.X), size.Y / float(picture.Y));
    const Vector2f middle = area.PointAt(0.5f, 0.5f),
                   halfSize{float(picture.X) * scale / 2, float(picture.Y) * scale / 2};
    return {{middle.X - halfSize.X, middle.Y - halfSize.Y}, {middle.X + halfSize.X, middle.Y + halfSize.Y}};
}

void Image::Draw(DrawList& list, const Affine& toWorld, const Rect& area, float opacity) const {
    const Tint tint = TintWith(opacity);
    const engine::Sprite& sprite = Sprite ? *Sprite : *Sprite::White();
    const Rect rect = KeepsAspect && Sprite ? WithAspect(area, sprite.Size) : area;
    static const PropertyBlock::Key outline("_OutlineColor");
    if (const auto* line = Material ? Material->Values.Find<engine::Color>(outline) : nullptr; line && Fill > 0)
        AddSpriteOutline(list, toWorld, rect, sprite, *line, PixelsPerCanvasUnit(sprite));
    if (Fill >= 1)
        AddSprite(list, toWorld, rect, sprite, tint, PixelsPerCanvasUnit(sprite), &m_drawnSprite);
    else if (Fill > 0)
        AddSpritePart(list, toWorld, rect, sprite, tint, VisiblePart(), &m_drawnSprite);
}

}
