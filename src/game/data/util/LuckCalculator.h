#pragma once

#include "core/collections/BXDictionary.h"
#include "game/data/records/CharacterRecords.h"

#include <functional>

namespace ZR_Core {
struct RaidProgressDesc;
}

namespace ZR_Core::Utils {

/// Rates how lucky characters' dice throws were, from 0 to 100.
struct LuckCalculator {
    static float GetLuckForCharacter(const BXList<CharacterLevelUpDesc>& levelUps);
    /// The average of the characters whose IDs `isCounted` accepts and whose luck isn't 0.
    static float GetLuckForSquad(const BXDictionary<int32_t, BXList<CharacterLevelUpDesc>>& levelUps,
                                 const std::function<bool(int32_t)>& isCounted);
    static float GetLuckForRaid(const RaidProgressDesc& raid);
};

}
