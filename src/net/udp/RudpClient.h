#pragma once

#include "net/connections/ClientNetworkConnection.h"
#include "net/core/IpAddress.h"
#include "net/udp/RudpConfiguration.h"

namespace BX::Network::Rudp {

/// Opens connections to a server. Tries its addresses one after the other.
class RudpClient final : public INetClient {
public:
    /// Throws ArgumentException if the URL doesn't begin with "rudp://", or has a path or a query.
    explicit RudpClient(RudpConfiguration configuration);

    const std::string& ConnectUrl() const noexcept override { return m_configuration.Url; }
    Duskel::Async::Task<base::Ref<INetTransport>> ConnectAsync(base::CancellationToken token) override;

private:
    /// Returns IPv4 addresses first.
    Duskel::Async::Task<std::vector<IpAddress>> ResolveHostAsync(std::string host, base::CancellationToken token);

    const RudpConfiguration m_configuration;
    const Aldermoor::Logging::AotLogger m_logger;
};

/// Creates a connection to the configured server, but doesn't connect yet.
base::Ref<ClientNetworkConnection> CreateRudpClientConnection(RudpConfiguration configuration);

}
