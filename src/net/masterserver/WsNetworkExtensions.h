#pragma once

#include "net/websockets/WebSocketClient.h"

namespace BX::MasterServer::Client {

struct WsNetworkExtensions {
    /// Writes to the log why there is no connection to a server, with what the server itself says about it.
    static void LogErrorMessage(const Network::WebSockets::WsNetworkConnectException& error,
                                std::string_view serverName);
};

}
