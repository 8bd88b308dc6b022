#pragma once

#include "base/Errors.h"
#include "base/HttpMessage.h"

namespace BX::Network::WebSockets {

enum class WebSocketError { None, HeaderError, UnsupportedProtocol, Faulted };

/// The connection, or the attempt to open it, has failed.
class WebSocketException : public base::IOException {
public:
    explicit WebSocketException(std::string message, std::exception_ptr inner = nullptr)
        : IOException(std::move(message), std::move(inner)) {}
    WebSocketException(WebSocketError kind, std::string message, std::exception_ptr inner = nullptr)
        : IOException(std::move(message), std::move(inner)), Kind(kind) {}

    const WebSocketError Kind = WebSocketError::None;
};

/// Returns the status and the headers.
std::string TextOf(const base::HttpResponse& response);

/// The server has refused the connection.
class WsDeniedException : public base::Exception {
public:
    explicit WsDeniedException(base::HttpResponse response);
    const base::HttpResponse Response;
};

}
