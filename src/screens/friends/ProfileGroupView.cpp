/*
 * Shows the battle group as a row of slots, each with a member, an invited player or nothing.
 * Group events lead to UpdateBattleGroup, which works out the accounts to show and requests their
 * cards; OnCards then hands one card to each slot. Between these updates, the slots follow changes
 * of leader, readiness and online status by themselves, from the session and their own copy of the
 * card. A click on a filled slot opens a context menu, whose leader options send requests and
 * leave the view to be updated by the events that follow.
 */
#include "screens/friends/ProfileGroupView.h"

#include "app/web/RequestFailure.h"
#include "base/Describe.h"
#include "client/connection/MetagameRequestController.h"
#include "client/connection/MultiPlayerManager.h"
#include "client/connection/OnlineVillage.h"
#include "client/village/PlayersVillage.h"
#include "client/village/VillageControllerClient.h"
#include "client/village/VillageEvents.h"
#include "client/village/actions/GroupActions.h"
#include "game/balance/BalanceManager.h"
#include "logging/AotLog.h"
#include "protocol/metagame/SocialHandlers.h"
#include "ui/boards/UIMessageBoard.h"
#include "ui/panels/PanelExtentions.h"
#include "ui/touch/Control.h"

using namespace ZR_MultiplayerCore;
using ZR_Client::UI::Village::PlayerMenu;

DESCRIBE(ProfileGroupMemberView, Base<UIBehaviourBase>, _contextMenuOpener, _name, _level, _avatar, _offlineIndicator,
         _readyIndicator, _adminIndicator, _activeDummy, _emptyDummy, _activeGroupDummy, _activeInviteDummy,
         _avatarCanvasGroup)
DESCRIBE(ProfileGroupView, Base<UIBehaviourBase>, _ownName, _memberViews, _memberContextMenuItems)

// ---- Group

void ProfileGroupView::OnInit() {
    auto& servers = MultiPlayerManager::Instance();
    const auto update = [this](auto&&...) { UpdateBattleGroup(); };
    m_subscriptions.Add(CmdCreateBattleGroupAnswer::EventExecute, update);
    m_subscriptions.Add(CmdAcceptInviteInGroupAnswer::EventExecute, update);
    m_subscriptions.Add(CmdLeaveBattleGroupSpecificAccount::EventExecute, update);
    m_subscriptions.Add(CmdAcceptInviteInBattleGroupSpecificAccount::EventExecute, update);
    m_subscriptions.Add(CmdBattleGroupReadyForBattle::EventExecute, update);
    m_subscriptions.Add(servers.EventLeaveBattleQueue, update);
    m_subscriptions.Add(servers.EventFailedFindBattleHost, update);
    m_subscriptions.Add(servers.EventLobbyServerAvailable, [this](bool isAvailable) {
        if (isAvailable) UpdateBattleGroup();
    });
    m_subscriptions.Add(PlayerSession().EventChangedOutcomingInviteState, update);
    m_subscriptions.Add(PlayerEvents().EventChangeNameAnswer, update);
    m_subscriptions.Add(PlayerEvents().EventChangedBattleGroupMemberState, [this](int32_t, bool isOnline) {
        if (isOnline) m_cards.Refresh(m_shownIds); // the member may return from a battle with a higher level
    });
    m_subscriptions.Add(CmdLeaveBattleGroupAnswer::EventExecute, [this](const auto& answer) {
        // Only an allowed departure changes the view. Any other answer leaves the group as it is
        // and shows a message.
        if (answer->AnswerType == CmdLeaveBattleGroupAnswerDesc::LeaveBattleGroupAnswerType::Allow)
            return UpdateBattleGroup();
        UIMessageBoard::Instance().ShowMessage(UIMessageBoardType::BattleGroupAlreadyReadyToBattle);
    });
    UpdateBattleGroup();
}

void ProfileGroupView::Tick() {
    m_cards.Tick();
    // A hidden view requests nothing here. A refresh that goes out resets the age of the cards, so
    // the next one waits for them to become outdated again.
    if (m_cards.AreOutdated() && GetObject().IsActiveInHierarchy()) m_cards.Refresh(m_shownIds);
}

