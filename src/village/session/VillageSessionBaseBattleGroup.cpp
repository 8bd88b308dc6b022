/*
 * Keeps the session's view of the player's battle group, along with two separate lists of
 * invitations, one for those sent and one for those received. Methods change the state first and
 * then, in many cases, raise an event, so listeners can read the new state from the session. A
 * BattleGroupID of -1 means that the player has no group.
 */
#include "base/Clock.h"
#include "logging/Logger.h"
#include "village/buildings/VillageController.h"
#include "village/session/GameTime.h"
#include "village/session/VillageSessionBase.h"

// The player's battle group, and the invitations that the player has sent or received.

using ZR::MetagameService::BattleGroupPlayerDesc;
using ZR::MetagameService::BattleGroupPlayerReadyState;
using ZR::MetagameService::BattleGroupReadyState;

// The group's ID is kept in two places. Both are written before the event, so its listeners find
// them equal.
void VillageSessionBase::SetBattleGroup(const BattleGroupDesc& desc) {
    BattleGroup = desc;
    VillageController->BattleGroupID = desc.BattleGroupID;
    EventBattleGroupStateUpdated.SafeInvoke();
}

void VillageSessionBase::ClearBattleGroup() {
    // Cleared first, because SetBattleGroup raises the event and its listeners should already find
    // no pending invitations. No event is raised for the single invitations.
    OutcomingActiveInvitesToBattle.Clear();
    SetBattleGroup({});
}

void VillageSessionBase::JoinBattleGroup(const BattleGroupPlayerDesc& player) {
    // Players is keyed by account ID, and Add is meant for accounts that aren't in the group yet.
    // Neither joining nor leaving raises an event here.
    BattleGroup.Players.Add(player.AccountID, player);
}
void VillageSessionBase::LeaveBattleGroup(int32_t playerID) { BattleGroup.Players.Remove(playerID); }

void VillageSessionBase::UpdateAdminPlayer(int32_t adminPlayerID) {
    BattleGroup.AdminPlayerID = adminPlayerID;
    EventChangeAdminBattleGroup.SafeInvoke(BattleGroup);
}

void VillageSessionBase::ChangeBattleGroupSettings(const BXList<ArenaType>& arenaTypes, ::BattleMode battleMode) {
    BattleGroup.ArenaTypes = arenaTypes;
    BattleGroup.BattleMode = battleMode;
    EventChangeBattleGroupSettings.SafeInvoke(BattleGroup);
}

// ---- Ready for battle

void VillageSessionBase::ReadyForBattleInBattleGroup(int32_t accountID, BattleGroupPlayerReadyState isReady) {
    BattleGroupPlayerDesc* player = BattleGroup.Players.Find(accountID);
    if (!player) return; // the player has left in the meantime
    // Any state other than Ready counts as not ready.
    player->ReadyForBattle = isReady == BattleGroupPlayerReadyState::Ready;
    EventChangeBattleGroupReadyState.SafeInvoke(BattleGroup);
}

// Also false for an account that isn't in the group.
bool VillageSessionBase::IsPlayerReadyForBattleInBattleGroup(int32_t accountID) const {
    const BattleGroupPlayerDesc* player = BattleGroup.Players.Find(accountID);
    return player && player->ReadyForBattle;
}

void VillageSessionBase::SetBattleGroupReadyForBattle(BattleGroupReadyState state) {
    BattleGroup.ReadyForBattle = state == BattleGroupReadyState::Ready;
    // Cancelling keeps the earlier time, so ReadyForBattleTime is meaningful only while
    // ReadyForBattle is true.
    if (BattleGroup.ReadyForBattle) BattleGroup.ReadyForBattleTime = GameTime();
    // Where this applies, the players take over the state of the group in both directions:
    // cancelling also resets players who had made themselves ready.
    if (IsNeedSetBattleGroupPlayersReady(state))
        for (auto& [id, player] : BattleGroup.Players) player.ReadyForBattle = BattleGroup.ReadyForBattle;
    EventChangeBattleGroupReadyState.SafeInvoke(BattleGroup);
}

// ---- Sent invitations

