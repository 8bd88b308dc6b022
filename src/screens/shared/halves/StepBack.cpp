#include "screens/shared/halves/StepBack.h"

#include "base/Describe.h"
#include "screens/shared/halves/VillageSubpanels.h"
#include "ui/touch/Control.h"
#include "ui/touch/Locks.h"

DESCRIBE(StepBack, Base<engine::Component>, m_staysInHalf)

bool StepBack::Take(const engine::SceneObject& screen) {
    for (const auto& step : screen.GetAllBelow<StepBack>()) {
        if (!step->IsPossible()) continue;
        const auto button = step->GetObject().Get<BX::Core::Engine::UILegacy::Control>();
        button->Down();
        button->Lift();
        return true;
    }
    return false;
}

bool StepBack::IsPossible() const {
    const auto half = m_staysInHalf ? nullptr : GetObject().GetAbove<VillageBuildingSubpanel>();
    return IsTouchable(GetObject()) && (!half || half->Container()->LastSubpanel);
}
