#include "net/websockets/WebSocketException.h"

#include "base/Text.h"

namespace BX::Network::WebSockets {

/// Returns whether the header could be used to impersonate this client.
static bool IsSecret(std::string_view header) {
    constexpr std::string_view Secrets[] = {"Set-Cookie", "Cookie", "Authorization", "Proxy-Authorization"};
    return std::ranges::any_of(Secrets, [&](auto secret) { return base::EqualsIgnoreCase(header, secret); });
}

std::string TextOf(const base::HttpResponse& response) {
    std::string text = "StatusCode: " + std::to_string(response.Code) + ", Headers: {";
    for (const auto& [name, value] : response.Headers)
        text += " " + name + ": " + (IsSecret(name) ? "***" : value) + ";";
    return text + " }";
}

WsDeniedException::WsDeniedException(base::HttpResponse response)
    : Exception("WebSocket connection request denied. " + TextOf(response)), Response(std::move(response)) {}

}
