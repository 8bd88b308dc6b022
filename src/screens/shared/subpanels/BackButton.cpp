/*
 * Presses the first usable back button below a screen through its Control, as a press followed by
 * a release.
 */
#include "screens/shared/subpanels/BackButton.h"

#include "base/Describe.h"
#include "screens/shared/subpanels/VillageSubpanels.h"
#include "ui/touch/Control.h"
#include "ui/touch/Locks.h"

DESCRIBE(BackButton, Base<engine::Component>, m_staysInHalf)

bool BackButton::TryGoBack(const engine::SceneObject& screen) {
    for (const auto& backButton : screen.GetAllInChildren<BackButton>()) {
        if (!backButton->IsPossible()) continue;
        const auto control = backButton->GetObject().Get<BX::Core::Engine::UILegacy::Control>();
        control->Down();
        control->ClickAndRelease();
        return true;
    }
    return false;
}

bool BackButton::IsPossible() const {
    // A null half means that being touchable is enough, either because the button stays in its
    // half or because it isn't inside one.
    const auto half = m_staysInHalf ? nullptr : GetObject().GetInParents<VillageBuildingSubpanel>();
    return IsTouchable(GetObject()) && (!half || half->Container()->LastSubpanel);
}
