#pragma once

#include "base/HttpMessage.h"
#include "net/connections/INetTransport.h"

// The game's servers on this machine. They run in a separate program, or in the test that connects to them.

namespace GameServers {

/// A server that handles client connections, whatever transport they use.
class IService : public base::Object {
public:
    /// Returns the response with which to reject a WebSocket request, or nullopt to accept it.
    virtual Duskel::Async::Task<std::optional<base::HttpResponse>> GetRefusal(const base::HttpRequest& request) {
        return std::optional<base::HttpResponse>();
    }
    /// The maximum size of a client's message, in bytes.
    virtual size_t MaxMessageSize() const noexcept { return BX::Network::NetMessageRaw::MaxReceivedSize; }
    /// Takes over a client's connection. Called on the network thread.
    virtual void Accept(base::Ref<BX::Network::INetTransport> client) = 0;
    /// Closes all client connections and completes when the last one has ended. Called on the network thread.
    virtual Duskel::Async::Task<> StopAsync() = 0;
};

}
