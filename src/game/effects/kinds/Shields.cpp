/*
 * Implements effects that put an absorbing amount in front of the owner's health. The two
 * temporary shields share a base class, which grants the amount once, splits it into equal parts
 * and asks the derived class for the fraction, the number of parts and the timer setup. When the
 * effect's time is over, the derived Tick takes the parts back through TakeHealthPart and finishes
 * the effect. The glyph's shield works the other way round: it starts empty, and its Tick fills it
 * once no hit has postponed the recharge for long enough. The ticks do nothing unless the battle
 * logic runs locally.
 */
#include "game/effects/kinds/Shields.h"

#include "base/DescribeWire.h"
#include "game/characters/CharacterHuman.h"
#include "game/characters/animation/HitProcessingRuleSet.h"
#include "game/effects/InBattle.h"

using namespace effects;

// ---- Temporary shields

void CharacterEffectTemporaryShield::HandleEffectChange(bool added) {
    // An effect that isn't new skips this, so its shield isn't granted a second time. With a
    // fraction of 0.3, 1000 maximum health and 3 steps, the shield is 300 and each part is 100.
    if (added && IsNew() && IsLocalBattleLogic()) {
        m_currentAbsorb = m_maxAbsorb = HealthFraction() * m_owner->HealthController->MaxHealth();
        m_healthPart = m_maxAbsorb / static_cast<float>(StepCount());
        OnShieldAdded();
    }
    CharacterEffectContinuous::HandleEffectChange(added);
}

void CharacterEffectTemporaryShield::TakeHealthPart() {
    // The part is sent as a hit, which is how it can use up the rest of the shield before it
    // reaches the health.
    PunchInfo healthLoss = NewHit(PunchType::OverhealthBleeding, m_owner, m_healthPart);
    healthLoss.m_isNeedReactOnAttack = false;
    m_owner->CallEventMPTakeHit(healthLoss);
}

float CharacterEffectTemporaryShield::AfterFinishRemaningTime() const {
    // If a duration of 10 began at 100 and the decay takes 4 seconds, the result at 112 is 4 -
    // (112 - 110) = 2.
    return Mathf::Max(0.0f, AfterFinishTotalTime() - (Now() - (ActivationTime() + Duration())));
}

bool CharacterEffectTemporaryShield::AllowsAbilityHitModifiers() {
    return Battle().CombatRuleSet->AllowAbilityHitModifiers();
}

// ---- Rush

DESCRIBE_WIRE(CharacterEffectRush::SyncData, Base<CharacterEffectContinuous::SyncData>, TriggerStepTime, StepLeft)

void CharacterEffectRush::Init(IConfigurationPoint& point) {
    CharacterEffectTemporaryShield::Init(point);
    // HandleEffectChange reads this through HealthFraction, so it must be set before the shield is
    // granted. A percentage of 20 with a bonus power of 0.5 gives 0.3.
    m_healthFraction = DescAs<ZR_Core::RushEffectDesc>().HealthPercentage / 100 * (1 + GetBonusPower());
}

int32_t CharacterEffectRush::StepCount() const {
    return Mathf::Max(DescAs<ZR_Core::RushEffectDesc>().StepCount, 1); // 0 steps would take infinite health
}

void CharacterEffectRush::OnShieldAdded() {
    m_triggerStepTime = ActivationTime() + Duration();
    m_stepLeft = StepCount();
}

void CharacterEffectRush::Tick() {
    if (!IsLocalBattleLogic() || IsPaused() || m_isHealthTaken || !IsTimeFinished()) return;
    // With 3 steps of 2 seconds and a duration that ends at 110, the parts go at 110, 112 and 114.
    // Pauses are added only in this comparison, so the stored time must stay free of them.
    if (Now() < m_triggerStepTime + PauseDuration()) return;
    // Counting from the planned time instead of Now() keeps a late frame from delaying the later
    // steps.
    m_triggerStepTime += DescAs<ZR_Core::RushEffectDesc>().DecreaseStepTime;
    m_isHealthTaken = --m_stepLeft <= 0;
    if (m_isHealthTaken)
        Finish(FinishMode::Normal); // also takes the last part of the health
    else
        TakeHealthPart();
}

void CharacterEffectRush::OnFinished(FinishMode removeMode, float finishTime) {
    // Tick leaves the last part to this place. Death or a dispel spares the owner that part.
    if (m_owner->Alive && !HasTargetFlag(removeMode, FinishMode::BreakedByDispel)) TakeHealthPart();
    CharacterEffectTemporaryShield::OnFinished(removeMode, finishTime);
}

float CharacterEffectRush::DamageFraction() const { return DescAs<ZR_Core::RushEffectDesc>().DamagePercentage / 100; }

bool CharacterEffectRush::CheckForHitImmune(const Weapon&, const PunchInfo& punchInfo) const {
    return !punchInfo.HasStunEffect() && !IsTimeFinished();
}

float CharacterEffectRush::AfterFinishTotalTime() const {
    // The first part is taken as soon as the duration ends, so 3 steps span only 2 intervals.
    return DescAs<ZR_Core::RushEffectDesc>().DecreaseStepTime * static_cast<float>(StepCount() - 1);
}

