#pragma once

#include "engine/scene/Bounds.h"
#include "ui/panels/UIBehaviour.h"

namespace BX::Core::Engine::UILegacy {

class UIScrollableArea;

/// An item that can be pressed, in a scrollable area. A drag that starts on it moves the area, and the press ends
/// without a click.
class UIScrollAreaItem : public UIBehaviourBase {
public:
    ActionNative<UILegacy::Control&> EventMouseDown, EventMouseRelease;

    void OnInit() override;
    void OnDeInit() override;

    const engine::Handle<UIScrollableArea>& Owner() const noexcept { return m_owner; }
    engine::Bounds GetVisibleAreaBounds() const;

    virtual void OnMove() {}
    virtual void OnDown();
    virtual void OnRelease();
    /// Ends the press without a click. The area isn't notified, since its drag continues.
    virtual void ReleaseExternal();
    RECORD(UIScrollAreaItem)

private:
    engine::Handle<UIScrollableArea> m_owner;
    Subscriptions m_pressSubscriptions;
    bool m_isReleasedByArea = false;
};

}

using BX::Core::Engine::UILegacy::UIScrollAreaItem;
