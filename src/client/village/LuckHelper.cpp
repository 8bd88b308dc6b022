/*
 * Rates a hero's dice for one stat: the first function picks the stat's die from a level, the
 * second averages these over the levels as a percentage.
 */
#include "client/village/LuckHelper.h"

#include "app/utils/Assert.h"

int32_t LuckHelper::GetValueBySlotType(const ZR_Core::CharacterLevelUpDesc& levelDesc, SlotStatsInfoType slotType) {
    switch (slotType) {
    case SlotStatsInfoType::Health: return levelDesc.HealthDiceValue;
    case SlotStatsInfoType::Damage: return levelDesc.DamageDiceValue;
    case SlotStatsInfoType::Ability1: return levelDesc.Ability1DiceValue;
    case SlotStatsInfoType::Ability2: return levelDesc.Ability2DiceValue;
    }
    BX::Core::Engine::Assert::Throw("Unknown type slot:" + base::EnumText(slotType)); // only logs
    return 0;
}

float LuckHelper::GetLuckForStatsSlot(const BXList<ZR_Core::CharacterLevelUpDesc>& levels, SlotStatsInfoType slotType) {
    float sum = 0;
    for (const auto& level : levels) sum += static_cast<float>(GetValueBySlotType(level, slotType) - 1);
    // Each die gives 0 to 5 points, worth 20 % each: a three and a six make (2 + 5) * 20 / 2 = 70.
    // Without levels, 0 is returned instead of dividing by zero.
    return levels.empty() ? 0 : sum * 20 / static_cast<float>(levels.Count()); // a six counts as 100 %
}
