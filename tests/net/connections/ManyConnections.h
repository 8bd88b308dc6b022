#pragma once

#include "net/connections/ServerNetworkConnection.h"
#include "servers/IService.h"

namespace BX::Network::test {

/// Checks that each message arrives exactly once and in order, and acknowledges it.
class CountingServer final : public GameServers::IService {
public:
    CountingServer();
    void Accept(base::Ref<INetTransport> client) override;
    Duskel::Async::Task<> StopAsync() override {
        return m_connection->StopAsync(NetTransportCloseStatus::EndpointUnavailable);
    }

    /// Returns the number of messages that have arrived in a session.
    uint32_t ReceivedCount(int64_t session) const;

private:
    void OnCount(struct CmdCountDesc& count);

    const base::Ref<ServerNetworkConnection> m_connection = base::Make<ServerNetworkConnection>();
    mutable std::mutex m_mutex;
    std::map<int64_t, uint32_t> m_received;
};

/// 64 clients talk to the server at the same time. One side or the other ends each connection, and the client connects
/// again. This runs for half a second, or for SOAK seconds from the environment. Acknowledged messages must have
/// arrived, and no socket may leak.
void TestManyConnections(const CountingServer& server, const std::function<base::Ref<INetClient>()>& makeClient);

}
