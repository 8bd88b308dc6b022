#pragma once

#include "net/connections/ClientNetworkConnection.h"
#include "protocol/core/DisconnectMessage.h"

namespace ZR_MultiplayerCore {

/// A server's log of the clients that it has kicked.
class IDisconnectLogger : public base::Object {
public:
    virtual Duskel::Async::Task<> LogDisconnect(base::Ref<BX::Network::ClientNetworkConnection> connection,
                                                DisconnectMessage reason, std::string text) = 0;
};

/// Kicks clients: sends the reason in a CmdDisconnectDesc, then closes the connection.
struct DisconnectService {
    /// Clients also get the details of the server's errors.
    bool IsDevelopment = false;
    base::Ref<IDisconnectLogger> DisconnectLogger; ///< or null

    /// Called for each connection that the server accepts. The sender is kicked if a handler throws
    /// KickValidateException. ValidateException kicks too, unless `toleratesInvalidMessages` is set.
    void UseDisconnectMiddlewareOn(BX::Network::NetworkConnection& connection, bool toleratesInvalidMessages) const;

    /// Kicks the client unconditionally. All its messages are ignored from now on, including those already received.
    void KickClient(base::Ref<BX::Network::ClientNetworkConnection> connection, DisconnectMessage reason,
                    std::string comment) const;

    using Condition = std::function<bool(BX::Network::ClientNetworkConnection&)>;
    /// Kicks the client if the connection is open and meets the condition. Returns true if the client was kicked. The
    /// cause may be null. Fails with ArgumentException if the connection was never opened. Waits for the end of the
    /// connection and fails with its error, unless `onlyBeginDisconnect` is set.
    Duskel::Async::Task<bool> TryExecuteDisconnectAsync(base::Ref<BX::Network::ClientNetworkConnection> connection,
                                                        Condition condition, DisconnectMessage reason,
                                                        std::string comment, std::exception_ptr cause = nullptr,
                                                        bool onlyBeginDisconnect = false) const;
};

}
