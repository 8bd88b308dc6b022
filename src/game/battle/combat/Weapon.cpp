/*
 * Turns attack animations and finished throws into hits. OnStartAttack caches the hit window,
 * reach and flags of one attack; while its task plays, Tick searches for targets, and a PunchInfo
 * collects blocking, damage, gore, combo and reaction before a character receives it. m_hitTargets
 * and m_handledTargets keep a target from being struck twice, and OnEndAttack clears both. A
 * thrown weapon instead moves with its ThrowingInfo until the flight is over, then Land deals the
 * hit and OnThrowingEnded releases the flight.
 */
#include "game/battle/combat/Weapon.h"

#include "base/Format.h"
#include "game/balance/BalanceManager.h"
#include "game/battle/IMainManager.h"
#include "game/battle/combat/ThrowingManager.h"
#include "game/battle/session/BattleController.h"
#include "game/battle/targeting/DistanceHelper.h"
#include "game/battle/world/Breakables.h"
#include "game/characters/CharacterHelper.h"
#include "game/characters/CharacterManager.h"
#include "game/characters/animation/HitProcessingRuleSet.h"
#include "game/data/kinds/EffectTypes.h"
#include "game/effects/CharacterEffect.h"
#include "game/effects/formulas/DamageCalculator.h"
#include "logging/AotLog.h"

