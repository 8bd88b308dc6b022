#pragma once

#include "game/effects/CharacterEffectContinuous.h"

/// Hits or heals its target once, and has ended when it has begun.
class CharacterEffectInstant : public CharacterEffect {
public:
    void Init(IConfigurationPoint& point) override;

private:
    void Apply();
    void Hit(float damage, bool needsReaction);
    /// What the owner's hits do at best.
    float TotalDamageOfOwner() const;
};

/// Deals a part of a hit in equal ticks.
class CharacterEffectDamageOverTime : public CharacterEffectContinuous {
public:
    void Init(IConfigurationPoint& point) override;
    void Tick() override;

private:
    float m_tickDamage = 0;
    float m_tickTime = 0;
    float m_tickTimeLeft = 0;
    int32_t m_ticksLeft = 0;
};
