#pragma once

#include "base/Limits.h"
#include "net/connections/ServerNetworkConnection.h"
#include "net/connections/Strangers.h"
#include "protocol/core/NetworkNodeType.h"
#include "standin/IService.h"
#include "standin/Store.h"

namespace StandIn {

/// A server of the game: it throws out who sends what he may not send, or not yet, and answers pings. Its peers are
/// clients and other servers: the first command that only one kind may send tells which. All else is
/// answered by handlers, which are added before the first client comes. They are called on the thread of the store, one
/// after the other and in the order of each client, and no more once the listener has gone.
///
/// Each message is a turn of the store: when its handler fails, what it has changed there is taken back.
///
/// Who connects is a stranger until the derived class has let him in.
class GameServer : public IService {
public:
    explicit GameServer(ZR_MultiplayerCore::NetworkNodeType kind,
                        base::Ref<StandIn::Store> store = base::Make<StandIn::Store>());

    const base::Ref<StandIn::Store> Store;

    const base::Ref<BX::Network::ServerNetworkConnection> Connection =
        base::Make<BX::Network::ServerNetworkConnection>();

    /// Answers who has sent the question, as soon as all is saved that the handler does.
    void Answer(BX::Network::CmdDesc& question, base::Ref<BX::Network::CmdDesc> answer) const;

    size_t LargestMessage() const noexcept override;
    void Accept(base::Ref<BX::Network::INetTransport> client) override;
    Duskel::Async::Task<> StopAsync() override;

protected:
    /// Belongs to the store's thread.
    BX::Network::Strangers Strangers{base::Limits::Strangers, base::Limits::StrangersPatience};
};

}
