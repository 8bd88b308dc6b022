#pragma once

#include "protocol/metagame/ContainerCommands.h"
#include "standin/accounts/Players.h"
#include "standin/village/BattleGroups.h"
#include "standin/village/Channels.h"

namespace StandIn {

/// What the members of a battle group hear of each other: who comes, goes and is ready.
class Companions : public base::Object {
public:
    Companions(base::Ref<BattleGroups> groups, base::Ref<Players> players, base::Ref<Channels> channels,
               base::Ref<Clients> clients)
        : m_groups(std::move(groups)), m_players(std::move(players)), m_channels(std::move(channels)),
          m_clients(std::move(clients)) {}

    /// Brings a player into a group. He leaves the one where he was.
    BattleGroups::AcceptResult Join(int32_t account, int32_t group, int32_t inviter) const;
    /// When the others have waited for him alone, they are ready now.
    void Leave(int32_t account) const;
    void TellReady(const ZR_Core::BattleGroupDesc& group, ZR::MetagameService::BattleGroupReadyState state) const;
    /// Tells a player's group that he has come into his village, or left the game.
    void TellState(int32_t account, ZR::MetagameService::SessionState state) const;

private:
    const base::Ref<BattleGroups> m_groups;
    const base::Ref<Players> m_players;
    const base::Ref<Channels> m_channels;
    const base::Ref<Clients> m_clients;
};

}
