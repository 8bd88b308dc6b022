#pragma once

#include "net/connections/NetworkConnection.h"

namespace ZR_MultiplayerCore {

/// Messages about other players must not disconnect the player, whatever is wrong with them. Called for the connection
/// to the village host: if a handler of such a message fails, the error is logged and the game continues.
void IgnoreBroadcastErrors(BX::Network::NetworkConnection& connection);

}
