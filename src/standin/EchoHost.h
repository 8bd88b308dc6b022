#pragma once

#include "standin/IService.h"

namespace StandIn {

/// Sends every message back as it came.
class EchoHost final : public IService {
public:
    void Accept(base::Ref<BX::Network::INetTransport> client) override { EchoAsync(std::move(client)); }
    void Stop() override { m_stopped.Cancel(); }

private:
    Duskel::Async::FireAndForget EchoAsync(base::Ref<BX::Network::INetTransport> client);

    base::CancellationSource m_stopped;
};

}
