#pragma once

#include "game/data/balance/Challenges.h"

/// The moment so many seconds, days or months later. Throws Exception for a type that there isn't.
base::DateTime AddPeriod(base::DateTime moment, ZR_Core::ChallengePeriodType type, int32_t count);
