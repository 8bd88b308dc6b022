/*
 * Turns an enemy's attack into a counterattack by the owner. TryToDeflect only checks the
 * conditions and raises an event; the matching triggered method then stores the attacker, the old
 * target and the start time through OnDeflectTriggered. ProcessAnimations takes over from there,
 * starts the attack task and proposes the end once it has finished. OnFinished gives the owner the
 * old target back. A counterblow is then over, while a parry returns to NotDeflected and can
 * deflect again until its time runs out.
 */
#include "game/effects/kinds/Deflects.h"

#include "base/DescribeWire.h"
#include "core/utils/RandomUtils.h"
#include "game/battle/targeting/LockManager.h"
#include "game/characters/CharacterManager.h"
#include "game/characters/locomotion/LocomotionUtils.h"
#include "game/effects/Abilities.h"
#include "game/effects/InBattle.h"
#include "game/effects/formulas/CalculateModifier.h"

using namespace effects;

DESCRIBE_WIRE(CharacterEffectDeflect::SyncData, Base<CharacterEffectHit::SyncData>, DeflectAttackerUID, DeflectState,
              CounterStartTime, PauseDuration, Breaked, OldTargetUID)

namespace {

// Dropping the height keeps the owner upright when the other side stands higher or lower. The
// result isn't normalized: an offset of (3, 2, 4) becomes (3, 0, 4).
Vector3f HorizontalDirection(const Character& from, Vector3f to) {
    Vector3f offset = to - from.Position();
    offset.Y = 0;
    return offset;
}

base::Ref<ITarget> ToRef(base::Ptr<ITarget> target) { return base::Ref<ITarget>(target.Get()); }

}

void CharacterEffectDeflect::Init(IConfigurationPoint& point) {
    CharacterEffectHit::Init(point);
    const CharacterLocomotionHuman& locomotion = m_owner->Locomotion();
    RaisePriority(*m_owner, locomotion.TaskIDs->Ability);
    if (!CanPause()) return;
    m_subscriptions.Add(locomotion.ModeNormal->EventRobbingStart,
                        Method<&CharacterEffectDeflect::OnRobbingStart>(this));
    m_subscriptions.Add(locomotion.ModeNormal->EventRobbingHouseLeave,
                        Method<&CharacterEffectDeflect::OnRobbingHouseLeave>(this));
    // The owner may already be robbing when the effect starts. The start event has passed by then,
    // so the pause takes its first state from the owner.
    m_pause.Reset(m_owner->StateIsRobbing());
}

void CharacterEffectDeflect::DeInit() {
    EffectState = DeflectState::NotDeflected;
    m_deflectAttacker = nullptr;
    m_oldTarget = nullptr;
    m_task = nullptr;
    // The handlers are bound to this object, so they must not outlast the effect.
    m_subscriptions.Clear();
    CharacterEffectHit::DeInit();
}

// Pauses extend the effect: 5 seconds with a pause of 2 end 7 seconds after activation. A
// dispelled effect has no duration left, so IsTimeOut is true as soon as it isn't paused.
float CharacterEffectDeflect::Duration() const {
    return m_breaked ? 0 : DescAs<ZR_Core::DeflectEffectDesc>().Duration + m_pause.GetCurrentPauseDuration();
}

bool CharacterEffectDeflect::IsTimeOut() const { return IsTimeOut(Now()); }

