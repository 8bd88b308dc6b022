#pragma once

#include "game/effects/kinds/Speed.h"

/// The effects of carrying Thor's hammer. The owner is slower, but stronger, and earns points over time. All of the
/// player's characters gain more experience. If the owner is invisible, an effect still shows enemies the position.
class CharacterEffectThorHammerAura
    : public Offers<CharacterEffectAcceleration, ICharacterEffectDamage, ICharacterEffectAura> {
public:
    static constexpr float AuraUpdateTime = 0.5f;

    void Init(IConfigurationPoint& point) override;
    void DeInit() override;
    void Tick() override;
    bool IsPermanent() const override { return true; }
    float DamageFraction() const override { return AuraDesc().DamagePercentage / 100; }
    bool IsSummable() const override { return true; }
    std::string InvisibleEffect() const override { return AuraDesc().InvisibleEffect; }
    void OnAuraApplied(const BXList<uint32_t>& targets) override;

private:
    const ZR_Core::HammerAuraEffectDesc& AuraDesc() const { return DescAs<ZR_Core::HammerAuraEffectDesc>(); }
    void UpdateAura();

    base::Ptr<ZR_Core::Controllers::ScoreItem> m_scoreItem;
    float m_auraTimeLeft = 0;            // until the next update
    float m_invisibleEffectTimeLeft = 0; // until enemies see the position of an invisible owner again
    float m_nextScoreTime = 0;           // in battle time, so that all machines count alike
};
