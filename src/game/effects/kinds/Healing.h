#pragma once

#include "game/effects/CharacterEffectContinuous.h"

/// Heals a part of his health in equal portions, the first at once.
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
    void GivePortion();

    float m_periodLeft = 0;
    float m_healthFraction = 0;
};

/// Throws some of the damage back meanwhile.
class CharacterEffectGuardSpirit : public Offers<CharacterEffectHealthTimeRegen, ICharacterEffectReflectDamage> {
public:
    float ReflectDamageFraction() const override {
        return DescAs<ZR_Core::GuardSpiritEffectDesc>().ReflectDamagePercentage / 100;
    }
};

/// Heals the owner and his companions.
class CharacterEffectLife03 : public CharacterEffect {
public:
    void Init(IConfigurationPoint& point) override;
    const BXList<uint32_t>& AffectedCompanions() const { return m_affectedCompanions; }
    static bool IsWasted(const CharacterHuman& owner);

private:
    void Heal(Character& character) const;

    BXList<uint32_t> m_affectedCompanions;
};

/// Heals again and again, and later after a fight.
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

/// Puts out the burning fireplace that is nearest to its owner.
class CharacterEffectDew : public CharacterEffect {
public:
    ActionNative<CharacterEffectDew&, Fireplace&> EventTargetFireplaceSelected;

    void Tick() override;
    void OnTargetFireplaceSelected(Fireplace& targetFireplace);

    static ActivationFailReason CantActivateReason(const EffectBalanceDesc& desc, const CharacterHuman& owner);
    static bool IsPulsationActive(const EffectBalanceDesc& desc, const Character& owner);

protected:
    void ChangeListener(ICharacterEffectListener& listener, bool isSet) override;

private:
    base::Ptr<Fireplace> m_targetFireplace;
};
