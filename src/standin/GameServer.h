#pragma once

#include "net/connections/ServerNetworkConnection.h"
#include "protocol/core/NetworkNodeType.h"
#include "standin/IService.h"

namespace StandIn {

/// A server of the game: it throws out who sends what he may not send, or not yet, and answers pings. Its peers are
/// clients and other servers: the first command that only one kind may send tells which. All else is
/// answered by handlers, which are added before the first client comes. They are called on the network thread, one
/// after the other, and no more once the listener has gone.
class GameServer : public IService {
public:
    explicit GameServer(ZR_MultiplayerCore::NetworkNodeType kind);

    const base::Ref<BX::Network::ServerNetworkConnection> Connection =
        base::Make<BX::Network::ServerNetworkConnection>();

    /// To who has sent the question.
    static void Answer(BX::Network::CmdDesc& question, base::Ref<BX::Network::CmdDesc> answer);

    void Accept(base::Ref<BX::Network::INetTransport> client) override { Connection->Accept(std::move(client)); }
    Duskel::Async::Task<> StopAsync() override;
};

}
