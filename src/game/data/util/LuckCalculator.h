#pragma once

#include "core/collections/BXDictionary.h"
#include "game/data/records/CharacterRecords.h"

#include <functional>

namespace ZR_Core {
struct RaidProgressDesc;
}

namespace ZR_Core::Utils {

/// How lucky the dice were that decided over characters, from 0 to 100.
struct LuckCalculator {
    static float GetLuckForCharacter(const BXList<CharacterLevelUpDesc>& levelUps);
    /// The mean of the characters that `isCounted` accepts by their ids and that had any luck.
    static float GetLuckForSquad(const BXDictionary<int32_t, BXList<CharacterLevelUpDesc>>& levelUps,
                                 const std::function<bool(int32_t)>& isCounted);
    static float GetLuckForRaid(const RaidProgressDesc& raid);
};

}
