/*
 * Shows one of two objects for a flag and sends each click to the handler of the current state.
 * SetActive changes the flag; SetState applies it to the views and, if m_useStatesForControl is
 * set, to the control.
 */
#include "ui/toggles/UIButtonTwoState.h"

#include "base/Describe.h"
#include "ui/panels/ShowEither.h"
#include "ui/touch/Control.h"
#include "ui/touch/Locks.h"

namespace ZR_Client::UI::Common {

DESCRIBE(UIButtonTwoState, Base<UIBehaviourBase>, m_onState, m_offState, m_active, m_useStatesForControl,
         m_alwaysApplyState)

void UIButtonTwoState::OnInit() { SubscribeToPanel(); }

void UIButtonTwoState::OnAppearStart() {
    SetState();
    if (Control()) m_shownSubscriptions.Add(Control()->EventClick, Method<&UIButtonTwoState::OnClick>(this));
}

void UIButtonTwoState::SetState() {
    ShowEither(m_active, m_onState, m_offState);
    if (m_useStatesForControl && Control()) SetTouchable(Control()->GetObject(), GetObject(), m_active);
}

void UIButtonTwoState::SetActive(bool isActive) {
    // The flag is stored before SetState runs, because SetState reads it.
    if (std::exchange(m_active, isActive) != isActive || m_alwaysApplyState) SetState();
}

}
