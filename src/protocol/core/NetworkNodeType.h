#pragma once

#include "base/Enum.h"

namespace ZR_MultiplayerCore {

/// The types of programs in the game's network. `Host` is the village host. The local servers have no
/// CommunicationServer and no ScheduleServer.
FLAGS(NetworkNodeType, int32_t, None = 0, MasterServer = 4, Host = 8, LobbyServer = 16, BattleHost = 32,
      CommunicationServer = 64, ScheduleServer = 128, Client = 256, Any = 508, BattleHostOrClient = 288)

}
