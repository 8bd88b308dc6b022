#pragma once

#include "ui/panels/UIBehaviour.h"

namespace ZR_Client::UI::Common {

/// A button with two states, each with its own appearance and click event.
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
    bool m_useStatesForControl = false; // disable the control while the button is inactive
    bool m_alwaysApplyState = false;    // apply the state even if it hasn't changed
};

}

using ZR_Client::UI::Common::UIButtonTwoState;
