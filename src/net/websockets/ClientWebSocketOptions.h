#pragma once

#include "base/DateTime.h"
#include "base/HttpMessage.h"

namespace BX::Network::WebSockets {

/// What one attempt to connect asks for.
class ClientWebSocketOptions {
public:
    base::HttpHeaders RequestHeaders; ///< they go out in their order
    /// Offered to a secure server that asks who the client is: each a PEM text of a certificate and its key.
    std::vector<std::string> ClientCertificates;
    base::TimeSpan KeepAliveInterval = base::TimeSpan::FromSeconds(30);

    const std::vector<std::string>& RequestedSubProtocols() const noexcept { return m_subProtocols; }
    /// Throws ArgumentException for a name that can't travel in a header, and for one that is there already.
    void AddSubProtocol(std::string subProtocol);

private:
    std::vector<std::string> m_subProtocols;
};

}
