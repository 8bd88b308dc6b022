#include "net/websockets/WebSocketClient.h"

#include "base/Format.h"
#include "net/core/Uri.h"
#include "net/websockets/ClientWebSocket.h"
#include "net/websockets/WebSocketException.h"
#include "net/websockets/WebSocketTransport.h"

namespace BX::Network::WebSockets {

using base::Format;
using base::Ref;
using Duskel::Async::Task;

// ---- Configuration

namespace {
/// Replaces the scheme with that of WebSocket connections.
std::string Normalized(const std::string& url) {
    std::string scheme;
    try {
        scheme = Uri::Parse(url).Scheme;
    } catch (const base::FormatException&) {
        throw base::ArgumentException(Format("Url '{0}' is not absolute.", url), "url");
    }
    const std::string rest = url.substr(scheme.size());
    if (scheme == "ws" || scheme == "http") return "ws" + rest;
    if (scheme == "wss" || scheme == "https") return "wss" + rest;
    throw base::ArgumentException("Url scheme must be ws/wss/http/https, but found '" + scheme + "'.", "url");
}

void VerifyInterval(base::TimeSpan interval, const char* name) {
    if (interval <= base::TimeSpan::Zero)
        throw base::ArgumentException(Format("{0} = {1} is not positive.", name, interval), name);
}

WebSocketClientConfiguration Verified(WebSocketClientConfiguration configuration) {
    configuration.Url = Normalized(configuration.Url);
    VerifyInterval(configuration.ConnectionTimeout, "connectionTimeout");
    VerifyInterval(configuration.KeepAliveInterval, "keepAliveInterval");
    VerifyInterval(configuration.CloseTimeout, "closeTimeout");
    return configuration;
}

ClientWebSocketOptions OptionsOf(const WebSocketClientConfiguration& configuration) {
    ClientWebSocketOptions options;
    options.KeepAliveInterval = configuration.KeepAliveInterval;
    options.AddSubProtocol(WebSocketTransport::Subprotocol);
    for (const auto& [name, value] : configuration.RequestHeaders) {
        const std::string* existing = options.RequestHeaders.Find(name); // several values are combined in one line
        options.RequestHeaders.Set(name, existing ? *existing + ", " + value : value);
    }
    return options;
}
}

WebSocketClient::WebSocketClient(WebSocketClientConfiguration configuration)
    : m_configuration(Verified(std::move(configuration))) {}

// ---- Connecting

WsNetworkConnectException::WsNetworkConnectException(std::string message, std::exception_ptr inner,
                                                     std::optional<base::HttpResponse> response)
    : NetworkConnectException(response ? message + "\n" + TextOf(*response) : std::move(message), std::move(inner)),
      Response(std::move(response)) {}

Task<Ref<INetTransport>> WebSocketClient::ConnectAsync(base::CancellationToken token) {
    const base::CancellationSource attempt{token};
    attempt.CancelAfter(m_configuration.ConnectionTimeout);
    const std::string errorMessage = Format("WebSocket error occurred while connecting to '{0}'.", ConnectUrl());
    try {
        auto socket = co_await ClientWebSocket::ConnectAsync(ConnectUrl(), OptionsOf(m_configuration), attempt.Token());
        co_return WebSocketTransport::Open(std::move(socket), ConnectUrl(), m_configuration.CloseTimeout);
    } catch (const WsDeniedException& denial) {
        throw WsNetworkConnectException(errorMessage, std::current_exception(), denial.Response);
    } catch (const WebSocketException&) {
        token.ThrowIfCancellationRequested();
        throw WsNetworkConnectException(errorMessage, std::current_exception(), std::nullopt);
    }
}

Ref<ClientNetworkConnection> CreateWebSocketClientConnection(WebSocketClientConfiguration configuration) {
    return base::Make<ClientNetworkConnection>(base::Make<WebSocketClient>(std::move(configuration)));
}

}
