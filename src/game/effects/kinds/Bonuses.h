#pragma once

#include "game/data/balance/EffectDescKinds.h"
#include "game/data/kinds/EffectTypes.h"
#include "game/effects/CharacterEffectContinuous.h"
#include "game/effects/CommonCapabilities.h"

// Effects that do nothing by themselves: others ask them for a value.

/// Has one figure. The table of kinds says which, and as what it is offered.
template <class Base>
class CharacterEffectBonus
    : public MayOffer<Base, ICharacterEffectAbilityPower, ICharacterEffectSuperAbilityPower, ICharacterEffectDamage,
                      ICharacterEffectDefence, ICharacterEffectHealth, ICharacterEffectReflectDamage,
                      ICharacterEffectVampirism, ICharacterEffectExperience, ICharacterEffectRobReduce,
                      ICharacterEffectRadarReveal, ICharacterEffectExtraDamage> {
public:
    void Init(IConfigurationPoint& point) override {
        this->m_capabilities |= EffectKind::Of(*PointAs<ZR_Core::EffectActivateDesc>(point).BalanceDesc()).Offers;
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
        const auto isSummable = EffectDescKind::Of(this->Desc()).IsSummable;
        return !isSummable || isSummable(this->Desc());
    }
    /// Hammer owners have more of all scores, the others of what is added to them.
    bool ModifyBaseScore() const override {
        return this->CharacterEffectType() == CharacterEffectType::ThorHammerExperience;
    }
    float RevealRange() const override { return 0; }
    bool IgnoreInvisibilityModifier() const override { return false; }

protected:
    float Fraction() const { return EffectDescKind::Of(this->Desc()).Percentage(this->Desc()) / 100; }
};

using CharacterEffectPassiveBonus = CharacterEffectBonus<CharacterEffect>;
using CharacterEffectTimedBonus = CharacterEffectBonus<CharacterEffectContinuous>;

/// Thor's hammer and the heroes of who carries it: as long as he does.
class CharacterEffectThorHammerExperience : public CharacterEffectTimedBonus {
public:
    bool IsPermanent() const override { return true; }
};

class CharacterEffectLivingFortress : public Offers<CharacterEffectTimedBonus, ICharacterEffectHitImmune> {
public:
    float DefenceFraction() const override { return Fraction() * (1 + GetBonusPower()); }
    bool CheckForHitImmune(const Weapon&, const PunchInfo&) const override { return false; }
    bool StunImmune() const override { return true; }
    bool KnockdownImmune() const override { return true; }
};

/// His shield lets nothing through but abilities.
class CharacterEffectShell01 : public Offers<CharacterEffectContinuous, ICharacterEffectBlockPower, PlainHitImmune> {
public:
    float GetBlockPowerFraction(const Weapon& forWeapon) const override {
        return forWeapon.HasAbilityHitReaction() ? 1 : 0;
    }
    bool CheckForHitImmune(const Weapon& forWeapon, const PunchInfo& punchInfo) const override {
        return !punchInfo.HasStunEffect() && PlainHitImmune::CheckForHitImmune(forWeapon, punchInfo);
    }
};

/// Shows enemies who are hidden, as far as its range goes.
class CharacterEffectReveal : public Offers<CharacterEffectContinuous, ICharacterEffectRadarReveal> {
public:
    bool IgnoreInvisibilityModifier() const override {
        return CharacterEffectType() == ::CharacterEffectType::HawkeyeReveal;
    }
    float RevealRange() const override { return DescAs<ZR_Core::RevealEffectDesc>().RevealRange; }
    float DetectionRangeFraction() const override { return 0; }
};

/// More gold and silver, or more from houses.
class CharacterEffectLootModifier : public Offers<CharacterEffectContinuous, ICharacterEffectLootModifier> {
public:
    void Init(IConfigurationPoint& point) override;
    float ExtraGoldPercentage() const override { return m_more.ExtraGold; }
    float ExtraSilverPercentage() const override { return m_more.ExtraSilver; }
    float RobbingLootFraction() const override { return m_more.Loot / 100; }
    float RobbingMaterialFraction() const override { return m_more.Materials / 100; }
    float RobbingRuneFraction() const override { return m_more.Runes / 100; }
    float RobbingSilverFraction() const override { return m_more.Silver / 100; }
    float RobbingGoldFraction() const override { return m_more.Gold / 100; }

private:
    struct Percentages {
        float ExtraGold = 0, ExtraSilver = 0;
        float Loot = 0, Materials = 0, Runes = 0, Silver = 0, Gold = 0; // of houses
    };
    Percentages m_more;
};

/// Shortens the cooldown of abilities as long as it lasts.
class CharacterEffectAbilityCooldown : public CharacterEffectContinuous {
public:
    float CooldownDecreaseFraction = 0;
    void Init(IConfigurationPoint& point) override;
    void DeInit() override;

private:
    void AddToAbilities(float fraction);
};