bool CharacterEffectDeflect::IsDeflectable(const Character& target, const Character& attacker) {
    if (&target == &attacker || !attacker.StateIsAttacking()) return false;
    // A single effect on the attacker that offers ICharacterEffectUndeflected is enough to rule
    // out the deflection.
    for (const auto& effect : attacker.CharacterEffects)
        if (effect->Offers<ICharacterEffectUndeflected>()) return false;
    const auto task = attacker.Locomotion().TaskDispatcher().GetCurrentTask();
    if (!task) return false;
    const AnimMarkers& markers = task->GetMarkers();
    const float time = task->GetCurrentTime();
    const auto hasHit = [&target](base::Ptr<Weapon> weapon) {
        return weapon && weapon->HitTargets().contains(&target);
    };
    // Up to this marker, a hit that has already landed on the target doesn't matter. After it,
    // such an attack can't be deflected any more. With the marker at 0.13, a weapon that has hit
    // the target still allows a deflection at 0.10, but not at 0.20.
    if (time > markers.GetMarkerFrame("mrk_can_deflect", 0.13f) &&
        (hasHit(attacker.RightWeapon) || hasHit(attacker.LeftWeapon)))
        return false;
    // Passing either end marker closes the window, and a marker that the animation lacks is
    // skipped. With ends at 0.6 and 0.9, an attack at 0.7 is already too late.
    for (const std::string_view end : {"mrk_attack_right_end", "mrk_attack_left_end"})
        if (float frame = 0; markers.GetMarkerFrameTry(end, frame) && time > frame) return false;
    return true;
}

// Changes nothing, so derived classes can add their own conditions before they raise their event.
// EffectState moves on in OnDeflectTriggered.
bool CharacterEffectDeflect::TryToDeflect(Character& attacker, bool) {
    return EffectState == DeflectState::NotDeflected && !IsRemoteBattleLogic() &&
           !m_owner->Locomotion().State->IsDustFallDown() && !m_owner->IsStunned() && IsDeflectable(*m_owner, attacker);
}

// The caller has to pass the old target, because the lock at the end replaces the owner's current
// one. If the owner was already aiming at the attacker, the lock stays as it is.
void CharacterEffectDeflect::OnDeflectTriggered(Character& attacker, base::Ref<ITarget> oldTarget, float time) {
    m_deflectAttacker = &attacker;
    m_oldTarget = std::move(oldTarget);
    CounterStartTime = time;
    EffectState = DeflectState::DeflectedWait;
    m_owner->SetDirection(HorizontalDirection(*m_owner, attacker.Position()));
    if (m_oldTarget != &attacker) Lock(base::Ref<ITarget>(&attacker));
}

void CharacterEffectDeflect::Lock(const base::Ref<ITarget>& target) {
    if (Session().CanSetTarget(*m_owner, target.Get())) Battle().LockManager->Lock(*m_owner, target);
}

// Does nothing if no attack was deflected, if the old target was the attacker itself, or if the
// session no longer allows that target. It reads m_oldTarget and m_deflectAttacker, so call it
// before they are cleared.
void CharacterEffectDeflect::RestorePreviousTarget() {
    if (!m_oldTarget || m_oldTarget == m_deflectAttacker.Get() || !Session().CanSetTarget(*m_owner, m_oldTarget.Get()))
        return;
    m_owner->SetDirection(HorizontalDirection(*m_owner, m_oldTarget->Position()));
    Battle().LockManager->Lock(*m_owner, m_oldTarget);
}

// Returns true while the counterattack occupies the owner. Both waiting states try to start it
// once; if there is no task or the start time can't be applied, control reaches Finish below.
bool CharacterEffectDeflect::ProcessAnimations() {
    if (m_pause.IsPaused) return false;
    switch (EffectState) {
    case DeflectState::NotDeflected: return false;
    case DeflectState::DeflectedWait:
    case DeflectState::DeflectedWaitRestore:
        m_task = LocomotionUtils::PlayFirstAttackNow(*m_owner, CharacterAction::Ability);
        if (m_task) {
            EventStartCharacterTask.SafeInvoke(*this, *m_task);
            // The task is aligned with the shared CounterStartTime, not with the moment at which
            // this machine gets to play it.
            if (LocomotionUtils::ApplyActivateTime(*m_owner, *m_task, CounterStartTime)) {
                EffectState = DeflectState::DeflectedRunning;
                return true;
            }
        }
        break;
    case DeflectState::DeflectedRunning:
        // If BreakIfHit returns true, this reports that no animation is running and leaves without
        // proposing a normal end.
        if (!m_task->IsFinished()) return !BreakIfHit();
        break;
    default: throw base::InvalidOperationException("Unknown EffectState " + base::EnumText(EffectState));
    }
    Finish(FinishMode::Normal);
    return false;
}

