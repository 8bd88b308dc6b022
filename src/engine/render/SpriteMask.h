#pragma once

#include "base/Enum.h"
#include "engine/assets/Sprite.h"
#include "engine/scene/Component.h"

namespace engine {

class DrawList;

/// Where a sprite shows, as far as the masks of the scene go.
ENUM(MaskMode, int32_t, None, Inside, Outside)

/// A window for sprites that heed masks: they show only in the rectangle of its sprite, or only around it. Of several,
/// the first counts.
class SpriteMask final : public Component {
public:
    base::Ref<engine::Sprite> Sprite;
    /// It counts for sprites of its own sorting layer and these orders. Equal: for all.
    int32_t BackOrder = 0, FrontOrder = 0;
    std::string SortingLayer; // empty: the first

    /// Calls `draw`, with all cut off that doesn't show.
    static void Draw(DrawList& list, MaskMode mode, const std::string& sortingLayer, int32_t order,
                     const std::function<void()>& draw);
    RECORD(SpriteMask)

private:
    void OnEngineEnabled() final { s_all.push_back(this); }
    void OnEngineDisabled() final { std::erase(s_all, this); }
    bool CountsFor(const std::string& sortingLayer, int32_t order) const;

    static inline std::vector<SpriteMask*> s_all;
};

}
