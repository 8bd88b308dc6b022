#pragma once

#include "ui/lists/ScrollItemPositionGetter.h"
#include "ui/lists/UIScrollList.h"

namespace ZR_Client::UI::Common {

/// A list that raises an event for each new item, and can use a different layout.
class ZRScrollList : public UIScrollList {
public:
    ActionNative<ZRScrollList&, UIScrollListItem&> EventItemAdded;

    void Tick() override;
    using UIScrollList::AddItem;
    void AddItem(UIScrollListItem& item, int32_t index) override;
    void UpdateItemsPositions() override;
    RECORD(ZRScrollList)

protected:
    engine::Handle<ScrollItemPositionGetterBase> n_positionGetter; // null: the list's own layout

private:
    std::optional<float> m_width; // the width for which the items were positioned
};

}

using ZR_Client::UI::Common::ZRScrollList;
