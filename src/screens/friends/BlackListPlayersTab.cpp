/*
 * Loads the blocked players from the host and shows them as rows. Selecting the channel starts
 * RefreshAsync, which awaits the answer and passes its entries to RefreshScrollList. Each row
 * keeps its player, because a later click opens a menu for that player with an option to unblock
 * them.
 */
#include "screens/friends/BlackListPlayersTab.h"

#include "base/Describe.h"
#include "client/connection/OnlineVillage.h"
#include "client/village/PlayersVillage.h"
#include "client/village/actions/FriendActions.h"
#include "game/balance/BalanceManager.h"
#include "protocol/metagame/FriendCommands.h"
#include "screens/shared/ListRows.h"
#include "ui/panels/PanelExtentions.h"
#include "ui/touch/Control.h"

using ZR_Client::UI::Village::PlayerMenu;

DESCRIBE(BlackListPlayerScrollItem, Base<SelectableRow>, _playerInfo, _separationLine, _contextMenuOpener,
         _contextItemType)
DESCRIBE(BlackListPlayersTab, Base<UIBehaviourBase>, _scrollList, _scrollItemPrototype, _scrollToggleGroup,
         _backToTopButton)

// ---- List

int32_t BlackListPlayersTab::ItemCount() { return Rules().BlackListCapacity; }

void BlackListPlayersTab::OnInit() {
    m_subscriptions.Add(_backToTopButton->EventClick, [this] { _scrollList->SetValue(0); });
}

void BlackListPlayersTab::OnChannelSelected() {
    // Runs as a task of the panel, which supplies the cancellation token.
    PanelExtentions::ProcessTaskAsync(*Panel(), [this](auto token) { return RefreshAsync(std::move(token)); });
}

Duskel::Async::Task<> BlackListPlayersTab::RefreshAsync(base::CancellationToken token) {
    const auto answer = co_await PlayerSession().RequestAsync(
        BX::Network::CmdDesc::Get<ZR_MultiplayerCore::CmdGetBlackListDesc>(), token);
    // The task may have been cancelled while it waited for the answer; this keeps it from touching
    // the list after that.
    token.ThrowIfCancellationRequested();
    RefreshScrollList(answer->Entries);
}

void BlackListPlayersTab::RefreshScrollList(const BXList<ZR_Core::ExtendedPlayerInfo>& players) {
    // Limits the rows to the capacity: with a capacity of 50, an answer with 60 players gives 50
    // rows.
    const int32_t count = std::min(players.Count(), ItemCount());
    ShowRows<BlackListPlayerScrollItem>(*_scrollList, *_scrollItemPrototype, count,
                                        [&](BlackListPlayerScrollItem& row, int32_t index) {
                                            // The remove option deactivates a row's object, so a
                                            // row that is used again has to be activated.
                                            row.GetObject().SetActive(true);
                                            // Lines only separate rows: of three rows, the first
                                            // two have one and the last has none.
                                            row.SetPlayerInfo(players[index], _scrollToggleGroup, index + 1 < count);
                                        });
}

// ---- Row

void BlackListPlayerScrollItem::OnInit() {
    SelectableRow::OnInit();
    _playerInfo->Init();
}

void BlackListPlayerScrollItem::SetPlayerInfo(const ZR_Core::ExtendedPlayerInfo& player,
                                              const engine::Handle<engine::ToggleGroup>& group, bool hasLine) {
    m_player = player;
    _playerInfo->SetInfo(player);
    _separationLine->SetActive(hasLine);
    SetGroup(group);
    // A selection made for the row's previous player must not carry over to this one.
    Unselect();
}

void BlackListPlayerScrollItem::OnInfoClick() {
    // The ID is copied when the menu opens, so the command names that player even if the row is
    // given another one in the meantime.
    const auto remove = [this, id = m_player.AccountId] {
        // Hides the row at once; the list itself is requested again only when the channel is next
        // selected.
        GetObject().SetActive(false);
        PlayerActions::RemoveFromBlackList(id);
    };
    PanelExtentions::ProcessTaskAsync(*Panel(), [=, this](auto token) {
        return PlayerMenu::ShowAsync(
            _contextMenuOpener, _contextItemType, m_player, StatisticsOpenerType::Communication, std::move(token),
            {PlayerMenu::MakeOption(ContextItemType::RemoveFromBlackList, /*isPossible*/ true, remove)});
    });
}
