#pragma once

#include "net/websockets/WebSocketClient.h"

namespace BX::MasterServer::Client {

struct WsNetworkExtensions {
    /// Logs why connecting to a server has failed, including the server's own message.
    static void LogErrorMessage(const Network::WebSockets::WsNetworkConnectException& error,
                                std::string_view serverName);
};

}
