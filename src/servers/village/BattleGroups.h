#pragma once

#include "game/data/records/SocialRecords.h"
#include "protocol/metagame/BattleGroupCommands.h"
#include "servers/RateLimiter.h"
#include "servers/accounts/Players.h"

#include <map>

namespace GameServers {

struct BattleGroup {
    ZR_Core::BattleGroupDesc Desc;
    BXDictionary<int32_t, int32_t> Inviters; ///< the inviting account for each invited one
    /// The members who go to the battle: those who were online when all were ready.
    BXList<int32_t> Fighters;
    /// True if the others go to the battle without this player.
    bool IsLeftOutOfBattle(int32_t account) const { return Desc.ReadyForBattle && !Fighters.Contains(account); }
    BXList<int32_t> InvitedBy(int32_t account) const {
        return Inviters.Keys().FindAll([&](int32_t invited) { return *Inviters.Find(invited) == account; });
    }
    RECORD(BattleGroup)
};

/// Groups of players who want to fight together. The leader is the player who created the group, until another member
/// takes over. Players who close their game stay in the group, but nobody waits for them. Bots in a group are always
/// ready, and leave with the last player. If the members have to be notified of a change, use BattleGroupActions.
class BattleGroups : public base::Object {
public:
    using InviteResult = ZR_MultiplayerCore::BattleGroupInviteAnswerType;
    using AcceptResult = ZR_MultiplayerCore::AcceptInviteAnswerType;
    using PlayerState = ZR::MetagameService::BattleGroupPlayerReadyState;
    using GroupState = ZR::MetagameService::BattleGroupReadyState;

    /// Resets all searches and invitations: if the servers were killed, no client remembers them.
    BattleGroups(base::Ref<Store> store, base::Ref<Players> players);

    std::optional<BattleGroup> FindByMember(int32_t account) const;
    std::optional<BattleGroup> Find(int32_t group) const { return m_groups.Find(group); }
    std::vector<BattleGroup> All() const { return m_groups.All(); }
    /// Returns whether the player is online, in their village or in a battle. Returns true for all bots.
    bool IsPresent(int32_t account) const;
    /// Returns the group's next leader: a player who is online, if there is one.
    int32_t NextLeader(const BattleGroup& group) const;

    /// Creates a group for a player, who must have left their previous one.
    BattleGroup Create(int32_t account, const BXList<ArenaType>& arenas, BattleMode mode);
    InviteResult Invite(int32_t account, int32_t invited);
    /// Returns Success, or why the player can't join.
    AcceptResult CanJoin(int32_t account, int32_t group) const;
    /// Adds a player, who must have left their previous group. Call CanJoin first.
    BattleGroup Join(int32_t account, int32_t group);
    /// Removes an invitation that was declined or withdrawn. Returns the account that has sent it, or nullopt if there
    /// was none.
    std::optional<int32_t> RemoveInvitation(int32_t invited, int32_t group);
    /// Returns the remaining group: nullopt if the player was in none, and an empty group if the last player has left.
    std::optional<BattleGroup> Leave(int32_t account);
    // Only for the group's leader. Return false if `account` isn't the leader, or `next` or `member` isn't in the
    // group. SetLeader also returns false if `next` is a bot or offline.
    bool SetLeader(int32_t account, int32_t next);
    bool ChangeSettings(int32_t account, const BXList<ArenaType>& arenas, BattleMode mode);
    bool CanExpel(int32_t account, int32_t member) const;

    /// Sets the state of a member. All states except Ready mean that the member isn't ready. The group is ready once
    /// everybody who is online is ready. When its leader cancels or disconnects, all members become not ready.
    BattleGroup SetReady(int32_t account, PlayerState state);
    /// Marks all members as not ready.
    BattleGroup Stop(int32_t account);
    /// Marks a player who has just entered their village as not ready. A group that is ready goes to the battle without
    /// them.
    void ResetReady(int32_t account);

private:
    BattleGroup UpdateReady(BattleGroup group);
    void Put(const BattleGroup& group) { m_groups.Put(group.Desc.BattleGroupID, group); }
    std::optional<BattleGroup> FindLedBy(int32_t account) const;
    const base::Ref<Players> m_players;
    Records<BattleGroup> m_groups;
    std::map<std::pair<int32_t, int32_t>, RateLimiter> m_invitationLimits; // by sender and invited player
};

}
