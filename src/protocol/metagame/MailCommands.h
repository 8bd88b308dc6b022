#pragma once

#include "game/data/metagame/GroupsAndMail.h"
#include "protocol/core/CmdEventHandler.h"
#include "protocol/core/CommandBases.h"

// Mail between players. Recipients get each new mail as an IncomingMailContainer. The sender gets it as an
// OutgoingMailContainer.

namespace ZR_MultiplayerCore {

/// Nothing sends this or its answer at the moment.
struct CmdGetMailsDesc : CmdDesc {
    WIRE_RECORD(CmdGetMailsDesc)
};
struct CmdGetMailsAnswerDesc : CmdDesc {
    BXList<ZR::MetagameService::SendedMailDesc> SendedMails;
    BXList<ZR::MetagameService::ReceivedMailDesc> ReceivedMails;
    WIRE_RECORD(CmdGetMailsAnswerDesc)
};
struct CmdGetMailsAnswer : CmdEventHandler<CmdGetMailsAnswerDesc> {};

/// Nothing sends this at the moment.
struct CmdSendMailDesc : CmdDesc {
    std::string Subject;
    std::string Body;
    BXList<int32_t> Recipients; ///< account IDs
    WIRE_RECORD(CmdSendMailDesc)
};

}
