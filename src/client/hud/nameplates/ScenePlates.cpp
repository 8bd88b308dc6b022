#include "client/hud/nameplates/ScenePlates.h"

#include "base/Describe.h"
#include "game/battle/IMainManager.h"
#include "game/battle/session/BattleController.h"

DESCRIBE(RobBuildingBarBehaviour, Base<UIProgressBarBehaviour>)
DESCRIBE(ActionMarkerBehaviour, Base<UIBehaviourBase>, m_name)

void RobBuildingBarBehaviour::SetRobBuilding(RobBuilding& building) {
    m_robBuilding = &building;
    Tick();
}

void RobBuildingBarBehaviour::OnDeInit() { m_robBuilding = nullptr; }

void RobBuildingBarBehaviour::Tick() {
    UIProgressBarBehaviour::Tick();
    if (!m_robBuilding) return;
    const bool hasBegun = m_robBuilding->StartRobbingTime > 0 && m_robBuilding->RobbingTime > 0;
    const float elapsed = GameProgram().BattleController()->CurrBattleTime() - m_robBuilding->StartRobbingTime;
    SetValue(hasBegun ? 1 - elapsed / m_robBuilding->RobbingTime : 1);
}
