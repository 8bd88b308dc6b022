#include "screens/shared/halves/SubpanelTabs.h"

#include "base/Describe.h"
#include "screens/shared/halves/VillageSubpanels.h"

DESCRIBE(ArsenalTab, Base<UIBehaviourBase>, _panelSide, _subpanelType)
DESCRIBE(KnorrTabBehaviour, Base<UIToggleBehaviour>, _state)
DESCRIBE(ProfileTabBehaviour, Base<UIToggleBehaviour>, _type)

void ArsenalTab::OnClick() {
    if (auto* const halves = VillageSubpanels::Current()) halves->ShowSubPanel(_panelSide, _subpanelType);
}
