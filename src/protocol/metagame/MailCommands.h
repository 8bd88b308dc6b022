#pragma once

#include "game/data/metagame/GroupsAndMail.h"
#include "protocol/core/CmdEventHandler.h"
#include "protocol/core/CommandBases.h"

// Mail between players. New mails are sent as containers.

namespace ZR_MultiplayerCore {

/// Hosts that validate messages reject it, whoever sends it.
struct CmdGetMailsDesc : CmdDesc {
    WIRE_RECORD(CmdGetMailsDesc)
};
struct CmdGetMailsAnswerDesc : CmdDesc {
    BXList<ZR::MetagameService::SendedMailDesc> SendedMails;
    BXList<ZR::MetagameService::ReceivedMailDesc> ReceivedMails;
    WIRE_RECORD(CmdGetMailsAnswerDesc)
};
struct CmdGetMailsAnswer : CmdEventHandler<CmdGetMailsAnswerDesc> {};

struct CmdSendMailDesc : CmdDesc {
    std::string Subject;
    std::string Body;
    BXList<int32_t> Recipients; ///< account IDs
    WIRE_RECORD(CmdSendMailDesc)
};

}
