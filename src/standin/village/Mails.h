#pragma once

#include "standin/village/OpenVillages.h"

namespace StandIn {

/// What players write to some others alone. Whoever hasn't got it gets it when he comes: he was away, or his line had
/// broken.
class Mails : public base::Object {
public:
    Mails(base::Ref<Accounts> accounts, base::Ref<OpenVillages> villages, base::Ref<Clients> clients)
        : m_accounts(std::move(accounts)), m_villages(std::move(villages)), m_clients(std::move(clients)) {}

    void Send(int32_t account, const std::string& name, const std::string& subject, const std::string& body,
              const BXList<int32_t>& recipients) const;
    /// Gives a player who has come the mails that wait for him. They stay there until he says something that he can
    /// only have said after them.
    static void HandOver(HostVillage& village);

private:
    const base::Ref<Accounts> m_accounts;
    const base::Ref<OpenVillages> m_villages;
    const base::Ref<Clients> m_clients;
};

}
