#pragma once

#include "ui/screens/ZRPanelContainer.h"

/// Screens that stand in the battle's scene.
class UIBattleInScene final : public ZRPanelContainer<UIBattleInScene> {
    RECORD(UIBattleInScene)
};

/// The developers' panel.
class UIDebug final : public ZRPanelContainer<UIDebug> {
    RECORD(UIDebug)
};
