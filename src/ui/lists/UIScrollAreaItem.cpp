/*
 * Passes presses on an item to the scrollable area around it and to listeners. A press subscribes
 * to moves, and a normal release drops that subscription; when the area takes over for a drag,
 * ReleaseExternal ends the press silently.
 */
#include "ui/lists/UIScrollAreaItem.h"

#include "base/Describe.h"
#include "ui/lists/UIScrollableArea.h"

namespace BX::Core::Engine::UILegacy {

DESCRIBE(UIScrollAreaItem, Base<UIBehaviourBase>)

void UIScrollAreaItem::OnInit() {
    if (Control()) {
        m_subscriptions.Add(Control()->EventDown, Method<&UIScrollAreaItem::OnDown>(this));
        m_subscriptions.Add(Control()->EventPostRelease, Method<&UIScrollAreaItem::OnRelease>(this));
    }
    // The search starts at the parent, so an item never becomes its own owner.
    const auto parent = GetObject().Parent();
    m_owner = parent ? parent->GetInParents<UIScrollableArea>(engine::Inactive::Included) : nullptr;
}

void UIScrollAreaItem::OnDeInit() {
    m_owner = nullptr;
    m_pressSubscriptions.Clear();
}

engine::Bounds UIScrollAreaItem::GetVisibleAreaBounds() const { return m_owner->GetVisibleAreaBounds(); }

void UIScrollAreaItem::OnDown() {
    m_pressSubscriptions.Clear();
    m_pressSubscriptions.Add(Control()->EventMove, Method<&UIScrollAreaItem::OnMove>(this));
    if (m_owner) m_owner->OnScrollItemControlDown(*this);
    EventMouseDown.SafeInvoke(*Control());
}

void UIScrollAreaItem::OnRelease() {
    if (m_isReleasedByArea) return;
    m_pressSubscriptions.Clear();
    if (m_owner) m_owner->OnScrollItemControlRelease(*this);
    EventMouseRelease.SafeInvoke(*Control());
}

void UIScrollAreaItem::ReleaseExternal() {
    // Makes OnRelease return early, which also leaves the move subscription in place until the
    // next press or OnDeInit.
    m_isReleasedByArea = true;
    Control()->Release();
    m_isReleasedByArea = false;
}

}
