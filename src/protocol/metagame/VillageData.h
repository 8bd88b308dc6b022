#pragma once

#include "game/data/records/NewsRecords.h"
#include "protocol/core/CmdEventHandler.h"
#include "protocol/core/CommandBases.h"
#include "village/session/VillageSessionDesc.h"

// The whole village, as its host sends it to the player who logs in, and stores it. He asks with a CmdGetVillageDesc.

namespace ZR_MultiplayerCore {

struct CmdGetVillageAnswerDesc : CmdDesc, VillageSessionDesc {
    BXList<RuneType> UsedRunescriptCombos;
    int32_t BattleQueueCollectTime = 0; ///< on average
    BXList<ZR_Core::NewsLocalizedDesc> News;
    BXDictionary<std::string, std::string> BattleHosts; ///< by cluster, the address that answers pings
    base::DateTime LobbyPunishmentTime;                 ///< its end
    int32_t InvitedSocialFriendsCount = 0;
    WIRE_RECORD(CmdGetVillageAnswerDesc)
};
struct CmdGetVillageAnswer : CmdEventHandler<CmdGetVillageAnswerDesc> {};

/// Asks the host to store it now.
struct CmdSaveVillageDesc : CmdDesc {
    WIRE_RECORD(CmdSaveVillageDesc)
};

}
