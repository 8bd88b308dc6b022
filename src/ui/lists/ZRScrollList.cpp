#include "ui/lists/ZRScrollList.h"

#include "base/Describe.h"
#include "engine/ui/Rectangle.h"

namespace ZR_Client::UI::Common {

DESCRIBE(ZRScrollList, Base<UIScrollList>, n_positionGetter)

/// Positions the items again when the list has become wider or narrower, since a layout may arrange them side by side.
/// The width includes the scale of the list, because on portrait displays sometimes only that changes.
void ZRScrollList::Tick() {
    UIScrollList::Tick();
    const auto rectangle = n_positionGetter ? GetObject().Get<engine::Rectangle>() : nullptr;
    if (!rectangle) return;
    const float width = rectangle->Size().X * GetObject().Scale().X,
                previousWidth = std::exchange(m_width, width).value_or(width);
    if (width != previousWidth) UpdateItemsBounds();
}

void ZRScrollList::AddItem(UIScrollListItem& item, int32_t index) {
    UIScrollList::AddItem(item, index);
    EventItemAdded.SafeInvoke(*this, item);
}

void ZRScrollList::UpdateItemsPositions() {
    if (!n_positionGetter) return UIScrollList::UpdateItemsPositions();
    n_positionGetter->UpdateItemsPositions(m_items, m_scrollAxes, m_contentContainer->Position(),
                                           m_contentContainer->Scale(), m_itemsOffset);
    FinishLayout();
}

}
