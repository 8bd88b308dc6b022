/*
 * Describes the messages that start, finish or cancel the upgrade of a building, with the
 * resources paid or returned.
 */
#include "protocol/metagame/BuildingCommands.h"

#include "base/DescribeWire.h"

namespace ZR_MultiplayerCore {

// As<uint8_t> gives the enums one byte, so their values must stay within 0 to 255.
DESCRIBE_WIRE(CmdUpgradeBuildingDesc, Base<CmdTimeDesc>, As<uint8_t>(BuildingType))
DESCRIBE_WIRE(CmdInstantFinishUpgradeDesc, Base<CmdDesc>, As<uint8_t>(BuildingType))
DESCRIBE_WIRE(CmdInstantFinishUpgradeAnswerDesc, Base<CmdDesc>, FinishedInstantly, As<uint8_t>(ResourceType),
              ResourceCount)
DESCRIBE_WIRE(CmdCancelUpgradeDesc, Base<CmdDesc>, As<uint8_t>(BuildingType))
DESCRIBE_WIRE(CmdCancelUpgradeAnswerDesc, Base<CmdDesc>, CanceledSuccessfully, As<uint8_t>(ReturnedResourceType),
              ReturnedResourceCount)

}
