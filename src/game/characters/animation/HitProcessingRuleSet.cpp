/*
 * Decides what a hit does to its victim, step by step on one shared PunchInfo. HandleBlocking lets
 * the attacker's effects change the hit and settles whether it is blocked. HandleImmunity reads
 * that result, so it has to come later; it picks the reaction and opens a shock or immunity
 * window. HandleHitAnimation then turns the flags and windows into the priority of the reaction
 * task.
 */
#include "game/characters/animation/HitProcessingRuleSet.h"

#include "game/balance/BalanceManager.h"
#include "game/battle/combat/Weapon.h"
#include "game/characters/CharacterHuman.h"
#include "game/effects/CharacterEffect.h"

using enum PunchInfoFlags;

namespace {

/// Lets one of the attacker's effects change the hit. Returns true if the hit ignores the victim's block.
bool ChangeHit(ICharacterEffectMakeHitChanger& changer, const CharacterHuman& target, PunchInfo& hit) {
    const bool isBlocking = target.StateIsBlocking(), canShock = changer.CanApplyShock(target);
    const bool ignoresBlock = isBlocking && changer.BlockIgnored();
    // Only the type of a hit on a blocking victim is reset. This happens before HandleBlocking
    // tests the type to decide whether the hit can be blocked.
    if (isBlocking && changer.BlockResetsHitType()) hit.m_type = PunchType::Default;
    // Flags are only added, so the changes of several effects pile up. An effect that can't shock
    // this target sets NeverShockWhenNotBlocked, but another one may still add
    // AlwaysShockWhenNotBlocked, which wins in HandleImmunity.
    const std::pair<bool, PunchInfoFlags> flags[] = {
        {ignoresBlock, NeverShockWhenNotBlocked}, // such a hit counts as not blocked, but mustn't shock heroes
        {changer.BlockDamageReductionIgnored(), IgnoreBlockDamageReduction},
        {changer.StunIgnoredWhenApplyingShock(), IgnoreStunWhenApplyingShock},
        {changer.ReplaceBlockingAnimation(), ReplaceBlockingReaction},
        {canShock && changer.AlwaysShockWhenBlocked(), AlwaysShockWhenBlocked},
        {canShock && !isBlocking && changer.AlwaysShockWhenNotBlocked(), AlwaysShockWhenNotBlocked},
        {!canShock || (!isBlocking && changer.NeverShockWhenNotBlocked()), NeverShockWhenNotBlocked},
    };
    for (const auto& [isSet, flag] : flags)
        if (isSet) hit.m_punchInfoFlags |= flag;
    return ignoresBlock;
}

/// Other machines receive the time windows with the hit.
void SetWindows(CharacterHuman& target, PunchInfo& hit, float shock, float immunity) {
    // A window that isn't wanted gets -1 at both ends. For example, a hit at time 10 with a shock
    // of 0.5 and no immunity gives a shock from 10 to 10.5 and an immunity of -1 to -1.
    const float start = hit.m_punchTime;
    hit.m_shockTimeStart = shock > 0 ? start : -1;
    hit.m_shockTimeEnd = shock > 0 ? start + shock : -1;
    hit.m_hitImmuneTimeStart = immunity > 0 ? start : -1;
    hit.m_hitImmuneTimeEnd = immunity > 0 ? start + immunity : -1;
    hit.m_hitImmuneChanged = true;
    // Comes last, because the target takes the windows from the hit.
    target.UpdateHitImmunes(hit);
}

// Passing 0 for the shock clears that window, so the hit carries immunity instead of a shock.
void ApplyImmunity(CharacterHuman& target, PunchInfo& hit) {
    SetWindows(target, hit, 0, Rules().CharacterHitImmuneTime);
}

/// CharacterHitShockTimeExperimental has an old name: it applies to all characters that aren't neutral.
void ApplyShock(CharacterHuman& target, PunchInfo& hit) {
    const bool isNeutral = target.TeamUID() == TeamType::Neutral;
    // HandleHitAnimation reads this flag and makes the reaction play at high priority.
    hit.m_punchInfoFlags |= HitReactionCantBeCancelled;
    SetWindows(target, hit, isNeutral ? Rules().CharacterHitShockTime : Rules().CharacterHitShockTimeExperimental, 0);
}

}

void HitProcessingRuleSetStandard::HandleBlocking(CharacterHuman& attacker, CharacterHuman& target,
                                                  PunchInfo& punchInfo) {
    bool isBlockIgnored = false;
    for (int32_t i = 0; i < attacker.CharacterEffects.Count(); ++i) { // casting can add effects
        // A copy and not a reference into the list, because an added effect could move the
        // elements.
        const auto effect = attacker.CharacterEffects[i];
        auto* changer = effect->As<ICharacterEffectMakeHitChanger>();
        if (!changer) continue;
        // ChangeHit runs for each changer, even after one has ignored the block; a single such
        // effect is enough.
        isBlockIgnored |= ChangeHit(*changer, target, punchInfo);
        if (changer->ProcessSecondaryCharacterEffect(target, punchInfo))
            attacker.EventMPCastCharacterEffect.SafeInvoke(attacker, target, *effect);
    }
    const bool isKnockdownImmune = target.CharacterEffects.Exists([](const auto& effect) {
        const auto* immune = effect->template As<ICharacterEffectHitImmune>();
        return immune && immune->KnockdownImmune();
    });
    // Must precede the test below: a NotLockable hit can't be blocked, but once it is Default a
    // blocking target can stop it. A FearWave hit keeps its type and stays unblockable.
    if (isKnockdownImmune && punchInfo.m_type == PunchType::NotLockable) punchInfo.m_type = PunchType::Default;
    punchInfo.m_beBlocked =
        !isBlockIgnored && target.StateIsBlocking() && !IsNotLockable(punchInfo) && !punchInfo.HasStunEffect();
}

