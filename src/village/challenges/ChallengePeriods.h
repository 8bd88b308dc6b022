#pragma once

#include "game/data/balance/Challenges.h"

/// Adds a number of seconds, days, months or other periods to `moment`. Throws Exception for an unknown type.
base::DateTime AddPeriod(base::DateTime moment, ZR_Core::ChallengePeriodType type, int32_t count);
