/*
 * Turns an address into a listener for players' connections, moving on to the next port while one
 * is in use.
 */
#include "battlehost/BattlePort.h"

#include "base/Errors.h"
#include "base/Format.h"
#include "net/core/Uri.h"

using namespace BX::Network::Rudp;

BattlePort::BattlePort(const std::string& address, const BattleSetup& setup)
    : m_secrets(base::Make<DatagramSecrets>()) {
    const auto uri = BX::Network::Uri::Parse("rudp://" + address);
    m_host = uri.Host;
    m_firstPort = uri.Port;
    // Each player needs a key here, since value() throws without one.
    for (const auto& player : setup.Players) m_secrets->Add(player.GameplayInfo->SecretKey.value());
}

base::Ref<RudpTransportHost> BattlePort::Listen(RudpConfiguration configuration,
                                                const RudpTransportHost::Acceptor& accept) const {
    configuration.Secrets = m_secrets;
    for (int32_t i = 0;; ++i) try {
            configuration.Url = base::Format("rudp://{0}:{1}", m_host, m_firstPort == 0 ? 0 : m_firstPort + i);
            return RudpTransportHost::Listen(configuration, accept);
        } catch (const base::IOException&) { // used by another battle
            // Starting at 8471, the last attempt is 8478, and its error is passed on. With port 0
            // the system chooses, so trying again would be pointless.
            if (m_firstPort == 0 || i == PortCount - 1) throw;
        }
}

void BattlePort::ChangeKey(const std::string& previous, const std::string& key) const {
    // A default BattlePort has no keys to replace.
    if (!m_secrets) return;
    m_secrets->Remove(previous);
    m_secrets->Add(key);
}
