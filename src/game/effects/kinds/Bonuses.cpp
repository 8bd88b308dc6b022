/*
 * Prepares the effects whose figures other code reads. Init runs the base class first and then
 * takes percentages from the effect's balance description. The loot effect only stores them for
 * its getters, whereas the cooldown effect changes the owner's abilities directly and must undo
 * that in DeInit.
 */
#include "game/effects/kinds/Bonuses.h"

#include "game/characters/CharacterHuman.h"
#include "game/data/kinds/EffectTypes.h"
#include "game/effects/Abilities.h"
#include "game/effects/formulas/CalculateModifier.h"

float CharacterEffectLivingFortress::DefenceFraction() const {
    return static_cast<float>(effects::WithLimitedBonus(Fraction(), GetBonusPower()));
}

void CharacterEffectLootModifier::Init(IConfigurationPoint& point) {
    CharacterEffectContinuous::Init(point);
    switch (CharacterEffectType()) {
    case ::CharacterEffectType::Detector:
        m_bonuses.ExtraSilver = DescAs<ZR_Core::DetectorEffectDesc>().ExtraSilverPercentage;
        break;
    case ::CharacterEffectType::Greed01:
        m_bonuses.Loot = DescAs<ZR_Core::GreedEffectDesc>().RobbingLootPercentage;
        break;
    // Any other type must come with a RobResourcesEffectDesc. The members not named here become 0.
    default: {
        const auto& desc = DescAs<ZR_Core::RobResourcesEffectDesc>();
        m_bonuses = {.ExtraGold = desc.ExtraGoldPercentage,
                     .Materials = desc.RobbingMaterialPercentage,
                     .Runes = desc.RobbingRunePercentage,
                     .Silver = desc.RobbingSilverPercentage,
                     .Gold = desc.RobbingGoldPercentage};
    }
    }
}

void CharacterEffectAbilityCooldown::Init(IConfigurationPoint& point) {
    CharacterEffectContinuous::Init(point);
    // Kept in a field so that DeInit takes off exactly what was added. A percentage of 25 becomes
    // 0.25.
    CooldownDecreaseFraction = DescAs<ZR_Core::CooldownEffectDesc>().CooldownDecreasePercentage / 100;
    AddToAbilities(CooldownDecreaseFraction);
}

void CharacterEffectAbilityCooldown::DeInit() {
    CharacterEffectContinuous::DeInit();
    AddToAbilities(-CooldownDecreaseFraction);
}

void CharacterEffectAbilityCooldown::AddToAbilities(float fraction) {
    for (const auto& ability : m_owner->Abilities) {
        const AbilityType type = ability->AbilityType();
        // Each of the two boost types serves one kind of ability; any other type passes both
        // checks and affects all abilities.
        if (CharacterEffectType() == ::CharacterEffectType::BoostAbility01 && type != AbilityType::Primary) continue;
        if (CharacterEffectType() == ::CharacterEffectType::BoostAbility02 && type != AbilityType::Secondary) continue;
        // Effects add up: 0.25 and 0.1 together raise the factor by 0.35.
        ability->CooldownDecreaseFactor += fraction;
    }
}
