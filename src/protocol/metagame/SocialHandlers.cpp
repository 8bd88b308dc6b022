/*
 * Applies the village host's messages about friends, battle groups, clans and removed heroes to
 * the client's state. The handlers read the message from Desc and change the session, either
 * directly or through the village client. Those derived from CmdEventHandler call its Execute
 * after the change, so that listeners find the new state. Several group handlers also end the
 * battle search or the player's readiness, because both depend on who is in the group. The village
 * client's singleton has to be set before these handlers run.
 */
#include "protocol/metagame/SocialHandlers.h"

#include "logging/Logger.h"
#include "protocol/core/ValidateException.h"
#include "protocol/lobby/IBattleSearch.h"
#include "protocol/lobby/OnlineCommands.h"
#include "protocol/lobby/QueueCommands.h"
#include "protocol/metagame/ChatCommands.h"
#include "protocol/metagame/ContainerCommands.h"
#include "protocol/metagame/IVillageSessionClient.h"
#include "protocol/metagame/MailCommands.h"
#include "protocol/metagame/RatingCommands.h"
#include "protocol/services/NewsCommands.h"
#include "protocol/services/VoiceCommands.h"
#include "village/session/VillageSessionBase.h"

namespace ZR_MultiplayerCore {

using BX::Core::Logger;
using BX::Core::SingletonManual;

// Hands over handler types, not objects. A new handler in this file needs an entry in this list as
// well.
void SocialHandlers::Register() {
    BX::Network::CmdHandlerContainer::RegisterHandlers<
        CmdAcceptInviteInBattleGroupSpecificAccount, CmdAcceptInviteInGroupAnswer, CmdAddFriendSpecificAccount,
        CmdBattleGroupAdminChanged, CmdBattleGroupClustersInfo, CmdBattleGroupReadyForBattle, CmdBattleQueueSizeChanged,
        CmdBattleTeamsCreated, CmdCreateBattleGroupAnswer, CmdFindBattleHostAnswer, CmdFindFriendsByBattleAnswer,
        CmdFindFriendsByNameAnswer, CmdFindPlayersAnswer, CmdGetAdditionalInfoFriendAnswer, CmdGetMailsAnswer,
        CmdInviteFriendSpecificAccount, CmdInviteInBattleGroupSpecificAccount, CmdInviteToClan,
        CmdLeaveBattleGroupAnswer, CmdLeaveBattleGroupSpecificAccount, CmdLoadChannelChatAnswer,
        CmdLobbyServerAvailable, CmdNewsLocalizedNotification, CmdPlayerReadyForBattle,
        CmdPlayerReadyForBattleInBattleGroupSpecificAccount, CmdPlayersCountChanged, CmdRateInfo,
        CmdRatedQueueSizeChanged, CmdRecallBattleGroupInvite, CmdReceiveContainer, CmdRejectBattleGroupInvite,
        CmdRejectFriendSpecificAccount, CmdRemoveCharacters, CmdRemoveFriendSpecificAccount, CmdStartBattleAnswer,
        CmdTeamsReadyForBattle, CmdUpdateClan, CmdVivoxJoinTokenAnswer, CmdVivoxLoginTokenAnswer>();
}

namespace {
// Dereferences the singleton without a check, unlike Search(), whose callers have to expect null.
IVillageSessionClient& Village() { return *SingletonManual<IVillageSessionClient>::Instance(); }
VillageSessionBase& Session() { return Village().Session(); }
/// Null in programs that can't search for battles, and if changes of the group come too late for the search.
base::Ptr<IBattleSearch> Search() {
    // Once a battle is starting, this returns null, so StopSearch and LeaveQueue do nothing and
    // the handlers below don't start waiting again.
    const auto search = SingletonManual<IBattleSearch>::Instance();
    return search && search->IsBattleStarting() ? nullptr : search;
}

/// Ends only the search, and changes nothing in the group.
void StopSearch() {
    if (Search() && Search()->IsSearchingForBattle()) Search()->StopSearchForBattle();
}
/// Called when the group has changed: ends the search or, if the group isn't ready yet, the player's readiness.
void LeaveQueue() {
    if (Search() && Search()->IsAnyControllerInProcess()) Search()->LeaveAnyBattleQueue();
}
}

// ---- Friends

void CmdInviteFriendSpecificAccount::Execute() {
    Session().AddInviteFriendToMe(Desc->FriendshipInitiatorAccountID, Desc->FriendshipInitiatorName);
}

// A repeated message returns before the event, so listeners hear of a new friend once.
void CmdAddFriendSpecificAccount::Execute() {
    if (Session().HasFriend(Desc->FriendAccountID)) return;
    Village().AddFriendFromServer(Desc->FriendAccountID);
    CmdEventHandler::Execute();
}

/// The other player has declined a request, or has deleted their account and with it their own request.
void CmdRejectFriendSpecificAccount::Execute() {
    // The message doesn't say which side made the request, so it is removed from both the outgoing
    // and the incoming ones.
    Session().RemoveInviteFriendFromMe(Desc->FriendAccountID);
    Session().RemoveInviteFriendToMe(Desc->FriendAccountID);
    CmdEventHandler::Execute();
}

// The counterpart of CmdAddFriendSpecificAccount: an account that isn't a friend any more changes
// nothing and raises no event.
void CmdRemoveFriendSpecificAccount::Execute() {
    if (!Session().HasFriend(Desc->FriendshipRemoveIniciatorAccountID)) return;
    Village().RemoveFriendFromServer(Desc->FriendshipRemoveIniciatorAccountID);
    CmdEventHandler::Execute();
}

// ---- Battle group

void CmdCreateBattleGroupAnswer::Execute() {
    StopSearch(); // that search was for the player alone
    Session().SetBattleGroup(Desc->BattleGroup);
    CmdEventHandler::Execute();
}

// Readiness was given under the old admin, so the player leaves the queue before the new admin is
// set. This handler raises no event.
void CmdBattleGroupAdminChanged::Execute() {
    LeaveQueue();
    Session().UpdateAdminPlayer(Desc->ToAccountID);
}

// An invite counts as a duplicate only if both the initiator and the group match. If account 5
// invites to group 10 twice, the second message is just logged, but an invite from 5 to group 11
// is added.
void CmdInviteInBattleGroupSpecificAccount::Execute() {
    const int32_t initiator = Desc->InitiatorInviteAccountID, player = Session().PlayerDesc.AccountID;
    if (Session().IsHaveInviteInBattleGroup(initiator, Desc->BattleGroupID))
        return Logger::LogWarning(
            base::Format("Duplicate incoming invite from accountID={0} to accountID={1}", initiator, player));
    Village().AddInviteInBattleGroup(initiator, player, Desc->BattleGroupID, Desc->InitiatorInviteName);
}

void CmdRecallBattleGroupInvite::Execute() {
    Session().RemoveInviteInBattleGroup(Desc->InitiatorAccountId, Desc->BattleGroupId);
    CmdEventHandler::Execute();
}

// The account alone finds the outgoing invite. CmdAcceptInviteInBattleGroupSpecificAccount clears
// it with the same call when the player accepts.
void CmdRejectBattleGroupInvite::Execute() { Session().TryRemoveOutcomingInvite(Desc->AccountId); }

void CmdAcceptInviteInGroupAnswer::Validate() {
    // A number from the wire may match no enumerator. It then has no name and is refused here.
    if (base::EnumName(Desc->AnswerType).empty())
        throw base::NotImplementedException(
            base::Format("Invalid InviteInBattleGroupAnswer = {0}", base::EnumText(Desc->AnswerType)));
    // Execute dereferences the group after a success, so a success without a group has to be
    // stopped here. Other answers may come without one.
    if (Desc->AnswerType == AcceptInviteAnswerType::Success && !Desc->BattleGroup)
        throw ValidateException(*Desc, "The message contains no group.");
}
// Relies on Validate for the group. Only a success ends the player's own search and enters the
// group, but the event is raised for the other answers too, so listeners have to look at
// AnswerType.
void CmdAcceptInviteInGroupAnswer::Execute() {
    if (Desc->AnswerType == AcceptInviteAnswerType::Success) {
        StopSearch();
        Village().AcceptInviteInBattleGroup(*Desc->BattleGroup);
    }
    CmdEventHandler::Execute();
}

// The group grows, so the player's search or readiness ends first. The invite is then dropped, as
// the invited player becomes a member.
void CmdAcceptInviteInBattleGroupSpecificAccount::Execute() {
    LeaveQueue();
    Session().TryRemoveOutcomingInvite(Desc->InvitePlayerDesc.AccountID);
    Session().JoinBattleGroup(Desc->InvitePlayerDesc);
    CmdEventHandler::Execute();
}

// Without Allow the group stays as it is, and the event still tells listeners about the answer.
void CmdLeaveBattleGroupAnswer::Execute() {
    if (Desc->AnswerType == CmdLeaveBattleGroupAnswerDesc::LeaveBattleGroupAnswerType::Allow)
        Session().LeaveBattleGroup(Desc->LeavingAccountId);
    CmdEventHandler::Execute();
}

void CmdLeaveBattleGroupSpecificAccount::Execute() {
    Session().LeaveBattleGroup(Desc->LeaveAccountID);
    // Set on every departure, whether or not it was the admin who left.
    Session().UpdateAdminPlayer(Desc->AdminPlayerID);
    CmdEventHandler::Execute();
}

void CmdPlayerReadyForBattleInBattleGroupSpecificAccount::Execute() {
    using enum BattleGroupPlayerReadyState;
    Logger::LogWarning(
        base::Format("Player = {0} ready for battle = {1}", Desc->AccountID, base::EnumText(Desc->IsReady)));
    // A reference to the session's group, so the check of group.ReadyForBattle at the end sees
    // what the calls in between have changed.
    auto& group = Session().BattleGroup;
    // When the admin disconnects or leaves, the other members lose their readiness. With admin 7
    // and members 7, 8 and 9, the loop resets 8 and 9, and the call after it sets the state of 7.
    if (Desc->AccountID == group.AdminPlayerID && (Desc->IsReady == Disconnect || Desc->IsReady == Leave))
        for (auto& [accountID, player] : group.Players)
            if (accountID != Desc->AccountID) player.ReadyForBattle = false;
    Session().ReadyForBattleInBattleGroup(Desc->AccountID, Desc->IsReady);
    CmdEventHandler::Execute();
    // After several quick clicks, this client may no longer be waiting for the group, although the host says that the
    // player is ready. The host decides, so the client starts waiting again.
    if (Desc->AccountID == Session().AccountID && Desc->IsReady == Ready && !group.ReadyForBattle && Search() &&
        !Search()->IsAnyControllerInProcess())
        Search()->StartBattleLobby();
}

void CmdBattleGroupReadyForBattle::Execute() {
    const BattleGroupReadyState state = Desc->State;
    Session().SetBattleGroupReadyForBattle(state);
    // Ready and StartBattle let the search go on. In other states it ends before the last step
    // below, which may start the waiting anew.
    if (state != BattleGroupReadyState::Ready && state != BattleGroupReadyState::StartBattle) StopSearch();
    Logger::Log("CmdBattleGroupReadyForBattle " + base::EnumText(state));
    CmdEventHandler::Execute();
    // If one member has dropped out, the others are still ready. If the player is one of them, the client waits for the
    // group again.
    if (Search() && !IsNeedSetBattleGroupPlayersReady(state) &&
        Session().IsPlayerReadyForBattleInBattleGroup(Session().PlayerDesc.AccountID))
        Search()->StartBattleLobby();
}

void CmdBattleGroupClustersInfo::Execute() {
    // Only this value ends the search; others are just logged and passed on to the listeners.
    if (Desc->ClustersInfo == BattleClustersInfoType::ClustersInRegionNotExists) StopSearch();
    Logger::Log("CmdBattleGroupClustersInfoDesc " + base::EnumText(Desc->ClustersInfo));
    CmdEventHandler::Execute();
}

// ---- Clans and heroes

void CmdInviteToClan::Execute() {
    Session().AddClanInviteToMe(ZR::MetagameService::Clans::ClanInviteOfPlayerDto::FromClanInvite(*Desc));
    CmdEventHandler::Execute();
}

// The event follows each single removal. With IDs 4 and 9, listeners hear about 4 while 9 hasn't
// been removed yet. An empty list raises no event.
void CmdRemoveCharacters::Execute() {
    for (const int32_t dbid : Desc->CharactersIDs) {
        Village().RemoveCharacterFromClient(dbid);
        CmdEventHandler::Execute();
    }
}

}
