#pragma once

#include "ui/screens/ZRPanelContainer.h"

/// Screens inside the scene of a battle.
class UIBattleInScene final : public ZRPanelContainer<UIBattleInScene> {
    RECORD(UIBattleInScene)
};

/// The panel for developers.
class UIDebug final : public ZRPanelContainer<UIDebug> {
    RECORD(UIDebug)
};
