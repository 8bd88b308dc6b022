#pragma once

#include "base/HttpMessage.h"
#include "net/connections/INetTransport.h"

// Small servers that speak the game's protocol on this machine: the other end in tests, and for a start without a
// network.

namespace StandIn {

/// What answers behind an address, whatever transport leads there.
class IService : public base::Object {
public:
    /// Why a client that asks for a WebSocket connection doesn't get it, as the answer to it.
    virtual std::optional<base::HttpResponse> Refuse(const base::HttpRequest& request) { return std::nullopt; }
    /// Takes over the connection of a client. On the network thread.
    virtual void Accept(base::Ref<BX::Network::INetTransport> client) = 0;
    /// Closes the connections of all clients, and ends when the last has ended. On the network thread.
    virtual Duskel::Async::Task<> StopAsync() = 0;
};

}
