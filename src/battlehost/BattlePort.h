#pragma once

#include "net/udp/RudpTransportHost.h"
#include "protocol/battle/BattleSetup.h"

/// Opens the ports for players' connections: one for a battle, and one for its voice chat. By default, these are any
/// free ports, for this machine only.
class BattlePort {
public:
    BattlePort() = default;
    /// Also accepts connections from other machines, and encrypts them. `address` contains the first of the ports that
    /// a firewall has to allow, for example "192.168.1.20:8471".
    BattlePort(const std::string& address, const BattleSetup& setup);

    base::Ref<BX::Network::Rudp::RudpTransportHost>
    Listen(BX::Network::Rudp::RudpConfiguration configuration,
           const BX::Network::Rudp::RudpTransportHost::Acceptor& accept) const;
    /// Replaces a player's key.
    void ChangeKey(const std::string& previous, const std::string& key) const;

private:
    static constexpr int32_t PortCount = 8; // enough for four battles with voice chat
    std::string m_host = "127.0.0.1";
    uint16_t m_firstPort = 0;
    base::Ref<BX::Network::Rudp::DatagramSecrets> m_secrets; // the players' keys; null if nothing is encrypted
};
