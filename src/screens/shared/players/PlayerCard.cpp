#include "screens/shared/players/PlayerCard.h"

#include "app/assets/AssetPathProvider.h"
#include "app/texts/StringUtils.h"
#include "base/Describe.h"
#include "client/village/PlayersVillage.h"
#include "client/village/VillageSessionClient.h"
#include "game/balance/BalanceManager.h"
#include "screens/shared/SubpanelsContainer.h"
#include "screens/shared/halves/VillageSubpanels.h"
#include "ui/context/ContextButtonSettingsUtils.h"
#include "ui/panels/PanelExtentions.h"
#include "ui/touch/Control.h"

using Row = LeaderboardPlayerScrollItem;
using ZR_Client::UI::ContextMenu::ContextButtonSettings;
using ZR_Client::UI::ContextMenu::ContextButtonSettingsUtils;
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
                                            player.IsBattlePassPremium, player.AccountId == PlayersVillage().AccountID);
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

// ---- His menu

static bool CanBe(ContextItemType kind, const ExtendedPlayerInfo& player) {
    switch (kind) {
    case ContextItemType::AddFriend: return PlayersVillage().CanAddFriend(player);
    case ContextItemType::RemoveFriend:
        return player.AccountId != PlayersVillage().AccountID && PlayersVillage().HasFriend(player.AccountId);
    case ContextItemType::ShowStatistick: return VillageSubpanels::Exists(SubpanelType::ProfilePlayerStatistics);
    default: return false;
    }
}

static void Do(ContextItemType kind, const ExtendedPlayerInfo& player, StatisticsOpenerType opener, Panel& panel) {
    if (kind == ContextItemType::AddFriend) return PlayersVillage().InviteFriend(player.AccountId);
    if (kind == ContextItemType::RemoveFriend)
        return PlayersVillage().RemoveFriendFromClient(player.AccountId, player.Name);
    PanelExtentions::ProcessTaskAsync(panel, [id = player.AccountId, opener](auto token) {
        return VillageSubpanels::ShowStatisticsAsync(id, opener, token);
    });
}

Duskel::Async::Task<> PlayerMenu::ShowAsync(engine::Handle<ContextMenuOpener> menu, Kinds kinds,
                                            ExtendedPlayerInfo player, StatisticsOpenerType opener,
                                            base::CancellationToken token) {
    const auto options = std::make_shared<Options>();
    for (const ContextItemType kind : kinds) {
        if (kind == ContextItemType::InviteToClan) {
            co_await ContextButtonSettingsUtils::TryAddInviteToClanOption(options, player.AccountId, token);
            token.ThrowIfCancellationRequested();
        } else if (kind == ContextItemType::BattleHistory) {
            if (!SubpanelsContainer::Exists(PanelType::BattleHistoryPanel)) continue;
            if (auto history = ContextButtonSettingsUtils::TryGetBattleHistoryButtonSettings(player))
                options->Add(*history);
        } else if (CanBe(kind, player)) {
            options->Add({GetContentItemName(kind), [=, panel = menu->Panel()] {
                              if (panel) Do(kind, player, opener, *panel);
                          }});
        }
    }
    if (menu && !options->empty()) menu->CreateContextMenu(*options);
}

}

// ---- A row

DESCRIBE(LeaderboardPlayerScrollItem, Base<UIBehaviourBase>, _leaderboardPlace, _playerInfo, _localPlayerMark,
         _trophiesDummy, _metascoreDummy, _infoButton, _playerAvatarGoldenLine, _playerStatsPlayers, _separationLine,
         _contextMenuOpener, _contextItemType, _selectToggle)

void Row::OnInit() {
    m_subscriptions.Add(_selectToggle->EventChanged, Method<&Row::OnSelect>(this));
    m_subscriptions.Add(Control()->EventClick, [this] { _selectToggle->SetChecked(!_selectToggle->IsChecked()); });
    m_subscriptions.Add(_infoButton->EventClick, Method<&Row::OnInfoClick>(this));
    _leaderboardPlace->Init();
    _playerInfo->Init();
}

void Row::OnDeInit() {
    _playerInfo->DeInit();
    _leaderboardPlace->DeInit();
}

void Row::SetPlayerInfo(const ZR_Core::LeaderboardPlayerInfo& player, bool isTrophy) {
    m_player = player.BaseInfo;
    _leaderboardPlace->SetInfo(player.CurrentPosition, player.LastPosition - player.CurrentPosition);
    _playerInfo->SetInfo(m_player);
    _localPlayerMark->GetObject().SetActive(IsLocalPlayer());
    _trophiesDummy->SetActive(isTrophy);
    _metascoreDummy->SetActive(!isTrophy);
    _selectToggle->SetCheckedWithoutEvent(false);
    OnSelect(false);
}

bool Row::IsLocalPlayer() const { return m_player.AccountId == PlayersVillage().PlayerDesc.AccountID; }

void Row::OnSelect(bool isSelected) {
    _infoButton->GetObject().SetActive(isSelected);
    _playerAvatarGoldenLine->SetActive(isSelected);
    _playerStatsPlayers->SetActive(!isSelected);
}

void Row::OnInfoClick() {
    PanelExtentions::ProcessTaskAsync(*Panel(), [=, this](auto token) {
        return ZR_Client::UI::Village::PlayerMenu::ShowAsync(_contextMenuOpener, _contextItemType, m_player,
                                                             StatisticsOpenerType::Leaderboard, token);
    });
}
