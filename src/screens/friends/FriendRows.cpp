/*
 * Implements the rows for friends, friend requests and battle group slots. SetInfo stores what a
 * row needs later and fills its visible parts, so it has to run before a click can act on the
 * right player. Clicks arrive through subscriptions made in OnInit and lead to a player menu or to
 * an answer to the request. Group slots also listen to battle group messages, which change their
 * indicators without another SetInfo.
 */
#include "screens/friends/FriendRows.h"

#include "app/texts/StringUtils.h"
#include "base/Describe.h"
#include "client/connection/OnlineVillage.h"
#include "client/village/PlayersVillage.h"
#include "client/village/actions/FriendActions.h"
#include "protocol/metagame/SocialHandlers.h"
#include "screens/shared/DoubleClick.h"
#include "screens/shared/subpanels/VillageSubpanels.h"
#include "ui/panels/PanelExtentions.h"
#include "ui/touch/Control.h"
#include "village/session/GameTime.h"

using namespace ZR_MultiplayerCore;
using ZR_Client::UI::Village::PlayerMenu;
using ZR_Client::Utils::StringUtils;
using ZR_Core::ExtendedPlayerInfo;

DESCRIBE(FriendsPlayerScrollItem, Base<ZRScrollListItem>, _playerInfo, m_onlineLabel, m_offlineLabel, _infoButton,
         m_contextMenuOpener)
DESCRIBE(FriendsInviteScrollItem, Base<ZRScrollListItem>, _playerInfo, _acceptButton, _declineButton,
         _endingSeparatorDummy)
DESCRIBE(FriendGroupItem, Base<UIBehaviourBase>, m_player_dummy, m_empty_dummy, _disabledDummy, _disabledText,
         _playerInfo, m_readyIndicator, m_partyCreatorLabel, _infoButton, m_contextMenuOpener)

// ---- Friend

void FriendsPlayerScrollItem::OnInit() {
    ZRScrollListItem::OnInit();
    _playerInfo->Init();
    m_subscriptions.Add(_infoButton->EventClick, Method<&FriendsPlayerScrollItem::ShowContextMenu>(this));
}
void FriendsPlayerScrollItem::OnDeInit() {
    // Undoes OnInit in reverse order: the card first, then the base class.
    _playerInfo->DeInit();
    ZRScrollListItem::OnDeInit();
}

// Keeps the options and the player for ShowContextMenu. Just one of the two labels is active: the
// online one shows the player's location, the offline one how long they have been away.
void FriendsPlayerScrollItem::SetInfo(const BXList<ContextItemType>& options, const ExtendedPlayerInfo& player) {
    m_options = options;
    m_player = player;
    _playerInfo->SetInfo(player);
    m_onlineLabel->GetObject().SetActive(player.IsOnline);
    m_offlineLabel->GetObject().SetActive(!player.IsOnline);
    if (player.IsOnline) return m_onlineLabel->SetText(StringUtils::ConvertToLocation(player));
    // This is zero or negative if LastOnline is not earlier than the current game time. The label
    // then says only that the friend is offline, without a duration.
    const base::TimeSpan absence = GameTime() - player.LastOnline;
    m_offlineLabel->SetText(
        StringExt::Translate("lbl_friend_offline") +
        (absence > base::TimeSpan::Zero ? " " + StringUtils::ConvertTimeSpanMinimized(absence) : std::string()));
}

void FriendsPlayerScrollItem::ShowContextMenu() {
    const auto showStatistics = [this, id = m_player.AccountId] {
        // Raised before the statistics open, so that a listener can still save what is on the
        // screen. SearchFriendsTab stores its results this way.
        EventShowStatistics.SafeInvoke();
        // Captures only the ID, so opening the statistics doesn't depend on what the row shows by
        // then.
        PanelExtentions::ProcessTaskAsync(*Panel(), [id](auto token) {
            return VillageSubpanels::ShowStatisticsAsync(id, StatisticsOpenerType::Communication, token);
        });
    };
    PanelExtentions::ProcessTaskAsync(*Panel(), [=, this](auto token) {
        return PlayerMenu::ShowAsync(
            m_contextMenuOpener, m_options, m_player, StatisticsOpenerType::Communication, std::move(token),
            {PlayerMenu::MakeOption(ContextItemType::ShowStatistick, /*isPossible*/ true, showStatistics)});
    });
}

// ---- Friend request

