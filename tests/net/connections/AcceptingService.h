#pragma once

#include "async/TaskFunctions.h"
#include "servers/IService.h"

namespace BX::Network::test {

/// Keeps the server's end of a connection for the test.
class AcceptingService : public GameServers::IService {
public:
    void Accept(base::Ref<INetTransport> client) override {
        std::lock_guard guard(m_mutex);
        m_client = std::move(client);
    }
    Duskel::Async::Task<> StopAsync() override {
        const auto client = Client();
        return client ? client->DisposeAsync() : Duskel::Async::Task<>();
    }
    /// Null until a client has connected.
    base::Ref<INetTransport> Client() const {
        std::lock_guard guard(m_mutex);
        return m_client;
    }

private:
    mutable std::mutex m_mutex;
    base::Ref<INetTransport> m_client;
};

}
