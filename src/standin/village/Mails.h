#pragma once

#include "standin/village/OpenVillages.h"

namespace StandIn {

/// What players write to some others alone. Who is away gets it when he comes.
class Mails : public base::Object {
public:
    Mails(base::Ref<Accounts> accounts, base::Ref<OpenVillages> villages, base::Ref<Clients> clients)
        : m_accounts(std::move(accounts)), m_villages(std::move(villages)), m_clients(std::move(clients)) {}

    void Send(int32_t account, const std::string& name, const std::string& subject, const std::string& body,
              const BXList<int32_t>& recipients) const;
    /// Gives a player who has come the mails that wait for him.
    static void HandOver(HostVillage& village);

private:
    const base::Ref<Accounts> m_accounts;
    const base::Ref<OpenVillages> m_villages;
    const base::Ref<Clients> m_clients;
};

}
