/*
 * Describes the JSON messages that shorten an upgrade or a craft after an advert.
 */
#include "protocol/metagame/AdvertSpeedUps.h"

#include "base/Describe.h"

namespace ZR_MultiplayerCore {

DESCRIBE(CmdSpeedUpUpgradeForAdDesc, Base<CmdJsonDesc>, JsonObject, BuildingType)
DESCRIBE(CmdSpeedUpCraftForAdDesc, Base<CmdJsonDesc>, JsonObject, BuildingType, ProcessId)

}
