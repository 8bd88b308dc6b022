/*
 * Lists the fields that make up a replay in binary form.
 */
#include "game/battle/replay/Replay.h"

#include "base/DescribeWire.h"

namespace ZR_Core {

DESCRIBE_WIRE(ReplayCmdDesc, CmdTime, DescData)
DESCRIBE_WIRE(ReplayData, ArenaType, BattleMode, CmdDescs, StartGameCmdIndex, PresentFlag(Mods))

}
