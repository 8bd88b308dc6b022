/*
 * Describes the three fields of SyncVariablesData for transfer over the wire.
 */
#include "game/characters/SyncVariablesData.h"

#include "base/DescribeWire.h"

namespace ZR_Core {

DESCRIBE_WIRE(SyncVariablesData, IntVariables, FloatVariables, BoolVariables)

}
