#pragma once

#include "game/data/balance/Characters.h"

namespace ZR_Core::Managers {

/// Gives abilities and effects at any level. Whole numbers and fractions grow by the same step with each level, those
/// of nested effects too; everything else is that of level 1.
struct AbilityCalculator {
    /// By the ability at levels 1 and 2. Steps of fractions have two decimals: what is beyond is cut off. Below level 1
    /// the effect stays as it is there.
    static AbilityDesc GetAbility(const AbilityDesc& firstDesc, const AbilityDesc& secondDesc, int32_t level);
    /// Writes `from` and `level` times `increase` into `to`. A level below 0 counts as 0. All are of one class.
    static void CopyEffect(const EffectBalanceDesc& from, EffectBalanceDesc& to, const EffectBalanceDesc& increase,
                           int32_t level);
};

}
