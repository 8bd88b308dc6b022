/*
 * Registers the header's class with the UI manager and passes requests to show or hide the feed to
 * the open panel; without a panel they are dropped.
 */
#include "client/hud/header/UIBattleHeader.h"

#include "base/Describe.h"
#include "ui/manager/UIManager.h"

DESCRIBE(UIBattleHeader, Base<PanelContainer>)

void UIBattleHeader::ShowFeed(bool isShown) {
    const auto* header = UIManager::UIBattleHeader.As<UIBattleHeader>();
    if (const auto* panel = header ? header->HeaderPanel() : nullptr)
        panel->HUDMessagesController()->SetActiveMessages(isShown);
}

static const bool isHeaderRegistered = UIManager::UIBattleHeader.RegisterClass<UIBattleHeader>();