void VillageSessionBase::SetOutcomingBattleGroupInvites(BXList<int32_t> destPlayerIds) {
    // Replaces the whole list without raising events, unlike adding or removing a single
    // invitation.
    OutcomingActiveInvitesToBattle = std::move(destPlayerIds);
}

void VillageSessionBase::AddOutcomingInviteToBattleGroup(int32_t destAccountID) {
    // Doesn't look for an existing invitation to the same account; CanInviteToBattleGroup is the
    // check for that.
    OutcomingActiveInvitesToBattle.Add(destAccountID);
    EventChangedOutcomingInviteState.SafeInvoke(destAccountID);
}

bool VillageSessionBase::HasOutcomingInviteToBattleGroup(int32_t destAccountID) const {
    return OutcomingActiveInvitesToBattle.Contains(destAccountID);
}

void VillageSessionBase::RemoveOutcomingInvite(int32_t destAccountID) {
    // Remove tells whether the account was in the list. If it wasn't, nothing has changed and no
    // event is raised. Callers that can't be sure use TryRemoveOutcomingInvite, which avoids the
    // warning.
    if (!OutcomingActiveInvitesToBattle.Remove(destAccountID))
        return BX::Core::Logger::LogWarning(
            base::Format("RemoveOutcomingInvite for {0}, but invite doesn't exist!", destAccountID));
    EventAllowOutcomingBattleGroupInvite.SafeInvoke(destAccountID, BattleGroup.BattleGroupID);
    EventChangedOutcomingInviteState.SafeInvoke(destAccountID);
}
void VillageSessionBase::TryRemoveOutcomingInvite(int32_t destAccountID) {
    if (HasOutcomingInviteToBattleGroup(destAccountID)) RemoveOutcomingInvite(destAccountID);
}

// Leaves pending invitations out of account. Without a group, neither its size nor its members
// matter; with one, it needs a free place and the account must not be a member yet.
bool VillageSessionBase::CanInviteToBattleGroupPotentially(int32_t destAccountID) const {
    if (destAccountID == AccountID || PlayerDesc.BlackListedAccountIds.Contains(destAccountID)) return false;
    return BattleGroup.BattleGroupID == -1 || (!BattleGroup.IsFull() && !IsPlayerInBattleGroup(destAccountID));
}

// Also requires that no invitation to the account is pending. The time is set even if the result
// is false.
bool VillageSessionBase::CanInviteToBattleGroup(int32_t destAccountID, base::DateTime& inviteTime) const {
    inviteTime = base::Clock::Device().UtcNow().AddSeconds(-1); // in the past: there is no waiting time
    return CanInviteToBattleGroupPotentially(destAccountID) && !HasOutcomingInviteToBattleGroup(destAccountID);
}

// ---- Received invitations

void VillageSessionBase::AddInviteInBattleGroup(int32_t initiatorAccountID, int32_t invitedAccountID,
                                                int32_t battleGroupID) {
    m_incomingInvitesToBattle.Add({initiatorAccountID, {invitedAccountID, battleGroupID}});
}

void VillageSessionBase::RemoveInviteInBattleGroup(int32_t initiatorAccountID, int32_t battleGroupID) {
    // Goes backwards, so the latest of several equal invitations is removed, and only that one.
    // With 3 entries the indices are 2, 1, 0; an empty list skips the loop.
    for (int32_t i = m_incomingInvitesToBattle.Count(); i-- > 0;) {
        const auto& [initiator, invite] = m_incomingInvitesToBattle[i];
        if (initiator == initiatorAccountID && invite.BattleGroupID == battleGroupID)
            return m_incomingInvitesToBattle.RemoveAt(i);
    }
}

// Compares the same pair as the removal: who invited, and to which group. The invited account is
// stored but not compared.
bool VillageSessionBase::IsHaveInviteInBattleGroup(int32_t initiatorAccountID, int32_t battleGroupID) const {
    return m_incomingInvitesToBattle.Exists([=](const auto& invite) {
        return invite.first == initiatorAccountID && invite.second.BattleGroupID == battleGroupID;
    });
}
