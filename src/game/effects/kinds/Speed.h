#pragma once

#include "game/effects/CharacterEffectContinuous.h"

/// Changes how fast a character moves and attacks. RecalculateSpeeds combines all such effects on a character.
class CharacterEffectSpeeder : public Offers<CharacterEffectContinuous, ICharacterEffectSpeeder> {
public:
    void Init(IConfigurationPoint& point) override;
    void HandleEffectChange(bool added) override;
    float MovementAccelerateFraction() const override { return m_movementAcceleration; }
    float AttackAccelerateFraction() const override { return m_attackAcceleration; }
    bool UsesUniqueAnimation() const override { return m_usesUniqueAnimation; }
    static void RecalculateSpeeds(CharacterHuman& target);

private:
    // Negative values slow the character down.
    float m_movementAcceleration = 0;
    float m_attackAcceleration = 0;
    bool m_usesUniqueAnimation = false;
};

/// Speeds a character up or slows it down. Speed-ups from abilities last longer if their owner has ability power.
class CharacterEffectAcceleration : public CharacterEffectSpeeder {
public:
    struct SyncData : CharacterEffectContinuous::SyncData {
        float BonusDuration = 0;
        WIRE_RECORD(SyncData)
    };

    void Init(IConfigurationPoint& point) override;
    float Duration() const override { return CharacterEffectSpeeder::Duration() + m_bonusDuration; }

protected:
    void CopyState(CharacterEffect::SyncData& data, EffectStateCopy copy) override;

private:
    float m_bonusDuration = 0;
};