bool CharacterEffectDeflect::IsStateAllowed(CharacterAction, float, bool& ignoreLoopActions) const {
    ignoreLoopActions = false;
    return !(IsAttackEffectActive() && AnimationInProcess());
}

// The immunity covers the running counterattack only. In the waiting states this effect doesn't
// protect the owner yet.
bool CharacterEffectDeflect::CheckForHitImmune(const Weapon& forWeapon, const PunchInfo& punchInfo) const {
    return IsAttackEffectActive() && PlainHitImmune::CheckForHitImmune(forWeapon, punchInfo);
}

// There are three ways through. A normal end goes on to the base class, and a hit first stops the
// counterattack. Any other break only sets m_breaked and returns, so the effect stays in place.
// For a dispelled counterblow that is still waiting, the next unpaused Tick sees a duration of 0
// and calls Finish, which leads back here with a normal mode.
void CharacterEffectDeflect::OnFinished(FinishMode removeMode, float finishTime) {
    if (!HasAnyFlag(removeMode, FinishMode::BreakedAll)) {
        // The postponed end arrives as a normal one, so the real reason is added again for the
        // base class.
        if (m_breaked) removeMode |= FinishMode::BreakedByDispel;
    } else if (HasTargetFlag(removeMode, FinishMode::BreakedByHit)) {
        if (m_task) {
            // The task must be breakable and finished before the forced hit below is processed.
            m_task->SetCanBreak(true);
            if (!m_task->IsFinished()) m_task->Finish();
        }
        m_owner->Locomotion().ModeNormal->ProcessHit(/*forced*/ true);
    } else {
        m_breaked = true; // dispelled: its duration is now 0, so it ends once no counterattack is running
        return;
    }
    CharacterEffectHit::OnFinished(removeMode, finishTime);
}

base::Ref<CharacterEffect::SyncData> CharacterEffectDeflect::ToSyncData() {
    auto data = CharacterEffectHit::ToSyncData();
    // The cast requires that the base class returns an object of this class's SyncData. UIDs
    // without a character or target keep their default, NoUID.
    auto& deflect = static_cast<SyncData&>(*data);
    if (m_deflectAttacker) deflect.DeflectAttackerUID = m_deflectAttacker->UID();
    if (m_oldTarget) deflect.OldTargetUID = m_oldTarget->UID();
    deflect.DeflectState = EffectState;
    deflect.CounterStartTime = CounterStartTime;
    deflect.PauseDuration = m_pause.PauseDuration;
    deflect.Breaked = m_breaked;
    return data;
}

// The receiving machine has no m_task yet, and ProcessAnimations uses m_task unchecked in
// DeflectedRunning. That state must therefore not be taken over as it is.
void CharacterEffectDeflect::ApplySyncData(CharacterEffect::SyncData& data) {
    CharacterEffectHit::ApplySyncData(data);
    const auto& deflect = static_cast<SyncData&>(data);
    EffectState = deflect.DeflectState;
    CounterStartTime = deflect.CounterStartTime;
    m_pause.PauseDuration = deflect.PauseDuration;
    m_breaked = deflect.Breaked;
    if (EffectState != DeflectState::DeflectedWait && EffectState != DeflectState::DeflectedRunning) return;
    // A running counterattack still has to be started on this machine.
    if (EffectState == DeflectState::DeflectedRunning) EffectState = DeflectState::DeflectedWaitRestore;
    m_oldTarget = ToRef(Battle().TargetController->TryGetUidTarget(deflect.OldTargetUID));
    // The attacker may have left in the meantime.
    m_deflectAttacker = Battle().CharacterManager->TryGetCharacterHuman(deflect.DeflectAttackerUID);
    // Without the attacker, only the turn and the lock are skipped. The state stays, so the
    // counterattack is still shown.
    if (!m_deflectAttacker) return;
    m_owner->SetDirection(HorizontalDirection(*m_owner, m_deflectAttacker->Position()));
    Lock(ToRef(m_deflectAttacker));
}

