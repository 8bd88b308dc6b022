#pragma once

#include "async/Tracker.h"
#include "servers/IService.h"

namespace GameServers {

/// Sends every message back unchanged. For tests of connections.
class EchoHost final : public IService {
public:
    void Accept(base::Ref<BX::Network::INetTransport> client) override { EchoAsync(std::move(client)); }
    Duskel::Async::Task<> StopAsync() override {
        m_stopSource.Cancel();
        return m_clients.WhenCompleted();
    }

private:
    Duskel::Async::FireAndForget EchoAsync(base::Ref<BX::Network::INetTransport> client);

    base::CancellationSource m_stopSource;
    Duskel::Async::Tracker m_clients;
};

}
