#pragma once

#include "net/connections/NetworkConnection.h"
#include "protocol/core/DisconnectMessage.h"
#include "protocol/core/NetworkNodeType.h"

// Checks what arrives on a connection against the table of commands, before any handler sees it.

namespace ZR_MultiplayerCore {

struct CmdValidator {
    /// What kind of peer has sent a command.
    using SenderOf = std::function<NetworkNodeType(const BX::Network::CmdDesc& command)>;

    /// Called by a server for each connection it accepts. A command that this kind of peer may not send, or that comes
    /// before those that it builds on, closes the connection. Throws ArgumentException for a `server` that isn't one.
    static void UseMessageValidationMiddleware(BX::Network::NetworkConnection& connection, NetworkNodeType server,
                                               SenderOf sender) {
        connection.UseMiddleware(CreateMessageValidationMiddleware(server, std::move(sender)));
    }
    static void UseMessageValidationMiddleware(BX::Network::NetworkConnection& connection, NetworkNodeType server,
                                               NetworkNodeType sender) {
        UseMessageValidationMiddleware(connection, server, [sender](const auto&) { return sender; });
    }
    static BX::Network::NetMessageHandleMiddleware CreateMessageValidationMiddleware(NetworkNodeType server,
                                                                                     SenderOf sender);
    /// From now on such servers take the command only after all of `previous`, and after those that it needs already.
    static void AddSequenceValidationToCmd(NetworkNodeType server, const BX::Network::NetMessageTypeInfo& command,
                                           std::vector<const BX::Network::NetMessageTypeInfo*> previous);

    /// Called by a client for each connection it opens. It ignores what another kind of server should have sent.
    static void UseSourceValidationMiddleware(BX::Network::NetworkConnection& connection, NetworkNodeType server);

    /// Who may send a command.
    static NetworkNodeType AllowedSources(const BX::Network::NetMessageTypeInfo& type);
};

/// What a check has found.
struct ValidationResult {
    DisconnectMessage Error{};
    std::string DetailedMessage;

    bool IsValidCmd() const noexcept { return Error == DisconnectMessage::None; }
    /// "NotEnoughMoney: 5 of 20"
    std::string ToString() const { return base::EnumText(Error) + ": " + DetailedMessage; }
};

}
