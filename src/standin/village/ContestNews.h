#pragma once

#include "standin/accounts/Friends.h"
#include "standin/village/OpenVillages.h"

namespace StandIn {

/// What becomes of challenges, the villages of all who are here learn, and their players with them.
class ContestNews : public base::Object {
public:
    ContestNews(base::Ref<Contests> contests, base::Ref<OpenVillages> villages, base::Ref<Clients> clients,
                base::Ref<Friends> friends, base::Ref<Players> players);

    /// Gives a player who has come what he has won in challenges that have gone.
    void HandOver(HostVillage& village) const;
    /// Another season of them may have begun.
    void TellSeason(HostVillage& village) const;
    /// Tells players who has taken the lead from them, and which of their friends leads now. Looks once a minute,
    /// since bots' points grow with time, and not only with battles.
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