void CharacterEffectRush::CopyState(CharacterEffect::SyncData& data, EffectStateCopy copy) {
    CharacterEffectTemporaryShield::CopyState(data, copy);
    auto& state = static_cast<SyncData&>(data);
    copy(m_triggerStepTime, state.TriggerStepTime);
    copy(m_stepLeft, state.StepLeft);
}

// ---- Irrepressible

float CharacterEffectIrrepressible::HealthFraction() const {
    return DescAs<ZR_Core::IrrepressibleEffectDesc>().HealthPercentage / 100;
}

int32_t CharacterEffectIrrepressible::StepCount() const {
    return Mathf::Max(DescAs<ZR_Core::IrrepressibleEffectDesc>().HealthDecreaseSteps, 1); // or it would never end
}

float CharacterEffectIrrepressible::AfterFinishTotalTime() const {
    return DescAs<ZR_Core::IrrepressibleEffectDesc>().HealthDecreaseTime;
}

void CharacterEffectIrrepressible::OnShieldAdded() {
    m_stepsLeft = StepCount();
    // Unlike in Rush, a whole interval passes before the first part: 6 seconds and 3 steps give
    // losses 2, 4 and 6 seconds after the end.
    m_stepTimeLeft = AfterFinishTotalTime() / static_cast<float>(m_stepsLeft);
}

void CharacterEffectIrrepressible::Tick() {
    if (IsPaused() || m_stepsLeft <= 0 || !IsLocalBattleLogic() || !IsTimeFinished()) return;
    m_stepTimeLeft -= TimeManager::DeltaTime;
    if (m_stepTimeLeft > 0) return;
    // Adding instead of assigning keeps the overshoot: from -0.05, an interval of 2 leaves 1.95.
    m_stepTimeLeft += AfterFinishTotalTime() / static_cast<float>(StepCount());
    m_stepsLeft--;
    TakeHealthPart();
    if (m_stepsLeft == 0) Finish(FinishMode::Normal);
}

bool CharacterEffectIrrepressible::CheckForHitImmune(const Weapon& forWeapon, const PunchInfo& punchInfo) const {
    return !punchInfo.HasStunEffect() && PlainHitImmune::CheckForHitImmune(forWeapon, punchInfo);
}

// ---- The shield of a glyph

DESCRIBE_WIRE(CharacterEffectShield::SyncData, Base<CharacterEffect::SyncData>, NextActivationTime, CurrentAbsorbAmount)

void CharacterEffectShield::Init(IConfigurationPoint& point) {
    CharacterEffect::Init(point);
    m_subscriptions.Add(m_owner->EventCharacterPunched, Method<&CharacterEffectShield::OnPunched>(this));
}

void CharacterEffectShield::DeInit() {
    m_subscriptions.Clear();
    CharacterEffect::DeInit();
}

void CharacterEffectShield::HandleEffectChange(bool added) {
    // The shield starts empty and has to wait for one full recharge before it absorbs anything.
    if (added && IsNew()) {
        const auto& desc = DescAs<ZR_Core::ShieldEffectDesc>();
        m_currentAbsorb = 0;
        m_maxAbsorb = desc.AbsorbPercentage / 100 * m_owner->HealthController->MaxHealth();
        m_nextActivationTime = Now() + desc.RechargeDuration;
    }
    CharacterEffect::HandleEffectChange(added);
}

void CharacterEffectShield::Tick() {
    if (!IsLocalBattleLogic() || m_nextActivationTime > Now()) return;
    // A shield that is already full only gets a new time, without a needless recalculation and
    // sync.
    if (!Mathf::IsNear(m_currentAbsorb, m_maxAbsorb)) {
        m_currentAbsorb = m_maxAbsorb;
        m_owner->RecalculateAbsorb(/*sync*/ true);
    }
    m_nextActivationTime = Now() + DescAs<ZR_Core::ShieldEffectDesc>().RechargeDuration;
}

void CharacterEffectShield::OnPunched(Character&, Character&, PunchInfo& punch) {
    // A hit can only postpone the recharge. With a recharge of 10 and a planned time of 30, a hit
    // at 25 moves it to 35, while a hit at 18 changes nothing.
    m_nextActivationTime =
        Mathf::Max(m_nextActivationTime, punch.m_punchTime + DescAs<ZR_Core::ShieldEffectDesc>().RechargeDuration);
}

void CharacterEffectShield::CopyState(CharacterEffect::SyncData& data, EffectStateCopy copy) {
    auto& state = static_cast<SyncData&>(data);
    copy(m_nextActivationTime, state.NextActivationTime);
    copy(m_currentAbsorb, state.CurrentAbsorbAmount);
}

void CharacterEffectShield::ApplySyncData(CharacterEffect::SyncData& data) {
    CharacterEffect::ApplySyncData(data);
    // The maximum isn't part of the sync data, so it is derived again from the description and the
    // owner's health.
    m_maxAbsorb = DescAs<ZR_Core::ShieldEffectDesc>().AbsorbPercentage / 100 * m_owner->HealthController->MaxHealth();
}
