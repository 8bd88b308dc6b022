#include "client/hud/header/UIBattleHeader.h"

#include "base/Describe.h"
#include "ui/manager/UIManager.h"

DESCRIBE(UIBattleHeader, Base<PanelContainer>)

static const bool isServed = UIManager::UIBattleHeader.Serve<UIBattleHeader>();
