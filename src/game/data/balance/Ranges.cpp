/*
 * Lists the two bounds of a range for serialization.
 */
#include "game/data/balance/Ranges.h"

#include "base/Describe.h"

namespace ZR_Core {

DESCRIBE(MinMaxCount, MinCount, MaxCount)

}
