#pragma once

#include "ui/lists/UIScrollListItem.h"
#include "ui/touch/Control.h"

namespace ZR_Client::UI::Common {

/// An item that is as large as its own object or one of the objects below it.
class ZRScrollListItem : public UIScrollListItem {
public:
    void UpdateBounds() override;
    void UpdateBoundsCenter() override { m_bounds.Center = BoundsRoot().Position(); }
    RECORD(ZRScrollListItem)

protected:
    engine::SceneObject& BoundsRoot() const { return m_boundsRootObject ? *m_boundsRootObject : GetObject(); }

    engine::Handle<engine::SceneObject> m_boundsRootObject; // null: the item's own object
};

/// Raises its click event with the derived type of the item:
///
///     class FriendItem : public ZRScrollListItemOf<FriendItem> { ... };
///     item.EventOnClick += [](FriendItem& item) { ... };
template <class T> class ZRScrollListItemOf : public ZRScrollListItem {
public:
    ActionNative<T&> EventOnClick;

    void OnInit() override {
        ZRScrollListItem::OnInit();
        if (this->Control())
            m_subscriptions.Add(this->Control()->EventClick, Method<&ZRScrollListItemOf::PerformClick>(this));
    }
    virtual void PerformClick() { EventOnClick.SafeInvoke(static_cast<T&>(*this)); }
};

/// An item whose sprite, on m_boundsRootObject, is scaled to the size of a canvas. Not used by any template yet.
class CanvasScrollItem : public ZRScrollListItem {
public:
    void UpdateBounds() override;
    RECORD(CanvasScrollItem)

private:
    engine::Handle<engine::SceneObject> m_canvas;
};

}

using ZR_Client::UI::Common::ZRScrollListItem;
using ZR_Client::UI::Common::ZRScrollListItemOf;
