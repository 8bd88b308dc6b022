#pragma once

#include "client/hud/header/BattleHeaderPanel.h"
#include "ui/screens/ZRPanelContainer.h"

/// The header above the screens of a battle.
class UIBattleHeader final : public ZRPanelContainer<UIBattleHeader> {
public:
    ActionNative<> EventDrakkarButtonClicked; ///< the score was pressed after the end of the battle

    /// Null until it is shown.
    BattleHeaderPanel* HeaderPanel() const { return dynamic_cast<BattleHeaderPanel*>(CurrentPanel().Get()); }
    engine::Handle<UITaskEdit> GetTaskMessageBoard() const {
        return HeaderPanel() ? HeaderPanel()->TaskMessageBoard() : nullptr;
    }
    engine::Handle<BattleSmileyBoard> GetSmileyBoard() const {
        return HeaderPanel() ? HeaderPanel()->SmileyBoard() : nullptr;
    }
    /// Shows or hides the feed of kills and other events. The map and the emotes hide it while they are open.
    static void ShowFeed(bool isShown);
    RECORD(UIBattleHeader)
};
