#pragma once

#include "net/core/CmdDesc.h"
#include "protocol/lobby/OnlineCommands.h"

#include <set>

namespace StandIn {

/// The players who are in their villages now, and so hear what others do. Whoever else is told something doesn't hear
/// it.
class Clients : public base::Object {
public:
    /// Sends something to the client of a player who is connected.
    std::function<void(int32_t account, base::Ref<BX::Network::CmdDesc>)> Send = [](auto...) {};

    template <class M, class F> void Tell(int32_t account, F fill) const {
        if (!IsHere(account)) return;
        auto message = BX::Network::CmdDesc::Get<M>();
        fill(*message);
        Send(account, std::move(message));
    }
    /// Tells all who are here how many there are.
    void TellCount(ZR_MultiplayerCore::CmdPlayersCountChangedDesc::ChangeType of, size_t count) const;
    /// Tells two players that they are friends now, since the second one has said yes.
    void TellNewFriend(int32_t inviter, int32_t account, const std::string& name) const;

    bool IsHere(int32_t account) const { return m_present.contains(account); }
    const std::set<int32_t>& Present() const { return m_present; }
    void Add(int32_t account) { m_present.insert(account); }
    bool Remove(int32_t account) { return m_present.erase(account) > 0; }

private:
    std::set<int32_t> m_present;
};

}
