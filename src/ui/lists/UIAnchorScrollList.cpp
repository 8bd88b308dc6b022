/*
 * Adds items whose anchors depend on the canvas around the list. The item is parented first,
 * because its anchor searches upwards for the canvas, and only afterwards does the base class
 * initialise its behaviours.
 */
#include "ui/lists/UIAnchorScrollList.h"

#include "base/Describe.h"
#include "ui/places/AnchorCanvas.h"

namespace ZR_Client::UI::Common {

DESCRIBE(UIAnchorScrollList, Base<UIScrollList>)

void UIAnchorScrollList::AddItem(UIScrollListItem& item, int32_t index) {
    item.GetObject().SetParent(m_contentContainer, engine::Keep::LocalTransform);
    if (const auto anchor = item.GetObject().Get<AnchorCanvas>()) {
        anchor->FindParentCanvas();
        const bool isActive = GetObject().IsActive();
        // Ending with the earlier state keeps a hidden list hidden.
        for (const bool next : {false, true, isActive})
            GetObject().SetActive(next); // anchors take effect when they are activated
    }
    PreInitItemBehaviours(item);
    UIScrollList::AddItem(item, index);
}

}
