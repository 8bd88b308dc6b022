#pragma once

#include "base/DateTime.h"
#include "base/HttpMessage.h"
#include "net/connections/ClientNetworkConnection.h"
#include "net/core/NetExceptions.h"

namespace BX::Network::WebSockets {

struct WebSocketClientConfiguration {
    std::string Url; ///< an absolute URL with "ws" or "wss"; "http" and "https" are equivalent
    base::TimeSpan ConnectionTimeout = base::TimeSpan::FromSeconds(10);
    base::TimeSpan KeepAliveInterval = base::TimeSpan::FromSeconds(15);
    base::TimeSpan CloseTimeout = base::TimeSpan::FromSeconds(5); ///< for the server's response to a close
    base::HttpHeaders RequestHeaders;
};

/// Opens connections to a server.
class WebSocketClient final : public INetClient {
public:
    /// Throws ArgumentException if the URL or a time is invalid.
    explicit WebSocketClient(WebSocketClientConfiguration configuration);

    const std::string& ConnectUrl() const noexcept override { return m_configuration.Url; }
    /// Fails with WsNetworkConnectException, or if it is cancelled.
    Duskel::Async::Task<base::Ref<INetTransport>> ConnectAsync(base::CancellationToken token) override;

private:
    const WebSocketClientConfiguration m_configuration;
};

/// The server can't be reached, or has refused the connection.
class WsNetworkConnectException : public NetworkConnectException {
public:
    WsNetworkConnectException(std::string message, std::exception_ptr inner,
                              std::optional<base::HttpResponse> response);
    const std::optional<base::HttpResponse> Response; ///< the server's response, if it has refused
};

/// Creates a connection to the configured server, but doesn't connect yet.
base::Ref<ClientNetworkConnection> CreateWebSocketClientConnection(WebSocketClientConfiguration configuration);

struct HttpHeadersFunctions {
    static void AddBearerAuthorization(base::HttpHeaders& headers, const std::string& token) {
        headers.Add("Authorization", "Bearer " + token);
    }
};

}
