/*
 * Handles the client side of battle groups: creating and leaving them, queueing for battle, and
 * inviting. What the player does goes out as a command to the host or as a call to the web
 * service. The methods that take the host's data update the local group and then raise events. An
 * invitation is dropped locally before the request about it goes out, so its removal doesn't wait
 * for an answer.
 */
#include "app/profile/Profile.h"
#include "app/web/RequestFailure.h"
#include "client/connection/MetagameRequestController.h"
#include "client/village/VillageControllerClient.h"
#include "client/village/VillageServices.h"
#include "client/village/VillageSessionClient.h"
#include "protocol/metagame/BattleGroupCommands.h"

using namespace ZR_MultiplayerCore;
using Duskel::Async::FireAndForget;
using ZR_Client::UI::Common::SelectedStorage;

// ---- The group

void VillageSessionClient::CreateNewBattleGroup() {
    // This is a reference into the profile, so the fallback below changes the stored selection,
    // not just this message. Arena types chosen for the former mode are cleared along with it.
    SelectedStorage& selection = Profile::Instance().SelectedStorage;
    if (!ZR::MetagameService::IsMultiplayer(selection.SelectedBattleMode)) {
        selection.SelectedBattleMode = BattleMode::RealtimeMultiplayer;
        selection.SetSelectedArenaTypes(BXList<ArenaType>());
    }
    Tell<CmdCreateBattleGroupDesc>([&](auto& message) { message.BattleMode = selection.SelectedBattleMode; });
}

void VillageSessionClient::LeaveBattleGroup() { Tell<CmdLeaveBattleGroupDesc>(); }
void VillageSessionClient::LeaveBattleGroup(int32_t playerID) {
    // The ID is read before anything is cleared, so that the event at the end can still name the
    // group that was left. If another player has left, the base class's update is enough, and the
    // own group stays.
    const int32_t groupID = BattleGroup.BattleGroupID;
    VillageSessionBase::LeaveBattleGroup(playerID);
    if (playerID != VillageController->AccountID) return;
    ClearBattleGroup();
    Show(EventLeaveBattleGroup, groupID);
}

bool VillageSessionClient::IsGroupAdmin() const {
    // Membership is checked first, so the admin's ID isn't consulted outside a group.
    return VillageController->IsInBattleGroup() && BattleGroup.AdminPlayerID == AccountID;
}

void VillageSessionClient::SendCmdChangeArenaTypeBattleGroup(SelectedStorage& selection) {
    auto message = CmdDesc::Get<CmdChangeSettingsBattleGroupDesc>();
    message->ArenaTypes = selection.SelectedArenaTypes();
    message->BattleMode = selection.SelectedBattleMode;
    SendToHost(std::move(message)); // also while the tutorial takes what the player does
}

void VillageSessionClient::LeaveFromBattleGroupQueue(int32_t accountID, int32_t battleGroupID) {
    Tell<CmdPlayerReadyForBattleInBattleGroupDesc>([&](auto& message) {
        message.IsReady = BattleGroupPlayerReadyState::Leave;
        message.BattleGroupID = battleGroupID;
    });
    // The local state changes right after the command is sent, without waiting for the host to
    // confirm it.
    ReadyForBattleInBattleGroup(accountID, BattleGroupPlayerReadyState::Leave);
    Ask(&IBattleGroupReadiness::StopBattleGroupReadyControllerTry);
}

void VillageSessionClient::ChangeSpecificAccountSessionState(const ZR::MetagameService::SessionStateContainer& state) {
    // Listeners get a bool: true for Online, false for any other state.
    Show(EventChangedBattleGroupMemberState, state.AccountId, state.State == ZR::MetagameService::SessionState::Online);
}

// ---- Invitations

void VillageSessionClient::InviteToBattleGroup(int32_t accountID, std::string playerName) {
    TellAndWait<CmdInviteInBattleGroupDesc>(Waiting::Usual, [&](auto& message) {
        message.AccountID = accountID;
        message.PlayerName = std::move(playerName);
    });
}
void VillageSessionClient::AddInviteInBattleGroup(int32_t initiatorAccountID, int32_t inviteAccountID,
                                                  int32_t battleGroupID, const std::string& initiatorName) {
    VillageSessionBase::AddInviteInBattleGroup(initiatorAccountID, inviteAccountID, battleGroupID);
    // The initiator's name isn't passed to the base class, so here the event alone carries it.
    Show(EventInviteInBattleGroup, initiatorAccountID, battleGroupID, initiatorName);
}

void VillageSessionClient::AcceptInviteInBattleGroup(int32_t initiatorAccountID, int32_t battleGroupID) {
    // This overload only asks to join. The group itself is set in the other overload, once the
    // host has answered with its description.
    RemoveInviteInBattleGroup(initiatorAccountID, battleGroupID);
    Tell<CmdAcceptInviteInBattleGroupDesc>([&](auto& message) {
        message.IniciatorInviteAccountID = initiatorAccountID;
        message.BattleGroupID = battleGroupID;
    });
}
/// The host has let him in.
void VillageSessionClient::AcceptInviteInBattleGroup(const BattleGroupDesc& group) {
    // The old group has to go before SetBattleGroup, or the leave would clear the new one. The
    // overload with a player ID is used because it clears the local group and raises the leave
    // event, while the one without arguments sends a command.
    if (VillageController->IsInBattleGroup()) LeaveBattleGroup(VillageController->AccountID);
    SetBattleGroup(group);
}

// The web service hears of these, and nobody waits for it.

void VillageSessionClient::CancelInviteInBattleGroup(int32_t invitedAccountID) {
    // The invitation goes at once, and RecallInvite puts it back if the service refuses.
    RemoveOutcomingInvite(invitedAccountID);
    RecallInvite(invitedAccountID);
}
FireAndForget VillageSessionClient::RecallInvite(int32_t invitedAccountID) {
    // The block is a local of the coroutine, so it lasts through the co_await and ends on each way
    // out, exceptions included.
    const InputBlock block(Waiting::Usual);
    try {
        co_await MetagameRequestController->RecallOutcomingBattleGroupInvite(invitedAccountID,
                                                                             CancellationTokenSource.Token());
    } catch (const ZR_Client::ResponseCodeException& refusal) {
        constexpr int64_t HasGone = 404; // he has answered meanwhile
        // With a 404 there is nothing left to recall, so the invitation stays removed. Another
        // refusal code, such as 500, means that it still stands, and it returns to the list.
        if (refusal.ResponseCode() != HasGone) AddOutcomingInviteToBattleGroup(invitedAccountID);
    } catch (...) {
        // Only failures of the request itself are swallowed. Other exceptions are rethrown, so
        // that programming errors don't vanish here.
        if (!ZR_Client::IsRequestFailure(std::current_exception())) throw;
    }
}

void VillageSessionClient::RejectInviteInBattleGroup(int32_t initiatorAccountID, int32_t battleGroupID) {
    RemoveInviteInBattleGroup(initiatorAccountID, battleGroupID);
    DeclineInvite(initiatorAccountID, battleGroupID);
}
FireAndForget VillageSessionClient::DeclineInvite(int32_t initiatorAccountID, int32_t battleGroupID) {
    // Unlike RecallInvite, this neither blocks input nor restores the invitation: a refusal by the
    // service is ignored.
    try {
        co_await MetagameRequestController->RejectIncomingBattleGroupInvite(initiatorAccountID, battleGroupID,
                                                                            CancellationTokenSource.Token());
    } catch (const ZR_Client::ResponseCodeException&) {
    } catch (...) {
        if (!ZR_Client::IsRequestFailure(std::current_exception())) throw;
    }
}
