#include "tutorial/steps/Bases.h"

#include "base/Describe.h"

DESCRIBE(InstantStep, Base<TutorialAction>)
DESCRIBE(WaitUntilStep, Base<TutorialAction>)
DESCRIBE(OverrideStep, Base<TutorialActionWithHideSettings>)

/// Do may have ended this step or the whole screen.
void InstantStep::OnShown() {
    Do();
    if (IsShown()) StartHide();
}

void OverrideStep::OnShown() {
    m_isApplied = true;
    Apply();
}

void OverrideStep::Release() {
    if (std::exchange(m_isApplied, false)) Revert();
}
