#pragma once

#include "net/websockets/ClientWebSocketOptions.h"
#include "net/websockets/WebSocket.h"

namespace BX::Network::WebSockets {

struct ClientWebSocket {
    /// Opens a connection to a "ws" or "wss" address. Cancelling is the only limit in time. Fails with a
    /// WsDeniedException when the server refuses, and else with a WebSocketException, also when it was cancelled.
    static Duskel::Async::Task<base::Ref<WebSocket>> ConnectAsync(std::string url, ClientWebSocketOptions options,
                                                                  base::CancellationToken token);
};

}
