#pragma once

#include "net/connections/ClientNetworkConnection.h"
#include "net/core/IpAddress.h"
#include "net/udp/RudpConfiguration.h"

namespace BX::Network::Rudp {

/// Opens connections to one server. It tries the server's addresses in turn.
class RudpClient final : public INetClient {
public:
    /// Throws ArgumentException for an address with another scheme, a path or a query.
    explicit RudpClient(RudpConfiguration configuration);

    const std::string& ConnectUrl() const noexcept override { return m_configuration.Url; }
    Duskel::Async::Task<base::Ref<INetTransport>> ConnectAsync(base::CancellationToken token) override;

private:
    /// Addresses of IPv4 come first.
    Duskel::Async::Task<std::vector<IpAddress>> ResolveHostAsync(std::string host, base::CancellationToken token);

    const RudpConfiguration m_configuration;
    const Aldermoor::Logging::AotLogger m_logger;
};

/// A connection to that server, which isn't open yet.
base::Ref<ClientNetworkConnection> CreateRudpClientConnection(RudpConfiguration configuration);

}
