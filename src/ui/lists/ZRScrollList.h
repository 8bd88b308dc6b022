#pragma once

#include "ui/lists/ScrollItemPositionGetter.h"
#include "ui/lists/UIScrollList.h"

namespace ZR_Client::UI::Common {

/// A list that tells of each item, and can have another layout.
class ZRScrollList : public UIScrollList {
public:
    ActionNative<ZRScrollList&, UIScrollListItem&> EventItemAdded;

    void Tick() override;
    using UIScrollList::AddItem;
    void AddItem(UIScrollListItem& item, int32_t index) override;
    void UpdateItemsPositions() override;
    RECORD(ZRScrollList)

protected:
    engine::Handle<ScrollItemPositionGetterBase> n_positionGetter; // none: the list's own layout

private:
    std::optional<float> m_width; // for which it was laid out
};

}

using ZR_Client::UI::Common::ZRScrollList;
