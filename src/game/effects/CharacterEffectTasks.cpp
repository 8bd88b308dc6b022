/*
 * Runs effects that play a task or an attack of their owner and end with it. The animation step is
 * called repeatedly: it first waits for an attack already in progress, then for a start time, then
 * starts the task and watches it until it is finished. The start time, -1 until known, is the
 * state shared between machines, and it arrives through SyncCooldownTime or the sync data. While
 * the task plays it can't be broken, so an interrupted effect must release it in OnFinished,
 * through ReactToBreak, before the owner can react to the hit.
 */
#include "game/effects/CharacterEffectTasks.h"

#include "base/DescribeWire.h"
#include "core/diagnostics/Assert.h"
#include "game/battle/targeting/DistanceHelper.h"
#include "game/characters/CharacterHelper.h"
#include "game/characters/CharacterManager.h"
#include "game/characters/locomotion/LocomotionUtils.h"
#include "game/effects/InBattle.h"

using namespace effects;
using BX::Core::Assert;

base::Ptr<CharacterTask> effects::TaskOf(const CharacterHuman& owner, std::string_view name) {
    const CharacterLocomotion& locomotion = owner.Locomotion();
    const auto task = locomotion.FindTask(locomotion.GetDesc().GetTaskIDByName(name));
    if (!task) Assert::Throw("No task " + std::string(name) + " for " + owner.ToString());
    return task;
}

void effects::RaisePriority(const CharacterHuman& owner, std::string_view taskName) {
    if (const auto task = TaskOf(owner, taskName)) task->SetPriority(CharacterTask::Priority::UltraHight);
}

// Unlike the overload that takes a name, this one skips a missing task without logging it.
void effects::RaisePriority(const CharacterHuman& owner, int32_t taskID) {
    if (const auto task = owner.Locomotion().FindTask(taskID)) task->SetPriority(CharacterTask::Priority::UltraHight);
}

void effects::StopRunToTarget(const CharacterHuman& owner, bool isResetTarget) {
    if (owner.StateController().IsRunToTarget)
        owner.Locomotion().ModeNormal->RunToTarget(false, /*hostTime*/ -1, isResetTarget);
}

void effects::ReactToBreak(const CharacterHuman& owner, FinishMode mode, base::Ptr<CharacterTask> task) {
    if (!HasAnyFlag(mode, FinishMode::BreakedAll)) return;
    // Has to come before ProcessHit, because the effect made its task unbreakable when it started
    // it, and the reaction couldn't interrupt it otherwise.
    if (task) task->SetCanBreak(true);
    owner.Locomotion().ModeNormal->ProcessHit(HasTargetFlag(mode, FinishMode::BreakedByHit));
}

void effects::ReactToBreak(const CharacterHuman& owner, FinishMode mode, base::Ptr<CharacterTask> task,
                           std::string_view noTaskError) {
    if (HasAnyFlag(mode, FinishMode::BreakedAll) && !task) {
        // The effect was interrupted before it began. The reaction to the hit also interrupts the owner's current
        // attack.
        const auto& state = *owner.Locomotion().State;
        const auto current = state.Tasks().m_curTask;
        if (!current) Assert::Throw(noTaskError);
        // A current task that isn't an attack is left alone. The task then stays null, and only
        // the hit is processed.
        if (state.IsAttack()) task = current;
    }
    ReactToBreak(owner, mode, task);
}

// ---- Effects with a single task

DESCRIBE_WIRE(CharacterEffectSingleTask::SyncData, Base<CharacterEffect::SyncData>, TaskStartTime)

ActivationFailReason CharacterEffectSingleTask::CantActivateReason(const EffectBalanceDesc& desc,
                                                                   const CharacterHuman& owner) {
    // Reasons are flags and add up, so an owner who is both knocked down and stunned reports both.
    auto reasons = CharacterEffect::CantActivateReason(desc, owner);
    if (owner.Locomotion().State->IsDustFallDown()) reasons |= ActivationFailReason::HitDrop;
    if (owner.IsStunned()) reasons |= ActivationFailReason::Stunned;
    return reasons;
}

