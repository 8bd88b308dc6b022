#pragma once

#include "net/connections/NetworkConnection.h"
#include "protocol/core/DisconnectMessage.h"
#include "protocol/core/NetworkNodeType.h"

// Checks received messages against the table of commands before any handler gets them.

namespace ZR_MultiplayerCore {

struct CmdValidator {
    /// Returns the type of program that sent a command.
    using SenderOf = std::function<NetworkNodeType(const BX::Network::CmdDesc& command)>;

    /// Called by a server for each connection that it accepts. The connection is closed if this type of sender isn't
    /// allowed to send a command, or sends it before other commands that have to come first. Throws ArgumentException
    /// if `server` isn't a server.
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
    /// From now on, servers of this type accept the command only after all of `previous`, in addition to its existing
    /// requirements.
    static void AddSequenceValidationToCmd(NetworkNodeType server, const BX::Network::NetMessageTypeInfo& command,
                                           std::vector<const BX::Network::NetMessageTypeInfo*> previous);

    /// Called by a client for each connection that it opens. Ignores messages that only another type of server may
    /// send.
    static void UseSourceValidationMiddleware(BX::Network::NetworkConnection& connection, NetworkNodeType server);

    /// The types of programs that may send a command.
    static NetworkNodeType AllowedSources(const BX::Network::NetMessageTypeInfo& type);
};

/// The result of checking a command. The error is the reason to disconnect its sender.
struct ValidationResult {
    DisconnectMessage Error{};
    std::string DetailedMessage;

    bool IsValidCmd() const noexcept { return Error == DisconnectMessage::None; }
    /// "NotEnoughMoney: 5 of 20"
    std::string ToString() const { return base::EnumText(Error) + ": " + DetailedMessage; }
};

}
