#pragma once

#include "core/math/SmallVectors.h"

#include <optional>
#include <vector>

namespace engine {

/// What is free on a sheet from which pictures go again, in any order.
class FreeRoom {
public:
    struct Box {
        Vector2i Min, Max;
    };
    explicit FreeRoom(Vector2i size) : m_boxes{{{0, 0}, size}} {}

    /// The lower left corner of a place of this size; none when there is no such place.
    std::optional<Vector2i> Find(Vector2i size) const;
    void Take(const Box& taken);

private:
    std::vector<Box> m_boxes; // the largest ones, which may overlap
};

}
