#pragma once

#include "game/data/balance/EffectDescKinds.h"
#include "game/data/kinds/EffectTypes.h"
#include "game/effects/CharacterEffectContinuous.h"
#include "game/effects/CommonCapabilities.h"

// Effects that provide values, which other code applies.

/// An effect with a single value. The table of effect types defines which of these capabilities the effect really has.
template <class Base>
class CharacterEffectBonus
    : public CanOffer<Base, ICharacterEffectAbilityPower, ICharacterEffectSuperAbilityPower, ICharacterEffectDamage,
                      ICharacterEffectDefence, ICharacterEffectHealth, ICharacterEffectReflectDamage,
                      ICharacterEffectVampirism, ICharacterEffectExperience, ICharacterEffectRobReduce,
                      ICharacterEffectRadarReveal, ICharacterEffectExtraDamage> {
public:
    void Init(IConfigurationPoint& point) override {
        this->m_capabilities |= EffectTypeInfo::Of(*PointAs<ZR_Core::EffectActivateDesc>(point).BalanceDesc()).Offers;
        Base::Init(point);
    }

    float PowerFraction() const override { return Fraction(); }
    float DamageFraction() const override { return Fraction(); }
    float DefenceFraction() const override { return Fraction(); }
    float HealthFraction() const override { return Fraction(); }
    float ReflectDamageFraction() const override { return Fraction(); }
    float LifeStealFraction() const override { return Fraction(); }
    float ExperienceFraction() const override { return Fraction(); }
    float RobReduceFraction() const override { return Fraction(); }
    float DetectionRangeFraction() const override { return Fraction(); }
    float ExtraDamageFraction(const Character&) const override { return Fraction(); }
    bool IsSummable() const override {
        const auto readSetting = EffectDescTypeInfo::Of(this->Desc()).IsSummable; // null for types without the setting
        return !readSetting || readSetting(this->Desc());
    }
    /// Thor's hammer raises the score itself; all other effects add points that are counted separately.
    bool ModifyBaseScore() const override {
        return this->CharacterEffectType() == CharacterEffectType::ThorHammerExperience;
    }
    float RevealRange() const override { return 0; }
    bool IgnoreInvisibilityModifier() const override { return false; }

protected:
    float Fraction() const { return EffectDescTypeInfo::Of(this->Desc()).Percentage(this->Desc()) / 100; }
};

using CharacterEffectPassiveBonus = CharacterEffectBonus<CharacterEffect>;
using CharacterEffectTimedBonus = CharacterEffectBonus<CharacterEffectContinuous>;

/// For all characters of the player who has Thor's hammer, for as long as the player has it.
class CharacterEffectThorHammerExperience : public CharacterEffectTimedBonus {
public:
    bool IsPermanent() const override { return true; }
};

class CharacterEffectLivingFortress : public Offers<CharacterEffectTimedBonus, ICharacterEffectHitImmune> {
public:
    float DefenceFraction() const override;
    bool CheckForHitImmune(const Weapon&, const PunchInfo&) const override { return false; }
    bool StunImmune() const override { return true; }
    bool KnockdownImmune() const override { return true; }
};

/// Stops all hits except those of abilities and those that stun.
class CharacterEffectShell01 : public Offers<CharacterEffectContinuous, ICharacterEffectBlockPower, PlainHitImmune> {
public:
    /// The part of the damage that gets through.
    float GetBlockPowerFraction(const Weapon& forWeapon) const override {
        return forWeapon.HasAbilityHitReaction() ? 1 : 0;
    }
    bool CheckForHitImmune(const Weapon& forWeapon, const PunchInfo& punchInfo) const override {
        return !punchInfo.HasStunEffect() && PlainHitImmune::CheckForHitImmune(forWeapon, punchInfo);
    }
};

/// Reveals hidden enemies within its range.
class CharacterEffectReveal : public Offers<CharacterEffectContinuous, ICharacterEffectRadarReveal> {
public:
    bool IgnoreInvisibilityModifier() const override {
        return CharacterEffectType() == ::CharacterEffectType::HawkeyeReveal;
    }
    float RevealRange() const override { return DescAs<ZR_Core::RevealEffectDesc>().RevealRange; }
    float DetectionRangeFraction() const override { return 0; }
};

/// Increases gold and silver, or the loot from houses.
class CharacterEffectLootModifier : public Offers<CharacterEffectContinuous, ICharacterEffectLootModifier> {
public:
    void Init(IConfigurationPoint& point) override;
    float ExtraGoldPercentage() const override { return m_bonuses.ExtraGold; }
    float ExtraSilverPercentage() const override { return m_bonuses.ExtraSilver; }
    float RobbingLootFraction() const override { return m_bonuses.Loot / 100; }
    float RobbingMaterialFraction() const override { return m_bonuses.Materials / 100; }
    float RobbingRuneFraction() const override { return m_bonuses.Runes / 100; }
    float RobbingSilverFraction() const override { return m_bonuses.Silver / 100; }
    float RobbingGoldFraction() const override { return m_bonuses.Gold / 100; }

private:
    struct Percentages {
        float ExtraGold = 0, ExtraSilver = 0;
        float Loot = 0, Materials = 0, Runes = 0, Silver = 0, Gold = 0; // for loot from houses
    };
    Percentages m_bonuses;
};

/// Shortens the cooldown of abilities while it is active.
class CharacterEffectAbilityCooldown : public CharacterEffectContinuous {
public:
    float CooldownDecreaseFraction = 0;
    void Init(IConfigurationPoint& point) override;
    void DeInit() override;

private:
    void AddToAbilities(float fraction);
};
