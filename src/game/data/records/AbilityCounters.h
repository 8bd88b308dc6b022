#pragma once

#include "game/data/records/Statistics.h"

#include <optional>

namespace ZR_Core {

/// The counter of how often players used an ability. Newer ones have none: counters are sent and stored in the order of
/// their numbers, so none comes between them.
std::optional<StatisticsActionType> FindUsedCounter(CharacterEffectType ability);

}
