#pragma once

#include "game/data/balance/Characters.h"

namespace ZR_Core::Managers {

/// Calculates abilities and effects for any level. Each integer and fraction grows by a constant step per level,
/// including those of nested effects. Everything else stays as on level 1.
struct AbilityCalculator {
    /// Extrapolates from the ability on levels 1 and 2. The steps of fractions are truncated to two decimals. Below
    /// level 1, only Level and Cooldown are extrapolated.
    static AbilityDesc GetAbility(const AbilityDesc& firstDesc, const AbilityDesc& secondDesc, int32_t level);
    /// Writes `from` plus `stepCount` times `increase` to `to`. A negative count means 0. All three must be of the same
    /// class.
    static void CopyEffect(const EffectBalanceDesc& from, EffectBalanceDesc& to, const EffectBalanceDesc& increase,
                           int32_t stepCount);
};

}
