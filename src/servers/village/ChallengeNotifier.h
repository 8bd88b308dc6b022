#pragma once

#include "servers/accounts/Friends.h"
#include "servers/village/LoadedVillages.h"

namespace GameServers {

/// When a challenge changes, notifies the villages and the clients of all players who are in their villages.
class ChallengeNotifier : public base::Object {
public:
    ChallengeNotifier(base::Ref<ChallengeService> challenges, base::Ref<LoadedVillages> villages,
                      base::Ref<OnlinePlayers> clients, base::Ref<Friends> friends, base::Ref<Players> players);

    /// Called when the player arrives. Gives them the rewards of challenges that were removed.
    void GiveMissedRewards(HostVillage& village) const;
    /// Notifies the village and its client if a challenge season has ended.
    void UpdateSeason(HostVillage& village) const;
    /// Notifies the player if they have lost the lead in a challenge, or if a friend leads now. Has to be called
    /// regularly, since the scores of bots grow with time and not only with battles.
    void NotifyLeaderChanges(HostVillage& village) const;

private:
    void OnChanged(const ZR_Core::ChallengeDesc& challenge, bool isNew) const;
    void ChangeStatus(HostVillage& village, const ZR_Core::ChallengeDesc& challenge) const;

    void NotifyNewLeader(int32_t account, int32_t challenge, int32_t previous, int32_t leader) const;

    const base::Ref<ChallengeService> m_challenges;
    const base::Ref<LoadedVillages> m_villages;
    const base::Ref<OnlinePlayers> m_clients;
    const base::Ref<Friends> m_friends;
    const base::Ref<Players> m_players;
    Subscriptions m_subscriptions;
};

}
