#pragma once

#include "net/websockets/ClientWebSocketOptions.h"
#include "net/websockets/WebSocket.h"

namespace BX::Network::WebSockets {

struct ClientWebSocket {
    /// Opens a connection to a "ws" or "wss" URL. The token is the only timeout. Fails with a WsDeniedException if the
    /// server refuses, and otherwise with a WebSocketException, even when cancelled.
    static Duskel::Async::Task<base::Ref<WebSocket>> ConnectAsync(std::string url, ClientWebSocketOptions options,
                                                                  base::CancellationToken token);
};

}
