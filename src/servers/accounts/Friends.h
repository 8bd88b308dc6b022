#pragma once

#include "game/data/records/SocialRecords.h"
#include "protocol/metagame/FriendCommands.h"
#include "servers/accounts/Players.h"

namespace GameServers {

struct SentInvitation {
    int32_t AccountId = 0;
    base::DateTime Time;
    RECORD(SentInvitation)
};

/// The friends and invitations of a player.
struct Friendships {
    ZR_Core::FriendsDesc Friends;
    ZR_Core::InviteFriendDesc Invites;  ///< in both directions
    BXList<SentInvitation> Sent;        ///< in the last day
    BXList<int32_t> Unannounced;        ///< the players whose invitations this player hasn't been notified of
    BXList<int32_t> UnannouncedFriends; ///< the players who have accepted this player's invitation, likewise
    RECORD(Friendships)
};

/// Friendships. One player invites, the other one accepts. Bots can be friends too.
class Friends : public base::Object {
public:
    using Result = ZR_MultiplayerCore::FriendOperationResult;

    Friends(const base::Ref<Accounts>& accounts, base::Ref<Players> players)
        : m_players(std::move(players)), m_friendships(accounts->Store, "friendships") {}

    Friendships GetFriendships(int32_t account) const;
    Result Invite(int32_t account, int32_t invited);
    /// Returns the players in a list of those of whom the player has to be notified, and clears it.
    BXList<int32_t> TakeUnannounced(int32_t account, BXList<int32_t> Friendships::*list);
    Result Accept(int32_t account, int32_t inviter);
    /// Declines an invitation, or withdraws one that the player has sent.
    void Reject(int32_t account, int32_t other);
    void Remove(int32_t account, int32_t formerFriend);

private:
    Result FriendshipObstacle(const Friendships& mine, const Friendships& theirs) const;
    void RemoveInvitations(Friendships& mine, Friendships& theirs) const;
    void Put(const Friendships& mine) { m_friendships.Put(mine.Friends.AccountID, mine); }

    const base::Ref<Players> m_players;
    Records<Friendships> m_friendships;
};

}
