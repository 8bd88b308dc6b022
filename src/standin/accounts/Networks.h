#pragma once

#include "game/data/kinds/TextMessage.h"
#include "game/data/records/AccountRecords.h"
#include "net/connections/NetworkConnection.h"
#include "protocol/AuthorizeType.h"

namespace StandIn {

/// Another service with whose accounts players log in, and what they are told when they can't.
struct Network {
    ZR_MultiplayerCore::AuthorizeType Type;
    std::string ZR_Core::AccountDesc::*Id; ///< of the player there, where accounts tell it; or null
    TextMessage NotVerified;               ///< the service doesn't confirm it
    TextMessage NotEqual;                  ///< it confirms somebody else
    TextMessage Unknown;                   ///< he has no account here
    TextMessage Known;                     ///< he has one already, and can't get another
    TextMessage LinkedElsewhere;           ///< he has another account here
    TextMessage HasAnother;                ///< the account is that of somebody else there
    TextMessage Closed;                    ///< nobody logs in with it any more
};
/// Null for the game's own ways to log in.
const Network* FindNetwork(ZR_MultiplayerCore::AuthorizeType type);

/// Who somebody is at another service.
struct Identity {
    const StandIn::Network* Network = nullptr; ///< null when he names none
    std::string Id;
    TextMessage Error = TextMessage::None; ///< why it doesn't count
};

/// When a client says who he is at another service, that is asked before the message is handled. What he says next
/// waits.
void ConfirmIdentities(BX::Network::NetworkConnection& server);
/// Who has sent a message, for its handler.
Identity IdentityOfSender(const BX::Network::CmdDesc& message);

}