void ProfileGroupView::UpdateBattleGroup() {
    const auto& session = PlayerSession();
    const bool isInGroup = Village().IsInBattleGroup();
    GetObject().SetActive(isInGroup);
    _ownName->SetText(isInGroup ? session.PlayerName() : "");
    if (isInGroup) {
        BXList<int32_t> accounts;
        for (const auto& [account, player] : session.BattleGroup.Players)
            if (account != session.AccountID) accounts.Add(account);
        // Invited players come after the members, so the trimming below drops them first: with 3
        // slots, 2 members and 2 invites, the second invite gets no slot.
        for (const int32_t account : session.OutcomingActiveInvitesToBattle) accounts.Add(account);
        while (accounts.Count() > _memberViews.Count()) accounts.RemoveAt(accounts.Count() - 1);
        // The exchange stores the new list and returns the old one for the comparison. The same
        // accounts in another order count as a change too.
        const bool hasChanged = std::exchange(m_shownIds, accounts) != accounts;
        // Without accounts no request would go out and no answer would come, so the slots are
        // emptied directly. An unchanged list isn't requested again while an answer is pending,
        // which spares repeated requests when several events arrive together.
        if (accounts.empty())
            OnCards({});
        else if (hasChanged || !m_cards.IsWaiting())
            m_cards.Request(std::move(accounts));
    }
    EventGroupViewUpdated.SafeInvoke();
}

void ProfileGroupView::OnCards(BXList<ProfileGroupMemberView::Card> cards) {
    // The answer may belong to an earlier request, made before the list of accounts changed.
    cards.RemoveAll([this](const auto& card) { return !m_shownIds.Contains(card.AccountId); }); // players who have left
    // Puts members before invited players, whatever the order of the answer, and keeps the order
    // within both groups.
    std::ranges::stable_partition(
        cards, [](const auto& card) { return PlayerSession().IsPlayerInBattleGroup(card.AccountId); });
    // Slots beyond the last card get null and turn empty: with 4 slots and 2 cards, the last two
    // are cleared.
    for (int32_t i = 0; i < _memberViews.Count(); ++i)
        _memberViews[i]->UpdateInfo(_memberContextMenuItems, i < cards.Count() ? &cards[i] : nullptr);
}

// ---- Member

void ProfileGroupMemberView::OnInit() {
    const auto show = [this](auto&&...) { UpdateIndicators(); };
    m_subscriptions.Add(PlayerSession().EventChangeAdminBattleGroup, show);
    m_subscriptions.Add(PlayerSession().EventChangeBattleGroupReadyState, show);
    m_subscriptions.Add(PlayerEvents().EventChangedBattleGroupMemberState, [this](int32_t account, bool isOnline) {
        // Besides filtering out other players, this check guarantees that there is a card to write
        // to.
        if (!ShowsPlayer(account)) return;
        m_card->IsOnline = isOnline;
        UpdateIndicators();
    });
    m_subscriptions.Add(Control()->EventClick, Method<&ProfileGroupMemberView::ShowContextMenu>(this));
}

void ProfileGroupMemberView::UpdateInfo(const BXList<ContextItemType>& options, const Card* card) {
    m_options = options;
    // The slot keeps its own copy, because the caller's list of cards is gone after the update.
    m_card = card ? std::optional(*card) : std::nullopt;
    // Membership comes from the session rather than from the card, so a player with a card who
    // isn't in the group is shown as invited.
    const bool isMember = card && PlayerSession().IsPlayerInBattleGroup(card->AccountId);
    _activeDummy->SetActive(card);
    _emptyDummy->SetActive(!card);
    _activeGroupDummy->SetActive(isMember);
    _activeInviteDummy->SetActive(card && !isMember);
    // Comes before the return, so that an emptied slot loses its indicators as well.
    UpdateIndicators();
    if (!card) return;
    _avatar->SetAvatar(card->AvatarType, card->AvatarUrl);
    _level->SetText(
        base::ToText(ZR_Core::Managers::BalanceManager::Instance().GetPlayerLevelByPoints(card->BattlePoints)));
    _name->SetText(card->Name);
}

