#pragma once

#include "base/Enum.h"
#include "engine/render/SpriteShape.h"
#include "engine/ui/Widget.h"

namespace engine {

/// From which edge a picture fills up.
ENUM(FillFrom, int32_t, Left, Right, Bottom, Top)

/// A picture across its rectangle; without one a plain surface.
class Image : public Widget {
public:
    base::Ref<engine::Sprite> Sprite;
    bool KeepsAspect = false;
    float Fill = 1; // how much of it is shown, 0 to 1
    engine::FillFrom FillFrom{};

    /// As large as the sprite is in the scene.
    SizeWish WishFor(int axis, float width) const override;
    void Draw(DrawList& list, const Affine& toWorld, const Rect& area, float opacity) const override;
    RECORD(Image)

private:
    Rect PartShown() const;

    mutable DrawnSprite m_drawn;
};

}
