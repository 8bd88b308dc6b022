#pragma once

#include "game/effects/CharacterEffectContinuous.h"
#include "game/effects/CommonCapabilities.h"

// Abilities that start further effects on their owner. Their cooldown starts when they end.

class CharacterEffectStance : public Offers<CharacterEffectContinuous, LateCooldown> {
public:
    void OnFinished(FinishMode removeMode, float finishTime) override;
};

/// Speeds up its owner and reveals enemies.
class CharacterEffectHawkeye : public CharacterEffectStance {
public:
    void Init(IConfigurationPoint& point) override;
    void Tick() override;

private:
    base::Ptr<CharacterEffect> m_selfAccelerationEffect;
    base::Ptr<CharacterEffect> m_selfRevealEffect;
};

/// A quick slide forward, followed by increased speed.
class CharacterEffectBlink : public CharacterEffectStance {
public:
    void Init(IConfigurationPoint& point) override;
    void Tick() override;

private:
    base::Ptr<CharacterEffect> m_selfAccelerationEffect;
};

/// Combos can continue indefinitely, and each hit makes the next ones stronger.
class CharacterEffectBladeMaster
    : public Offers<CharacterEffectStance, ICharacterEffectSecondaryEffect, ICharacterEffectComboChain> {
public:
    struct SyncData : CharacterEffectContinuous::SyncData {
        float BonusDuration = 0;
        WIRE_RECORD(SyncData)
    };

    void Init(IConfigurationPoint& point) override;
    void DeInit() override;
    void OnFinished(FinishMode removeMode, float finishTime) override;
    float Duration() const override { return CharacterEffectStance::Duration() + m_bonusDuration; }
    void OnSecondaryEffectTriggered() override;

protected:
    void CopyState(CharacterEffect::SyncData& data, EffectStateCopy copy) override;

private:
    void OnCharacterPunch(Character& owner, Character& victim, PunchInfo& punch);
    void OnEffectFinished(CharacterEffect& effect, FinishMode mode, float time);

    base::Ptr<CharacterEffect> m_buff; // null after it has ended
    float m_bonusDuration = 0;
    Subscriptions m_subscriptions;
};

/// The damage bonus of a blade master, which grows with each hit.
class CharacterEffectBladeMasterBuff
    : public Offers<CharacterEffectContinuous, ICharacterEffectDamage, ICharacterEffectStackable> {
public:
    struct SyncData : CharacterEffectContinuous::SyncData {
        int32_t StackCount = 0;
        int32_t HitCount = 0;
        WIRE_RECORD(SyncData)
    };

    int32_t HitCount = 1; ///< also counts hits after the damage has reached its maximum

    void Init(IConfigurationPoint& point) override;
    void DeInit() override;
    float DamageFraction() const override;
    bool IsSummable() const override { return true; }
    int32_t StackCount() const override { return m_stackCount; }
    bool CustomStackInfo() const override { return true; }
    float CustomStackValue() const override;

protected:
    void CopyState(CharacterEffect::SyncData& data, EffectStateCopy copy) override;

private:
    void OnCharacterPunch(Character& owner, Character& victim, PunchInfo& punch);

    int32_t m_stackCount = 1;
    Subscriptions m_subscriptions;
};
