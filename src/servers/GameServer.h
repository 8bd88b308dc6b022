#pragma once

#include "base/Limits.h"
#include "net/connections/PendingConnections.h"
#include "net/connections/ServerNetworkConnection.h"
#include "protocol/core/NetworkNodeType.h"
#include "servers/IService.h"
#include "servers/Store.h"

namespace GameServers {

/// Base class of the game's servers. Answers pings, and kicks clients that send a message too early, or one that they
/// may never send. All other messages go to handlers, which must be added before the first client connects. Handlers
/// run on the store's thread, one at a time and in order for each client. None runs after StopAsync has completed.
///
/// Both clients and other servers can connect. The server distinguishes them by the commands that they send.
///
/// Each message is handled in a transaction of the store, which is rolled back if the handler fails.
///
/// A new connection is pending until the derived class removes it from PendingConnections.
class GameServer : public IService {
public:
    explicit GameServer(ZR_MultiplayerCore::NetworkNodeType type,
                        base::Ref<GameServers::Store> store = base::Make<GameServers::Store>());

    const base::Ref<GameServers::Store> Store;

    const base::Ref<BX::Network::ServerNetworkConnection> Connection =
        base::Make<BX::Network::ServerNetworkConnection>();

    /// Sends the answer to the sender of `request` once everything that the handler changes is saved.
    void Answer(BX::Network::CmdDesc& request, base::Ref<BX::Network::CmdDesc> answer) const;

    size_t MaxMessageSize() const noexcept override;
    void Accept(base::Ref<BX::Network::INetTransport> client) override;
    Duskel::Async::Task<> StopAsync() override;

protected:
    /// Used only on the store's thread.
    BX::Network::PendingConnections PendingConnections{base::Limits::MaxPendingConnections,
                                                       base::Limits::PendingConnectionTimeout};
};

}
