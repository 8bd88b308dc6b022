#pragma once

#include "base/DateTime.h"
#include "base/HttpMessage.h"

namespace BX::Network::WebSockets {

/// The options for an attempt to connect.
class ClientWebSocketOptions {
public:
    base::HttpHeaders RequestHeaders; ///< sent in this order
    /// For secure servers that ask for client authentication: each is a PEM text with a certificate and its key.
    std::vector<std::string> ClientCertificates;
    base::TimeSpan KeepAliveInterval = base::TimeSpan::FromSeconds(30);

    const std::vector<std::string>& RequestedSubProtocols() const noexcept { return m_subProtocols; }
    /// Throws ArgumentException if the name isn't allowed in a header or was already added.
    void AddSubProtocol(std::string subProtocol);

private:
    std::vector<std::string> m_subProtocols;
};

}
