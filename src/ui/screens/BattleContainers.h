#pragma once

#include "ui/screens/ZRPanelContainer.h"

/// The widgets above characters and buildings in a battle, such as health bars.
class UIBattleInScene final : public ZRPanelContainer<UIBattleInScene> {
    RECORD(UIBattleInScene)
};

/// The panels for developers, in battles and in the village.
class UIDebug final : public ZRPanelContainer<UIDebug> {
    RECORD(UIDebug)
};
