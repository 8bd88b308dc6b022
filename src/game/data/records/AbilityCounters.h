#pragma once

#include "game/data/records/Statistics.h"

#include <optional>

namespace ZR_Core {

/// The counter for uses of an ability. Newer abilities have none: counters are sent and stored in numeric order, so new
/// ones can't be inserted.
std::optional<StatisticsActionType> FindUsedCounter(CharacterEffectType ability);

}
