#include "protocol/battle/BuildingsReset.h"

#include "base/DescribeWire.h"

namespace ZR_MultiplayerCore {

DESCRIBE_WIRE(CmdResetAllBuildingsDesc, Base<CmdDesc>, RobBuildingInfos)

}