void CharacterEffectSingleTask::Init(IConfigurationPoint& point) {
    CharacterEffect::Init(point);
    if (IsNew()) StopRunToTarget(*m_owner);
}

void CharacterEffectSingleTask::DeInit() {
    CharacterEffect::DeInit();
    m_waitTask = m_task = nullptr;
}

// Returns true while the effect still drives its owner. Without a task, the first call during an
// attack only remembers that attack, and later calls do nothing until it is finished. After that,
// TryStartTask is tried on each call until it sets m_task.
bool CharacterEffectSingleTask::ProcessAnimations() {
    if (BreakIfHit()) return false;
    if (!m_task) {
        if (!m_waitTask && m_owner->Locomotion().State->IsAttack())
            m_waitTask = m_owner->Locomotion().State->Tasks().m_curTask;
        else if (!m_waitTask || m_waitTask->IsFinished())
            TryStartTask();
        // StartTask may already have finished the effect, if its start time was too long ago.
        return !Finished();
    }
    if (!m_task->IsFinished()) return true;
    Finish(FinishMode::Normal);
    return false;
}

void CharacterEffectSingleTask::TryStartTask() {
    if (!m_waitTask && IsNew()) { // without a wait, all machines know the start time
        SyncCooldownTime(ActivationTime());
        EventCooldownStart.SafeInvoke(*this);
    } else if (IsLocalBattleLogic()) {
        // After a wait, only the machine with the battle logic picks the time. If the earlier
        // attack ends there at 101.5, that becomes TaskStartTime; a machine that learns of it at
        // 101.7 starts its task 0.2 s late and catches up in StartTask.
        SyncCooldownTime(Now());
        EventCooldownStart.SafeInvoke(*this);
    } else if (TaskStartTime == -1) {
        // The time isn't known here yet, so the next call tries again.
        return;
    }
    StartTask();
}

void CharacterEffectSingleTask::SyncCooldownTime(float cooldownStartTime) {
    // Setting TaskStartTime is also the signal to start: a machine that waits in TryStartTask goes
    // on once it is no longer -1.
    m_cooldownStartTime = TaskStartTime = cooldownStartTime;
}

CharacterTask& CharacterEffectSingleTask::EtalonTask() const { return *m_owner->Locomotion().Tasks()[TaskID()]; }

void CharacterEffectSingleTask::PlayTask(int32_t taskId) {
    CharacterLocomotion& locomotion = m_owner->Locomotion();
    locomotion.TaskDispatcher().PlayTask(*locomotion.Tasks()[taskId], /*queued*/ false);
}

void CharacterEffectSingleTask::StartTask() {
    // From here on, ProcessAnimations watches this task instead of trying to start it.
    m_task = &EtalonTask();
    PlayTask(TaskID());
    m_task->SetCanBreak(false);
    EventStartCharacterTask.SafeInvoke(*this, *m_task);
    if (!LocomotionUtils::ApplyActivateTime(*m_owner, *m_task, TaskStartTime)) Finish(FinishMode::Normal);
}

void CharacterEffectSingleTask::OnFinished(FinishMode removeMode, float finishTime) {
    // If the effect is interrupted while it still waits, the earlier attack is the one to release.
    ReactToBreak(*m_owner, removeMode, m_task ? m_task : m_waitTask, "Task and Wait time are null!");
    CharacterEffect::OnFinished(removeMode, finishTime);
}

void CharacterEffectSingleTask::CopyState(CharacterEffect::SyncData& data, EffectStateCopy copy) {
    copy(TaskStartTime, static_cast<SyncData&>(data).TaskStartTime);
}

// ---- Attacks

