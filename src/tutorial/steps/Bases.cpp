#include "tutorial/steps/Bases.h"

#include "base/Describe.h"

DESCRIBE(InstantStep, Base<TutorialAction>)
DESCRIBE(WaitUntilStep, Base<TutorialAction>)
DESCRIBE(OverrideStep, Base<TutorialActionWithHideSettings>)

void InstantStep::OnShown() {
    Do();
    if (IsShown()) StartHide(); // Do() may have ended this step or the whole screen already
}

void OverrideStep::OnShown() {
    m_isApplied = true;
    Apply();
}

void OverrideStep::Release() {
    if (std::exchange(m_isApplied, false)) Revert();
}
