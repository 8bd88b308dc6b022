/*
 * Describes the messages that send a player's ratings of others, fetch the ratings received and
 * mark those as viewed.
 */
#include "protocol/metagame/RatingCommands.h"

#include "base/DescribeWire.h"

namespace ZR_MultiplayerCore {

DESCRIBE_WIRE(CmdSetAccountRateTypeDesc, Base<CmdDesc>, AccountId, RateType)
DESCRIBE_WIRE(CmdRateAccountsDesc, Base<CmdDesc>, Descs)
DESCRIBE_WIRE(CmdGetRateInfoDesc, Base<CmdDesc>)
DESCRIBE_WIRE(CmdRateInfoDesc, Base<CmdDesc>, Info)
DESCRIBE_WIRE(CmdSetRateInfoViewedDesc, Base<CmdDesc>, Info)

}
