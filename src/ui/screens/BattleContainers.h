#pragma once

#include "ui/screens/ZRPanelContainer.h"

/// Screens inside the scene of a battle.
class UIBattleInScene final : public ZRPanelContainer<UIBattleInScene> {
    RECORD(UIBattleInScene)
};

/// The panels for developers, in battles and in the village.
class UIDebug final : public ZRPanelContainer<UIDebug> {
    RECORD(UIDebug)
};
