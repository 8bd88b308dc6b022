#pragma once

#include "standin/accounts/Friends.h"
#include "standin/village/OpenVillages.h"

namespace StandIn {

/// Notifies the villages of all players who are in them, and their clients, when challenges change.
class ContestNews : public base::Object {
public:
    ContestNews(base::Ref<Contests> contests, base::Ref<OpenVillages> villages, base::Ref<Clients> clients,
                base::Ref<Friends> friends, base::Ref<Players> players);

    /// Gives a player who has just arrived the rewards of challenges that were removed.
    void HandOver(HostVillage& village) const;
    /// Checks whether a new challenge season has begun.
    void TellSeason(HostVillage& village) const;
    /// Notifies players who have lost the lead, and those of whose friends one leads now. Checks once a minute, since
    /// the scores of bots grow with time and not only with battles.
    void TellLeaders();

private:
    void OnChanged(const ZR_Core::ChallengeDesc& challenge, bool isNew) const;
    void ChangeStatus(HostVillage& village, const ZR_Core::ChallengeDesc& challenge) const;

    void TellLeader(int32_t account, int32_t challenge, int32_t former, int32_t leader) const;

    const base::Ref<Contests> m_contests;
    const base::Ref<OpenVillages> m_villages;
    const base::Ref<Clients> m_clients;
    const base::Ref<Friends> m_friends;
    const base::Ref<Players> m_players;
    base::TimeSpan m_nextLook{};
    Subscriptions m_subscriptions;
};

}
