/*
 * Tracks the free space of a page as overlapping rectangles, each as large as possible. Find only
 * proposes a corner; the space is taken once Reserve gets the area, which it cuts out of each box
 * that overlaps it.
 */
#include "engine/render/AtlasSpace.h"

#include <algorithm>

namespace engine {

using Box = AtlasSpace::Box;

static bool Contains(const Box& outer, const Box& inner) {
    return outer.Min.X <= inner.Min.X && outer.Min.Y <= inner.Min.Y && inner.Max.X <= outer.Max.X &&
           inner.Max.Y <= outer.Max.Y;
}
// Boxes that only share an edge don't overlap, so neighbouring areas can touch.
static bool Overlap(const Box& a, const Box& b) {
    return a.Min.X < b.Max.X && b.Min.X < a.Max.X && a.Min.Y < b.Max.Y && b.Min.Y < a.Max.Y;
}

/// Chooses the box that fits best, to keep large ones intact.
std::optional<Vector2i> AtlasSpace::Find(Vector2i size) const {
    std::optional<Vector2i> corner;
    int32_t leastSpare = std::numeric_limits<int32_t>::max();
    for (const Box& box : m_boxes) {
        const int32_t spareWidth = box.Max.X - box.Min.X - size.X, spareHeight = box.Max.Y - box.Min.Y - size.Y;
        // The tighter side decides: for 10 x 10, a box of 12 x 40 spares 2 and beats one of 15 x
        // 15, which spares 5.
        if (std::min(spareWidth, spareHeight) < 0 || std::min(spareWidth, spareHeight) >= leastSpare) continue;
        leastSpare = std::min(spareWidth, spareHeight);
        corner = box.Min;
    }
    return corner;
}

void AtlasSpace::Reserve(const Box& area) {
    std::vector<Box> remainders;
    std::erase_if(m_boxes, [&](const Box& box) {
        if (!Overlap(box, area)) return false;
        // Each side keeps its full strip. Reserving 30 x 20 at the corner of a 100 x 100 page
        // leaves 70 x 100 and 100 x 80, which overlap.
        if (box.Min.X < area.Min.X) remainders.push_back({box.Min, {area.Min.X, box.Max.Y}});
        if (box.Min.Y < area.Min.Y) remainders.push_back({box.Min, {box.Max.X, area.Min.Y}});
        if (area.Max.X < box.Max.X) remainders.push_back({{area.Max.X, box.Min.Y}, box.Max});
        if (area.Max.Y < box.Max.Y) remainders.push_back({{box.Min.X, area.Max.Y}, box.Max});
        return true;
    });
    for (const Box& remainder : remainders) {
        // Drops boxes that lie within another, including equal ones, so that only maximal ones
        // remain.
        if (std::ranges::any_of(m_boxes, [&](const Box& box) { return Contains(box, remainder); })) continue;
        std::erase_if(m_boxes, [&](const Box& box) { return Contains(remainder, box); });
        m_boxes.push_back(remainder);
    }
}

}