void FriendsInviteScrollItem::OnInit() {
    ZRScrollListItem::OnInit();
    _playerInfo->Init();
    m_subscriptions.Add(_acceptButton->EventClick, Method<&FriendsInviteScrollItem::Accept>(this));
    m_subscriptions.Add(_declineButton->EventClick, Method<&FriendsInviteScrollItem::Decline>(this));
}
void FriendsInviteScrollItem::OnDeInit() {
    _playerInfo->DeInit();
    ZRScrollListItem::OnDeInit();
}

void FriendsInviteScrollItem::SetInfo(const ExtendedPlayerInfo& player) {
    // The ID is all that Accept and Decline need, so the rest of the player isn't kept.
    m_friendId = player.AccountId;
    _playerInfo->SetInfo(player);
}

/// Does nothing if the other player has withdrawn the request. Also ignores the second click of a double click: the
/// first one has removed the row, so the next request is now under the player's finger.
static void AnswerRequest(int32_t sender, void (*answer)(int32_t)) {
    // One instance serves all rows and both buttons, so accepting one request also guards against
    // an immediate click on Decline in the row that moves up.
    static DoubleClick doubleClick;
    // The request is looked up first, so a click on a withdrawn one never reaches TryBegin.
    if (PlayerSession().Invites.Invites.ContainsKey(sender) && doubleClick.TryBegin()) answer(sender);
}
void FriendsInviteScrollItem::Accept() { AnswerRequest(m_friendId, &PlayerActions::AddFriendFromClient); }
void FriendsInviteScrollItem::Decline() { AnswerRequest(m_friendId, &PlayerActions::RejectFriend); }

// ---- Group slot

void FriendGroupItem::OnInit() {
    _playerInfo->Init();
    m_subscriptions.Add(_infoButton->EventClick, Method<&FriendGroupItem::ShowContextMenu>(this));
    // The message can concern any account, so the slot reacts only to its own player. Until the
    // first SetInfo its ID is the minimum int32_t, -2147483648, which matches no player.
    m_subscriptions.Add(CmdPlayerReadyForBattleInBattleGroupSpecificAccount::EventExecute, [this](const auto& message) {
        if (message->AccountID == FriendID())
            SetReady(message->IsReady == ZR::MetagameService::BattleGroupPlayerReadyState::Ready);
    });
    // A group that is not ready clears the indicator of every slot, whoever is in it. A ready
    // group changes nothing here, since players are marked by their own messages.
    m_subscriptions.Add(CmdBattleGroupReadyForBattle::EventExecute, [this](const auto& message) {
        if (message->State != ZR::MetagameService::BattleGroupReadyState::Ready) SetReady(false);
    });
    m_subscriptions.Add(PlayerSession().EventChangeAdminBattleGroup, [this](const auto&) { UpdateAdminIcon(); });
}
void FriendGroupItem::OnDeInit() { _playerInfo->DeInit(); }

// The three objects exclude each other: exactly one is active after each call.
void FriendGroupItem::SetView(ViewType view) {
    m_view = view;
    m_player_dummy->SetActive(view == ViewType::Player);
    m_empty_dummy->SetActive(view == ViewType::Empty);
    _disabledDummy->SetActive(view == ViewType::Disabled);
}

void FriendGroupItem::SetDisabled(int32_t minPlayerCount) {
    SetView(ViewType::Disabled);
    _disabledText->SetText(StringExt::SetMessageArgs(StringExt::Translate("lbl_group_slot_disabled"), minPlayerCount));
}

void FriendGroupItem::SetInfo(const BXList<ContextItemType>& options, const ExtendedPlayerInfo& player) {
    SetView(ViewType::Player);
    m_options = options;
    m_player = player;
    _playerInfo->SetInfo(player);
    // Has to follow the assignment of m_player, because it compares the admin with FriendID().
    UpdateAdminIcon();
}

void FriendGroupItem::UpdateAdminIcon() {
    m_partyCreatorLabel->SetActive(PlayerSession().BattleGroup.AdminPlayerID == FriendID());
}

void FriendGroupItem::ShowContextMenu() {
    const auto showStatistics = [this, id = m_player.AccountId] {
        // Raised when the option is chosen, not when the menu opens.
        EventShowInfo.SafeInvoke();
        VillageSubpanels::ShowStatistics(*Panel(), StatisticsOpenerType::Other, id);
    };
    PanelExtentions::ProcessTaskAsync(*Panel(), [=, this](auto token) {
        return PlayerMenu::ShowAsync(
            m_contextMenuOpener, m_options, m_player, StatisticsOpenerType::Other, std::move(token),
            {PlayerMenu::MakeOption(ContextItemType::ShowStatistick, /*isPossible*/ true, showStatistics)});
    });
}
