/*
 * Hides a character by switching its invisibility state and scaling the range at which it is
 * noticed. Each effect keeps its own countdown of partial visibility, which hits, a drawn torch or
 * a revealing effect start again. Whenever the strength may have changed, ActivateStrongest
 * compares the invisibility effects of the owner, marks one as active and writes the range
 * modifier. From then on, only the active effect updates the state in its Tick, from the countdown
 * and from the teams that detect the owner.
 */
#include "game/effects/kinds/Invisibility.h"

#include "base/DescribeWire.h"
#include "game/battle/targeting/LockManager.h"
#include "game/characters/CharacterHuman.h"
#include "game/effects/Abilities.h"
#include "game/effects/InBattle.h"

using namespace effects;

DESCRIBE_WIRE(CharacterEffectInvisibility::SyncData, Base<CharacterEffectContinuous::SyncData>,
              PartialInvisibilityTimeLeft, PartialInvisibilityCausedByEffect, BonusInvisibilityDuration)

namespace {

bool HasTorch(const Character& character) { return character.MainWeapon() && character.MainWeapon()->IsTorch(); }

}

void CharacterEffectInvisibility::Init(IConfigurationPoint& point) {
    CharacterEffectContinuous::Init(point);
    // SyncData carries the bonus, so it is computed for new effects only. A bonus power of 0.2 and
    // a Duration of 10 add 2 to the duration of the base class.
    if (IsNew()) m_bonusDuration = GetBonusPower() * InvisibilityDesc().Duration;
    m_subscriptions.Add(m_owner->EventAttachWeapon, Method<&CharacterEffectInvisibility::OnAttachWeapon>(this));
    m_subscriptions.Add(m_owner->EventCharacterPunch, Method<&CharacterEffectInvisibility::OnCharacterPunch>(this));
    m_subscriptions.Add(m_owner->EventTakeHit, Method<&CharacterEffectInvisibility::OnTakeHit>(this));
    m_subscriptions.Add(m_owner->EventInvisibilityStateChanged,
                        Method<&CharacterEffectInvisibility::OnInvisibilityStateChanged>(this));
}

void CharacterEffectInvisibility::DeInit() {
    m_subscriptions.Clear();
    CharacterEffectContinuous::DeInit();
}

void CharacterEffectInvisibility::HandleEffectChange(bool added) {
    CharacterEffectContinuous::HandleEffectChange(added);
    // Both adding and removing an effect can change which one is strongest. Only a new effect
    // starts its partial time here; a restored one gets it from SyncData.
    ActivateStrongest(added && IsNew());
}

void CharacterEffectInvisibility::ActivateStrongest(bool isNew) {
    CharacterEffectInvisibility* strongest = nullptr;
    float reduction = 0;
    for (const auto& effect : m_owner->CharacterEffects) {
        if (!effect->Offers<ICharacterEffectInvisibility>()) continue;
        // The cast relies on a rule: whatever offers ICharacterEffectInvisibility must derive from
        // this class.
        auto& invisibility = static_cast<CharacterEffectInvisibility&>(*effect);
        invisibility.IsActiveInvisibility = false;
        // Only resets this object's time. If a robbery pauses several effects, each of them calls this function.
        if (isNew || invisibility.IsPaused()) m_partialTimeLeft = InvisibilityDesc().PartialInvisibilityTime;
        const float fraction = HasTorch(*m_owner) ? invisibility.DetectionReductionTorchFraction()
                                                  : invisibility.DetectionReductionFraction();
        // The strict comparison keeps the first of several equal effects, and an effect that
        // reduces nothing is never chosen.
        if (fraction <= reduction) continue;
        reduction = fraction;
        strongest = &invisibility;
    }
    if (strongest) {
        strongest->IsActiveInvisibility = true;
        // A fully hidden owner gets no new state here. The next Tick of the active effect sets it,
        // once it has looked at who detects the owner.
        if (strongest->IsPartiallyInvisible())
            m_owner->ModifyInvisibilityState(InvisibilityState::Detected, InvisibilityChangeReason::Initialization);
        else if (IsLocalBattleLogic())
            Battle().LockManager->UnLockFromInvisible(*m_owner);
    } else {
        m_owner->ModifyInvisibilityState(InvisibilityState::Visible, InvisibilityChangeReason::Expiration);
    }
    // A reduction of 0.6 leaves a modifier of 0.4, and a full one leaves 0. Without an active
    // effect, the reduction is 0 and the modifier returns to 1.
    m_owner->InvisibilityRangeModifier = Mathf::Clamp01(1 - reduction);
}

