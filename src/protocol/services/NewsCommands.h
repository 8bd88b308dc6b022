#pragma once

#include "game/data/records/NewsRecords.h"
#include "net/masterserver/MasterServerCommands.h"
#include "protocol/core/CmdEventHandler.h"
#include "protocol/core/CommandBases.h"

// News that change while players are there.

namespace ZR_MultiplayerCore {

/// In all languages, for the village hosts.
struct CmdNewsNotificationDesc : BX::MasterServer::CmdMasterServerDesc {
    BXList<ZR_Core::NewsDesc> AddedNews;
    BXList<ZR_Core::NewsDesc> ChangedNews;
    BXList<int32_t> DeletedNewsIdentifiers;
    WIRE_RECORD(CmdNewsNotificationDesc)
};

/// In the language of the player.
struct CmdNewsLocalizedNotificationDesc : CmdDesc {
    BXList<ZR_Core::NewsLocalizedDesc> AddedNews;
    BXList<ZR_Core::NewsLocalizedDesc> ChangedNews;
    BXList<int32_t> DeletedNewsIdentifiers;
    WIRE_RECORD(CmdNewsLocalizedNotificationDesc)
};
struct CmdNewsLocalizedNotification : CmdEventHandler<CmdNewsLocalizedNotificationDesc> {};

}