void HitProcessingRuleSetStandard::HandleAttackPowers(Weapon&, CharacterHuman&, PunchInfo& punchInfo) {
    punchInfo.m_punchInfoFlags |= IgnorePowerComparison;
}

// Needs the final m_beBlocked from HandleBlocking. Several early returns end the decision; those
// before ApplyImmunity or ApplyShock leave the target's windows as they are.
void HitProcessingRuleSetStandard::HandleImmunity(CharacterHuman& target, PunchInfo& hit) {
    // SetWindows turns this on again, so false tells that this hit brings no new windows.
    hit.m_hitImmuneChanged = false;
    const bool hasTorch = target.HasTorch();
    // An unblocked hit on a torch bearer becomes a forced NotLockable reaction, without a shock or
    // immunity window.
    if (hasTorch && IsReactable(hit.m_type) && !hit.m_beBlocked) {
        hit.m_isNeedReactOnAttack = true;
        hit.m_type = PunchType::NotLockable;
        hit.m_punchInfoFlags |= HitReactionCantBeCancelled;
        return;
    }
    if (target.IsStunned()) {
        hit.m_isNeedReactOnAttack = IsReactable(hit.m_type);
        hit.m_punchInfoFlags |= HitReactionCantBeCancelled;
        // A stunned target normally gets no new shock. The flag lets the hit go on to the shock
        // rules.
        if (!hit.HasFlag(IgnoreStunWhenApplyingShock)) return;
    }
    const auto& mode = *target.Locomotion().ModeNormal;
    if (mode.IsHitImmuneTimeActive() || !hit.MayCauseHitResponse()) return;

    if (hit.m_enemy && (IsLancelot(hit.m_enemy->ViewType) || IsGuardian(hit.m_enemy->ViewType)))
        hit.m_punchInfoFlags |= OverrideHitAsAbility;
    const bool isThrowing = hasTorch && target.StateIsThrowing();
    // An ability hit interrupts a throw at any time, other hits only early in the animation. With
    // a threshold of 0.4, a throw at 0.3 is interrupted and one at 0.4 goes on without a reaction.
    const bool interruptsThrow =
        isThrowing &&
        (hit.HasAbilityHitReaction() || target.Locomotion().TaskDispatcher().GetCurrentTask()->NormalizedTime() <
                                            Rules().CharacterHitShockTorchThreshold);
    if (isThrowing && !interruptsThrow) hit.m_isNeedReactOnAttack = false;

    const bool isNeutral = target.TeamUID() == TeamType::Neutral;
    // Targets that aren't neutral are shocked only by ability hits or when their throw is
    // interrupted.
    if (!hit.HasAbilityHitReaction() && !isNeutral && !interruptsThrow) return;
    // Tested before the running shock, so a neutral target that blocks gains immunity even while
    // it is shocked.
    if (isNeutral && hit.m_beBlocked && !hit.HasFlag(AlwaysShockWhenBlocked)) return ApplyImmunity(target, hit);
    // A running shock is neither restarted nor prolonged.
    if (mode.IsHitShockTimeActive()) return;
    if (isNeutral) return ApplyShock(target, hit);
    // A blocked hit shocks only with AlwaysShockWhenBlocked. An unblocked one shocks by default;
    // if NeverShockWhenNotBlocked stands alone, the reaction is still forced but opens no window.
    if (hit.m_beBlocked) {
        if (hit.HasFlag(AlwaysShockWhenBlocked)) ApplyShock(target, hit);
    } else if (hit.HasFlag(NeverShockWhenNotBlocked) && !hit.HasFlag(AlwaysShockWhenNotBlocked)) {
        hit.m_punchInfoFlags |= HitReactionCantBeCancelled;
    } else {
        ApplyShock(target, hit);
    }
}

void HitProcessingRuleSetStandard::HandleHitAnimation(CharacterHuman& target, CharacterTask& hitTask,
                                                      PunchInfo& punchInfo) {
    const auto& mode = *target.Locomotion().ModeNormal;
    // An active shock forces the reaction unless immunity is active too, but the flag forces it in
    // either case.
    const bool mustPlay =
        punchInfo.HasFlag(HitReactionCantBeCancelled) || (mode.IsHitShockTimeActive() && !mode.IsHitImmuneTimeActive());
    hitTask.SetCanBreak(!mustPlay);
    hitTask.SetPriority(mustPlay ? CharacterTask::Priority::Hight : CharacterTask::Priority::Low);
}

void HitProcessingRuleSetStandard::DetermineAttackPenalty(CharacterHuman& attacker, bool& penalty) {
    const auto& mode = *attacker.Locomotion().ModeNormal;
    const auto& state = *attacker.Locomotion().State;
    // A shock window alone is no penalty: the attacker must also be in a hit task or about to
    // enter one, and must not be immune.
    penalty = !mode.IsHitImmuneTimeActive() && (state.IsHit() || state.IsHitNext()) && mode.IsHitShockTimeActive();
}
