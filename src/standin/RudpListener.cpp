#include "standin/RudpListener.h"

#include "async/TaskFunctions.h"

namespace StandIn {

using namespace BX::Network;
using Rudp::RudpTransportHost;

static base::Ref<RudpTransportHost> Listen(const base::Ref<IService>& service, Rudp::RudpConfiguration configuration) {
    configuration.Url = "rudp://127.0.0.1:0"; // any free port
    return RudpTransportHost::Listen(
        configuration, [service](base::Ref<INetTransport> client) { service->Accept(std::move(client)); });
}

RudpListener::RudpListener(base::Ref<IService> service, Rudp::RudpConfiguration configuration)
    : m_service(std::move(service)), m_host(Listen(m_service, std::move(configuration))) {}

RudpListener::~RudpListener() {
    m_host->Stop();
    Duskel::Async::Wait(m_service->StopAsync());
}

}
