#pragma once

#include "servers/village/LoadedVillages.h"

namespace GameServers {

/// Private messages between players. Those who are offline, or whose connection is lost, get them when they return.
class Mails : public base::Object {
public:
    Mails(base::Ref<Accounts> accounts, base::Ref<LoadedVillages> villages, base::Ref<OnlinePlayers> clients)
        : m_accounts(std::move(accounts)), m_villages(std::move(villages)), m_clients(std::move(clients)) {}

    void Send(int32_t sender, const std::string& senderName, const std::string& subject, const std::string& body,
              const BXList<int32_t>& recipients) const;
    /// Sends waiting mails to a player who has just arrived. They are kept until a later message from the client proves
    /// that it has received them.
    static void SendWaiting(HostVillage& village);

private:
    const base::Ref<Accounts> m_accounts;
    const base::Ref<LoadedVillages> m_villages;
    const base::Ref<OnlinePlayers> m_clients;
};

}
