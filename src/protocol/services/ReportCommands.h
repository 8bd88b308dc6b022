#pragma once

#include "game/data/records/BattleMessages.h"
#include "protocol/core/CommandBases.h"

// What the client tells so that the game gets better.

namespace ZR_MultiplayerCore {

ENUM(ProblemReportType, int32_t, InAppProblem, ConnectionProblem, AccountProblem, OtherProblem, Proposition)

/// What a player writes to the makers of the game.
struct CmdProblemReportDesc : CmdDesc {
    ProblemReportType ProblemType = ProblemReportType::OtherProblem;
    std::string Message;
    WIRE_RECORD(CmdProblemReportDesc)
};

struct CmdLogEventDesc : CmdJsonRequestDesc<CmdResponseDesc> {
    ZR_Core::LogEventData LogEventData;
    RECORD(CmdLogEventDesc)
};

/// The client tells its ping to the battle host now and then.
struct CmdUpdateClientPingDesc : CmdDesc {
    int32_t Ping = 0; ///< milliseconds
    WIRE_RECORD(CmdUpdateClientPingDesc)
};
/// Nobody may send it.
struct CmdPingServerAnswerDesc : CmdDesc {
    int32_t SomeData = 0;
    WIRE_RECORD(CmdPingServerAnswerDesc)
};

}
