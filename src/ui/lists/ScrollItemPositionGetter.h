#pragma once

#include "ui/lists/UIScrollListItem.h"
#include "ui/lists/UIScrollableArea.h"

namespace ZR_Client::UI::Common {

/// The base class for alternative layouts of a ZRScrollList. Inactive items are positioned too.
class ScrollItemPositionGetterBase : public engine::Component {
public:
    using Items = BXList<engine::Handle<UIScrollAreaItem>>;
    using Axes = BX::Core::Engine::UILegacy::Axes;

    /// The root is the object that holds the items. `itemsOffset` is in world units: the gap before each item, or
    /// in a ScrollListItemPositionTile the gap between rows or columns.
    virtual void UpdateItemsPositions(const Items& items, Axes axes, Vector3f rootPosition, Vector3f rootScale,
                                      float itemsOffset) = 0;
    RECORD(ScrollItemPositionGetterBase)

protected:
    static UIScrollListItem& ItemOf(const engine::Handle<UIScrollAreaItem>& item) {
        return static_cast<UIScrollListItem&>(*item);
    }
};

/// Stacks the items one after another.
class ScrollItemPositionGetterSimple final : public ScrollItemPositionGetterBase {
public:
    void UpdateItemsPositions(const Items& items, Axes axes, Vector3f rootPosition, Vector3f rootScale,
                              float itemsOffset) override;
    RECORD(ScrollItemPositionGetterSimple)
};

/// Arranges the items in rows, from left to right and then downwards; with the X axis in columns, from top to bottom
/// and then to the right.
class ScrollListItemPositionTile : public ScrollItemPositionGetterBase {
public:
    /// The area for the items. X and Y are its upper left corner, relative to the root. If the width is 0, the left and
    /// right edges are those of the object's own rectangle.
    struct Frame {
        float X = 0, Y = 0, Width = 0, Height = 0;
        RECORD(Frame)
    };
    const Frame& BoundsRect() const noexcept { return m_boundsRect; }
    void SetBoundsRect(const Frame& frame) { m_boundsRect = frame; }

    void UpdateItemsPositions(const Items& items, Axes axes, Vector3f rootPosition, Vector3f rootScale,
                              float itemsOffset) override;
    virtual Items GetFilteredList(const Items& items) { return items; }
    RECORD(ScrollListItemPositionTile)

private:
    /// Returns the positions of the area's left and right edges in world space.
    std::pair<float, float> Sides(Vector3f rootPosition, Vector3f rootScale) const;

    float m_offsetBetweenItems = 0; // the gap between neighbours in a row or column
    Frame m_boundsRect;
};

}
