/*
 * Keeps the player's battle group, readiness and invitations in step between the local session and
 * the servers. Creating or leaving a group, changing its settings or readiness, and sending or
 * accepting invitations go out as commands through VillageSession. Expelling a member, changing
 * the admin, and recalling or declining an invitation are requests of MetagameRequestController.
 * Where the session holds its own copy of the changed data, such as the invitation lists, that
 * copy is edited without waiting for an answer, so a refused recall has to be undone afterwards.
 */
#include "client/village/actions/GroupActions.h"

#include "app/profile/Profile.h"
#include "app/web/RequestFailure.h"
#include "client/connection/MetagameRequestController.h"
#include "client/village/PlayersVillage.h"
#include "client/village/VillageControllerClient.h"
#include "client/village/VillageSessionClient.h"
#include "core/utils/CallIfRegistered.h"
#include "protocol/lobby/IBattleSearch.h"
#include "protocol/metagame/BattleGroupCommands.h"

namespace PlayerActions {

using namespace ZR_MultiplayerCore;
using Duskel::Async::FireAndForget;
using ZR_Client::UI::Common::SelectedStorage;

// ---- The group

void CreateNewBattleGroup() {
    // This is a reference to the profile's stored selection, so a mode replaced below stays
    // replaced after the group is created. The arenas are emptied along with it, since they were
    // picked for the old mode. A selection that is already multiplayer keeps both.
    SelectedStorage& selection = Profile::Instance().SelectedStorage;
    if (!ZR::MetagameService::IsMultiplayer(selection.SelectedBattleMode)) {
        selection.SelectedBattleMode = BattleMode::RealtimeMultiplayer;
        selection.SetSelectedArenaTypes(BXList<ArenaType>());
    }
    VillageSession().SendAction<CmdCreateBattleGroupDesc>(
        [&](auto& message) { message.BattleMode = selection.SelectedBattleMode; });
}

void LeaveBattleGroup() { VillageSession().SendAction<CmdLeaveBattleGroupDesc>(); }

// Membership is tested first, so the admin's ID counts only while the player is in a group.
bool IsGroupAdmin() {
    return Village().IsInBattleGroup() && VillageSession().BattleGroup.AdminPlayerID == VillageSession().AccountID;
}

bool IsGroupMemberOffline(int32_t account) { return VillageSession().OfflineGroupMembers.Contains(account); }
// A player without a group counts as one. In a group of four with one member in
// OfflineGroupMembers, the result is 4 - 1 = 3.
int32_t OnlineGroupSize() {
    if (!Village().IsInBattleGroup()) return 1;
    return VillageSession().BattleGroup.Players.Count() - VillageSession().OfflineGroupMembers.Count();
}

void SendCmdChangeArenaTypeBattleGroup(SelectedStorage& selection) {
    auto message = BX::Network::CmdDesc::Get<CmdChangeSettingsBattleGroupDesc>();
    message->ArenaTypes = selection.SelectedArenaTypes();
    message->BattleMode = selection.SelectedBattleMode;
    VillageSession().SendToHost(std::move(message)); // even while the tutorial receives the player's other actions
    // The session's own copy gets the same arenas and mode at once, so local code doesn't have to
    // wait for the host to echo them.
    VillageSession().ChangeBattleGroupSettings(selection.SelectedArenaTypes(), selection.SelectedBattleMode);
}

// The message carries only the group and the Leave state. `accountID` is used for the local
// update, which is why it has to be the player's own. Stopping the ready controller is left to
// IBattleSearch, if one is registered.
void LeaveFromBattleGroupQueue(int32_t accountID, int32_t battleGroupID) {
    VillageSession().SendAction<CmdPlayerReadyForBattleInBattleGroupDesc>([&](auto& message) {
        message.IsReady = BattleGroupPlayerReadyState::Leave;
        message.BattleGroupID = battleGroupID;
    });
    VillageSession().ReadyForBattleInBattleGroup(accountID, BattleGroupPlayerReadyState::Leave);
    CallIfRegistered(&IBattleSearch::StopBattleGroupReadyControllerTry);
}

Task<> ExpelBattleGroupMember(int32_t accountID, base::CancellationToken token) {
    return VillageSession().MetagameRequestController->ExpelBattleGroupMember(accountID, std::move(token));
}
Task<> SetBattleGroupAdmin(int32_t accountID, base::CancellationToken token) {
    return VillageSession().MetagameRequestController->SetBattleGroupAdmin(accountID, std::move(token));
}

// ---- Invitations

void InviteToBattleGroup(int32_t accountID, std::string playerName) {
    VillageSession().SendActionAndWait<CmdInviteInBattleGroupDesc>(WaitMode::Default, [&](auto& message) {
        message.AccountID = accountID;
        message.PlayerName = std::move(playerName);
    });
}

// The invitation leaves the local list whatever becomes of the group, so it can't be answered a
// second time from there.
void AcceptInviteInBattleGroup(int32_t initiatorAccountID, int32_t battleGroupID) {
    VillageSession().RemoveInviteInBattleGroup(initiatorAccountID, battleGroupID);
    VillageSession().SendAction<CmdAcceptInviteInBattleGroupDesc>([&](auto& message) {
        message.IniciatorInviteAccountID = initiatorAccountID;
        message.BattleGroupID = battleGroupID;
    });
}

// These requests go to the web service, and callers don't wait for them.

static FireAndForget RecallInvite(int32_t invitedAccountID) {
    // The reference keeps this session alive while the coroutine is suspended, and the code after
    // the wait works on the session that sent the invitation, even if VillageSession() returns
    // another one by then.
    const base::Ref session(&VillageSession());
    // Input is blocked for the lifetime of this object, so it is released on each way out of the
    // coroutine, including a rethrown exception.
    const VillageSessionClient::InputBlock block(WaitMode::Default);
    try {
        co_await session->MetagameRequestController->RecallOutcomingBattleGroupInvite(
            invitedAccountID, session->CancellationTokenSource.Token());
    } catch (const ZR_Client::ResponseCodeException& refusal) {
        constexpr int64_t NotFoundCode = 404; // the invited player has already answered
        // Undoes the removal made by CancelInviteInBattleGroup when the service refuses. With code
        // 403 the invitation returns to the list, while with 404 there is nothing left to recall
        // and it stays removed.
        if (refusal.ResponseCode() != NotFoundCode) session->AddOutcomingInviteToBattleGroup(invitedAccountID);
    } catch (...) {
        if (!ZR_Client::IsRequestFailure(std::current_exception())) throw;
    }
}
// The removal has to come before the request. In the opposite order it could delete an invitation
// that RecallInvite has just put back.
void CancelInviteInBattleGroup(int32_t invitedAccountID) {
    VillageSession().RemoveOutcomingInvite(invitedAccountID);
    RecallInvite(invitedAccountID);
}

// Unlike RecallInvite, this neither blocks input nor restores the invitation after a refusal.
// Failed requests end here quietly, and exceptions of other kinds are passed on.
static FireAndForget DeclineInvite(int32_t initiatorAccountID, int32_t battleGroupID) {
    const base::Ref session(&VillageSession());
    try {
        co_await session->MetagameRequestController->RejectIncomingBattleGroupInvite(
            initiatorAccountID, battleGroupID, session->CancellationTokenSource.Token());
    } catch (const ZR_Client::ResponseCodeException&) { // the invitation no longer exists
    } catch (...) {
        if (!ZR_Client::IsRequestFailure(std::current_exception())) throw;
    }
}
void RejectInviteInBattleGroup(int32_t initiatorAccountID, int32_t battleGroupID) {
    VillageSession().RemoveInviteInBattleGroup(initiatorAccountID, battleGroupID);
    DeclineInvite(initiatorAccountID, battleGroupID);
}

}
