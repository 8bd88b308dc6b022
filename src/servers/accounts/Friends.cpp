/*
 * Keeps the friends, invitations and pending announcements of a player in one stored record per
 * account. A change between two players loads both records, edits these copies and stores both
 * with Put. An invitation is noted on both sides; accepting it turns it into an entry in both
 * friend lists, and rejecting drops it. What a player has yet to be told collects in the record
 * until TakeUnannounced hands it out.
 */
#include "servers/accounts/Friends.h"

#include "base/Clock.h"
#include "base/Describe.h"
#include "game/balance/BalanceManager.h"
#include "village/session/Calendar.h"

namespace GameServers {

using ZR_Core::GeneralSettingsDesc;

DESCRIBE(SentInvitation, AccountId, Time)
DESCRIBE(Friendships, Friends, Invites, Sent, Unannounced, UnannouncedFriends)

Friendships Friends::GetFriendships(int32_t account) const {
    // A player without a record gets an empty one, which is stored only if a caller puts it. The
    // IDs are set here because Put uses Friends.AccountID as the key and the helpers read both
    // players from it.
    Friendships mine = m_friendships.Find(account).value_or(Friendships());
    mine.Friends.AccountID = mine.Invites.AccountID = account;
    return mine;
}

/// Returns the reason why two players can't be friends, or Success.
Friends::Result Friends::FriendshipObstacle(const Friendships& mine, const Friendships& theirs) const {
    const int32_t me = mine.Friends.AccountID, them = theirs.Friends.AccountID;
    if (me == them || !m_players->Find(them) || mine.Friends.FriendIds.Contains(them)) return Result::GeneralError;
    if (m_players->HasBlocked(them, me)) return Result::Blacklisted;
    // A list that holds exactly MaxFriends is full, since one more is about to be added.
    if (mine.Friends.FriendIds.Count() >= GeneralSettingsDesc::MaxFriends) return Result::TooManyFriends;
    if (theirs.Friends.FriendIds.Count() >= GeneralSettingsDesc::MaxFriends)
        return Result::TargetPlayerHasTooManyFriends;
    return Result::Success;
}

Friends::Result Friends::Invite(int32_t account, int32_t invited) {
    Friendships mine = GetFriendships(account), theirs = GetFriendships(invited);
    if (mine.Invites.Invites.ContainsKey(invited)) return Accept(account, invited); // both want it
    if (const Result reason = FriendshipObstacle(mine, theirs); reason != Result::Success) return reason;

    const GeneralSettingsDesc& limits = Rules();
    const base::DateTime now = base::Clock::Device().UtcNow();
    mine.Sent.RemoveAll([&](const SentInvitation& sent) { return !IsRecent(sent.Time, std::chrono::days(1), now); });
    // Counted after the old entries are gone: with a limit of 10, ten entries from the last day
    // refuse the eleventh invitation.
    if (mine.Sent.Count() >= limits.InviteFriendDayCount) return Result::TooManyInvites;
    const auto pause = std::chrono::seconds(limits.InviteFriendIntervalSamePlayerPair);
    if (mine.Sent.Exists([&](auto& sent) { return sent.AccountId == invited && IsRecent(sent.Time, pause, now); }))
        return Result::TooManyInvitesToPlayer;
    mine.Sent.Add({invited, now});
    mine.Invites.InvitesFromMe.Set(invited, {invited});
    // Has to be asked before the invitation is set below, or it would never be new. A repeated
    // invitation isn't announced again while the first one is open.
    if (!theirs.Invites.Invites.ContainsKey(account)) theirs.Unannounced.Add(account);
    theirs.Invites.Invites.Set(account, {account});
    Put(mine);
    Put(theirs);
    return Result::Success;
}

BXList<int32_t> Friends::TakeUnannounced(int32_t account, BXList<int32_t> Friendships::*list) {
    Friendships mine = GetFriendships(account);
    BXList<int32_t> players = std::exchange(mine.*list, {});
    if (!players.empty()) Put(mine);
    return players;
}

// Edits only the copies, so the caller has to store both. Sent stays as it is, which means that
// rejected and withdrawn invitations still count towards the limits.
void Friends::RemoveInvitations(Friendships& mine, Friendships& theirs) const {
    const int32_t me = mine.Friends.AccountID, them = theirs.Friends.AccountID;
    for (auto* invitations : {&mine.Invites.Invites, &mine.Invites.InvitesFromMe}) invitations->Remove(them);
    for (auto* invitations : {&theirs.Invites.Invites, &theirs.Invites.InvitesFromMe}) invitations->Remove(me);
    mine.Unannounced.Remove(them);
    theirs.Unannounced.Remove(me);
}

Friends::Result Friends::Accept(int32_t account, int32_t inviter) {
    Friendships mine = GetFriendships(account), theirs = GetFriendships(inviter);
    if (!mine.Invites.Invites.ContainsKey(inviter)) return Result::GeneralError;
    // Checked again because a friend list may have filled up since the invitation. On refusal
    // nothing is stored and the invitation stays open.
    if (const Result reason = FriendshipObstacle(mine, theirs); reason != Result::Success) return reason;
    RemoveInvitations(mine, theirs);
    mine.Friends.FriendIds.Add(inviter);
    theirs.Friends.FriendIds.Add(account);
    theirs.UnannouncedFriends.Add(account);
    // Accepted invitations don't count towards the limits.
    theirs.Sent.RemoveAll([&](const SentInvitation& sent) { return sent.AccountId == account; });
    Put(mine);
    Put(theirs);
    return Result::Success;
}

void Friends::Reject(int32_t account, int32_t other) {
    Friendships mine = GetFriendships(account), theirs = GetFriendships(other);
    if (!mine.Invites.Invites.ContainsKey(other) && !mine.Invites.InvitesFromMe.ContainsKey(other)) return;
    RemoveInvitations(mine, theirs);
    Put(mine);
    Put(theirs);
}

void Friends::Remove(int32_t account, int32_t formerFriend) {
    Friendships mine = GetFriendships(account), theirs = GetFriendships(formerFriend);
    if (!mine.Friends.FriendIds.Contains(formerFriend)) return;
    mine.Friends.FriendIds.Remove(formerFriend);
    theirs.Friends.FriendIds.Remove(account);
    // Otherwise a player could still be told of a friendship that has ended.
    mine.UnannouncedFriends.Remove(formerFriend);
    theirs.UnannouncedFriends.Remove(account);
    Put(mine);
    Put(theirs);
}

}
