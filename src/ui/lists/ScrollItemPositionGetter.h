#pragma once

#include "ui/lists/UIScrollListItem.h"
#include "ui/lists/UIScrollableArea.h"

namespace ZR_Client::UI::Common {

/// Another layout for a ZRScrollList. It places items that are switched off too.
class ScrollItemPositionGetterBase : public engine::Component {
public:
    using Items = BXList<engine::Handle<UIScrollAreaItem>>;
    using Axes = BX::Core::Engine::UILegacy::Axes;

    /// The root is the object that holds the items, the offset a gap in the world.
    virtual void UpdateItemsPositions(const Items& items, Axes axes, Vector3f rootPosition, Vector3f rootScale,
                                      float itemsOffset) = 0;
    RECORD(ScrollItemPositionGetterBase)

protected:
    static UIScrollListItem& ItemOf(const engine::Handle<UIScrollAreaItem>& item) {
        return static_cast<UIScrollListItem&>(*item);
    }
};

/// One behind the other.
class ScrollItemPositionGetterSimple final : public ScrollItemPositionGetterBase {
public:
    void UpdateItemsPositions(const Items& items, Axes axes, Vector3f rootPosition, Vector3f rootScale,
                              float itemsOffset) override;
    RECORD(ScrollItemPositionGetterSimple)
};

/// In rows from left to right, each below the one before; along the x axis in columns, from top to bottom.
class ScrollListItemPositionTile : public ScrollItemPositionGetterBase {
public:
    /// From its upper left corner, which is relative to the root. Without a width, all of the own object's rectangle.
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
    /// Where its left and right edge are in the world.
    std::pair<float, float> Sides(Vector3f rootPosition, Vector3f rootScale) const;

    float m_offsetBetweenItems = 0; // the gap between neighbours in a row or column
    Frame m_boundsRect;
};

}
