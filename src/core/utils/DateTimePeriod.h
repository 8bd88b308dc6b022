#pragma once

#include "base/DateTime.h"
#include "base/Record.h"

namespace BX::Core {

/// From one date to another. Nothing checks that they are in this order.
struct DateTimePeriod {
    base::DateTime Start;
    base::DateTime Finish;

    WIRE_RECORD(DateTimePeriod)
};

}
