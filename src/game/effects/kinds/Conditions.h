#pragma once

#include "game/effects/CommonCapabilities.h"
#include "game/effects/kinds/Bonuses.h"

#include <random>

// Stuns, weaknesses and immunities.

/// Adds its duration to the remaining stun time of the target.
class CharacterEffectStun : public CharacterEffectContinuous {
public:
    void Init(IConfigurationPoint& point) override;
};

/// Gives each hit of its owner a chance to stun. Lasts for a limited time, or as long as the owner has the glyph.
template <class Base> class CharacterEffectStunChance : public Offers<Base, HitChanger> {
public:
    void Init(IConfigurationPoint& point) override;
    bool ProcessSecondaryCharacterEffect(Character& target, PunchInfo& triggerPunch) override;

private:
    std::minstd_rand m_rand;
};
using CharacterEffectStun01 = CharacterEffectStunChance<CharacterEffectContinuous>;
using CharacterEffectStone01 = CharacterEffectStunChance<CharacterEffect>;

/// Increases the damage that the target takes. The owner of the fear wave doesn't benefit from this while the wave
/// lasts.
class CharacterEffectFearWaveVulnerability : public CharacterEffectTimedBonus {
public:
    void Init(IConfigurationPoint& point) override;
    void DeInit() override;
    void Tick() override;
    float ExtraDamageFraction(const Character& attacker) const override;

private:
    base::Ptr<CharacterEffect> m_fearWave; // null once it has ended
};

/// Hits its target at the start, and then increases the damage that the target takes.
class CharacterEffectCorruptionAreaDebuff : public CharacterEffectTimedBonus {
public:
    void Init(IConfigurationPoint& point) override;
};

/// Weapons miss the target.
class CharacterEffectInvulnerability : public Offers<CharacterEffectContinuous, ICharacterEffectAttackAvoidance> {
public:
    void Init(IConfigurationPoint& point) override;
    void DeInit() override;
    ZR_Core::MissType MissType() const override { return DescAs<ZR_Core::InvulnerabilityEffectDesc>().MissType; }
};

/// Prevents its target from using abilities. Of several silences, only the one that ends last is active.
class CharacterEffectSilence : public Offers<CharacterEffectContinuous, ICharacterEffectSilence> {
public:
    void HandleEffectChange(bool added) override;
    bool IsActive() const override { return m_isActive; }
    float DurationLeft() const override;

private:
    bool m_isActive = false;
};

/// Ends all effects that it can dispel, and prevents new ones.
class CharacterEffectPurification : public Offers<CharacterEffectContinuous, ICharacterEffectPurification> {
public:
    void Init(IConfigurationPoint& point) override;
    bool IsEffectDispellable(const EffectBalanceDesc& desc) const override;
    bool IsEffectDispellable(DispelType type) const override;
    bool IsEffectDispellable(DispelCategory category, DispelType dispelType) const override;
    DispelCategory DispelCategories() const { return DescAs<ZR_Core::PurificationEffectDesc>().DispelCategories; }
    DispelType DispelTypes() const { return DescAs<ZR_Core::PurificationEffectDesc>().DispelTypes; }

private:
    void PurifyCurrentEffects();
};

/// Takes almost all of its owner's health, and increases the owner's damage in return.
class CharacterEffectValhalla : public Offers<CharacterEffectPurification, ICharacterEffectDamage> {
public:
    void Init(IConfigurationPoint& point) override;
    float DamageFraction() const override { return m_damageFraction; }
    bool IsSummable() const override { return true; }

private:
    float m_damageFraction = 0; // only set where the battle logic runs
};
