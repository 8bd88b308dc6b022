#pragma once

#include "game/data/records/Statistics.h"

#include <optional>

namespace ZR_Core {

/// The counter for uses of an ability. Newer abilities have none, because additional counters would change the format
/// in which statistics are sent and stored.
std::optional<StatisticsActionType> FindUsedCounter(CharacterEffectType ability);

}
