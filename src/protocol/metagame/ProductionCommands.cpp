/*
 * Describes the messages that start, finish and cancel production. Starting uses JSON requests,
 * each with its own answer type, while finishing and cancelling use DESCRIBE_WIRE and pick a
 * process by building and index. The answers to those two don't repeat the index, and the
 * cancellation answer doesn't name the building either.
 */
#include "protocol/metagame/ProductionCommands.h"

#include "base/DescribeWire.h"

namespace ZR_MultiplayerCore {

// As<uint8_t> narrows the building and resource types to one byte, so their values must stay
// within 0 to 255.
DESCRIBE(CmdStartSmithingProcessAnswerDesc, Base<CmdJsonRequestDesc<>>, JsonObject, StartTime)
DESCRIBE(CmdStartSmithingProcessDesc, Base<CmdJsonRequestDesc<>>, JsonObject, BalanceID, MainMaterialQuality, CardList)
DESCRIBE(CmdStartReforgingProcessAnswerDesc, Base<CmdJsonRequestDesc<>>, JsonObject, StartTime)
DESCRIBE(CmdStartReforgingProcessDesc, Base<CmdJsonRequestDesc<>>, JsonObject, ItemID, MainMaterialQuality,
         GlyphBalanceID, CardList)
DESCRIBE(CmdStartRunespellProcessAnswerDesc, Base<CmdJsonRequestDesc<>>, JsonObject, DisallowReason)
DESCRIBE(CmdStartRunespellProcessDesc, Base<CmdJsonRequestDesc<>>, JsonObject, BalanceID, Count)

DESCRIBE_WIRE(CmdFinishProductionProcessInstantlyDesc, Base<CmdDesc>, As<uint8_t>(BuildingType), ProcessIndex)
DESCRIBE_WIRE(CmdFinishProductionProcessInstantlyAnswerDesc, Base<CmdDesc>, As<uint8_t>(BuildingType),
              FinishedInstantly, As<uint8_t>(ResourceType), ResourceCount)
DESCRIBE_WIRE(CmdFinishProductionProcessInstantlyTutorialDesc, Base<CmdDesc>, As<uint8_t>(BuildingType), ProcessIndex)

DESCRIBE_WIRE(CmdCancelProductionProcessDesc, Base<CmdDesc>, As<uint8_t>(BuildingType), ProcessIndex)
DESCRIBE_WIRE(CmdSmithingProcessCancelledDesc, Base<CmdDesc>, CanceledSuccessfully, As<uint8_t>(ReturnedResourceType),
              ReturnedResourceCount, ReturnedMaterials)

}
