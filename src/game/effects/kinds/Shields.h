#pragma once

#include "game/effects/CharacterEffectContinuous.h"
#include "game/effects/CommonCapabilities.h"

/// Extra health that hits use up first.
struct AbsorbingShield : ICharacterEffectAbsorbDamage {
    using Offered = ICharacterEffectAbsorbDamage;
    float CurrentAbsorb() const override { return m_currentAbsorb; }
    void SetCurrentAbsorb(float value) override { m_currentAbsorb = value; }
    float MaxAbsorb() const override { return m_maxAbsorb; }
    int32_t AbsorbPriority() const override { return 10; }

protected:
    float m_currentAbsorb = 0;
    float m_maxAbsorb = 0;
};

/// Gives its owner a shield and suppresses reactions to hits for a limited time. Afterwards, the shield's initial
/// amount is taken away again in equal parts: first from what is left of the shield, then from the owner's health.
class CharacterEffectTemporaryShield : public Offers<CharacterEffectContinuous, AbsorbingShield, PlainHitImmune,
                                                     ICharacterEffectWeaponModifier, ICharacterEffectTimeFinished> {
public:
    void HandleEffectChange(bool added) override;
    bool IsTimeFinished() const override { return IsTimeOver(); }
    float AfterFinishRemaningTime() const override;

protected:
    virtual float HealthFraction() const = 0;
    virtual int32_t StepCount() const = 0;
    /// Called after the owner has received the shield.
    virtual void OnShieldAdded() = 0;
    void TakeHealthPart();
    /// True if the battle's rules let normal attacks count as abilities.
    static bool AllowsAbilityHitModifiers();

private:
    float m_healthPart = 0;
};

class CharacterEffectRush : public Offers<CharacterEffectTemporaryShield, ICharacterEffectDamage> {
public:
    struct SyncData : CharacterEffectContinuous::SyncData {
        float TriggerStepTime = 0;
        int32_t StepLeft = 0;
        WIRE_RECORD(SyncData)
    };

    void Init(IConfigurationPoint& point) override;
    void Tick() override;
    void OnFinished(FinishMode removeMode, float finishTime) override;

    float DamageFraction() const override;
    bool IsSummable() const override { return true; }
    bool CheckForHitImmune(const Weapon& forWeapon, const PunchInfo& punchInfo) const override;
    bool AnyAttackCountsAsAbility() const override { return !IsTimeFinished() && AllowsAbilityHitModifiers(); }
    float AfterFinishTotalTime() const override;

protected:
    void CopyState(CharacterEffect::SyncData& data, EffectStateCopy copy) override;
    float HealthFraction() const override { return m_healthFraction; }
    int32_t StepCount() const override;
    void OnShieldAdded() override;

private:
    float m_healthFraction = 0;
    float m_triggerStepTime = 0;
    int32_t m_stepLeft = 0;
    bool m_isHealthTaken = false;
};

class CharacterEffectIrrepressible : public CharacterEffectTemporaryShield {
public:
    void Tick() override;
    bool CheckForHitImmune(const Weapon& forWeapon, const PunchInfo& punchInfo) const override;
    bool AnyAttackCountsAsAbility() const override { return AllowsAbilityHitModifiers(); }
    float AfterFinishTotalTime() const override;

protected:
    float HealthFraction() const override;
    int32_t StepCount() const override;
    void OnShieldAdded() override;

private:
    float m_stepTimeLeft = 0;
    int32_t m_stepsLeft = 0;
};

/// The shield of a glyph. It recharges completely if the owner hasn't been hit for a while.
class CharacterEffectShield : public Offers<CharacterEffect, AbsorbingShield> {
public:
    struct SyncData : CharacterEffect::SyncData {
        float NextActivationTime = 0;
        float CurrentAbsorbAmount = 0;
        WIRE_RECORD(SyncData)
    };

    void Init(IConfigurationPoint& point) override;
    void DeInit() override;
    void Tick() override;
    void HandleEffectChange(bool added) override;
    void ApplySyncData(CharacterEffect::SyncData& data) override;
    int32_t AbsorbPriority() const override { return 1; } ///< used up after temporary shields

protected:
    void CopyState(CharacterEffect::SyncData& data, EffectStateCopy copy) override;

private:
    void OnPunched(Character& owner, Character& attacker, PunchInfo& punch);

    float m_nextActivationTime = 0;
    Subscriptions m_subscriptions;
};
