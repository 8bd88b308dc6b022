#pragma once

#include "servers/accounts/Players.h"
#include "servers/village/BattleGroups.h"
#include "servers/village/Channels.h"

namespace GameServers {

/// The players' actions in battle groups. Notifies the members, so that their clients always know the same about the
/// group as the servers.
class BattleGroupActions : public base::Object {
public:
    using PlayerState = BattleGroups::PlayerState;
    using GroupState = BattleGroups::GroupState;

    BattleGroupActions(base::Ref<BattleGroups> groups, base::Ref<Players> players, base::Ref<Channels> channels,
                       base::Ref<OnlinePlayers> clients)
        : m_groups(std::move(groups)), m_players(std::move(players)), m_channels(std::move(channels)),
          m_clients(std::move(clients)) {}

    /// Adds a player to a group that has invited them. They leave their previous group, and nobody is ready any more.
    BattleGroups::AcceptResult Join(int32_t account, int32_t group) const;
    /// Removes a player from their group, with the invitations that they have sent. If the others have been waiting
    /// only for this player, they are ready now. If a single member is left, calls DissolveIfAlone.
    void Leave(int32_t account) const;
    /// Removes a player who hasn't asked for it, and notifies their client.
    void Expel(int32_t member) const;
    /// Dissolves a player's group if the player is alone, unless somebody is still invited or the group is ready for
    /// battle. Until the client loads the village again, the player can still read the group's chat and see what has
    /// happened.
    void DissolveIfAlone(int32_t account) const;
    /// Makes another member the leader. Returns false if that isn't possible.
    bool SetLeader(int32_t account, int32_t next) const;
    // Remove an invitation, for the invited player or for the group. Return false if there was none.
    bool Decline(int32_t invited, int32_t group) const;
    bool Recall(int32_t account, int32_t invited) const;

    // A player has declined to join a group, has joined it, or has left it. Only raised while others are in the group.
    ActionNative<const ZR_Core::BattleGroupDesc&, int32_t> EventDeclined, EventJoined, EventLeft;

    /// Sets whether some members of a group are ready. If the whole group was ready and no longer is, all members are
    /// notified with `reason`.
    void SetReady(const BXList<int32_t>& accounts, PlayerState state, GroupState reason) const;
    /// The leader of a group is ready, and waits for others.
    ActionNative<const ZR_Core::BattleGroupDesc&> EventLeaderWaits;
    /// Called when the leader has changed the group's settings. Marks the other members as not ready, since they had
    /// agreed to the previous settings. If the whole group was ready, the leader isn't ready any more either.
    void RequireReadyAgain(int32_t leader) const;
    /// Marks all members of a player's group as not ready. If anybody was ready, all are notified with `reason`. Does
    /// nothing if the group is already going to a battle without this player.
    void Stop(int32_t account, GroupState reason) const;
    /// A group isn't ready for battle any more.
    ActionNative<const ZR_Core::BattleGroupDesc&> EventStopped;

    /// Called when a player enters their village and takes their place in the group again. Makes the player its leader
    /// if no other possible leader is online.
    void HandleArrival(int32_t account) const;
    /// Notifies the player's group that the player is online.
    void NotifyArrival(int32_t account) const { NotifyOnlineState(account, ZR::MetagameService::SessionState::Online); }
    /// Called when a player has left the village, or hasn't returned to it after a battle. Declines the invitations to
    /// this player. If the player leads a group and isn't in a battle, an online member becomes the new leader.
    void HandleDeparture(int32_t account) const;

private:
    template <class M, class F> void NotifyMembers(const ZR_Core::BattleGroupDesc& group, F fill) const {
        for (const int32_t member : group.Players.Keys()) m_clients->Notify<M>(member, fill);
    }
    void NotifyReady(const ZR_Core::BattleGroupDesc& group, int32_t account, PlayerState state) const;
    void NotifyReady(const ZR_Core::BattleGroupDesc& group, GroupState state) const;
    void NotifyBotsReady(const ZR_Core::BattleGroupDesc& group) const;
    void ReplaceAbsentLeader(int32_t member) const;
    void NotifyOnlineState(int32_t account, ZR::MetagameService::SessionState state) const;

    const base::Ref<BattleGroups> m_groups;
    const base::Ref<Players> m_players;
    const base::Ref<Channels> m_channels;
    const base::Ref<OnlinePlayers> m_clients;
};

}