void ProfileGroupMemberView::UpdateIndicators() {
    const auto& session = PlayerSession();
    // Without a card, all three conditions are false and the avatar is fully opaque. An online
    // member is dimmed to 0.5 once ready; an invited player is dimmed even when online.
    const bool isMember = m_card && session.IsPlayerInBattleGroup(m_card->AccountId);
    const bool isReady = isMember && session.IsPlayerReadyForBattleInBattleGroup(m_card->AccountId);
    const bool isOffline = m_card && !m_card->IsOnline;
    _offlineIndicator->SetActive(isOffline);
    _readyIndicator->SetActive(isReady);
    _adminIndicator->SetActive(ShowsPlayer(session.BattleGroup.AdminPlayerID));
    // In these states, an icon covers the avatar.
    _avatarCanvasGroup->Opacity = (m_card && !isMember) || isReady || isOffline ? 0.5f : 1;
}

// ---- Context menu

void ProfileGroupMemberView::ShowContextMenu() {
    if (!m_card) return;
    const bool isMember = PlayerSession().IsPlayerInBattleGroup(m_card->AccountId);
    // The configured options are meant for members. For an invited player, the only choice is to
    // cancel the invite.
    const auto itemTypes = isMember ? m_options : BXList<ContextItemType>{ContextItemType::CancelBattleGroupInvite};
    PanelExtentions::ProcessTaskAsync(*Panel(), [=, this](auto token) {
        return PlayerMenu::ShowAsync(_contextMenuOpener, itemTypes, *m_card, StatisticsOpenerType::Communication,
                                     std::move(token), GetAdminOptions());
    });
}

/// Options that only the leader of the group can use. Each option checks this when it is selected, because the leader
/// may have changed since the menu was opened.
PlayerMenu::CustomOptions ProfileGroupMemberView::GetAdminOptions() const {
    using enum ContextItemType;
    const int32_t account = m_card->AccountId; // the slot may show another player by the time an option is selected
    const auto makeOption = [](ContextItemType type, bool isOffered, Handler<> action) {
        // Whether an option is offered is decided now, but leadership is checked again when its
        // action runs.
        return PlayerMenu::MakeOption(type, isOffered, [action] {
            if (PlayerActions::IsGroupAdmin()) action();
        });
    };
    // Leadership can only be offered for a member who is online and isn't a bot, while expelling
    // has no such condition.
    const bool isAdmin = PlayerActions::IsGroupAdmin(),
               canLead = isAdmin && !PlayerActions::IsGroupMemberOffline(account) && !ZR_Core::IsBotAccount(account);
    const auto expel = [=, this] { SendRequest(account, &PlayerActions::ExpelBattleGroupMember); };
    const auto makeAdmin = [=, this] {
        // The member may have gone offline while the menu was open.
        if (PlayerActions::IsGroupMemberOffline(account)) return;
        const auto& session = PlayerSession();
        // The group leaves the queue first, while this player is still its leader.
        PlayerActions::LeaveFromBattleGroupQueue(session.AccountID, session.BattleGroup.BattleGroupID);
        SendRequest(account, &PlayerActions::SetBattleGroupAdmin);
    };
    const auto cancelInvite = [=] { PlayerActions::CancelInviteInBattleGroup(account); };
    // Cancelling is marked as offered for everyone, but its action does nothing unless the player
    // leads the group.
    return {makeOption(KickFromGroup, isAdmin, expel), makeOption(AssignGroupAdmin, canLead, makeAdmin),
            makeOption(CancelBattleGroupInvite, /*isOffered*/ true, cancelInvite)};
}

/// Ignores request failures: the group then stays as it is.
static Duskel::Async::Task<> IgnoreRequestFailure(Duskel::Async::Task<> request) {
    try {
        co_await std::move(request);
    } catch (...) {
        // Other exceptions are logged and end here too, so the awaiting code can't tell a failed
        // request from a successful one.
        if (ZR_Client::IsRequestFailure(std::current_exception())) co_return;
        Aldermoor::Logging::AotLog::Error(std::current_exception(), "Failed to change the battle group.");
    }
}

void ProfileGroupMemberView::SendRequest(int32_t account, Request request) const {
    PanelExtentions::ProcessTaskAsync(*Panel(), IgnoreRequestFailure(request(account, Panel()->Token())), nullptr);
}
