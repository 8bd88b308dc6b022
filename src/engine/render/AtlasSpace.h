#pragma once

#include "core/math/SmallVectors.h"

#include <optional>
#include <vector>

namespace engine {

/// The free space of an atlas page. Areas can't be freed: when textures were removed, start again with an empty page.
class AtlasSpace {
public:
    struct Box {
        Vector2i Min, Max;
    };
    explicit AtlasSpace(Vector2i size) : m_boxes{{{0, 0}, size}} {}

    /// Returns the lower left corner of a free area of this size, or nullopt.
    std::optional<Vector2i> Find(Vector2i size) const;
    void Reserve(const Box& area);

private:
    std::vector<Box> m_boxes; // the maximal free rectangles, which may overlap
};

}
