#include "screens/shared/players/PlayerCard.h"

#include "app/assets/AssetPathProvider.h"
#include "app/texts/StringUtils.h"
#include "base/Describe.h"
#include "client/connection/MetagameRequestController.h"
#include "client/connection/OnlineVillage.h"
#include "client/village/PlayersVillage.h"
#include "client/village/actions/FriendActions.h"
#include "client/village/actions/GroupActions.h"
#include "game/balance/BalanceManager.h"
#include "screens/shared/ContextButtonSettingsUtils.h"
#include "screens/shared/subpanels/VillageSubpanels.h"
#include "ui/boards/UIMessageBoard.h"
#include "ui/panels/PanelExtentions.h"
#include "ui/touch/Control.h"

using ZR_Client::UI::ContextMenu::ContextButtonSettings;
using ZR_Client::Utils::StringUtils;
using ZR_Core::ExtendedPlayerInfo;

namespace ZR_Client::UI::Village {

DESCRIBE(UIPlayerInfo, Base<BX::Core::Engine::UIBehaviour>, _playerAvatar, _ringIcon, _playerLevel, _playerName,
         _playerClanName, _trophiesPlayers, _metascorePlayers, _charactersCountPlayers, _premiumFontReplacementSettings)
DESCRIBE(UILeaderboardPlace, Base<BX::Core::Engine::UIBehaviour>, _addtionBack, _cupIcon, _placeNumber,
         _positionChangeArrow)

void UIPlayerInfo::SetInfo(const ZR_Core::IPlayerInfo& player) {
    _playerAvatar->SetAvatar(player.AvatarType, player.AvatarUrl);
    const std::string ring = AssetPathProvider::RingIcon(player.CurrentRingType);
    _ringIcon->GetObject().SetActive(!ring.empty());
    if (!ring.empty()) SetSprite(_ringIcon, ring);
    const auto& balance = ZR_Core::Managers::BalanceManager::Instance();
    _playerLevel->SetText(base::ToText(balance.GetPlayerLevelByPoints(player.BattlePoints)));
    FontReplacementSettings::ShowPlayerName(*_playerName, player.Name, _premiumFontReplacementSettings,
                                            player.IsBattlePassPremium, player.AccountId == PlayerSession().AccountID);
    if (_playerClanName && player.Clan) _playerClanName->SetText(player.Clan->ClanName.value_or(""));
    const auto show = [](const auto& labels, const std::string& text) {
        for (const auto& label : labels) label->SetText(text);
    };
    show(_trophiesPlayers, StringUtils::FormatNumberByDigitNumber(player.Trophies, 3));
    show(_metascorePlayers, StringUtils::FormatNumberByDigitNumber(player.Metascore, 3));
    show(_charactersCountPlayers, base::ToText(player.CharactersCount));
}

void UILeaderboardPlace::SetInfo(int32_t place, int32_t change) {
    if (_addtionBack) _addtionBack->SetActive(place < 0);
    const bool hasCup = place >= 1 && place <= 3;
    _cupIcon->GetObject().SetActive(hasCup);
    if (hasCup) SetSprite(_cupIcon, AssetPathProvider::LeaderBoardCupIcon(place));
    _placeNumber->SetText(place > 0 ? base::ToText(place) : "?");
    _positionChangeArrow->GetObject().SetActive(change != 0);
    if (change != 0)
        SetSprite(_positionChangeArrow, AssetPathProvider::LeaderboardPositionChangeIcon(change > 0 ? "up" : "down"));
}

// ---- Context menu

static bool CanBeBlacklisted(int32_t account) { return Rules().BlackListEnabled && PlayerSession().CanIgnore(account); }
static void AddToBlackList(int32_t account) {
    if (!PlayerSession().IsBlackListFull()) return PlayerActions::AddToBlackList(account);
    UIMessageBoard::Instance().ShowMessage(UIMessageBoardType::BlackListAlreadyFull);
}

static bool CanInviteToGroup(int32_t account) {
    return PlayerSession().CanInviteToBattleGroupPotentially(account) &&
           !PlayerSession().HasOutcomingInviteToBattleGroup(account);
}
/// Invites the player to the local player's group. Creates the group if necessary.
static void InviteToGroup(const ExtendedPlayerInfo& player) {
    if (PlayerSession().IsBattleGroupEmpty()) PlayerActions::CreateNewBattleGroup();
    PlayerActions::InviteToBattleGroup(player.AccountId, player.Name);
}

static bool IsOptionAvailable(ContextItemType type, const ExtendedPlayerInfo& player) {
    switch (type) {
    case ContextItemType::AddInBattleGroup:
        return player.CanBeInvited && player.IsOnline && !player.IsInBattle && CanInviteToGroup(player.AccountId);
    case ContextItemType::InviteToBattleGroup: // for chats: see IsOnlineAsync
        return CanInviteToGroup(player.AccountId);
    case ContextItemType::AddToBlackList: return CanBeBlacklisted(player.AccountId);
    case ContextItemType::AddFriend: return PlayerActions::CanAddFriend(player);
    case ContextItemType::RemoveFriend:
        return player.AccountId != PlayerSession().AccountID && PlayerSession().HasFriend(player.AccountId);
    case ContextItemType::ShowStatistick: return true;
    default: return false;
    }
}

/// Chats don't know whether a player is online. If there is no answer, the local player may try to invite them.
static Duskel::Async::Task<bool> IsOnlineAsync(int32_t account, base::CancellationToken token) {
    try {
        co_return co_await MetagameService().AccountIsOnline(account, token);
    } catch (const base::Exception&) {
        co_return true;
    }
}

/// Checks again whether the option is available, because the menu may have been open for a while.
static void RunOption(ContextItemType type, const ExtendedPlayerInfo& player, StatisticsOpenerType opener,
                      Panel& panel) {
    if (!IsOptionAvailable(type, player)) return;
    switch (type) {
    case ContextItemType::AddFriend: return PlayerActions::InviteFriend(player.AccountId);
    case ContextItemType::RemoveFriend: return PlayerActions::RemoveFriendFromClient(player.AccountId, player.Name);
    case ContextItemType::AddInBattleGroup:
    case ContextItemType::InviteToBattleGroup: return InviteToGroup(player);
    case ContextItemType::AddToBlackList: return AddToBlackList(player.AccountId);
    default: // ShowStatistick
        PanelExtentions::ProcessTaskAsync(panel, [id = player.AccountId, opener](auto token) {
            return VillageSubpanels::ShowStatisticsAsync(id, opener, token);
        });
    }
}

PlayerMenu::CustomOption PlayerMenu::MakeOption(ContextItemType type, bool isPossible, Handler<> action,
                                                std::string text) {
    const ContextButtonSettings option{text.empty() ? GetContentItemName(type) : std::move(text), std::move(action)};
    return {type, [=](const Player&) { return isPossible ? std::optional(option) : std::nullopt; }};
}

Duskel::Async::Task<> PlayerMenu::ShowAsync(engine::Handle<ContextMenuOpener> menu, ItemTypes types,
                                            ExtendedPlayerInfo player, StatisticsOpenerType opener,
                                            base::CancellationToken token, CustomOptions customOptions) {
    const auto options = std::make_shared<Options>();
    const auto panel = menu->Panel(); // `menu` may no longer exist after a co_await
    for (const ContextItemType type : types) {
        const auto customOption = std::ranges::find(customOptions, type, &CustomOption::Kind);
        if (customOption != customOptions.end()) {
            if (auto option = customOption->Make(player)) options->Add(std::move(*option));
        } else if (type == ContextItemType::InviteToClan) {
            co_await ContextButtonSettingsUtils::TryAddInviteToClanOption(options, player.AccountId, token);
            token.ThrowIfCancellationRequested();
        } else if (type == ContextItemType::BattleHistory) {
            if (auto history = ContextButtonSettingsUtils::TryGetBattleHistoryButtonSettings(player))
                options->Add(*history);
        } else if (IsOptionAvailable(type, player)) {
            // An invitation creates a group, which ends the local player's search for a battle.
            if (type == ContextItemType::InviteToBattleGroup && !co_await IsOnlineAsync(player.AccountId, token))
                continue;
            token.ThrowIfCancellationRequested();
            options->Add({.Name = GetContentItemName(type),
                          .Callback =
                              [=] {
                                  if (panel) RunOption(type, player, opener, *panel);
                              },
                          .Locker = [=] { return !HasVillage() || !IsOptionAvailable(type, player); }});
        }
    }
    if (menu && !options->empty()) menu->CreateContextMenu(*options);
}

}

