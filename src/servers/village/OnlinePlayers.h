#pragma once

#include "net/core/CmdDesc.h"
#include "protocol/lobby/OnlineCommands.h"

#include <set>

namespace GameServers {

/// The players who are in their villages now, and are notified of what others do. Messages to anybody else are dropped.
class OnlinePlayers : public base::Object {
public:
    /// Sends a message to the client of a connected player.
    std::function<void(int32_t account, base::Ref<BX::Network::CmdDesc>)> Send = [](auto...) {};

    template <class M, class F> void Notify(int32_t account, F fill) const {
        if (!IsInVillage(account)) return;
        auto message = BX::Network::CmdDesc::Get<M>();
        fill(*message);
        Send(account, std::move(message));
    }
    /// Tells all players in their villages how many players are now online or, depending on `type`, in battles.
    void NotifyPlayersCount(ZR_MultiplayerCore::CmdPlayersCountChangedDesc::ChangeType type, size_t count) const;

    bool IsInVillage(int32_t account) const { return m_accounts.contains(account); }
    const std::set<int32_t>& GetAccounts() const { return m_accounts; }
    void Add(int32_t account) { m_accounts.insert(account); }
    bool Remove(int32_t account) { return m_accounts.erase(account) > 0; }

private:
    std::set<int32_t> m_accounts;
};

}
