#pragma once

#include "game/data/records/NewsRecords.h"
#include "protocol/core/CmdEventHandler.h"
#include "protocol/core/CommandBases.h"
#include "village/session/VillageSessionDesc.h"

// The complete village, which the host sends to the player after the login. The client requests it with a
// CmdGetVillageDesc.

namespace ZR_MultiplayerCore {

struct CmdGetVillageAnswerDesc : CmdDesc, VillageSessionDesc {
    BXList<RuneType> UsedRunescriptCombos; ///< not used at the moment
    int32_t BattleQueueCollectTime = 0;    ///< not used at the moment
    BXList<ZR_Core::NewsLocalizedDesc> News;
    BXDictionary<std::string, std::string> BattleHosts; ///< addresses for pings, by cluster
    base::DateTime LobbyPunishmentTime;                 ///< until then, the player can't start battles
    int32_t InvitedSocialFriendsCount = 0;
    WIRE_RECORD(CmdGetVillageAnswerDesc)
};
struct CmdGetVillageAnswer : CmdEventHandler<CmdGetVillageAnswerDesc> {};

/// Asks the host to save the village now.
struct CmdSaveVillageDesc : CmdDesc {
    WIRE_RECORD(CmdSaveVillageDesc)
};

}