// ---- Row

DESCRIBE(SelectableRow, Base<UIBehaviourBase>, _selectToggle, _infoButton, _selectionDummy, _figures)
DESCRIBE(LeaderboardPlayerScrollItem, Base<SelectableRow>, _leaderboardPlace, _playerInfo, _localPlayerMark,
         _trophiesDummy, _metascoreDummy, _separationLine, _contextMenuOpener, _contextItemType)

void SelectableRow::OnInit() {
    m_subscriptions.Add(_selectToggle->EventChanged, Method<&SelectableRow::OnSelect>(this));
    m_subscriptions.Add(Control()->EventClick, Method<&SelectableRow::OnClick>(this));
    m_subscriptions.Add(_infoButton->EventClick, Method<&SelectableRow::OnInfoClick>(this));
}

/// A second click does the same as the info button.
void SelectableRow::OnClick() { _selectToggle->IsChecked() ? OnInfoClick() : _selectToggle->SetChecked(true); }

void SelectableRow::Unselect() {
    _selectToggle->SetCheckedWithoutEvent(false);
    OnSelect(false);
}

void SelectableRow::OnSelect(bool isSelected) {
    _infoButton->GetObject().SetActive(isSelected);
    _selectionDummy->SetActive(isSelected);
    _figures->SetActive(!isSelected);
}

void LeaderboardPlayerScrollItem::OnInit() {
    SelectableRow::OnInit();
    _leaderboardPlace->Init();
    _playerInfo->Init();
}

void LeaderboardPlayerScrollItem::OnDeInit() {
    _playerInfo->DeInit();
    _leaderboardPlace->DeInit();
}

void LeaderboardPlayerScrollItem::SetPlayerInfo(const ZR_Core::LeaderboardPlayerInfo& player, bool showsTrophies) {
    m_player = player.BaseInfo;
    _leaderboardPlace->SetInfo(player.CurrentPosition, player.LastPosition - player.CurrentPosition);
    _playerInfo->SetInfo(m_player);
    _localPlayerMark->GetObject().SetActive(IsLocalPlayer());
    _trophiesDummy->SetActive(showsTrophies);
    _metascoreDummy->SetActive(!showsTrophies);
    Unselect();
}

bool LeaderboardPlayerScrollItem::IsLocalPlayer() const {
    return m_player.AccountId == PlayerSession().PlayerDesc.AccountID;
}

void LeaderboardPlayerScrollItem::OnInfoClick() {
    PanelExtentions::ProcessTaskAsync(*Panel(), [=, this](auto token) {
        return ZR_Client::UI::Village::PlayerMenu::ShowAsync(_contextMenuOpener, _contextItemType, m_player,
                                                             StatisticsOpenerType::Leaderboard, token);
    });
}
