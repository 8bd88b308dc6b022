#pragma once

#include "game/data/kinds/TextMessage.h"
#include "game/data/records/AccountRecords.h"
#include "net/connections/NetworkConnection.h"
#include "protocol/AuthorizeType.h"

namespace GameServers {

/// An external service whose accounts can be used to log in, with the error messages for players.
struct Network {
    ZR_MultiplayerCore::AuthorizeType Type;
    std::string ZR_Core::AccountDesc::*Id; ///< the member for the player's ID there; null if AccountDesc has none
    TextMessage NotVerified;               ///< the service doesn't confirm the identity
    TextMessage NotEqual;                  ///< the service confirms a different identity
    TextMessage NotLinked;                 ///< no account here is linked to the identity
    TextMessage AlreadyLinked;             ///< the identity is linked to an account, so it can't be used to register
    TextMessage LinkedElsewhere;           ///< the identity is linked to another account here
    TextMessage HasAnother;                ///< the account is linked to another identity at this service
    TextMessage Closed;                    ///< this service can no longer be used to log in
};
/// Returns null for the game's own login methods.
const Network* FindNetwork(ZR_MultiplayerCore::AuthorizeType type);

/// A player's identity at an external service.
struct Identity {
    const GameServers::Network* Network = nullptr; ///< null if the client has named none
    std::string Id;
    TextMessage Error = TextMessage::None; ///< why it wasn't accepted
};

/// When a client's message claims an identity at an external service, the server verifies it before handling the
/// message. The client's next messages wait.
void VerifyIdentities(BX::Network::NetworkConnection& server);
/// Returns the identity that the sender claims, with an Error if it wasn't confirmed. For the handler of the message.
Identity GetSenderIdentity(const BX::Network::CmdDesc& message);

}
