#include "net/websockets/WebSocketException.h"

namespace BX::Network::WebSockets {

std::string TextOf(const base::HttpResponse& response) {
    std::string text = "StatusCode: " + std::to_string(response.Code) + ", Headers: {";
    for (const auto& [name, value] : response.Headers) text += " " + name + ": " + value + ";";
    return text + " }";
}

WsDeniedException::WsDeniedException(base::HttpResponse response)
    : Exception("WebSocket connection request denied. " + TextOf(response)), Response(std::move(response)) {}

}
