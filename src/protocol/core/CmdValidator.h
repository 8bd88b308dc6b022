#pragma once

#include "net/connections/NetworkConnection.h"
#include "protocol/core/NetworkNodeType.h"

// Checks what arrives on a connection against the table of commands, before any handler sees it.

namespace ZR_MultiplayerCore {

struct CmdValidator {
    /// For a server, on each connection that it accepts. A command that this kind of peer may not send, or that comes
    /// before those that it builds on, closes the connection. Throws ArgumentException for a `server` that isn't one.
    static void UseMessageValidationMiddleware(BX::Network::NetworkConnection& connection, NetworkNodeType server,
                                               NetworkNodeType sender);
    /// For a client, on each connection that it opens. It ignores what another kind of server should have sent.
    static void UseSourceValidationMiddleware(BX::Network::NetworkConnection& connection, NetworkNodeType server);
};

}
