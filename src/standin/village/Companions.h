#pragma once

#include "protocol/metagame/ContainerCommands.h"
#include "standin/accounts/Players.h"
#include "standin/village/BattleGroups.h"
#include "standin/village/Channels.h"

namespace StandIn {

/// What players do with their battle groups, and what the members hear of it: whoever is in a group knows the same of it
/// as the servers do.
class Companions : public base::Object {
public:
    using PlayerState = BattleGroups::PlayerState;
    using GroupState = BattleGroups::GroupState;

    Companions(base::Ref<BattleGroups> groups, base::Ref<Players> players, base::Ref<Channels> channels,
               base::Ref<Clients> clients)
        : m_groups(std::move(groups)), m_players(std::move(players)), m_channels(std::move(channels)),
          m_clients(std::move(clients)) {}

    /// He leaves the group where he was. All begin anew with him.
    BattleGroups::AcceptResult Join(int32_t account, int32_t group) const;
    /// His invitations end. When the others have waited for him alone, they are ready now.
    void Leave(int32_t account) const;
    /// Who leads the group lets another one lead it. False when he can't.
    bool Lead(int32_t account, int32_t next) const;
    // The ends of an invitation; false when there was none.
    bool Decline(int32_t invited, int32_t group) const;
    bool Recall(int32_t account, int32_t invited) const;

    /// These members of a group are ready, or aren't any more. When that ends what the group had begun, all hear `why`.
    void SetReady(const BXList<int32_t>& accounts, PlayerState state, GroupState why) const;
    /// Nobody is ready any more in his group, if anybody was.
    void Stop(int32_t account, GroupState why) const;
    /// No group looks for a battle any more that was ready until now.
    ActionNative<const ZR_Core::BattleGroupDesc&> EventStopped;

    // He has come into his village, or left the game.
    void Come(int32_t account) const { TellState(account, ZR::MetagameService::SessionState::Online); }
    void Go(int32_t account) const;

private:
    template <class M, class F> void TellAll(const ZR_Core::BattleGroupDesc& group, F fill) const {
        for (const int32_t member : group.Players.Keys()) m_clients->Tell<M>(member, fill);
    }
    void TellReady(const ZR_Core::BattleGroupDesc& group, int32_t account, PlayerState state) const;
    void TellReady(const ZR_Core::BattleGroupDesc& group, GroupState state) const;
    void TellOfBots(const ZR_Core::BattleGroupDesc& group) const;
    void TellState(int32_t account, ZR::MetagameService::SessionState state) const;

    const base::Ref<BattleGroups> m_groups;
    const base::Ref<Players> m_players;
    const base::Ref<Channels> m_channels;
    const base::Ref<Clients> m_clients;
};

}
