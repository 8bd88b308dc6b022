#pragma once

#include "net/connections/ServerNetworkConnection.h"
#include "standin/IService.h"

namespace BX::Network::test {

/// Checks that messages arrive once and in order, and answers them.
class CountingServer final : public StandIn::IService {
public:
    CountingServer();
    void Accept(base::Ref<INetTransport> client) override;
    Duskel::Async::Task<> StopAsync() override {
        return m_connection->StopAsync(NetTransportCloseStatus::EndpointUnavailable);
    }

    /// How many messages have come in a session.
    uint32_t Received(int64_t session) const;

private:
    void OnCount(struct CmdCountDesc& count);

    const base::Ref<ServerNetworkConnection> m_connection = base::Make<ServerNetworkConnection>();
    mutable std::mutex m_mutex;
    std::map<int64_t, uint32_t> m_received;
};

/// 64 clients at once talk to the server, lose their connection in every way and connect again: for half a second, or
/// for as many seconds as the environment says in SOAK. What was acknowledged must have arrived, and in the end no
/// socket may be left.
void TestManyConnections(const CountingServer& server, const std::function<base::Ref<INetClient>()>& makeClient);

}
