/*
 * Registers the fields of the messages that fetch stored replays, replay infos, view counts and
 * battle results, so that they can be serialized. Messages based on CmdJsonRequestDesc use
 * DESCRIBE, the others DESCRIBE_WIRE, matching RECORD and WIRE_RECORD in their declarations.
 */
#include "protocol/metagame/StoredReplays.h"

#include "base/DescribeWire.h"

namespace ZR_MultiplayerCore {

DESCRIBE_WIRE(CmdGetReplayRequestDesc, Base<CmdRequestDesc<>>, BattleID)
DESCRIBE_WIRE(CmdGetReplayAnswerDesc, Base<CmdRequestDesc<>>, ReplayData, ResponseCode)
DESCRIBE(CmdGetPlayerReplayInfosRequestDesc, Base<CmdJsonRequestDesc<>>, JsonObject, PlayerID)
DESCRIBE_WIRE(CmdGetPlayerReplayInfosAnswerDesc, Base<CmdRequestDesc<>>, ReplayInfos)
DESCRIBE_WIRE(ReplayViewsResultDesc, BattleID, Views)
DESCRIBE(CmdGetReplayViewsRequestDesc, Base<CmdJsonRequestDesc<>>, JsonObject, BattleIDs)
DESCRIBE_WIRE(CmdGetReplayViewsAnswerDesc, Base<BX::Network::CmdResponseDesc>, Views)

DESCRIBE_WIRE(CmdGetBattleResultDesc, Base<CmdDesc>, BattleResultID)
DESCRIBE_WIRE(CmdGetBattleResultAnswerDesc, Base<CmdDesc>, BattleResult, PlayerBattleResults)

}
