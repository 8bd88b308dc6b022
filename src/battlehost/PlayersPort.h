#pragma once

#include "net/udp/RudpTransportHost.h"
#include "protocol/battle/BattleOrder.h"

/// Where players reach a battle and its voices: by default only from this machine, at any free port.
class PlayersPort {
public:
    PlayersPort() = default;
    /// From other machines too, with encryption. `place` is "192.168.1.20:8471": the first of the ports that a firewall
    /// has to let through.
    PlayersPort(const std::string& place, const BattleOrder& order);

    base::Ref<BX::Network::Rudp::RudpTransportHost>
    Listen(BX::Network::Rudp::RudpConfiguration configuration,
           const BX::Network::Rudp::RudpTransportHost::Acceptor& accept) const;
    /// The player has another key from now on.
    void ChangeKey(const std::string& former, const std::string& key) const;

private:
    static constexpr int32_t Count = 8; // of four battles
    std::string m_host = "127.0.0.1";
    uint16_t m_first = 0;
    base::Ref<BX::Network::Rudp::DatagramSecrets> m_secrets;
};