namespace ZR_Core::Weapons {

using Managers::BalanceManager;
using Utils::DistanceHelper;

namespace {

/// The first effect that offers I and for which `match` returns true, or null.
template <class I, class Match> I* FindEffect(const Punchable& punchable, Match match) {
    // Effects are asked in list order and the search stops at the first match. A `match` that
    // changes something, such as TryToDodge, therefore runs only until one effect accepts.
    for (const auto& effect : punchable.CharacterEffects)
        if (I* offer = effect->template As<I>(); offer && match(*offer)) return offer;
    return nullptr;
}

/// True if a shell absorbs the whole hit, even if its bearer isn't blocking.
bool IsStoppedByShell(const PunchInfo& hit, const Weapon& weapon, const Punchable& target) {
    // One and the same effect has to offer both: a block fraction of 0 and immunity to this hit.
    // Two effects with one half each don't count.
    return target.CharacterEffects.Exists([&](const auto& effect) {
        const auto* shell = effect->template As<ICharacterEffectBlockPower>();
        const auto* immunity = effect->template As<ICharacterEffectHitImmune>();
        return shell && shell->GetBlockPowerFraction(weapon) == 0 && immunity &&
               immunity->CheckForHitImmune(weapon, hit);
    });
}

/// The fatalities are the last effect types.
bool IsFatality(const CharacterEffect& effect) {
    // This relies on the order of the enum: a type added after FatalitySwordsman counts as a
    // fatality.
    return effect.CharacterEffectType() >= CharacterEffectType::FatalitySwordsman;
}

}

float Weapon::TorchThrowDistance() { return Rules().TorchThrowDistance; }

// ---- Weapons held by a character

void Weapon::DeInit() {
    m_registered = false;
    m_owner = nullptr;
    HidenOwner = nullptr;
    if (ThrowingInfo) ThrowingInfo->DeInit();
    ThrowingInfo = nullptr;
    m_hitTargets.clear();
    m_handledTargets.clear();
}

void Weapon::Attach(CharacterHuman& character) {
    // The character must already hold this weapon in RightWeapon, or it is treated as the left
    // one. Each hand has its own markers, so one animation can give two weapons different hit
    // windows.
    m_owner = &character;
    m_rightHand = character.RightWeapon == this;
    m_mrkHitStart = m_rightHand ? "mrk_attack_right_start" : "mrk_attack_left_start";
    m_mrkHitEnd = m_rightHand ? "mrk_attack_right_end" : "mrk_attack_left_end";
}

void Weapon::Detach() {
    // A thrown weapon keeps its attack state, because Land still needs m_isAbilityAttack.
    // OnThrowingEnded ends the attack later.
    if (!m_isThrowing) OnEndAttack();
    EventWeaponDropped.SafeInvoke(*this);
}

// ---- Attacks

bool Weapon::HasAbilityHitReaction() const {
    return m_isAbilityAttack || HasAnyFlag(m_extraPunchFlags, PunchInfoFlags::OverrideHitAsAbility);
}

float Weapon::GetAttackTimeStart() const {
    // Times are fractions of the animation. With the marker at 0.4, the task at 0.1 and a length
    // of 2 seconds, (0.4 - 0.1) * 2 = 0.6 seconds remain. Past the marker the result is negative.
    return m_curTask ? (m_mrkAttackStartFrame - m_curTask->GetCurrentTime()) * m_curTask->GetAnimationLength() : -1;
}

bool Weapon::IsStartingToAttack() const { return m_curTask && m_curTask->GetCurrentTime() <= m_mrkAttackStartFrame; }

bool Weapon::IsPlayingAttackTask() const {
    return m_curTask && m_owner && m_owner->Locomotion().TaskDispatcher().GetCurrentTask() == m_curTask;
}

bool Weapon::HasAttack(const CharacterTask& attackTask) const {
    // A missing marker yields -1, while 0 is a valid marker at the very start.
    return attackTask.GetMarkers().GetMarkerFrame(m_mrkHitStart, -1.0f) >= 0 &&
           attackTask.GetMarkers().GetMarkerFrame(m_mrkHitEnd, -1.0f) >= 0;
}

void Weapon::OnStartAttack(CharacterTask& taskAttack, float attackAmplifier,
                           const CharacterComboControllerDesc::GoreGroup* goreOnDead, CharacterAction action) {
    // An attack can follow another that hasn't ended yet. Ending the old one empties the target
    // lists, so that the new attack can hit the same characters again.
    if (m_curTask) OnEndAttack();
    m_mrkAttackStartFrame = taskAttack.GetMarkers().GetMarkerFrame(m_mrkHitStart, -1.0f);
    m_mrkAttackEndFrame = taskAttack.GetMarkers().GetMarkerFrame(m_mrkHitEnd, -1.0f);
    m_isAbilityAttack = m_isAbilityAttackSingle = false;
    // Without both markers this weapon takes no part in the animation; m_curTask stays null and
    // Tick does nothing. A throw needs no hit window, so it goes on regardless.
    if (!m_owner->StateIsThrowing() && (m_mrkAttackStartFrame < 0 || m_mrkAttackEndFrame < 0)) return;

    m_isAbilityAttack = CharacterStateControllerHuman::IsAbilityAction(action);
    IsFatalityAttack = false;
    // One pass gathers what the owner's effects change about this attack. Each weapon modifier
    // makes blocked hits deal full damage, but only some also make the attack count as an ability.
    // The flags add up here and are emptied by OnEndAttack.
    for (const auto& effect : m_owner->CharacterEffects) {
        m_isAbilityAttackSingle |= effect->Offers<ICharacterEffectHitSingleTarget>();
        IsFatalityAttack |= IsFatality(*effect);
        const auto* modifier = effect->As<ICharacterEffectWeaponModifier>();
        if (!modifier) continue;
        if (modifier->AnyAttackCountsAsAbility()) m_extraPunchFlags |= PunchInfoFlags::OverrideHitAsAbility;
        m_extraPunchFlags |= PunchInfoFlags::IgnoreBlockDamageReduction;
    }

    m_curTask = &taskAttack;
    m_goreOnDead = IsFatalityAttack ? &CharacterComboControllerDesc::DeadGore::MaxGore().m_groups[0] : goreOnDead;
    if (const auto info = m_owner->AttacksInfo().GetInfo(taskAttack.GetID())) {
        // The weapon's own reach is scaled by the attack's factors. The angle is halved because
        // IsInSector measures to one side of the owner's direction: 135 degrees with a factor of 1
        // becomes 67.5.
        m_sectorRangeCache = m_sectorRange * info->m_sectorRange;
        m_sectorAngleCache = m_sectorAngle * info->m_sectorAngle * 0.5f;
        m_punchType = info->m_punchType;
    }
    m_attackPower = 2 * m_damage * attackAmplifier;
    EventStartAttack.SafeInvoke(*this);
}

void Weapon::OnEndAttack() {
    // Everything is reset before the event is raised, so listeners find no current task, no hit
    // targets and an attack power of 0.
    m_extraPunchFlags = {};
    m_isAbilityAttack = false;
    m_curTask = nullptr;
    m_hitTargets.clear();
    m_handledTargets.clear();
    m_alreadyActivated = m_alreadyDeactivated = false;
    m_attackPower = 0;
    EventEndAttack.SafeInvoke(*this);
}

void Weapon::Tick() {
    // The flight comes first, since a thrown weapon can still have a current task. While the owner
    // is in its throwing state, a weapon in the hand doesn't search for targets.
    if (m_isThrowing)
        TickThrowing();
    else if (m_curTask && !m_owner->StateIsThrowing())
        TickMelee();
}

void Weapon::TickMelee() {
    if (m_curTask->IsFinished()) { // tasks that haven't started yet count as finished, too
        // A task that is next in line has yet to play, so its attack is kept. Otherwise the
        // animation is over and the attack ends with it.
        if (m_owner->Locomotion().TaskDispatcher().GetNextTask() != m_curTask) OnEndAttack();
        return;
    }
    const float time = m_curTask->GetCurrentTime();
    // A long frame can skip the whole hit window. There is still one search for targets in that case.
    if (time >= m_mrkAttackStartFrame && (time <= m_mrkAttackEndFrame || !m_alreadyActivated)) TryToHit();
    // This is set after the search, because the condition above needs it to be false when the
    // window is first reached. With a window from 0.3 to 0.4 and ticks at 0.25 and 0.45, the
    // second tick searches once and activates; the next one only deactivates.
    if (!m_alreadyActivated && time >= m_mrkAttackStartFrame)
        m_alreadyActivated = true;
    else if (!m_alreadyDeactivated && time > m_mrkAttackEndFrame)
        m_alreadyDeactivated = true;
}

// ---- Finding targets

/// A target's reaction, such as a deflection, can end the attack and make the attacker drop a torch. m_curTask is then
/// null.
void Weapon::TryToHit() {
    const auto attempt = [this](CharacterHuman& target) {
        if (m_curTask && CanHit(target) && Character::RaycastMeleeHitLineOfSight(*m_owner, target))
            AttemptToHitCharacter(target);
    };
    const auto& humans = Battle().CharacterManager->Humans();
    // Most abilities hit everybody in reach, and so does Lancelot. All other attacks hit only one character.
    if ((m_isAbilityAttack && !m_isAbilityAttackSingle) || IsLancelot(m_owner->ViewType)) {
        for (int32_t i = 0; i < humans.Count(); i++) attempt(*humans[i]);
    } else if (m_hitTargets.empty()) {
        // With a locked target nobody else is tried, and if it isn't a character, no character is
        // hit. Without one the nearest is chosen anew on each tick. A character that dodged is
        // only in m_handledTargets, so a later tick can still hit someone else.
        if (!m_owner->Target()) {
            if (const auto nearest = FindNearestHittable()) attempt(*nearest);
        } else if (m_owner->Target()->TargetType() == TargetType::Character) {
            attempt(static_cast<CharacterHuman&>(*m_owner->Target()));
        }
    }
    // Breakables come after the characters and have no limit of one per attack. The task is
    // checked before each, as a reaction may have ended the attack.
    const auto& breakables = Battle().BreakableManager->Objects;
    for (int32_t i = 0; m_curTask && i < breakables.Count(); i++)
        if (CanHit(*breakables[i])) OnBreakableHit(*breakables[i]);
}

base::Ptr<CharacterHuman> Weapon::FindNearestHittable() {
    base::Ptr<CharacterHuman> nearest;
    float nearestDistance = 0;
    const auto& humans = Battle().CharacterManager->Humans();
    for (int32_t i = 0; m_curTask && i < humans.Count(); i++) {
        CharacterHuman& human = *humans[i];
        if (!CanHit(human)) continue; // CanHit also lets the target deflect the attack, even through a wall
        const float distance = DistanceHelper::CalcDist(*m_owner, human);
        // Comparing distances first saves the raycast for characters that are farther away. With
        // distances 2, 1.5 and 1.8, the third is skipped if the second was visible. In a tie the
        // later one wins.
        if (nearest && distance > nearestDistance) continue;
        if (!Character::RaycastMeleeHitLineOfSight(*m_owner, human)) continue;
        nearest = &human;
        nearestDistance = distance;
    }
    return nearest;
}

bool Weapon::CanHit(CharacterHuman& target) {
    // IsDeflect has to stay last: it can strike back at the attacker, which must not happen for a
    // target that is out of reach, allied or already handled.
    return &target != m_owner.Get() && target.IsValid() && !target.Dead() && !m_hitTargets.contains(&target) &&
           !m_handledTargets.contains(&target) && !IsAIFriendlyFire(target) && IsInSector(target) &&
           !CharacterHelper::CharactersAreAlly(*m_owner, target) && !IsDeflect(target);
}

bool Weapon::CanHitByThrow(const CharacterHuman& target) const {
    // The thrower is taken from ThrowingInfo, as m_owner may not be set during a flight. There is
    // no sector test or deflection here, and an immune target is skipped without a miss being
    // reported.
    const CharacterHuman& owner = *ThrowingInfo->Owner;
    return &target != &owner && target.IsValid() && !target.Dead() && !m_hitTargets.contains(&target) &&
           !IsAIFriendlyFire(target) && !CharacterHelper::CharactersAreAlly(owner, target) && !target.IsHitImmune();
}

bool Weapon::IsAIFriendlyFire(const CharacterHuman& target) const {
    // In flight the thrower stands in for a missing owner. An AI-controlled player spares non-NPCs
    // of its own account, and NPCs spare each other; attacks by others aren't restricted here.
    const auto owner = m_owner ? m_owner : ThrowingInfo ? ThrowingInfo->Owner : nullptr;
    if (!owner) return false;
    if (owner->IsPlayerAI()) return !target.IsNPC() && target.AccountID() == owner->AccountID();
    return owner->IsNPC() && target.IsNPC();
}

bool Weapon::IsInSector(const CharacterHuman& target) const {
    if (DistanceHelper::Distance(*m_owner, target) > m_sectorRangeCache) return false;
    Vector3f offset = target.Position() - m_owner->Position();
    // Height is ignored for the angle, so a target on a slope isn't lost. With a half angle of
    // 67.5, a target 60 degrees to the side is in the sector and one at 70 isn't.
    offset.Y = 0;
    return Vector3f::Angle(m_owner->Direction(), offset) <= m_sectorAngleCache;
}

bool Weapon::CanHit(BreakableBase& breakable) const {
    if (breakable.IsDestroy() || m_hitTargets.contains(&breakable) || m_handledTargets.contains(&breakable))
        return false;
    // The controller tests the same cached range and half angle that apply to characters. Without
    // a controller the breakable can't be hit, and the log names the weapons its attacker carries.
    if (breakable.Controller) return breakable.Controller->FitsSector(*m_owner, m_sectorRangeCache, m_sectorAngleCache);
    const auto kindOf = [](const base::Ptr<Weapon>& weapon) {
        return weapon ? base::EnumText(weapon->WeaponType()) : std::string();
    };
    Aldermoor::Logging::AotLog::Error(
        "Failed to check breakable sector! Owner: {0} {1} Weapons: Right-{2} Left-{3} Hidden: {4} Secondary: {5}",
        base::EnumText(m_owner->ViewType), m_owner->UID(), kindOf(m_owner->RightWeapon), kindOf(m_owner->LeftWeapon),
        kindOf(m_owner->HidenWeapon), kindOf(m_owner->HiddenSecondaryWeapon));
    return false;
}

bool Weapon::IsDeflect(CharacterHuman& target) {
    if (m_punchType == PunchType::NotLockable) return false; // can't be blocked or deflected
    // Only the first deflecting effect gets a chance, because the match accepts any.
    auto* deflect = FindEffect<ICharacterEffectDeflect>(target, [](const auto&) { return true; });
    if (!deflect || !deflect->TryToDeflect(*m_owner, HasAbilityHitReaction())) return false;
    PunchInfo counterHit;
    counterHit.m_enemy = &target;
    counterHit.m_isAbilityAttack = true;
    counterHit.m_type = PunchType::Deflected;
    counterHit.m_enemyAccountID = target.AccountID();
    // The target is noted before the counter hit is delivered, since that call can end the attack
    // and clear the lists. Noted afterwards, it would be left over for the next attack.
    m_hitTargets.insert(&target);
    m_owner->CallEventMPTakeHit(counterHit);
    return true;
}

void Weapon::AttemptToHitCharacter(CharacterHuman& target) {
    // The target is marked whatever the outcome, so a dodge is tried and a miss reported at most
    // once per attack.
    if (!m_handledTargets.insert(&target)) return;
    MissType miss = MissType::None;
    // Immunity is checked before dodging, so no dodge is attempted against a hit that can't land.
    // The miss is reported only if an effect names a type for it.
    if (target.IsHitImmune()) {
        if (const auto* avoids = FindEffect<ICharacterEffectAttackAvoidance>(
                target, [](const auto& effect) { return effect.MissType() != MissType::None; }))
            miss = avoids->MissType();
    } else if (FindEffect<ICharacterEffectDodge>(target, [&](auto& dodge) { return dodge.TryToDodge(*m_owner); })) {
        miss = MissType::Dodge;
    } else {
        OnCharacterHit(target);
    }
    if (miss != MissType::None) target.EventMPAttackMissed.SafeInvoke(*m_owner, target, miss);
}

// ---- The effect of a hit

PunchInfo Weapon::NewHit() const {
    PunchInfo hit;
    hit.m_type = m_punchType;
    hit.m_isAbilityAttack = m_isAbilityAttack;
    hit.m_punchInfoFlags = m_extraPunchFlags;
    return hit;
}

void Weapon::OnCharacterHit(CharacterHuman& target) {
    CharacterHuman& owner = *m_owner;
    PunchInfo hit = NewHit();
    // The steps build on each other. Damage and combo read m_beBlocked, and gore compares the
    // damage with the health left. CountCombo must run before the target enters m_hitTargets,
    // because a lone weapon checks its own list to see whether this is the first hit.
    Battle().CombatRuleSet->HandleBlocking(owner, target, hit);
    MarkHitEffect();
    SetHitDamage(hit, target, /*isThrown*/ false);
    SetHitGore(hit, target);
    CountCombo(hit, target);
    DetectReaction(hit, target);
    m_hitTargets.insert(&target);

    // Within one tick, players' hits and stuns take precedence over other hits.
    const PunchInfo& previousPunch = target.ReceivePunch;
    const bool yieldsToPlayer = previousPunch.m_enemy && previousPunch.m_enemy->IsPlayer() && !owner.IsPlayer();
    // The dropped hit still counts as made: the target is in m_hitTargets and won't be tried again
    // in this attack. An NPC's hit after a valid one by a player is dropped, while the reverse
    // order delivers both unless the first was a stun.
    if (previousPunch.m_valid && (yieldsToPlayer || previousPunch.m_type == PunchType::Stunning)) return;

    target.CallEventMPTakeHit(hit);
    if (hit.m_type == PunchType::Reflection) return;
    Reflect(hit, target);
    // Reflected damage may have just killed the owner, and the dead don't heal.
    if (!owner.Dead()) StealLife(hit);
}

/// Tells the ability that caused this attack that it has hit.
void Weapon::MarkHitEffect() {
    if (auto* effect =
            FindEffect<ICharacterEffectHit>(*m_owner, [](const auto& hit) { return hit.IsAttackEffectActive(); }))
        effect->AlreadyAppliedCharacterHit = true;
}

void Weapon::SetHitDamage(PunchInfo& hit, Punchable& target, bool isThrown) {
    CharacterDamageCalculator damage(*m_owner, *this, &target);
    damage.UseBaseDamageAsAbility = isThrown;
    // A blocked hit still deals full damage if the owner had a weapon modifier when the attack
    // started. A shell that stops the hit overrides both cases with 0.
    const bool isFullDamage = !hit.m_beBlocked || hit.HasFlag(PunchInfoFlags::IgnoreBlockDamageReduction);
    hit.m_damageDone = isFullDamage ? damage.NonBlockedDamage() : damage.BlockedDamage();
    if (IsStoppedByShell(hit, *this, target)) hit.m_damageDone = 0;
    damage.PrintFormula(hit.m_beBlocked);
    hit.m_weapon = this;
    hit.m_enemy = m_owner;
}

void Weapon::SetHitGore(PunchInfo& hit, const CharacterHuman& target) const {
    // Damage equal to the remaining health is enough: 30 against 30 kills. Targets with god mode
    // or a minimum health are left out even if the damage would suffice.
    const bool kills = hit.m_damageDone >= target.HealthController->CurrentHealth();
    if (!m_goreOnDead || !kills || !IsCanGore(target.ViewType) || target.GodMode() ||
        target.HealthController->MinHealthPercent > 0)
        return;
    hit.m_goreName = m_goreOnDead->m_goreName;
    hit.m_partCutoff = m_goreOnDead->m_cutoff;
    hit.m_partPrecut = m_goreOnDead->m_precut;
    hit.m_partHide = m_goreOnDead->m_hide;
}

void Weapon::CountCombo(PunchInfo& hit, const CharacterHuman& target) {
    if (!hit.m_beBlocked) {
        // If the right weapon hits first, it raises the counter; the left one then finds that list
        // filled and adds nothing. A lone weapon looks at its own list, so a second target in the
        // same swing doesn't raise the counter either. The punch count goes up with each unblocked
        // hit.
        base::Ptr<Weapon> other = m_owner->RightWeapon == this ? m_owner->LeftWeapon : m_owner->RightWeapon;
        if (!other) other = this;
        // Hits with both weapons in one attack count as one.
        if (other->m_hitTargets.empty()) m_owner->ComboController().IncComboCounter();
        m_owner->ComboController().IncPunchCount(target);
    }
    if (m_curTask) hit.m_attackTaskId = m_curTask->GetID();
}

void Weapon::DetectReaction(PunchInfo& hit, CharacterHuman& target) {
    hit.m_isNeedReactOnAttack = true;
    const bool isImmune = FindEffect<ICharacterEffectHitImmune>(
        target, [&](const auto& effect) { return effect.CheckForHitImmune(*this, hit); });
    const auto refusesHits = [&] {
        const auto& locomotion = target.Locomotion();
        return (!hit.HasFlag(PunchInfoFlags::IgnoreAnimationChecks) &&
                locomotion.GetActiveModeController().IsAnimationNotHit()) ||
               (IsLancelot(target.ViewType) && locomotion.State->IsAttack());
    };
    // An immune effect prevents the reaction even to abilities, while the target's animation and
    // Lancelot's attacks only hold off ordinary hits. Attack powers are compared only if the
    // target can react at all.
    if (isImmune || (!HasAbilityHitReaction() && refusesHits()))
        hit.m_isNeedReactOnAttack = false;
    else
        Battle().CombatRuleSet->HandleAttackPowers(*this, target, hit);
}

void Weapon::Reflect(const PunchInfo& hit, CharacterHuman& target) {
    // Reflecting effects don't add up; the strongest one counts. With 0.2 and 0.5 against 40
    // damage, the attacker takes 20. The hit goes to hit.m_enemy, so that must be filled in
    // before.
    float largest = 0;
    for (const auto& effect : target.CharacterEffects)
        if (const auto* reflect = effect->As<ICharacterEffectReflectDamage>())
            largest = Mathf::Max(largest, reflect->ReflectDamageFraction());
    if (Mathf::IsNearZero(largest)) return;
    PunchInfo reflectedHit;
    reflectedHit.m_type = PunchType::Reflection;
    reflectedHit.m_enemy = &target;
    reflectedHit.m_isNeedReactOnAttack = false;
    reflectedHit.m_damageDone = largest * hit.m_damageDone;
    reflectedHit.m_enemyAccountID = target.AccountID();
    hit.m_enemy->CallEventMPTakeHit(reflectedHit);
}

void Weapon::StealLife(const PunchInfo& hit) {
    // Unlike reflection, life steal adds up: 0.1 and 0.15 of 40 damage heal 10. A purification
    // that dispels regeneration cancels all of it, wherever it stands in the list, hence the
    // return instead of a break.
    float sum = 0;
    for (const auto& effect : hit.m_enemy->CharacterEffects) {
        const auto* purification = effect->As<ICharacterEffectPurification>();
        if (purification && purification->IsEffectDispellable(DispelType::Regeneration)) return;
        if (const auto* vampirism = effect->As<ICharacterEffectVampirism>()) sum += vampirism->LifeStealFraction();
    }
    auto& health = *hit.m_enemy->HealthController;
    if (!Mathf::IsNearZero(sum) && !health.IsFull()) health.CallEventIncreaseHealth(sum * hit.m_damageDone);
}

void Weapon::OnBreakableHit(BreakableBase& breakable) {
    m_handledTargets.insert(&breakable);
    PunchInfo hit = NewHit();
    hit.m_weapon = this;
    hit.m_enemy = m_owner;
    // Breakables skip blocking, gore, combo and reaction, so the unblocked damage applies
    // directly.
    hit.m_damageDone = CharacterDamageCalculator(*m_owner, *this, &breakable).NonBlockedDamage();
    hit.m_type = PunchType::Breakable;
    m_hitTargets.insert(&breakable);
    breakable.CallEventMPTakeHit(hit);
}

// ---- Throwing

void Weapon::SetThrowing(bool throwing) {
    // ThrowingInfo must be set before a throw starts. Listeners still see Throwing() as false.
    // Passing false raises no event; that is left to OnThrowingEnded.
    if (throwing) EventThrowingStart.SafeInvoke(*ThrowingInfo);
    m_isThrowing = throwing;
}

void Weapon::TickThrowing() {
    // The flight is tested before it is advanced, so the landing is handled one tick after the
    // fraction reaches 1. With remote battle logic no hit is dealt here, but the throw still ends
    // and its events are raised.
    if (ThrowingInfo && ThrowingInfo->IsFly()) return ThrowingInfo->Tick();
    if (ThrowingInfo && ThrowingInfo->Owner && !GameProgram().IsRemoteBattleLogic()) Land();
    OnThrowingEnded();
}

void Weapon::Land() {
    // A target that can't be punched, or none at all, yields null, and the throw ends without a
    // hit.
    auto* target = dynamic_cast<Punchable*>(ThrowingInfo->Target.Get());
    if (!target) return;
    CharacterHuman& owner = *ThrowingInfo->Owner;
    PunchInfo hit;
    hit.m_damageDone = ThrowingInfo->ThrowDamage;
    hit.m_weapon = this;
    hit.m_enemy = &owner;
    hit.m_punchCount = 1;
    hit.m_isAbilityAttack = m_isAbilityAttack;
    hit.m_enemyDBID = owner.DBID;
    hit.m_enemyAccountID = owner.AccountID();
    hit.m_type = PunchType::Shot;
    if (target->TargetType() == TargetType::Drakar) {
        // A Drakar takes no direct damage from a throw but bleeds instead.
        hit.m_damageDone = 0;
        hit.m_bleedingPower = BalanceManager::DrakarBleedingPower;
        hit.m_bleedingTime = BalanceManager::DrakarBleedingTime;
        hit.m_type = PunchType::ShotDrakar;
    } else if (target->TargetType() == TargetType::Breakable) {
        hit.m_type = PunchType::Breakable;
    }
    if (target->TargetType() != TargetType::Character) return target->CallEventMPTakeHit(hit);

    auto& human = static_cast<CharacterHuman&>(*target);
    m_punchType = PunchType::Shot;
    if (!CanHitByThrow(human)) return;
    m_owner = &owner; // the character no longer holds the weapon, but the functions below need its owner
    // The order is that of OnCharacterHit, without gore and combo. For characters SetHitDamage
    // replaces ThrowDamage with the calculated value.
    Battle().CombatRuleSet->HandleBlocking(owner, human, hit);
    MarkHitEffect();
    SetHitDamage(hit, human, /*isThrown*/ true);
    DetectReaction(hit, human);
    human.CallEventMPTakeHit(hit);
    Reflect(hit, human);
    // The thrower may have left the battle or died while the object was in the air.
    if (owner.IsRegistered() && !owner.Dead()) StealLife(hit);
}

void Weapon::OnThrowingEnded() {
    // This makes up for the end that Detach skipped, and it must follow Land, which reads the
    // attack state.
    OnEndAttack();
    m_isThrowing = false;
    // The local reference keeps the flight alive while listeners run, even if one of them clears
    // ThrowingInfo. That is also why the member is tested again below.
    const base::Ref<Weapons::ThrowingInfo> flight = ThrowingInfo;
    if (flight) {
        EventThrowingEnd.SafeInvoke(*flight);
        Battle().ThrowingManager->EventThrowEnd.SafeInvoke(*flight);
    }
    EventWeaponDropped.SafeInvoke(*this);
    if (ThrowingInfo) ThrowingInfo->DeInit();
    ThrowingInfo = nullptr;
}

}
