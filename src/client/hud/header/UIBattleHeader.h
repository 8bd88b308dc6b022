#pragma once

#include "client/hud/header/BattleHeaderPanel.h"
#include "ui/screens/ZRPanelContainer.h"

/// Above the battle's screens.
class UIBattleHeader final : public ZRPanelContainer<UIBattleHeader> {
public:
    ActionNative<> EventDrakkarButtonClicked;

    /// None until it is shown.
    BattleHeaderPanel* HeaderPanel() const { return dynamic_cast<BattleHeaderPanel*>(CurrentPanel().Get()); }
    engine::Handle<UITaskEdit> GetTaskMessageBoard() const {
        return HeaderPanel() ? HeaderPanel()->TaskMessageBoard() : nullptr;
    }
    engine::Handle<BattleSmileyBoard> GetSmileyBoard() const {
        return HeaderPanel() ? HeaderPanel()->SmileyBoard() : nullptr;
    }
    /// The news of the battle, where there are any. They make room for what is more important.
    static void ShowFeed(bool isShown);
    RECORD(UIBattleHeader)
};