DESCRIBE(CharacterEffectHit::SyncData, Base<CharacterEffect::SyncData>, HitState, FirstAnimStartTime)
WIRE(CharacterEffectHit::SyncData, Base<CharacterEffect::SyncData>, base::wire::As<uint8_t>(HitState),
     FirstAnimStartTime)

void CharacterEffectHit::CopyState(CharacterEffect::SyncData& data, EffectStateCopy copy) {
    // The cast relies on the record being this effect's own SyncData.
    // CharacterEffectManager::Create checks that for data that comes with an activation.
    auto& state = static_cast<SyncData&>(data);
    copy(EffectState, state.HitState);
    copy(FirstAnimStartTime, state.FirstAnimStartTime);
}

bool CharacterEffectHit::IsNeedChangeRotateSpeed() const {
    // IsAttackEffectActive is virtual: here it means the Running state, but in
    // CharacterEffectSingleHit it means that the animation is in process.
    return DescAs<ZR_Core::HitEffectDesc>().NeedChangeRotateSpeedOnActiveAnimation && IsAttackEffectActive();
}

float CharacterEffectHit::GetRotateSpeed() const {
    return DescAs<ZR_Core::HitEffectDesc>().RotateSpeedOnActiveAnimation;
}

// Looks for a living, valid enemy who isn't robbing a house, and calls reach last, only for
// characters that pass the other tests. Reach is a plain function pointer, so a lambda passed here
// can't capture anything and gets the description and owner as arguments.
bool CharacterEffectHit::HasEnemyInReach(Reach reach, const EffectBalanceDesc& desc, const Character& owner) {
    return Battle().CharacterManager->Humans().Exists([&](const auto& human) {
        return human.Get() != &owner && human->IsAliveHuman() && !CharacterHelper::CharactersAreAlly(owner, *human) &&
               human->IsValid() && !human->StateIsRobbing() && reach(desc, owner, *human);
    });
}

bool CharacterEffectHit::IsPulsationActive(const EffectBalanceDesc& desc, const Character& owner) {
    const auto isInWeaponRange = [](const EffectBalanceDesc&, const Character& owner, const CharacterHuman& enemy) {
        constexpr float StepForward = 1; // in metres; most strikes start with it
        const auto weapon = owner.MainWeapon();
        // Without a main weapon nobody is in range. With a sector range of 2.5, enemies up to 3.5
        // away count.
        return weapon &&
               ZR_Core::Utils::DistanceHelper::Distance(owner, enemy) <= weapon->GetSectorRange() + StepForward;
    };
    return HasEnemyInReach(isInWeaponRange, desc, owner);
}

// ---- Effects with a single attack

void CharacterEffectSingleHit::Init(IConfigurationPoint& point) {
    CharacterEffectHit::Init(point);
    // Which of these tasks will be the attack is only known when it starts, so all of them are
    // prepared.
    for (const std::string_view name : GetTasksName()) RaisePriority(*m_owner, name);
    if (IsNew()) StopRunToTarget(*m_owner, NeedResetTargetOnRunToTarget());
}

void CharacterEffectSingleHit::DeInit() {
    CharacterEffectHit::DeInit();
    m_task = nullptr;
}

// The first call, in WaitRun, starts the attack if its time is known or the owner is free, and
// otherwise remembers the attack to wait for. Later calls check for a break, sit out the wait,
// start the attack if there is still none, and finish the effect when its task is over.
bool CharacterEffectSingleHit::ProcessAnimations() {
    const CharacterLocomotionHuman& locomotion = m_owner->Locomotion();
    if (EffectState == State::WaitRun) {
        if (FirstAnimStartTime != -1) {
            StartAttackTask();
        } else if (m_task || !locomotion.State->IsAttack()) {
            FirstAnimStartTime = Now();
            StartCooldown();
            StartAttackTask();
        } else if (IsWaitCurrentTask()) {
            m_waitTask = locomotion.State->Tasks().m_curTask;
        }
        EffectState = State::Running; // even if the attack itself still has to wait
        return true;
    }
    if (CheckForBreakOnStartAttackTask()) return false;
    if (m_waitTask && !m_task) {
        // A combo attack doesn't wait for the end of the previous one, only until
        // ProcessAttackBeforeCanBreakCombo returns false.
        if (IsComboAttack() ? locomotion.ModeNormal->ProcessAttackBeforeCanBreakCombo() : !m_waitTask->IsFinished())
            return true;
    }
    if (!m_task) return ProcessStartAttackTask();
    if (m_task->IsFinished()) Finish(FinishMode::Normal);
    return true;
}

