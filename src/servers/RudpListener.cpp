#include "servers/RudpListener.h"

namespace GameServers {

using namespace BX::Network;
using Rudp::RudpTransportHost;

static base::Ref<RudpTransportHost> Listen(const base::Ref<IService>& service, Rudp::RudpConfiguration configuration) {
    configuration.Url = "rudp://127.0.0.1:0"; // any free port
    return RudpTransportHost::Listen(
        configuration, [service](base::Ref<INetTransport> client) { service->Accept(std::move(client)); });
}

RudpListener::RudpListener(base::Ref<IService> service, Rudp::RudpConfiguration configuration)
    : m_service(std::move(service)), m_host(Listen(m_service, std::move(configuration))) {}

static Duskel::Async::Task<> StopAsync(base::Ref<RudpTransportHost> host, base::Ref<IService> service) {
    host->Stop();
    co_await NetworkThread::Enter(); // the host stops on that thread first
    co_await service->StopAsync();
}
RudpListener::~RudpListener() { Duskel::Async::Wait(StopAsync(m_host, m_service)); }

}
