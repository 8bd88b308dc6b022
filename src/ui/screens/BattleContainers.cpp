/*
 * Registers the two container classes with UIManager during static initialization; the second only
 * if the first succeeds.
 */
#include "ui/screens/BattleContainers.h"

#include "base/Describe.h"
#include "ui/manager/UIManager.h"

DESCRIBE(UIBattleInScene, Base<PanelContainer>)
DESCRIBE(UIDebug, Base<PanelContainer>)

static const bool areRegistered =
    UIManager::UIBattleInScene.RegisterClass<UIBattleInScene>() && UIManager::UIDebug.RegisterClass<UIDebug>();