bool CharacterEffectSingleHit::CheckForBreakOnStartAttackTask() { return BreakIfHit(); }

void CharacterEffectSingleHit::StartCooldown() {
    m_cooldownStartTime = Now();
    EventCooldownStart.SafeInvoke(*this);
}

bool CharacterEffectSingleHit::ProcessStartAttackTask() {
    // Raises the event once, since m_cooldownStartTime is then set. It doesn't set
    // FirstAnimStartTime itself, so the attack starts in this call or a later one, as soon as that
    // time is known.
    if (m_cooldownStartTime == -1) StartCooldown();
    if (FirstAnimStartTime != -1) StartAttackTask();
    return true;
}

bool CharacterEffectSingleHit::StartAttackTask() {
    const CharacterAction action = GetCurrentAbilityAction();
    if (IsComboAttack()) m_task = LocomotionUtils::PlayNextAttack(*m_owner, action);
    // Also the fallback for a combo that has no next attack to play. Outside a combo, a task that
    // is already in m_task is kept.
    if (!m_task) m_task = LocomotionUtils::PlayFirstAttackNow(*m_owner, action);
    return CatchUpAttackTask();
}

// Needs FirstAnimStartTime to be set, because the task is moved on to the point it would have
// reached since then.
bool CharacterEffectSingleHit::CatchUpAttackTask() {
    if (m_task) {
        m_task->SetCanBreak(false);
        EventStartCharacterTask.SafeInvoke(*this, *m_task);
        if (LocomotionUtils::ApplyActivateTime(*m_owner, *m_task, FirstAnimStartTime)) return true;
    }
    Finish(FinishMode::Normal);
    return false;
}

void CharacterEffectSingleHit::SyncCooldownTime(float cooldownStartTime) {
    FirstAnimStartTime = m_cooldownStartTime = cooldownStartTime;
}

bool CharacterEffectSingleHit::CheckForHitImmune(const Weapon& forWeapon, const PunchInfo& punchInfo) const {
    // During a fatality, only weapons marked as a fatality attack get through; the usual immunity
    // rules don't apply.
    if (TypeInfo().IsFatality()) return !forWeapon.IsFatalityAttack;
    return PlainHitImmune::CheckForHitImmune(forWeapon, punchInfo);
}

bool CharacterEffectSingleHit::IsStateAllowed(CharacterAction action, float, bool& ignoreLoopActions) const {
    ignoreLoopActions = false;
    // Keeps the owner from beginning another attack during this one, while other actions stay
    // allowed.
    return !CharacterStateControllerHuman::IsAttackAction(action);
}

void CharacterEffectSingleHit::OnFinished(FinishMode removeMode, float finishTime) {
    ReactToBreak(*m_owner, removeMode, m_task ? m_task : m_waitTask,
                 "Currect task breaked but AttackTask and WaitTask are null");
    CharacterEffectHit::OnFinished(removeMode, finishTime);
}

void CharacterEffectSingleHit::ApplySyncData(CharacterEffect::SyncData& data) {
    CharacterEffectHit::ApplySyncData(data);
    EffectState = State::WaitRun; // plays the attack from the point where it is on other machines
    // With a known start time the attack begins on the next ProcessAnimations call, so the earlier
    // attack no longer matters. Without one, the wait is kept.
    if (FirstAnimStartTime != -1) m_waitTask = nullptr;
}
