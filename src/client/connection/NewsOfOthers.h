#pragma once

#include "net/connections/NetworkConnection.h"

namespace ZR_MultiplayerCore {

/// What others write and do must not throw the player out, whatever is wrong with it. To be called for the connection
/// to the village's host: when somebody who hears such news fails, the log has it, and the game goes on.
void SurviveNewsOfOthers(BX::Network::NetworkConnection& connection);

}
