/*
 * Describes the messages that choose a raid and pass on raid progress.
 */
#include "protocol/metagame/RaidCommands.h"

#include "base/DescribeWire.h"

namespace ZR_MultiplayerCore {

DESCRIBE_WIRE(CmdSetRaidProgressDesc, Base<CmdDesc>, RaidBalanceID)
DESCRIBE_WIRE(CmdSyncRaidProgressDesc, Base<CmdDesc>, RaidProgressListDesc)

}
