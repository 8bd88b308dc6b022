/*
 * Registers the fields of the two messages that announce or carry village actions.
 */
#include "protocol/metagame/VillageActionCommands.h"

#include "base/DescribeWire.h"

namespace ZR_MultiplayerCore {

DESCRIBE_WIRE(CmdProcessVillageActionDesc, Base<CmdDesc>, Actions)
DESCRIBE_WIRE(CmdVillageActionNotificationDesc, Base<BX::MasterServer::CmdMasterServerDesc>, AccountIDs)

}
