/*
 * Runs abilities that cast further effects on their owner, and starts the cooldown when the
 * ability finishes. Hawkeye and blink cast theirs in Init and check in Tick whether these have
 * ended. Blade master waits for a hit, proposes a buff through an event and casts it in
 * OnSecondaryEffectTriggered. From then on the buff listens to the owner's hits itself, until its
 * end clears m_buff and the next hit can propose another.
 */
#include "game/effects/kinds/Stances.h"

#include "base/DescribeWire.h"
#include "game/characters/CharacterHuman.h"
#include "game/effects/Abilities.h"
#include "game/effects/CharacterEffectManager.h"
#include "game/effects/InBattle.h"

using namespace effects;

namespace {

// Null counts as ended, so that an ability doesn't wait for an effect that no longer exists.
bool HasEnded(base::Ptr<CharacterEffect> effect) { return !effect || effect->Finished(); }

}

void CharacterEffectStance::OnFinished(FinishMode removeMode, float finishTime) {
    CharacterEffectExtensions::CooldownStart(*this, finishTime);
    CharacterEffectContinuous::OnFinished(removeMode, finishTime);
}

// ---- Hawkeye

void CharacterEffectHawkeye::Init(IConfigurationPoint& point) {
    CharacterEffectStance::Init(point);
    if (!IsNew()) return;
    const auto& desc = DescAs<ZR_Core::HawkeyeEffectDesc>();
    // Both effects start at the ability's own activation time, not at the current time, so a late
    // Init doesn't shift them.
    m_selfAccelerationEffect = Cast(desc.AccelerationBalanceDesc, m_owner->UID(), ActivationTime());
    m_selfRevealEffect = Cast(desc.RevealBalanceDesc, m_owner->UID(), ActivationTime());
}

void CharacterEffectHawkeye::Tick() {
    // The longer effect decides: if one lasts 5 seconds and the other 8, the ability ends after 8.
    if (!IsPaused() && HasEnded(m_selfAccelerationEffect) && HasEnded(m_selfRevealEffect)) Finish(FinishMode::Normal);
}

// ---- Blink

void CharacterEffectBlink::Init(IConfigurationPoint& point) {
    CharacterEffectStance::Init(point);
    if (!IsNew()) return;
    const auto& desc = DescAs<ZR_Core::BlinkEffectDesc>();
    m_selfAccelerationEffect = Cast(desc.AccelerationBalanceDesc, m_owner->UID(), ActivationTime());
    if (IsLocalBattleLogic())
        m_owner->Locomotion().ModeNormal->SpringboardController().SlideForward(
            desc.Distance, desc.MinBlinkTime, desc.BlinkTime, desc.BlinkHeight, /*useTargetDirection*/ false);
}

void CharacterEffectBlink::Tick() {
    // The end of the acceleration finishes the ability, not the end of the slide.
    if (IsLocalBattleLogic() && !IsPaused() && HasEnded(m_selfAccelerationEffect)) Finish(FinishMode::Normal);
}

// ---- Blade master

DESCRIBE_WIRE(CharacterEffectBladeMaster::SyncData, Base<CharacterEffectContinuous::SyncData>, BonusDuration)

void CharacterEffectBladeMaster::Init(IConfigurationPoint& point) {
    CharacterEffectStance::Init(point);
    m_subscriptions.Add(m_owner->EventCharacterPunch, Method<&CharacterEffectBladeMaster::OnCharacterPunch>(this));
    m_subscriptions.Add(Battle().CharacterEffectManager->EventEffectFinished,
                        Method<&CharacterEffectBladeMaster::OnEffectFinished>(this));
    // The bonus is a share of the configured duration, which Duration() adds on top: a power of
    // 0.25 and a duration of 8 give 2 more seconds. It is fixed at the start and doesn't follow
    // later changes in power.
    if (IsNew()) m_bonusDuration = GetBonusPower() * DescAs<ZR_Core::BladeMasterEffectDesc>().Duration;
}

void CharacterEffectBladeMaster::DeInit() {
    m_subscriptions.Clear();
    m_buff = nullptr;
    CharacterEffectStance::DeInit();
}

