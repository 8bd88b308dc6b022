#pragma once

#include "game/data/balance/Characters.h"

namespace ZR_Core::Managers {

/// Gives an ability at any level from its first two. Whole numbers and fractions of the ability and of its effects grow
/// by the same step with each level; everything else is that of level 1.
class AbilityCalculator {
public:
    /// Both are at levels 1 and 2 of one type.
    AbilityCalculator(const AbilityDesc& firstDesc, const AbilityDesc& secondDesc)
        : m_firstDesc(firstDesc), m_deltaDesc(CreateIncreaseSettings(firstDesc.AbilityType(), firstDesc, secondDesc)) {}

    const AbilityDesc& FirstDesc() const { return m_firstDesc; }
    const AbilityDesc& DeltaDesc() const { return m_deltaDesc; }
    AbilityDesc AtLevel(int32_t level) const {
        return GetIncreasedDesc(m_firstDesc.AbilityType(), m_firstDesc, m_deltaDesc, level - 1);
    }

    /// The difference of both. Steps of fractions have two decimals: what is beyond is cut off.
    static AbilityDesc CreateIncreaseSettings(CharacterEffectType type, const AbilityDesc& firstDesc,
                                              const AbilityDesc& secondDesc);
    /// `firstLevel` and `level` times `delta`. Below 0 the effect stays that of the first level.
    static AbilityDesc GetIncreasedDesc(CharacterEffectType type, const AbilityDesc& firstLevel,
                                        const AbilityDesc& delta, int32_t level);
    /// Writes `from` and `level` times `increase` into `to`. A level below 0 counts as 0. All are of one class.
    static void CopyEffect(const EffectBalanceDesc& from, EffectBalanceDesc& to, const EffectBalanceDesc& increase,
                           int32_t level);

private:
    AbilityDesc m_firstDesc;
    AbilityDesc m_deltaDesc;
};

}
