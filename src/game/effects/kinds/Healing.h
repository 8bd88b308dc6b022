#pragma once

#include "game/effects/CharacterEffectContinuous.h"

/// Heals a fraction of the character's health in equal portions, starting immediately.
class CharacterEffectHealthTimeRegen : public CharacterEffectContinuous {
public:
    struct SyncData : CharacterEffectContinuous::SyncData {
        float PeriodLeft = 0;
        WIRE_RECORD(SyncData)
    };

    void Init(IConfigurationPoint& point) override;
    void Tick() override;

protected:
    void CopyState(CharacterEffect::SyncData& data, EffectStateCopy copy) override;

private:
    void HealPortion();

    float m_periodLeft = 0;
    float m_healthFraction = 0;
};

/// Heals its owner over time, and reflects some of the damage that the owner takes during this time.
class CharacterEffectGuardSpirit : public Offers<CharacterEffectHealthTimeRegen, ICharacterEffectReflectDamage> {
public:
    float ReflectDamageFraction() const override {
        return DescAs<ZR_Core::GuardSpiritEffectDesc>().ReflectDamagePercentage / 100;
    }
};

/// Heals its owner and the player's other heroes.
class CharacterEffectLife03 : public CharacterEffect {
public:
    void Init(IConfigurationPoint& point) override;
    const BXList<uint32_t>& AffectedCompanions() const { return m_affectedCompanions; }
    /// True if there is no hero to heal.
    static bool IsWasted(const CharacterHuman& owner);

private:
    void Heal(Character& character) const;

    BXList<uint32_t> m_affectedCompanions;
};

/// Heals at regular intervals. Each hit that the owner deals or takes delays the next healing.
class CharacterEffectRegeneration01 : public CharacterEffect {
public:
    struct SyncData : CharacterEffect::SyncData {
        float NextActivationTime = 0;
        WIRE_RECORD(SyncData)
    };

    void Init(IConfigurationPoint& point) override;
    void DeInit() override;
    void Tick() override;

protected:
    void CopyState(CharacterEffect::SyncData& data, EffectStateCopy copy) override;

private:
    void OnPunch(Character& character, Character& other, PunchInfo& punch);

    float m_nextActivationTime = 0;
    Subscriptions m_subscriptions;
};

/// Extinguishes the nearest burning fireplace.
class CharacterEffectDew : public CharacterEffect {
public:
    ActionNative<CharacterEffectDew&, Fireplace&> EventTargetFireplaceSelected;

    void Tick() override;
    void OnTargetFireplaceSelected(Fireplace& targetFireplace);

    static ActivationFailReason CantActivateReason(const EffectBalanceDesc& desc, const CharacterHuman& owner);
    /// True if the effect would be useful now. Its button pulses then.
    static bool IsPulsationActive(const EffectBalanceDesc& desc, const Character& owner);

protected:
    void ChangeListener(ICharacterEffectListener& listener, bool isSet) override;

private:
    base::Ptr<Fireplace> m_targetFireplace;
};
