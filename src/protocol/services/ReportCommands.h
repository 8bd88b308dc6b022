#pragma once

#include "game/data/records/BattleMessages.h"
#include "protocol/core/CommandBases.h"

// Reports from the client for improving the game.

namespace ZR_MultiplayerCore {

ENUM(ProblemReportType, int32_t, InAppProblem, ConnectionProblem, AccountProblem, OtherProblem, Proposition)

/// A player's message to the developers.
struct CmdProblemReportDesc : CmdDesc {
    ProblemReportType ProblemType = ProblemReportType::OtherProblem;
    std::string Message;
    WIRE_RECORD(CmdProblemReportDesc)
};

struct CmdLogEventDesc : CmdJsonRequestDesc<CmdResponseDesc> {
    ZR_Core::LogEventData LogEventData;
    RECORD(CmdLogEventDesc)
};

/// Sent at regular intervals to the battle host, which ignores it.
struct CmdUpdateClientPingDesc : CmdDesc {
    int32_t Ping = 0; ///< in milliseconds
    WIRE_RECORD(CmdUpdateClientPingDesc)
};
/// Nothing sends this at the moment. Servers would reject it.
struct CmdPingServerAnswerDesc : CmdDesc {
    int32_t SomeData = 0;
    WIRE_RECORD(CmdPingServerAnswerDesc)
};

}
