#pragma once

#include "standin/accounts/Players.h"
#include "standin/village/BattleGroups.h"
#include "standin/village/Channels.h"

namespace StandIn {

/// What players do with their battle groups, and what the members hear of it: whoever is in a group knows the same of
/// it as the servers do.
class Companions : public base::Object {
public:
    using PlayerState = BattleGroups::PlayerState;
    using GroupState = BattleGroups::GroupState;

    Companions(base::Ref<BattleGroups> groups, base::Ref<Players> players, base::Ref<Channels> channels,
               base::Ref<Clients> clients)
        : m_groups(std::move(groups)), m_players(std::move(players)), m_channels(std::move(channels)),
          m_clients(std::move(clients)) {}

    /// Brings a player into a group that has invited him. He leaves the one where he was, and nobody is ready any more.
    BattleGroups::AcceptResult Join(int32_t account, int32_t group) const;
    /// Takes a player out of his group, with the invitations that he has sent. When the others have waited for him
    /// alone, they are ready now; and one who is alone then needs no group any more.
    void Leave(int32_t account) const;
    /// Takes a player out who hasn't asked for it. His game hears so.
    void Expel(int32_t member) const;
    /// Who is alone in his group, and waits for nobody, needs none any more. Its chat stays with him until he comes
    /// again: there he reads why.
    void EndIfAlone(int32_t account) const;
    /// Lets another member lead the group. False when that isn't possible.
    bool Lead(int32_t account, int32_t next) const;
    // An invitation ends by either side. These are false when there was none.
    bool Decline(int32_t invited, int32_t group) const;
    bool Recall(int32_t account, int32_t invited) const;

    // Somebody doesn't come into a group, has come, or has left it. The others are still in it.
    ActionNative<const ZR_Core::BattleGroupDesc&, int32_t> EventDeclined, EventJoined, EventLeft;

    /// Notes that some members of a group are ready, or aren't any more. Where that ends a search, all hear `why`.
    void SetReady(const BXList<int32_t>& accounts, PlayerState state, GroupState why) const;
    /// Who leads a group is ready, and waits for others.
    ActionNative<const ZR_Core::BattleGroupDesc&> EventLeaderWaits;
    /// The group goes elsewhere than before: who was ready has agreed to another battle. Its leader knows what he does.
    void AskAgain(int32_t leader) const;
    /// From now on nobody is ready in a player's group, unless the others go without him. All hear `why` if anybody
    /// was.
    void Stop(int32_t account, GroupState why) const;
    /// A group isn't ready for a battle any more.
    ActionNative<const ZR_Core::BattleGroupDesc&> EventStopped;

    /// A player comes into his village, and takes his place in his group again. He leads it if nobody who could is
    /// there.
    void Return(int32_t account) const;
    /// Tells a player's group that he has come.
    void Come(int32_t account) const { TellState(account, ZR::MetagameService::SessionState::Online); }
    /// A player has left the village. The others go on without him, led by one of them, and nobody waits for his answer
    /// to an invitation.
    void Go(int32_t account) const;

private:
    template <class M, class F> void TellAll(const ZR_Core::BattleGroupDesc& group, F fill) const {
        for (const int32_t member : group.Players.Keys()) m_clients->Tell<M>(member, fill);
    }
    void TellReady(const ZR_Core::BattleGroupDesc& group, int32_t account, PlayerState state) const;
    void TellReady(const ZR_Core::BattleGroupDesc& group, GroupState state) const;
    void TellOfBots(const ZR_Core::BattleGroupDesc& group) const;
    void PassOnLead(int32_t member) const;
    void TellState(int32_t account, ZR::MetagameService::SessionState state) const;

    const base::Ref<BattleGroups> m_groups;
    const base::Ref<Players> m_players;
    const base::Ref<Channels> m_channels;
    const base::Ref<Clients> m_clients;
};

}