// ---- Counterblow

void CharacterEffectCounterblow::Init(IConfigurationPoint& point) {
    CharacterEffectDeflect::Init(point);
    m_damagePower = DescAs<ZR_Core::CounterblowEffectDesc>().DamagePower;
}

void CharacterEffectCounterblow::DeInit() {
    CharacterEffectDeflect::DeInit();
    m_attackers.Clear();
    m_cooldownStartTime = 0;
}

void CharacterEffectCounterblow::Tick() {
    // Time can only run out before a deflection. A counterattack that was triggered at the last
    // moment still plays, and ProcessAnimations ends the effect.
    if (EffectState == DeflectState::NotDeflected && IsTimeOut()) Finish(FinishMode::Normal);
}

bool CharacterEffectCounterblow::ProcessAnimations() {
    if (EffectState == DeflectState::NotDeflected && !IsPaused() && IsLocalBattleLogic()) RecordAttackers();
    return CharacterEffectDeflect::ProcessAnimations();
}

/// Only attacks that are already running when the owner presses attack can be countered. Remembers these attacks until
/// they end.
void CharacterEffectCounterblow::RecordAttackers() {
    const auto* next = m_owner->ComboController().GetNextAction();
    const int32_t input = next && next->m_input ? next->m_input->m_input : -1;
    // The value -1 means that no input is pending. Abilities and super abilities don't count as
    // pressing attack.
    if (input >= 0 && input != static_cast<int32_t>(CharacterAction::Ability) &&
        input != static_cast<int32_t>(CharacterAction::SuperAbility)) {
        // The list is rebuilt on each call while the input is pending. If enemy 7 is attacking
        // during that time and enemy 8 starts after the input is gone, only the attack of enemy 7
        // can be countered.
        m_attackers.Clear();
        // IsDeflectable returns false without a current task, so no null task gets into the list
        // and the loop below can use the tasks unchecked. It also excludes the owner.
        for (const auto& human : Battle().CharacterManager->Humans())
            if (human->Alive && IsDeflectable(*m_owner, *human))
                m_attackers.Set(human->UID(), human->Locomotion().TaskDispatcher().GetCurrentTask());
        return;
    }
    // The finished attacks are collected first, so that the dictionary doesn't change while the
    // loop walks through it.
    BXList<uint32_t> finished;
    for (const auto& [uid, task] : m_attackers)
        if (task->IsFinished()) finished.Add(uid);
    for (const uint32_t uid : finished) m_attackers.Remove(uid);
}

void CharacterEffectCounterblow::OverlapByOtherEffect() {
    // An earlier press of attack no longer counts after the overlap; the owner has to press again.
    // A counterattack that was already triggered isn't affected.
    if (EffectState == DeflectState::NotDeflected) m_attackers.Clear();
}

bool CharacterEffectCounterblow::TryToDeflect(Character& attacker, bool isAbilityAttack) {
    if (isAbilityAttack || !CharacterEffectDeflect::TryToDeflect(attacker, isAbilityAttack) ||
        !m_attackers.ContainsKey(attacker.UID()))
        return false;
    // Sends the current target along while it is still the old one, since the lock on the attacker
    // follows later.
    m_owner->EventMPCounterblowTriggered.SafeInvoke(*this, attacker, m_owner->Target().Get(), *m_owner);
    return true;
}

