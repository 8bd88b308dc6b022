#pragma once

#include "standin/village/OpenVillages.h"

namespace StandIn {

/// What becomes of challenges, the villages of all who are here learn, and their players with them.
class ContestNews : public base::Object {
public:
    ContestNews(base::Ref<Contests> contests, base::Ref<OpenVillages> villages, base::Ref<Clients> clients);

    /// Gives a player who has come what he has won in challenges that have gone.
    void HandOver(HostVillage& village) const;
    /// Another season of them may have begun.
    void TellSeason(HostVillage& village) const;

private:
    void OnChanged(const ZR_Core::ChallengeDesc& challenge, bool isNew) const;
    void ChangeStatus(HostVillage& village, const ZR_Core::ChallengeDesc& challenge) const;

    const base::Ref<Contests> m_contests;
    const base::Ref<OpenVillages> m_villages;
    const base::Ref<Clients> m_clients;
    Subscriptions m_subscriptions;
};

}
