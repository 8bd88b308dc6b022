/*
 * Registers the fields of both news messages, which have the same three lists but different news
 * types.
 */
#include "protocol/services/NewsCommands.h"

#include "base/DescribeWire.h"

namespace ZR_MultiplayerCore {

DESCRIBE_WIRE(CmdNewsNotificationDesc, Base<BX::MasterServer::CmdMasterServerDesc>, AddedNews, ChangedNews,
              DeletedNewsIdentifiers)
DESCRIBE_WIRE(CmdNewsLocalizedNotificationDesc, Base<CmdDesc>, AddedNews, ChangedNews, DeletedNewsIdentifiers)

}
