#pragma once

#include "net/connections/NetworkConnection.h"

namespace ZR_MultiplayerCore {

/// If a handler of a message about other players fails, the error is logged and the player stays connected. Called for
/// the connection to the village host.
void IgnoreBroadcastErrors(BX::Network::NetworkConnection& connection);

}
