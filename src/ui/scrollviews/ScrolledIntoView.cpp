/*
 * Listens to the SelectableItem on the same object, and on its EventPlayTransitEffect scrolls the
 * enclosing view to this object if the object's centre is outside the viewport.
 */
#include "ui/scrollviews/ScrolledIntoView.h"

#include "base/Describe.h"
#include "ui/navigation/SelectableItem.h"
#include "ui/scrollviews/ScrollRectExtensions.h"

DESCRIBE(ScrolledIntoView, Base<UIBehaviourBase>)

void ScrolledIntoView::OnInit() {
    m_subscriptions.Add(GetObject().Get<SelectableItem>()->EventPlayTransitEffect, [this](const SelectableItem&) {
        const auto view = GetObject().GetAbove<engine::ScrollView>();
        const auto place = GetObject().Get<engine::Rectangle>();
        // This overload of ScrollTo requires a view that scrolls along exactly one axis.
        if (!ScrollRectExtensions::TargetInsideViewport(*view, *place)) ScrollRectExtensions::ScrollTo(*view, *place);
    });
}
