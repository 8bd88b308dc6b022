#pragma once

#include "game/effects/CharacterEffectContinuous.h"

/// Hits or heals its target once, and ends immediately.
class CharacterEffectInstant : public CharacterEffect {
public:
    void Init(IConfigurationPoint& point) override;

private:
    void Apply();
    void Hit(float damage, bool needsReaction);
    /// The damage of the owner's hits, without the effects of abilities and battle glyphs.
    float OwnerTotalDamage() const;
};

/// Deals a fraction of a hit's damage in equal portions over time.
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
