/*
 * Lists the fields of each reward message, in the order in which the structs declare them. Only
 * CmdAcceptBonusesDesc uses DESCRIBE_WIRE; the others use DESCRIBE and list JsonObject ahead of
 * their own fields.
 */
#include "protocol/metagame/RewardCommands.h"

#include "base/DescribeWire.h"

namespace ZR_MultiplayerCore {

DESCRIBE(CmdTakeDailyRewardAnswerDesc, Base<CmdJsonRequestDesc<>>, JsonObject, RewardApplyDesc)
DESCRIBE(CmdTakeDailyRewardDesc, Base<CmdJsonRequestDesc<>>, JsonObject, Day, RewardActivateDesc)
DESCRIBE_WIRE(CmdAcceptBonusesDesc, Base<CmdDesc>, Bonuses)

DESCRIBE(CmdGenerateVidezevudOfferingsAnswerDesc, Base<CmdJsonDesc>, JsonObject, AllChests, UntilNextGenerationTime,
         CountOpenPoints, Bonuses, GoneBonuses)
DESCRIBE(CmdCollectVidezevudOfferingsAnswerDesc, Base<CmdJsonRequestDesc<>>, JsonObject, CollectedChest)
DESCRIBE(CmdCollectVidezevudOfferingsDesc, Base<CmdJsonRequestDesc<>>, JsonObject, ChestLevel)

}
