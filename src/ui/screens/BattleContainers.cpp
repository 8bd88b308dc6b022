#include "ui/screens/BattleContainers.h"

#include "base/Describe.h"
#include "ui/manager/UIManager.h"

DESCRIBE(UIBattleHeader, Base<PanelContainer>)
DESCRIBE(UIBattleInScene, Base<PanelContainer>)
DESCRIBE(UIDebug, Base<PanelContainer>)

static const bool areServed = UIManager::UIBattleHeader.Serve<UIBattleHeader>() &&
                              UIManager::UIBattleInScene.Serve<UIBattleInScene>() &&
                              UIManager::UIDebug.Serve<UIDebug>();
