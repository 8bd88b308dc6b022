#include "tutorial/steps/Bases.h"

#include "base/Describe.h"

DESCRIBE(InstantStep, Base<TutorialAction>)
DESCRIBE(UntilStep, Base<TutorialAction>)
DESCRIBE(HoldStep, Base<TutorialActionWithHideSettings>)

/// Do may have ended this step or the whole screen.
void InstantStep::OnShown() {
    Do();
    if (IsShown()) StartHide();
}

void HoldStep::OnShown() {
    m_isHeld = true;
    Hold();
}

void HoldStep::Release() {
    if (std::exchange(m_isHeld, false)) LetGo();
}
