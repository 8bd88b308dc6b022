#pragma once

#include "base/Enum.h"
#include "engine/render/SpriteShape.h"
#include "engine/ui/Widget.h"

namespace engine {

/// The edge from which a picture is filled.
ENUM(FillFrom, int32_t, Left, Right, Bottom, Top)

/// A picture that fills its rectangle, or a plain surface if Sprite is null.
class Image : public Widget {
public:
    base::Ref<engine::Sprite> Sprite;
    bool KeepsAspect = false;
    float Fill = 1; // the visible fraction, from 0 to 1
    engine::FillFrom FillFrom{};

    /// Requests the sprite's own size, which depends on its PixelsPerUnit.
    SizeHint SizeHintFor(int axis, float width) const override;
    void Draw(DrawList& list, const Affine& toWorld, const Rect& area, float opacity) const override;
    RECORD(Image)

private:
    Rect VisiblePart() const;

    mutable DrawnSprite m_drawnSprite;
};

}
