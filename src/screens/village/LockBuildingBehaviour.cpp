#include "screens/village/LockBuildingBehaviour.h"

#include "base/Describe.h"
#include "client/presentation/village/IDisabledBuildings.h"
#include "core/utils/CallIfRegistered.h"
#include "screens/village/VillageBuildingBubbleBehaviour.h"
#include "ui/boards/UIMessageBoard.h"
#include "ui/panels/Panel.h"

DESCRIBE(LockBuildingBehaviour, Base<DisableBehaviour>, m_buildingType)

/// Shows and hides parts of the building's bubble, unless designers have set other objects.
void LockBuildingBehaviour::OnInit() {
    DisableBehaviour::OnInit();
    if (!m_enabledDummy || !m_disabledDummy) {
        const auto bubble = dynamic_cast<IBuildingBubbles&>(*Panel()).GetBuildingBubble(m_buildingType);
        m_enabledDummy = bubble->ShowDummy();
        m_disabledDummy = bubble->HideDummy();
        engine::As<VillageBuildingBubbleBehaviour>(bubble)->LockBuildingBehaviour = *this;
    }
    SetEnabled(false);
}

/// Despite its name, this is called while the building is locked, which it always is.
void LockBuildingBehaviour::OnEnabledControlClick() {
    DisableBehaviour::OnEnabledControlClick();
    ShowLockMessage();
}

void LockBuildingBehaviour::ShowLockMessage() const {
    if (CallIfRegistered(&IDisabledBuildings::IsDisabled, m_buildingType)) return; // locked by the tutorial
    UIMessageBoard::Instance().ShowMessage(UIMessageBoardType::ComingSoon, {.Args = {m_buildingType}});
}
