#pragma once

#include "ui/lists/UIScrollList.h"

namespace ZR_Client::UI::Common {

/// A list whose items are anchored to the edges of the canvas that contains the list.
class UIAnchorScrollList : public UIScrollList {
public:
    using UIScrollList::AddItem;
    void AddItem(UIScrollListItem& item, int32_t index) override;
    RECORD(UIAnchorScrollList)

protected:
    /// Called before the widgets of a new item are initialised.
    virtual void PreInitItemBehaviours(UIScrollListItem& item) {}
};

}

using ZR_Client::UI::Common::UIAnchorScrollList;
