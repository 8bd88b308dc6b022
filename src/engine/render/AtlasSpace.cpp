#include "engine/render/AtlasSpace.h"

#include <algorithm>

namespace engine {

using Box = AtlasSpace::Box;

static bool Contains(const Box& outer, const Box& inner) {
    return outer.Min.X <= inner.Min.X && outer.Min.Y <= inner.Min.Y && inner.Max.X <= outer.Max.X &&
           inner.Max.Y <= outer.Max.Y;
}
static bool Overlap(const Box& a, const Box& b) {
    return a.Min.X < b.Max.X && b.Min.X < a.Max.X && a.Min.Y < b.Max.Y && b.Min.Y < a.Max.Y;
}

/// Chooses the box that fits best, to keep large ones intact.
std::optional<Vector2i> AtlasSpace::Find(Vector2i size) const {
    std::optional<Vector2i> corner;
    int32_t minimum = std::numeric_limits<int32_t>::max();
    for (const Box& box : m_boxes) {
        const int32_t width = box.Max.X - box.Min.X - size.X, height = box.Max.Y - box.Min.Y - size.Y;
        if (std::min(width, height) < 0 || std::min(width, height) >= minimum) continue;
        minimum = std::min(width, height);
        corner = box.Min;
    }
    return corner;
}

void AtlasSpace::Reserve(const Box& taken) {
    std::vector<Box> rests;
    std::erase_if(m_boxes, [&](const Box& box) {
        if (!Overlap(box, taken)) return false;
        if (box.Min.X < taken.Min.X) rests.push_back({box.Min, {taken.Min.X, box.Max.Y}});
        if (box.Min.Y < taken.Min.Y) rests.push_back({box.Min, {box.Max.X, taken.Min.Y}});
        if (taken.Max.X < box.Max.X) rests.push_back({{taken.Max.X, box.Min.Y}, box.Max});
        if (taken.Max.Y < box.Max.Y) rests.push_back({{box.Min.X, taken.Max.Y}, box.Max});
        return true;
    });
    for (const Box& rest : rests) {
        if (std::ranges::any_of(m_boxes, [&](const Box& box) { return Contains(box, rest); })) continue;
        std::erase_if(m_boxes, [&](const Box& box) { return Contains(rest, box); });
        m_boxes.push_back(rest);
    }
}

}
