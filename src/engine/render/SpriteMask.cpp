/*
 * Restricts the drawing of a sprite to the inside or the outside of a mask's rectangle. Enabled
 * masks register themselves in a shared list, and Draw takes the first one that applies to the
 * sprite's layer and order. It then runs the caller's `draw` once for each clip rectangle, so the
 * callback must bear being called several times.
 */
#include "engine/render/SpriteMask.h"

#include "base/Describe.h"
#include "engine/render/DrawList.h"
#include "engine/scene/Layers.h"
#include "engine/scene/SceneObject.h"

namespace engine {

DESCRIBE(SpriteMask, Base<Component>, Sprite, BackOrder, FrontOrder, SortingLayer)

bool SpriteMask::AppliesTo(const std::string& sortingLayer, int32_t order) const {
    if (!Sprite) return false;
    if (BackOrder == FrontOrder) return true; // no range is set
    const std::string& layer = SortingLayer.empty() ? SortingLayers::All()[0] : SortingLayer;
    return layer == sortingLayer && order >= BackOrder && order <= FrontOrder;
}

void SpriteMask::Draw(DrawList& list, MaskMode mode, const std::string& sortingLayer, int32_t order,
                      const std::function<void()>& draw) {
    const auto mask = std::ranges::find_if(
        s_masks, [&](const SpriteMask* candidate) { return candidate->AppliesTo(sortingLayer, order); });
    if (mode == MaskMode::None || mask == s_masks.end()) {
        // Without a mask that applies, nothing is inside, so such sprites vanish, while all others
        // are drawn unclipped.
        if (mode != MaskMode::Inside) draw();
        return;
    }
    // AppliesTo has already rejected masks without a sprite.
    const engine::Sprite& sprite = *(*mask)->Sprite;
    const Vector2f size{float(sprite.Size.X) / sprite.PixelsPerUnit, float(sprite.Size.Y) / sprite.PixelsPerUnit};
    const Vector2f min{-size.X * sprite.Pivot.X, -size.Y * sprite.Pivot.Y}, max{min.X + size.X, min.Y + size.Y};
    const auto drawIn = [&](const Rect& area) {
        list.BeginClip((*mask)->GetObject().ToWorld(), area);
        draw();
        list.EndClip();
    };
    if (mode == MaskMode::Inside) return drawIn({min, max});
    constexpr float Far = 10000;
    // Four rectangles surround the mask. The left and right ones have full height, the other two
    // only span the mask's width. As they don't overlap, no translucent pixel is blended twice.
    drawIn({{-Far, -Far}, {min.X, Far}});
    drawIn({{max.X, -Far}, {Far, Far}});
    drawIn({{min.X, -Far}, {max.X, min.Y}});
    drawIn({{min.X, max.Y}, {max.X, Far}});
}

}