void CharacterEffectCounterblow::OnCounterblowTriggered(Character& attacker, base::Ref<ITarget> oldTarget,
                                                        CharacterHuman&, float time) {
    m_attackers.Clear();
    OnDeflectTriggered(attacker, std::move(oldTarget), time);
}

void CharacterEffectCounterblow::OnFinished(FinishMode removeMode, float finishTime) {
    RestorePreviousTarget();
    // The cooldown counts from the end of the effect, not from its activation.
    CharacterEffectExtensions::CooldownStart(*this, finishTime);
    CharacterEffectDeflect::OnFinished(removeMode, finishTime);
}

HitChange CharacterEffectCounterblow::HitChanges() const {
    using enum HitChange;
    return IsAttackEffectActive() ? ReplaceBlockingAnimation | BlockDamageReductionIgnored : HitChange{};
}

// ---- Parry

void CharacterEffectParry::Init(IConfigurationPoint& point) {
    CharacterEffectDeflect::Init(point);
    // An effect that isn't new, such as one restored from sync data, doesn't get the guaranteed
    // time again.
    if (IsNew()) m_guaranteedTimeLeft = DescAs<ZR_Core::ParryEffectDesc>().GuaranteedParryTime;
}

void CharacterEffectParry::Tick() {
    if (m_guaranteedTimeLeft > 0) m_guaranteedTimeLeft -= TimeManager::DeltaTime;
    if (EffectState == DeflectState::NotDeflected && IsTimeOut()) Finish(FinishMode::Normal);
}

bool CharacterEffectParry::TryToDeflect(Character& attacker, bool isAbilityAttack) {
    if (!CharacterEffectDeflect::TryToDeflect(attacker, isAbilityAttack)) return false;
    // Each parry stuns, so the chance to stun is the chance to parry.
    const double chance =
        WithLimitedBonus(DescAs<ZR_Core::ParryEffectDesc>().StunChancePercentage / 100.0, GetBonusPower());
    // The roll must be below the chance: at 0.4, a roll of 0.39 parries and 0.40 doesn't. During
    // the guaranteed time there is no roll at all.
    if (m_guaranteedTimeLeft <= 0 && BX::Core::RandomUtils::GetRandomNumber(0.0, 1.0) >= chance) return false;
    m_owner->EventMPParryTriggered.SafeInvoke(*this, attacker, m_owner->Target().Get(), *m_owner);
    return true;
}

void CharacterEffectParry::OnParryTriggered(Character& attacker, base::Ref<ITarget> oldTarget, CharacterHuman&,
                                            float activateTime) {
    OnDeflectTriggered(attacker, std::move(oldTarget), activateTime);
    // The guarantee is used up by the first parry, even if some of its time is left. Later attacks
    // depend on the roll.
    m_guaranteedTimeLeft = 0;
    // CounterStartTime was set by OnDeflectTriggered above, so the stun and the counterattack
    // share one start time.
    Cast(DescAs<ZR_Core::ParryEffectDesc>().StunParryDesc, attacker.UID(), CounterStartTime);
}

void CharacterEffectParry::OnFinished(FinishMode removeMode, float finishTime) {
    RestorePreviousTarget();
    m_oldTarget = nullptr;
    m_deflectAttacker = nullptr;
    // Each counterattack ends with this call, but the parry continues until its time is over. Now() is already later
    // than the time at which the end was decided, so this uses `finishTime`.
    const bool isOver = IsTimeOut(finishTime) || HasAnyFlag(removeMode, FinishMode::BreakedAll);
    // With an activation at 10 and a duration of 5, a counterattack that ends at 13 skips this
    // call and the effect lives on; one that ends at 15.2 ends the effect too. The base class may
    // still have to stop m_task after a hit, so the task is cleared only afterwards.
    if (isOver) CharacterEffectDeflect::OnFinished(removeMode, finishTime);
    m_task = nullptr;
    EffectState = DeflectState::NotDeflected;
}
