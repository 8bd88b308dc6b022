#pragma once

#include "protocol/core/CmdEventHandler.h"
#include "protocol/core/CommandBases.h"

// The tokens for the voice chat of the player's team: one to log in, and one to join the team's channel. The battle
// host gets them from the voice service.

namespace ZR_MultiplayerCore {

struct CmdVivoxLoginTokenRequestDesc : CmdDesc {
    WIRE_RECORD(CmdVivoxLoginTokenRequestDesc)
};
struct CmdVivoxLoginTokenAnswerDesc : CmdDesc {
    std::string Token;
    WIRE_RECORD(CmdVivoxLoginTokenAnswerDesc)
};
struct CmdVivoxLoginTokenAnswer : CmdEventHandler<CmdVivoxLoginTokenAnswerDesc> {};

struct CmdVivoxJoinTokenRequestDesc : CmdDesc {
    WIRE_RECORD(CmdVivoxJoinTokenRequestDesc)
};
struct CmdVivoxJoinTokenAnswerDesc : CmdDesc {
    std::string Token;
    WIRE_RECORD(CmdVivoxJoinTokenAnswerDesc)
};
struct CmdVivoxJoinTokenAnswer : CmdEventHandler<CmdVivoxJoinTokenAnswerDesc> {};

}
