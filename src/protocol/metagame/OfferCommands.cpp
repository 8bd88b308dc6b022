/*
 * Describes the messages that start or end a personal offer and those that report an offer as
 * seen.
 */
#include "protocol/metagame/OfferCommands.h"

#include "base/DescribeWire.h"

namespace ZR_MultiplayerCore {

DESCRIBE_WIRE(CmdRegisterOfferDesc, Base<CmdDesc>, OfferType, FinishTime)
DESCRIBE_WIRE(CmdDeregisterOfferDesc, Base<CmdDesc>, OfferType, HasBeenUsed)
DESCRIBE_WIRE(CmdViewPersonalOfferDesc, Base<CmdDesc>, Type)
DESCRIBE_WIRE(CmdViewInstantOfferDesc, Base<CmdDesc>, Type)

}
