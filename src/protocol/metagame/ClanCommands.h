#pragma once

#include "game/data/metagame/ClanRecords.h"
#include "protocol/core/CmdEventHandler.h"
#include "protocol/core/CommandBases.h"

// The village host's messages about clans. Everything else about clans uses the web services.

namespace ZR_MultiplayerCore {

struct CmdInviteToClanDesc : CmdJsonDesc {
    int32_t ClanId = -1;
    std::string ClanName;
    int32_t InviterAccountId = -1;
    std::string InviterPlayerName;
    RECORD(CmdInviteToClanDesc)
};

struct CmdUpdateClanDesc : CmdJsonDesc {
    int32_t ClanId = 0;
    ZR::MetagameService::Clans::ClanUpdateKind UpdateKind{}; ///< what the client has to request again
    int32_t InitiatorAccountId = 0;
    RECORD(CmdUpdateClanDesc)
};
struct CmdUpdateClan : CmdEventHandler<CmdUpdateClanDesc> {};

}
