#pragma once

#include "game/data/metagame/ClanRecords.h"
#include "protocol/core/CmdEventHandler.h"
#include "protocol/core/CommandBases.h"

// What the village host tells of clans. All else about them goes over the web.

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
    ZR::MetagameService::Clans::ClanUpdateKind UpdateKind{}; ///< what to ask for anew
    int32_t InitiatorAccountId = 0;
    RECORD(CmdUpdateClanDesc)
};
struct CmdUpdateClan : CmdEventHandler<CmdUpdateClanDesc> {};

}
