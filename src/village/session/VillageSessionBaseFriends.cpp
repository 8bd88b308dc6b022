/*
 * Records changes to friends, clan invitations and friend requests. Received and sent requests are
 * in two tables keyed by account ID, and only changes to the received ones raise events.
 */
#include "village/session/VillageSessionBase.h"

// The player's friends, friend requests and invitations to clans.

void VillageSessionBase::AddFriend(int32_t accountID) { Friends.FriendIds.Add(accountID); }
void VillageSessionBase::RemoveFriend(int32_t accountID) { Friends.FriendIds.Remove(accountID); }

void VillageSessionBase::AddClanInviteToMe(const ZR::MetagameService::Clans::ClanInviteOfPlayerDto& clanInvite) {
    ClanInvites.Add(clanInvite);
}

void VillageSessionBase::AddInviteFriendToMe(int32_t accountID, const std::string& initiatorName) {
    // Returning here also keeps listeners from being told twice about the same request.
    if (Invites.Invites.ContainsKey(accountID)) return; // a repeated request
    Invites.Invites.Add(accountID, {accountID});
    EventFriendInviteAdded.SafeInvoke(accountID, initiatorName);
}
void VillageSessionBase::RemoveInviteFriendToMe(int32_t accountID) {
    Invites.Invites.Remove(accountID);
    // Raised even if there was no request from this account.
    EventFriendInviteRemoved.SafeInvoke(accountID);
}

// Set, unlike Add, simply overwrites the entry if the request is repeated.
void VillageSessionBase::AddInviteFriendFromMe(int32_t accountID) { Invites.InvitesFromMe.Set(accountID, {accountID}); }
void VillageSessionBase::RemoveInviteFriendFromMe(int32_t accountID) { Invites.InvitesFromMe.Remove(accountID); }
