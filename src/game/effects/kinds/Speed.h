#pragma once

#include "game/effects/CharacterEffectContinuous.h"

/// Changes how fast a character moves and attacks. All of his count together: GetCalculatedMovementSpeedCoeff.
class CharacterEffectSpeeder : public Offers<CharacterEffectContinuous, ICharacterEffectSpeeder> {
public:
    void Init(IConfigurationPoint& point) override;
    void HandleEffectChange(bool added) override;
    float MovementAccelerateFraction() const override { return m_movement; }
    float AttackAccelerateFraction() const override { return m_attack; }
    bool UsesUniqueAnimation() const override { return m_usesUniqueAnimation; }
    static void RecalculateSpeeds(CharacterHuman& target);

private:
    // Below 0 it slows down.
    float m_movement = 0;
    float m_attack = 0;
    bool m_usesUniqueAnimation = false;
};

/// The power of its owner makes what he gives himself last longer.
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
