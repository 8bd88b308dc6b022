#include "ui/lists/ZRScrollList.h"

#include "base/Describe.h"

namespace ZR_Client::UI::Common {

DESCRIBE(ZRScrollList, Base<UIScrollList>, n_positionGetter)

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