void CharacterEffectInvisibility::Tick() {
    CharacterEffectContinuous::Tick();
    // Proposed again in each tick until OnPartialInvisibilityFromEffectChanged has stored the new
    // value.
    if (IsLocalBattleLogic() && m_owner->DetectedByEffect != m_isRevealedByEffect)
        EventPartialInvisibilityFromEffectChanged.SafeInvoke(*this, m_owner->DetectedByEffect);
    if (IsPaused() || !IsActiveInvisibility) return;
    // The countdown stands still while the owner holds a torch or another effect reveals it, so
    // the time left is not used up then.
    if (!m_isRevealedByEffect && IsPartiallyInvisible() && !HasTorch(*m_owner)) {
        m_partialTimeLeft -= TimeManager::DeltaTime;
        // The fractions depend on whether the countdown has ended, so the strongest effect must be
        // found again.
        if (m_partialTimeLeft <= 0) ActivateStrongest(false);
    }
    // The owner's own team and neutrals don't count: if only they detect the owner, the result is
    // empty and the owner stays invisible.
    const TeamType enemyTeams = m_owner->Detected() & ~(m_owner->TeamUID() | TeamType::Neutral);
    m_owner->ModifyInvisibilityState(IsNotPreventingDetection() || !IsNone(enemyTeams) ? InvisibilityState::Detected
                                                                                       : InvisibilityState::Invisible,
                                     InvisibilityChangeReason::Detection);
}

/// Makes the owner partly visible for a while, counted from now.
void CharacterEffectInvisibility::UpdatePartialInvisibility() {
    const float previousTimeLeft = std::exchange(m_partialTimeLeft, InvisibilityDesc().PartialInvisibilityTime);
    // If the countdown was still running, only its length changes, and the strength stays as it
    // was.
    if (previousTimeLeft <= 0) ActivateStrongest(false);
}

void CharacterEffectInvisibility::OnAttachWeapon(CharacterHuman&, Weapon&, bool) {
    if (HasTorch(*m_owner)) UpdatePartialInvisibility();
}

void CharacterEffectInvisibility::OnCharacterPunch(Character&, Character&, PunchInfo& punch) {
    // Bleeding damage is no new attack by the owner, so it doesn't reveal it.
    if (!IsBleeding(punch.m_type)) UpdatePartialInvisibility();
}

void CharacterEffectInvisibility::OnPartialInvisibilityFromEffectChanged(bool causedByEffect) {
    m_isRevealedByEffect = causedByEffect;
    // When the revealing effect ends, the owner doesn't vanish at once but goes through a whole
    // partial time first.
    if (!causedByEffect) UpdatePartialInvisibility();
}

void CharacterEffectInvisibility::OnRobbingStart(CharacterHuman& character) {
    // Must come first: ActivateStrongest resets the partial time only if it finds the effect
    // paused.
    CharacterEffectContinuous::OnRobbingStart(character);
    ActivateStrongest(false);
}

void CharacterEffectInvisibility::OnInvisibilityStateChanged(InvisibilityState last, InvisibilityState state,
                                                             InvisibilityChangeReason reason) {
    using enum InvisibilityState;
    // The effect marks a change between hidden and seen. Being detected by an enemy doesn't play
    // it, but losing full invisibility through the owner's own action does, because
    // ActivateStrongest passes Initialization as the reason.
    bool isEffectPlayed = false;
    switch (state) {
    case Invisible: isEffectPlayed = true; break;
    case Visible: isEffectPlayed = last == Invisible; break;
    case Detected: isEffectPlayed = last == Invisible && reason == InvisibilityChangeReason::Initialization; break;
    default: throw base::ArgumentOutOfRangeException("newState", "Unknown invisibility state in stealth renderer!");
    }
    if (isEffectPlayed) EventSyncInvisibilityEffectPosition.SafeInvoke(*this, m_owner->Position());
}

// The bonus applies only to an attack out of full invisibility. A percentage of 50 then gives 0.5.
float CharacterEffectInvisibility::DamageFraction() const {
    return IsPartiallyInvisible() || !m_owner->StateIsAttacking()
               ? 0
               : InvisibilityDesc().InvisibilityDamagePercentage / 100;
}

float CharacterEffectInvisibility::DetectionReductionFraction() const {
    return IsPartiallyInvisible() ? InvisibilityDesc().DetectionReductionPercentage / 100 : 1;
}

float CharacterEffectInvisibility::DetectionReductionTorchFraction() const {
    return IsPartiallyInvisible() ? InvisibilityDesc().DetectionReductionTorchPercentage / 100 : 1;
}

float CharacterEffectInvisibility::PartialInvisibilityTimeRatio() const {
    // Falls from 1 to 0: with 1.5 of 6 left, it is 0.25. While an effect reveals the owner, the
    // countdown stands still, so the ratio is held at 1.
    return m_isRevealedByEffect ? 1 : m_partialTimeLeft / InvisibilityDesc().PartialInvisibilityTime;
}

void CharacterEffectInvisibility::CopyState(CharacterEffect::SyncData& data, EffectStateCopy copy) {
    CharacterEffectContinuous::CopyState(data, copy);
    auto& state = static_cast<SyncData&>(data);
    copy(m_partialTimeLeft, state.PartialInvisibilityTimeLeft);
    copy(m_isRevealedByEffect, state.PartialInvisibilityCausedByEffect);
    copy(m_bonusDuration, state.BonusInvisibilityDuration);
}

void CharacterEffectInvisibility::ApplySyncData(CharacterEffect::SyncData& data) {
    CharacterEffectContinuous::ApplySyncData(data);
    ActivateStrongest(false); // the strength of the invisibility is known now
}

void CharacterEffectStealthiness::OnFinished(FinishMode removeMode, float finishTime) {
    // The cooldown counts from the finish time passed in, not from the current time.
    CharacterEffectExtensions::CooldownStart(*this, finishTime);
    CharacterEffectInvisibility::OnFinished(removeMode, finishTime);
}
