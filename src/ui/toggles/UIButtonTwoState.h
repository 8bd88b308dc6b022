#pragma once

#include "ui/panels/UIBehaviour.h"

namespace ZR_Client::UI::Common {

/// A button with two looks, each with a click of its own.
class UIButtonTwoState : public UIBehaviourBase {
public:
    ActionNative<UIButtonTwoState&> EventOnActiveButtonClick, EventOnInactiveButtonClick;

    void OnInit() override;

    bool Active() const noexcept { return m_active; }
    void SetActive(bool isActive);
    RECORD(UIButtonTwoState)

protected:
    void OnAppearStart() override;
    virtual void SetState();
    virtual void OnActiveClick() { EventOnActiveButtonClick.SafeInvoke(*this); }
    virtual void OnInactiveClick() { EventOnInactiveButtonClick.SafeInvoke(*this); }

private:
    void OnClick() { m_active ? OnActiveClick() : OnInactiveClick(); }

    engine::Handle<engine::SceneObject> m_onState, m_offState;
    bool m_active = true;
    bool m_useStatesForControl = false; // it can't be touched while it isn't active
    bool m_alwaysApplyState = false;    // also when it is set to what it is
};

}

using ZR_Client::UI::Common::UIButtonTwoState;
