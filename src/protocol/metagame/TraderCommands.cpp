/*
 * Registers the fields of the messages for buying goods and converting resources. Requests with an
 * answer type of their own are JSON messages and use DESCRIBE, while the plain CmdDesc messages
 * use DESCRIBE_WIRE.
 */
#include "protocol/metagame/TraderCommands.h"

#include "base/DescribeWire.h"

namespace ZR_MultiplayerCore {

// The requests name CmdJsonRequestDesc<> as their base here, although they are declared with their
// answer type as its argument. The answers use the same base, so it doesn't tell the two apart.
DESCRIBE(CmdGetKnorrEquipmentAnswerDesc, Base<CmdJsonRequestDesc<>>, JsonObject, StoreSectionDesc, NextRefreshTime)
DESCRIBE(CmdGetKnorrEquipmentDesc, Base<CmdJsonRequestDesc<>>)
DESCRIBE(CmdRefreshKnorrEquipmentAnswerDesc, Base<CmdJsonRequestDesc<>>, JsonObject, StoreSectionDesc, UsedResourceType,
         UsedResourceCount)
DESCRIBE(CmdRefreshKnorrEquipmentDesc, Base<CmdJsonRequestDesc<>>)
DESCRIBE(CmdBuyEquipmentAnswerDesc, Base<CmdJsonRequestDesc<>>, JsonObject, EquipmentItemDesc)
DESCRIBE(CmdBuyEquipmentDesc, Base<CmdJsonRequestDesc<>>, JsonObject, ID)

DESCRIBE_WIRE(CmdBuyDrakkarHeadDesc, Base<CmdDesc>, HeadType)
DESCRIBE_WIRE(CmdBuyResourcesDesc, Base<CmdDesc>, CraftingResourceType, Type)
DESCRIBE_WIRE(CmdBuyRingDesc, Base<CmdDesc>, RingType)
DESCRIBE_WIRE(CmdBuySmithDesc, Base<CmdDesc>)
DESCRIBE_WIRE(CmdPurchasePremiumTimeDesc, Base<CmdDesc>, PurchaseDescID)

DESCRIBE_WIRE(CmdConvertResourceDesc, Base<CmdDesc>, ResourceConversionPair, TargetResourceAmount,
              PresentFlag(SourceID))
DESCRIBE(CmdDiscreteConvertResourceAnswerDesc, Base<CmdJsonRequestDesc<>>, JsonObject, ResourceConversionPair,
         SourceResourceAmount)
DESCRIBE(CmdDiscreteConvertResourceDesc, Base<CmdJsonRequestDesc<>>, JsonObject, ResourceConversionPair,
         TargetResourceAmount)

}
