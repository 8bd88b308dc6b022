#pragma once

#include "net/connections/ClientNetworkConnection.h"
#include "protocol/core/DisconnectMessage.h"

namespace ZR_MultiplayerCore {

/// A server's own record of whom it threw out.
class IDisconnectLogger : public base::Object {
public:
    virtual Duskel::Async::Task<> LogDisconnect(base::Ref<BX::Network::ClientNetworkConnection> connection,
                                                DisconnectMessage reason, std::string text) = 0;
};

/// How a server throws clients out: it says why in a CmdDisconnectDesc, then closes the connection.
struct DisconnectService {
    /// The clients are told the errors of the server as well.
    bool IsDevelopment = false;
    base::Ref<IDisconnectLogger> DisconnectLogger; ///< or null

    /// On each connection that the server accepts. A handler that throws KickValidateException kicks the sender, and so
    /// does one that throws ValidateException, unless there are `kicksOnly`.
    void UseDisconnectMiddlewareOn(BX::Network::NetworkConnection& connection, bool kicksOnly) const;

    /// Throws the client out, whatever he does: from now on nothing counts that he says, or has said.
    void ThrowOut(base::Ref<BX::Network::ClientNetworkConnection> connection, DisconnectMessage reason,
                  std::string comment) const;

    using Condition = std::function<bool(BX::Network::ClientNetworkConnection&)>;
    /// Kicks the client if the connection is open and meets the condition, and says whether it did. There may be no
    /// cause. Fails with ArgumentException before it was connected. Unless it only begins, it waits for the end of the
    /// connection, and fails with the error of that.
    Duskel::Async::Task<bool> TryExecuteDisconnectAsync(base::Ref<BX::Network::ClientNetworkConnection> connection,
                                                        Condition condition, DisconnectMessage reason,
                                                        std::string comment, std::exception_ptr cause = nullptr,
                                                        bool onlyBeginDisconnect = false) const;
};

}
