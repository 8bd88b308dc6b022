/*
 * Deals damage or heals, either once or in portions over time. The instant effect does its work
 * inside Init and is over when Init returns. The effect over time fixes the size and interval of
 * its portions in Init, and Tick then counts them down. Damage from both leaves as a PunchInfo
 * through CallEventMPTakeHit, while healing goes to the target's health controller.
 */
#include "game/effects/kinds/Damage.h"

#include "game/battle/world/Drakar.h"
#include "game/characters/CharacterHuman.h"
#include "game/data/kinds/EffectTypes.h"
#include "game/effects/InBattle.h"
#include "game/effects/formulas/DamageCalculator.h"

using namespace effects;

void CharacterEffectInstant::Init(IConfigurationPoint& point) {
    CharacterEffect::Init(point);
    Apply();
    OnFinished(FinishMode::Normal, ActivationTime()); // Finish would only propose the end, but nothing listens yet
}

/// Runs on each machine. IncreaseHealth changes the health on this machine immediately. Hits and
/// CallEventIncreaseHealth are proposals: machines that don't decide the battle can skip them.
void CharacterEffectInstant::Apply() {
    CharacterHealthController& health = *m_target->HealthController;
    switch (CharacterEffectType()) {
    case ::CharacterEffectType::OneTimeDamage: {
        PunchInfo hit =
            NewHit(PunchType::Default, m_owner, static_cast<float>(DescAs<ZR_Core::DamageEffectDesc>().Damage));
        return m_target->CallEventMPTakeHit(hit);
    }
    case ::CharacterEffectType::LightningAreaStrike01:
        if (m_target->IsHitImmune()) return;
        return Hit(DescAs<ZR_Core::LightningStrikeEffectDesc>().LightningDamage, /*needsReaction*/ true);
    case ::CharacterEffectType::EvilSpiritAreaDamage:
        if (!IsLocalBattleLogic()) return;
        return Hit(OwnerTotalDamage() * (DescAs<ZR_Core::SpiritDamageEffectDesc>().AttackPercent / 100),
                   /*needsReaction*/ false);
    case ::CharacterEffectType::HealingSpiritAreaHeal:
        if (!IsLocalBattleLogic()) return;
        return health.CallEventIncreaseHealth(OwnerTotalDamage() *
                                              (DescAs<ZR_Core::SpiritHealEffectDesc>().AttackToHealingPercent / 100));
    case ::CharacterEffectType::DoctorAreaHeal:
        return health.IncreaseHealth(health.MaxHealth() *
                                     (DescAs<ZR_Core::DoctorHealEffectDesc>().MaxHealthHealPercent / 100));
    case ::CharacterEffectType::Life02:
        // HealthToRegen is a percentage of the maximum health: with 2000 and 5, the target gains
        // 100.
        return health.IncreaseHealth(health.MaxHealth() * DescAs<ZR_Core::HealEffectDesc>().HealthToRegen / 100);
    default: return;
    }
}

void CharacterEffectInstant::Hit(float damage, bool needsReaction) {
    PunchInfo hit = NewHit(PunchType::Default, m_owner, damage);
    hit.m_isNeedReactOnAttack = needsReaction;
    hit.m_isAbilityAttack = true;
    if (needsReaction) hit.m_punchInfoFlags = PunchInfoFlags::HitReactionCantBeCancelled;
    m_target->CallEventMPTakeHit(hit);
}

// Without an owner, or if the owner has no drakar, this is 0, so the spirit effects then hit or
// heal for nothing.
float CharacterEffectInstant::OwnerTotalDamage() const {
    if (!m_owner) return 0;
    const auto drakar = Battle().DrakarManager->GetCharacterDrakar(*m_owner);
    return drakar ? drakar->GetCharacter(m_owner->DBID).DamageCalculator->TotalDamage() : 0;
}

void CharacterEffectDamageOverTime::Init(IConfigurationPoint& point) {
    CharacterEffectContinuous::Init(point);
    const auto& desc = DescAs<ZR_Core::DamageOverTimeEffectDesc>();
    // Leaving here keeps m_ticksLeft at 0, so the first unpaused Tick on the deciding machine ends
    // the effect. The check of Ticks also protects the divisions below from zero.
    if (!IsLocalBattleLogic() || !m_owner || !m_owner->MainWeapon() || desc.Ticks < 1) return;
    const float damage = CharacterDamageCalculator(*m_owner, *m_owner->MainWeapon(), m_target).NonBlockedDamage();
    // For example, 200 damage at 150 percent with a bonus of 0.2 gives 360 in total, or 60 for
    // each of 6 ticks.
    m_tickDamage =
        damage * desc.TotalDamageOverTimePercentage / 100 * (1 + GetBonusPower()) / static_cast<float>(desc.Ticks);
    m_tickTime = m_tickTimeLeft = Duration() / static_cast<float>(desc.Ticks);
    m_ticksLeft = desc.Ticks;
}

void CharacterEffectDamageOverTime::Tick() {
    CharacterEffectContinuous::Tick();
    if (IsPaused() || !IsLocalBattleLogic()) return;
    m_tickTimeLeft -= TimeManager::DeltaTime;
    if (Finished()) m_tickTimeLeft = 0; // rounding must not prevent the last hit
    if (m_ticksLeft > 0 && m_tickTimeLeft <= 0) {
        // Adding the interval instead of assigning it keeps the overshoot: with an interval of 2
        // and -0.1 left, the next hit comes after 1.9, so delays don't add up.
        m_tickTimeLeft += m_tickTime;
        m_ticksLeft--;
        // The owner can be gone by now although Init required one. The target then counts as its
        // own attacker.
        PunchInfo hit = NewHit(PunchType::Bleeding, m_owner ? m_owner : m_target, m_tickDamage);
        hit.m_isNeedReactOnAttack = false;
        m_target->CallEventMPTakeHit(hit);
    }
    if (!Finished() && m_ticksLeft <= 0) Finish(FinishMode::Normal);
}
