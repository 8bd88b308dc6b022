/*
 * Lists the three dictionaries that make up SyncVariablesData on the wire.
 */
#include "game/battle/session/SyncVariablesData.h"

#include "base/DescribeWire.h"

namespace ZR_Core {

DESCRIBE_WIRE(SyncVariablesData, IntVariables, FloatVariables, BoolVariables)

}
