/*
 * Lists the period's fields, Start before Finish, for both macros.
 */
#include "core/utils/DateTimePeriod.h"

#include "base/Describe.h"
#include "base/Wire.h"

namespace BX::Core {

DESCRIBE(DateTimePeriod, Start, Finish)
WIRE(DateTimePeriod, Start, Finish)

}
