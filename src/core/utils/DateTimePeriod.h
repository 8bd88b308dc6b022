#pragma once

#include "base/DateTime.h"
#include "base/Record.h"

namespace BX::Core {

/// A period between two dates. Their order isn't checked.
struct DateTimePeriod {
    base::DateTime Start;
    base::DateTime Finish;

    WIRE_RECORD(DateTimePeriod)
};

}
