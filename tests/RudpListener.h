#pragma once

#include "async/TaskFunctions.h"
#include "net/core/NetworkThread.h"
#include "net/udp/RudpTransportHost.h"
#include "servers/IService.h"

/// Accepts reliable-UDP clients on this machine. Its destructor returns once the service has stopped.
class RudpListener {
public:
    explicit RudpListener(base::Ref<GameServers::IService> service,
                          BX::Network::Rudp::RudpConfiguration configuration = {})
        : m_service(std::move(service)), m_host(Listen(m_service, std::move(configuration))) {}
    RudpListener(const RudpListener&) = delete;
    ~RudpListener() { Duskel::Async::Wait(StopAsync(m_host, m_service)); }

    /// "rudp://127.0.0.1:40123/"
    std::string Url() const { return m_host->Url(); }

private:
    using Host = base::Ref<BX::Network::Rudp::RudpTransportHost>;
    using Service = base::Ref<GameServers::IService>;

    static Host Listen(const Service& service, BX::Network::Rudp::RudpConfiguration configuration) {
        configuration.Url = "rudp://127.0.0.1:0"; // any free port
        return BX::Network::Rudp::RudpTransportHost::Listen(
            configuration,
            [service](base::Ref<BX::Network::INetTransport> client) { service->Accept(std::move(client)); });
    }
    static Duskel::Async::Task<> StopAsync(Host host, Service service) {
        host->Stop();
        co_await BX::Network::NetworkThread::Enter(); // waits for Stop, which takes effect on that thread
        co_await service->StopAsync();
    }

    const Service m_service;
    const Host m_host;
};
