#pragma once

#include "base/HttpMessage.h"
#include "net/connections/INetTransport.h"

// The game's servers on this machine: a program of its own, and the other end in tests.

namespace StandIn {

/// What answers behind an address, whatever transport leads there.
class IService : public base::Object {
public:
    /// Why a client that asks for a WebSocket connection doesn't get it, as the answer to it.
    virtual Duskel::Async::Task<std::optional<base::HttpResponse>> Refuse(const base::HttpRequest& request) {
        return std::optional<base::HttpResponse>();
    }
    /// How long a message of a client may be, in bytes.
    virtual size_t LargestMessage() const noexcept { return BX::Network::NetMessageRaw::MaxReceivedSize; }
    /// Takes over the connection of a client. On the network thread.
    virtual void Accept(base::Ref<BX::Network::INetTransport> client) = 0;
    /// Closes the connections of all clients, and ends when the last has ended. On the network thread.
    virtual Duskel::Async::Task<> StopAsync() = 0;
};

}
