/*
 * Lays out list items either by stacking them through the list's own routine or by tiling them
 * inside a frame. The tile layout filters the items, finds the frame's left and right edges in
 * world space, then walks the items once. It carries along the last item's centre and half size,
 * so each new item goes beside its neighbour or opens a new row or column.
 */
#include "ui/lists/ScrollItemPositionGetter.h"

#include "base/Describe.h"
#include "engine/render/FlatLook.h"
#include "engine/ui/Rectangle.h"
#include "ui/lists/UIScrollList.h"

namespace ZR_Client::UI::Common {

DESCRIBE(ScrollItemPositionGetterBase, Base<engine::Component>)
DESCRIBE(ScrollItemPositionGetterSimple, Base<ScrollItemPositionGetterBase>)
DESCRIBE(ScrollListItemPositionTile::Frame, X, Y, Width, Height)
DESCRIBE(ScrollListItemPositionTile, Base<ScrollItemPositionGetterBase>, m_offsetBetweenItems, m_boundsRect)

void ScrollItemPositionGetterSimple::UpdateItemsPositions(const Items& items, Axes axes, Vector3f rootPosition,
                                                          Vector3f, float itemsOffset) {
    constexpr bool IncludesInactive = true;
    UIScrollList::StackItems(items, IncludesInactive, axes, rootPosition, itemsOffset);
}

std::pair<float, float> ScrollListItemPositionTile::Sides(Vector3f rootPosition, Vector3f rootScale) const {
    // A width of 0 selects the object's own rectangle. Without one, both edges coincide, so in row
    // mode items of normal size each get a row of their own.
    const auto rectangle = m_boundsRect.Width == 0 ? GetObject().Get<engine::Rectangle>() : nullptr;
    if (!rectangle) {
        const float left = m_boundsRect.X + rootPosition.X;
        return {left, left + m_boundsRect.Width * rootScale.X};
    }
    // The world transform already contains the scale, so rootScale and the frame's X play no part
    // here.
    const engine::Bounds box = engine::BoxOf(GetObject().ToWorld(), rectangle->Area());
    return {box.Min().X, box.Max().X};
}

/// An item that would end exactly at the edge of the frame starts a new row or column.
void ScrollListItemPositionTile::UpdateItemsPositions(const Items& items, Axes axes, Vector3f rootPosition,
                                                      Vector3f rootScale, float itemsOffset) {
    const Items shownItems = GetFilteredList(items);
    if (shownItems.empty()) return;
    const auto [left, right] = Sides(rootPosition, rootScale);
    const float top = m_boundsRect.Y + rootPosition.Y, bottom = top - m_boundsRect.Height * rootScale.Y;
    const float gap = m_offsetBetweenItems;
    // `last` and `next` are half the sizes of neighbouring items.
    Vector3f last = ItemOf(shownItems[0]).Bounds().Extents;
    // Positions are item centres and Y grows upwards. The first item isn't tested for fit, so even
    // one wider than the frame starts in the corner.
    Vector3f position{left + last.X, top - last.Y, rootPosition.Z};
    ItemOf(shownItems[0]).SetPositionInContent(position);
    for (int32_t i = 1; i < shownItems.Count(); ++i) {
        const Vector3f next = ItemOf(shownItems[i]).Bounds().Extents;
        if (axes == Axes::YAxis) {
            // With left 0, right 10, gap 1 and half widths of 2, the second item needs 2 + 1 + 2 +
            // 4 = 9 and goes to X 7; the third needs 14 and wraps to X 2.
            if (right > position.X + gap + last.X + 2 * next.X)
                position.X += last.X + gap + next.X;
            else
                position = {left + next.X, position.Y - (last.Y + itemsOffset + next.Y), position.Z};
        } else {
            if (bottom < position.Y - (gap + last.Y + 2 * next.Y))
                position.Y -= last.Y + gap + next.Y;
            else
                position = {position.X + last.X + itemsOffset + next.X, top - next.Y, position.Z};
        }
        ItemOf(shownItems[i]).SetPositionInContent(position);
        last = next;
    }
}

}
