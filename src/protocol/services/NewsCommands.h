#pragma once

#include "game/data/records/NewsRecords.h"
#include "net/masterserver/MasterServerCommands.h"
#include "protocol/core/CmdEventHandler.h"
#include "protocol/core/CommandBases.h"

// Changes of the news while players are online.

namespace ZR_MultiplayerCore {

/// In all languages, for village hosts. Nothing sends this at the moment.
struct CmdNewsNotificationDesc : BX::MasterServer::CmdMasterServerDesc {
    BXList<ZR_Core::NewsDesc> AddedNews;
    BXList<ZR_Core::NewsDesc> ChangedNews;
    BXList<int32_t> DeletedNewsIdentifiers;
    WIRE_RECORD(CmdNewsNotificationDesc)
};

/// In the player's language.
struct CmdNewsLocalizedNotificationDesc : CmdDesc {
    BXList<ZR_Core::NewsLocalizedDesc> AddedNews;
    BXList<ZR_Core::NewsLocalizedDesc> ChangedNews;
    BXList<int32_t> DeletedNewsIdentifiers;
    WIRE_RECORD(CmdNewsLocalizedNotificationDesc)
};
struct CmdNewsLocalizedNotification : CmdEventHandler<CmdNewsLocalizedNotificationDesc> {};

}
