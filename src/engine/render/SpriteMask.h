#pragma once

#include "base/Enum.h"
#include "engine/assets/Sprite.h"
#include "engine/scene/Component.h"

namespace engine {

class DrawList;

/// Where a sprite is visible in relation to the masks of the scene.
ENUM(MaskMode, int32_t, None, Inside, Outside)

/// Masks other sprites: those that use masks are only visible inside the rectangle of the mask's sprite, or only
/// outside it. If several masks apply, the one that was enabled first is used.
class SpriteMask final : public Component {
public:
    base::Ref<engine::Sprite> Sprite;
    /// The mask applies to sprites of its sorting layer with an order in this range. If both numbers are equal, it
    /// applies to all sprites in all layers.
    int32_t BackOrder = 0, FrontOrder = 0;
    std::string SortingLayer; // empty: the first

    /// Calls `draw` for each visible rectangle, and clips everything outside it.
    static void Draw(DrawList& list, MaskMode mode, const std::string& sortingLayer, int32_t order,
                     const std::function<void()>& draw);
    RECORD(SpriteMask)

private:
    void OnEngineEnabled() final { s_masks.push_back(this); }
    void OnEngineDisabled() final { std::erase(s_masks, this); }
    bool AppliesTo(const std::string& sortingLayer, int32_t order) const;

    static inline std::vector<SpriteMask*> s_masks;
};

}
