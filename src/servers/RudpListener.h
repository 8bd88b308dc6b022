#pragma once

#include "net/udp/RudpTransportHost.h"
#include "servers/IService.h"

namespace GameServers {

/// Accepts reliable-UDP clients on this machine. Its destructor returns once the service has stopped. For tests; battle
/// hosts listen with their own code.
class RudpListener {
public:
    explicit RudpListener(base::Ref<IService> service, BX::Network::Rudp::RudpConfiguration configuration = {});
    RudpListener(const RudpListener&) = delete;
    ~RudpListener();

    /// "rudp://127.0.0.1:40123/"
    std::string Url() const { return m_host->Url(); }

private:
    const base::Ref<IService> m_service;
    const base::Ref<BX::Network::Rudp::RudpTransportHost> m_host;
};

}