// Proposes a buff only while there is none, since an existing buff counts the hits on its own.
// Reflected damage is not a hit by the owner's weapon and starts nothing.
void CharacterEffectBladeMaster::OnCharacterPunch(Character&, Character&, PunchInfo& punch) {
    if (!Finished() && !m_buff && punch.m_type != PunchType::Reflection)
        EventSecondaryEffectTriggered.SafeInvoke(*this); // a proposal, answered by OnSecondaryEffectTriggered
}

void CharacterEffectBladeMaster::OnSecondaryEffectTriggered() {
    // The buff begins with one stack, which stands for the hit that triggered it.
    m_buff = Cast(DescAs<ZR_Core::BladeMasterEffectDesc>().BuffBalanceDesc, m_owner->UID(), Now());
}

void CharacterEffectBladeMaster::OnEffectFinished(CharacterEffect& effect, FinishMode, float) {
    // The event reports effects of other characters too, so only the own buff is compared and
    // dropped.
    if (m_buff == &effect) m_buff = nullptr;
}

void CharacterEffectBladeMaster::OnFinished(FinishMode removeMode, float finishTime) {
    // Finishing the buff can lead to OnEffectFinished, which clears m_buff, so a local copy is
    // used for the call.
    if (const auto buff = m_buff) buff->Finish(FinishMode::Normal);
    // An attack still running when the stance ends loses its combo, because the endless chain was
    // tied to the stance. Animated abilities are left alone.
    if (m_owner->Alive && m_owner->StateIsAttacking() && !m_owner->IsAnimatedAbilityAnimate())
        m_owner->ComboController().Reset(/*isPenalty*/ true);
    CharacterEffectStance::OnFinished(removeMode, finishTime);
}

void CharacterEffectBladeMaster::CopyState(CharacterEffect::SyncData& data, EffectStateCopy copy) {
    CharacterEffectStance::CopyState(data, copy);
    copy(m_bonusDuration, static_cast<SyncData&>(data).BonusDuration);
}

DESCRIBE_WIRE(CharacterEffectBladeMasterBuff::SyncData, Base<CharacterEffectContinuous::SyncData>, StackCount, HitCount)

void CharacterEffectBladeMasterBuff::Init(IConfigurationPoint& point) {
    CharacterEffectContinuous::Init(point);
    m_subscriptions.Add(m_owner->EventCharacterPunch, Method<&CharacterEffectBladeMasterBuff::OnCharacterPunch>(this));
}

void CharacterEffectBladeMasterBuff::DeInit() {
    m_subscriptions.Clear();
    CharacterEffectContinuous::DeInit();
}

void CharacterEffectBladeMasterBuff::OnCharacterPunch(Character&, Character&, PunchInfo& punch) {
    // Thrown weapons and effects hit without an attack task.
    if (punch.m_type == PunchType::Reflection || punch.m_attackTaskId < 1) return;
    const auto& desc = DescAs<ZR_Core::BladeMasterBuffEffectDesc>();
    // Stacks grow until the product reaches the maximum. With 0.1 per stack and a maximum of 0.25,
    // the count stops at 3, where the product is 0.3 and DamageFraction cuts it to 0.25. HitCount
    // and the restarted duration go on beyond that.
    if (desc.MaxDamageMultiplier() > desc.DamageMultiplier() * static_cast<float>(m_stackCount)) m_stackCount++;
    HitCount++;
    CurActivateDesc().ActivateTime = Now(); // the duration starts over
}

float CharacterEffectBladeMasterBuff::DamageFraction() const {
    const auto& desc = DescAs<ZR_Core::BladeMasterBuffEffectDesc>();
    return Mathf::Min(desc.DamageMultiplier() * static_cast<float>(m_stackCount), desc.MaxDamageMultiplier());
}

float CharacterEffectBladeMasterBuff::CustomStackValue() const {
    const auto& desc = DescAs<ZR_Core::BladeMasterBuffEffectDesc>();
    // Has its own maximum, because the growth of m_stackCount is limited by the damage multiplier
    // and not by this percentage.
    return Mathf::Min(desc.DamagePercent * static_cast<float>(m_stackCount), desc.MaxDamagePercent);
}

void CharacterEffectBladeMasterBuff::CopyState(CharacterEffect::SyncData& data, EffectStateCopy copy) {
    CharacterEffectContinuous::CopyState(data, copy);
    auto& state = static_cast<SyncData&>(data);
    copy(m_stackCount, state.StackCount);
    copy(HitCount, state.HitCount);
}
