#pragma once

#include "game/battle/queue/QueueClient.h"
#include "game/data/metagame/Containers.h"
#include "game/data/records/BattleHostRecords.h"
#include "protocol/core/CmdEventHandler.h"
#include "protocol/core/CommandBases.h"

// Messages between a player and the lobby: the player searches for a battle, teams are formed, all players confirm that
// they are ready, and the lobby finds a battle host.

namespace ZR_MultiplayerCore {

// ---- Joining the queue

/// Sent again with more pings if the lobby needs them.
struct CmdStartBattleDesc : CmdJsonDesc {
    BXList<ArenaType> ArenaTypes;                        ///< accepted by the player
    BXDictionary<std::string, int32_t> BattleHostsPings; ///< milliseconds, by cluster
    bool IsRatedBattle = false;
    bool UseWeeklyMod = false;
    std::string DevicePlatform;
    RECORD(CmdStartBattleDesc)
};

struct CmdBattleQueueSizeChangedDesc : CmdDesc {
    int32_t ConnectedCount = 0;    ///< players who are searching for the same battle
    int32_t DisconnectedCount = 0; ///< players who are still missing
    bool NoFreeBattleHost = false;
    WIRE_RECORD(CmdBattleQueueSizeChangedDesc)
};

ENUM(StartBattleAnswerType, int32_t, Started = 1, NeedMorePings, PunishmentInProcess,
     NotStarted, // for example because the region has no battle host
     InvalidPlayerCountForSelectedArenaSubTypes)

struct CmdStartBattleAnswerDesc : CmdBattleQueueSizeChangedDesc {
    StartBattleAnswerType AnswerType{};
    BXDictionary<std::string, std::string> BattleHosts; ///< hosts to measure: addresses by cluster
    base::DateTime PunishmentTime;                      ///< the end of the penalty
    ZR::MetagameService::BattleClustersInfoType ClustersInfo{};
    WIRE_RECORD(CmdStartBattleAnswerDesc)
};

/// Nothing sends this at the moment.
struct CmdRatedQueueSizeChangedDesc : CmdDesc {
    int32_t Size = 0;
    WIRE_RECORD(CmdRatedQueueSizeChangedDesc)
};
/// Nothing sends this at the moment.
struct CmdLobbySettingsDesc : CmdDesc {
    ::ArenaType ArenaType{};
    WIRE_RECORD(CmdLobbySettingsDesc)
};
struct CmdLeaveBattleQueueDesc : CmdDesc {
    WIRE_RECORD(CmdLeaveBattleQueueDesc)
};

// ---- Teams

using QueueTeams = BXList<BXList<ZR_Core::QueueClient>>;

struct CmdBattleTeamsCreatedDesc : CmdDesc {
    int32_t Timer = 0;       ///< remaining milliseconds to get ready
    bool TeamsReady = false; ///< nobody has to confirm any more
    QueueTeams Teams;
    std::string BattleHostClusterName;
    WIRE_RECORD(CmdBattleTeamsCreatedDesc)
};
struct CmdReadyForBattleDesc : CmdDesc {
    bool IsReady = false;
    WIRE_RECORD(CmdReadyForBattleDesc)
};
struct CmdPlayerReadyForBattleDesc : CmdDesc {
    uint32_t QueuePlayerId = 0; ///< QueueClient::UniqueID
    bool IsReady = false;
    WIRE_RECORD(CmdPlayerReadyForBattleDesc)
};
struct CmdTeamsReadyForBattleDesc : CmdDesc {
    // In percent, or -1 if unknown.
    int32_t Team1WinChance = -1;
    int32_t Team2WinChance = -1;
    QueueTeams Teams;
    WIRE_RECORD(CmdTeamsReadyForBattleDesc)
};

// ---- The battle

struct CmdFindBattleHostAnswerDesc : CmdDesc {
    ZR::MetagameService::LobbyState TeamsReady{}; ///< the result of the search for a host
    ZR_Core::ClientBattleInfo BattleHostInfo;     ///< only sent with Success
    WIRE_RECORD(CmdFindBattleHostAnswerDesc)
};

// ---- Handlers of the client

struct CmdStartBattleAnswer : CmdEventHandler<CmdStartBattleAnswerDesc> {};
struct CmdBattleQueueSizeChanged : CmdEventHandler<CmdBattleQueueSizeChangedDesc> {};
struct CmdRatedQueueSizeChanged : BX::Network::CmdHandler<CmdRatedQueueSizeChangedDesc> {
    static inline ActionNative<int32_t> EventExecute;
    void Execute() override { EventExecute.SafeInvoke(Desc->Size); }
};
struct CmdBattleTeamsCreated : CmdEventHandler<CmdBattleTeamsCreatedDesc> {};
struct CmdPlayerReadyForBattle : CmdEventHandler<CmdPlayerReadyForBattleDesc> {};
struct CmdTeamsReadyForBattle : CmdEventHandler<CmdTeamsReadyForBattleDesc> {};
struct CmdFindBattleHostAnswer : CmdEventHandler<CmdFindBattleHostAnswerDesc> {
    void Execute() override;
};

}
