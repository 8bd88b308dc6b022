#pragma once

#include "net/masterserver/MasterServerCommands.h"
#include "protocol/core/CmdEventHandler.h"
#include "protocol/core/CommandBases.h"

// Messages about the number of players.

namespace ZR_MultiplayerCore {

/// Nothing sends this at the moment.
struct CmdLobbyServerAvailableDesc : BX::MasterServer::CmdMasterServerDesc {
    bool LobbyServerAvailable = false;
    uint32_t BattlePlayersCount = 0;
    WIRE_RECORD(CmdLobbyServerAvailableDesc)
};
struct CmdLobbyServerAvailable : CmdEventHandler<CmdLobbyServerAvailableDesc> {};

struct CmdPlayersCountChangedDesc : CmdDesc {
    /// All players who are online, or only those in battles.
    INNER_ENUM(ChangeType, uint8_t, Host = 1, Battle)
    uint32_t Count = 0;
    ChangeType Where = ChangeType::Host;
    WIRE_RECORD(CmdPlayersCountChangedDesc)
};
struct CmdPlayersCountChanged : CmdEventHandler<CmdPlayersCountChangedDesc> {};

}
