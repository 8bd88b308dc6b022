/*
 * Plays an ability as three attack tasks on its owner. ProcessAnimations moves from the start
 * attack to the loop and then to the end attack as time passes. The timing hangs on
 * FirstAnimStartTime, so a machine that comes in late can work out in Begin which attack should be
 * playing and how far along it is. If an attack can't be played, EffectState returns to WaitRun
 * and a later ProcessAnimations runs Begin again. The ram adds wall checks, steering and a record
 * of the enemies it has hit, while the whirligig adds its own rules for blocks and immunity.
 */
#include "game/effects/kinds/MultiHits.h"

#include "base/DescribeWire.h"
#include "game/battle/targeting/LockManager.h"
#include "game/characters/CharacterHuman.h"
#include "game/characters/locomotion/LocomotionUtils.h"
#include "game/effects/InBattle.h"

using namespace effects;

DESCRIBE_WIRE(CharacterEffectThreeHitWithLoop::SyncData, Base<CharacterEffectHit::SyncData>, CooldownStartTime)

// ---- Attacks with a start, a loop and an end

void CharacterEffectThreeHitWithLoop::Init(IConfigurationPoint& point) {
    CharacterEffectHit::Init(point);
    // The tasks are looked up by name before they are played, so they already resist interruption
    // when they start. ReleaseTasks makes the played ones breakable again.
    for (const std::string_view name : {GetTaskNames().Start, GetTaskNames().Loop, GetTaskNames().End})
        if (const auto task = TaskOf(*m_owner, name)) {
            task->SetPriority(CharacterTask::Priority::UltraHight);
            task->SetCanBreak(false);
        }
    // This is the zero point for EndTime and the catch-up functions. SyncCooldownTime moves it for
    // effects that wait for an earlier attack.
    FirstAnimStartTime = ActivationTime();
    if (IsNew()) StopRunToTarget(*m_owner);
    m_subscriptions.Add(m_owner->Locomotion().EventLoopTaskLooped,
                        Method<&CharacterEffectThreeHitWithLoop::OnLoopTaskLooped>(this));
}

void CharacterEffectThreeHitWithLoop::DeInit() {
    m_subscriptions.Clear();
    CharacterEffectHit::DeInit();
}

// m_startTask stays set after the start attack has finished, so this holds from the first attack
// through the loop until the end attack is over. It is false during the wait for an earlier
// attack, which keeps DamagePower at 0 then.
bool CharacterEffectThreeHitWithLoop::IsAttackEffectActive() const {
    return m_startTask && !(m_endTask && IsOver(*m_endTask));
}

/// A task that hasn't started yet isn't over.
bool CharacterEffectThreeHitWithLoop::IsOver(const CharacterTask& task) const {
    // A queued task also counts as finished, so the dispatcher's next task has to be ruled out.
    return task.IsFinished() && m_owner->Locomotion().TaskDispatcher().GetNextTask().Get() != &task;
}

// Advances the attack by at most one stage per call and returns true while the effect still needs
// the owner's animations. The task pointers record the progress: a null m_loopTask means that the
// loop hasn't been queued yet, and a null m_endTask means the same for the end attack.
bool CharacterEffectThreeHitWithLoop::ProcessAnimations() {
    if (!Finished() && IsAnyFinish(Session().SessionState())) Finish(FinishMode::Normal); // winners cheer instead
    if (Finished()) return false;
    auto& mode = *m_owner->Locomotion().ModeNormal;
    if (EffectState != State::Running) {
        Begin();
        return true;
    }
    if (StartAfterCurrentAttackTask()) {
        if (BreakIfHit()) return false;
        // The earlier attack keeps playing until it reaches the point where a combo may continue.
        // The owner can still be hit out of the effect until then.
        if (m_waitTask && mode.ProcessAttackBeforeCanBreakCombo()) return true;
        m_waitTask = nullptr;
        if (!m_startTask) {
            BeginAfterWait();
            return true;
        }
    }
    if (IsBreakableNow() && BreakIfHit()) return true; // the effect has ended, so the result doesn't matter
    // Holds the loop back while the start attack is before its combo point. A start attack that
    // has already finished doesn't hold it back.
    if (IsInStartTask() && mode.ProcessAttackBeforeCanBreakCombo()) return true;
    if (!m_loopTask) {
        m_loopTask = LocomotionUtils::PlayNextAttack(*m_owner, GetCurrentAbilityAction());
        if (!m_loopTask) return ResumeWaiting();
        EventStartCharacterTask.SafeInvoke(*this, *m_loopTask);
    }
    // A value of -1 means that the cooldown hasn't begun. After a wait, BeginAfterWait has already
    // started it, so this applies to effects that began at once. Elsewhere the time arrives
    // through SyncCooldownTime.
    if (m_cooldownStartTime == -1 && IsLocalBattleLogic()) StartCooldown();
    // The loop lasts until EndTime, which counts from the beginning of the start attack. With a
    // start at 10 and a Duration of 4, the end attack is due at 14, however long the start attack
    // took. A loop that is played only once may lead to the end attack sooner.
    if (Now() < EndTime() && !(CombineAttacksIntoSingleOne() && IsOver(*m_loopTask))) return true;
    return PlayEndAttack();
}

/// Plays the attacks from the start, or from the point where they are on other machines.
void CharacterEffectThreeHitWithLoop::Begin() {
    CharacterLocomotionHuman& locomotion = m_owner->Locomotion();
    const auto current = locomotion.ModeNormal->GetCurTask();
    const auto [start, loop, end] = GetTaskNames();
    // If the same attacks are still playing, ends them. The next tick starts them again.
    if (current && (current->GetName() == start || current->GetName() == loop || current->GetName() == end)) {
        m_owner->ComboController().Reset(/*isPenalty*/ false);
        current->Finish();
        LocomotionUtils::PlayTask(*m_owner, locomotion.TaskIDs->Stand, /*queued*/ false);
        // EffectState isn't Running yet, and that is what leads the next call back into Begin.
        return;
    }
    EffectState = State::Running;
    // Waits only if the cooldown is still unset. An effect restored with a cooldown time has its
    // attacks under way already, so it goes straight to catching up.
    if (m_cooldownStartTime == -1 && StartAfterCurrentAttackTask() && !m_startTask && locomotion.State->IsAttack()) {
        m_waitTask = current;
        return;
    }
    m_startTask = LocomotionUtils::PlayFirstAttackNow(*m_owner, GetCurrentAbilityAction());
    if (!m_startTask) {
        ResumeWaiting();
        return;
    }
    // Tries the attacks in order and stops at the first one that should still be playing. If even
    // the end attack would be over by now, the whole effect finishes.
    if (CatchUp(*m_startTask, FirstAnimStartTime) || CatchUpLoop()) return;
    if (m_loopTask) m_loopTask->Finish();
    if (!CatchUpEnd()) Finish(FinishMode::Normal);
}

// Runs once the earlier attack has let go. The result of CatchUp can be ignored: if the start
// attack would be over, it is finished there, and the next ProcessAnimations goes on to the loop.
void CharacterEffectThreeHitWithLoop::BeginAfterWait() {
    m_startTask = LocomotionUtils::PlayFirstAttackNow(*m_owner, GetCurrentAbilityAction());
    if (!m_startTask) {
        ResumeWaiting();
        return;
    }
    if (IsLocalBattleLogic()) StartCooldown();
    CatchUp(*m_startTask, FirstAnimStartTime);
}

// Queues the end attack on the first call and then waits for it. IsOver doesn't count a queued
// task as over, so the effect can't finish before the end attack has had its turn.
bool CharacterEffectThreeHitWithLoop::PlayEndAttack() {
    if (!m_endTask) {
        m_endTask = LocomotionUtils::PlayNextAttack(*m_owner, GetCurrentAbilityAction());
        if (!m_endTask) return ResumeWaiting();
        EventStartCharacterTask.SafeInvoke(*this, *m_endTask);
    }
    if (!IsOver(*m_endTask)) return true;
    Finish(FinishMode::Normal);
    return false;
}

/// Makes the effect try again at the next tick.
bool CharacterEffectThreeHitWithLoop::ResumeWaiting() {
    // The start, loop and end tasks stay stored. Begin replaces the first, and the catch-up
    // functions reuse the other two. The result is true so that ProcessAnimations can return it
    // directly.
    m_waitTask = nullptr;
    EffectState = State::WaitRun;
    return true;
}

void CharacterEffectThreeHitWithLoop::Restart(const std::string& reason) {
    Log("Restart: " + reason + OwnerAnimationTaskLog());
    ResumeWaiting();
}

void CharacterEffectThreeHitWithLoop::StartCooldown() {
    // Set before the event, so that listeners find the new time in place.
    m_cooldownStartTime = Now();
    EventCooldownStart.SafeInvoke(*this);
}

void CharacterEffectThreeHitWithLoop::SyncCooldownTime(float cooldownStartTime) {
    m_cooldownStartTime = cooldownStartTime;
    // After a wait, the cooldown begins together with the start attack, so its time is also the
    // start time of the attacks. Other effects begin their cooldown only around the loop and must
    // keep ActivationTime here.
    if (StartAfterCurrentAttackTask()) FirstAnimStartTime = cooldownStartTime;
}

/// Makes the task end as if it had started at `activateTime`. If it would be over now, finishes it and returns false.
bool CharacterEffectThreeHitWithLoop::CatchUp(CharacterTask& task, float activateTime) {
    // The event is raised only for a task that really goes on playing, so listeners don't hear of
    // attacks that are skipped.
    if (LocomotionUtils::ApplyActivateTime(*m_owner, task, activateTime)) {
        EventStartCharacterTask.SafeInvoke(*this, task);
        return true;
    }
    task.Finish();
    return false;
}

bool CharacterEffectThreeHitWithLoop::CatchUpLoop() {
    if (!m_loopTask) m_loopTask = LocomotionUtils::PlayNextAttack(*m_owner, GetCurrentAbilityAction());
    if (!m_loopTask) return false;
    // The loop follows directly on the start attack. Begin calls this only with a start task, so
    // m_startTask isn't null.
    float activateTime = FirstAnimStartTime + m_startTask->Length();
    if (!CombineAttacksIntoSingleOne()) {
        if (Now() >= EndTime()) {
            m_loopTask->Finish();
            return false;
        }
        const float length = m_loopTask->Length();
        // Skips the whole loops that have already passed. If the first loop began at 11, each
        // lasts 0.5 and it is now 12.3, then 1.3 / 0.5 is cut to 2 and the current loop began at
        // 12. Without this step, CatchUp would take the loop for finished after its first round.
        activateTime += length * std::trunc((Now() - activateTime) / length);
    }
    return CatchUp(*m_loopTask, activateTime);
}

bool CharacterEffectThreeHitWithLoop::CatchUpEnd() {
    if (!m_endTask) m_endTask = LocomotionUtils::PlayNextAttack(*m_owner, GetCurrentAbilityAction());
    return m_endTask && CatchUp(*m_endTask, EndTime());
}

void CharacterEffectThreeHitWithLoop::OnLoopTaskLooped(CharacterHuman&, CharacterTask& task) {
    // The event comes for the owner's looping tasks in general, so others are ignored. Once the
    // end attack is queued, no further loop may be queued.
    if (m_loopTask != &task || m_endTask) return;
    if (CombineAttacksIntoSingleOne())
        task.Finish(); // play it only once
    else
        m_owner->Locomotion().ModeNormal->QueueLoop();
}

// Stuns get through at any stage, and so does any hit during the wait. Otherwise a hit gets
// through only if the effect is breakable now and the weapon causes a hit reaction. For the ram
// this means during the start attack, but not during the loop.
bool CharacterEffectThreeHitWithLoop::CheckForHitImmune(const Weapon& forWeapon, const PunchInfo& punchInfo) const {
    if (punchInfo.HasStunEffect() || m_waitTask) return false;
    return !IsBreakableNow() || !forWeapon.HasAbilityHitReaction();
}

bool CharacterEffectThreeHitWithLoop::IsStateAllowed(CharacterAction action, float, bool& ignoreLoopActions) const {
    ignoreLoopActions = false;
    return !CharacterStateControllerHuman::IsAttackAction(action);
}

void CharacterEffectThreeHitWithLoop::OnFinished(FinishMode removeMode, float finishTime) {
    m_owner->ComboController().ForceReset(/*isPenalty*/ false);
    // Must come before ReactToBreak, so that the attacks can be broken by the time the owner
    // reacts.
    ReleaseTasks();
    ReactToBreak(*m_owner, removeMode, /*task*/ nullptr);
    EffectState = State::WaitRun;
    CharacterEffectHit::OnFinished(removeMode, finishTime);
}

void CharacterEffectThreeHitWithLoop::ReleaseTasks() {
    if (m_loopTask && !m_loopTask->IsFinished()) m_owner->ComboController().Reset(/*isPenalty*/ false);
    for (const auto& task : {m_endTask, m_loopTask, m_startTask})
        if (task) {
            task->SetPriority(CharacterTask::Priority::Low);
            task->SetCanBreak(true);
        }
    // Init didn't raise the priority of the earlier attack, so there is none to lower here.
    if (m_waitTask) m_waitTask->SetCanBreak(true);
}

void CharacterEffectThreeHitWithLoop::Tick() {
    if (ShouldSyncRotation()) SyncRotation();
}

// The side that runs the battle logic raises an event at fixed intervals, and the other side turns
// its owner smoothly towards the last direction received.
void CharacterEffectThreeHitWithLoop::SyncRotation() {
    if (!IsRemoteBattleLogic()) {
        m_rotationSyncTimeLeft -= TimeManager::DeltaTime;
        if (m_rotationSyncTimeLeft > 0) return;
        m_rotationSyncTimeLeft = LoopDesc().RotationSyncTime;
        EventSyncRotation.SafeInvoke(*this);
    } else if (SyncDirection) {
        const Quaternion targetRotation = Quaternion::LookRotation(*SyncDirection);
        // Without an earlier smoothed rotation, the first direction is taken over at once instead
        // of being turned to.
        const Quaternion currentRotation = m_smoothedRotation.value_or(targetRotation);
        // The turn is faster the further the owner lags behind. With a base speed of 90, a
        // coefficient of 5 and an angle of 20, the speed is 190, which is 3.8 in a frame of 0.02
        // seconds. The base speed lets small angles close completely.
        const float speed = LoopDesc().RotationSmoothBaseSpeed +
                            Quaternion::Angle(currentRotation, targetRotation) * LoopDesc().RotationSmoothLerpCoeff;
        m_smoothedRotation = Quaternion::RotateTowards(currentRotation, targetRotation, speed * TimeManager::DeltaTime);
        m_owner->SetRotation(*m_smoothedRotation);
    }
}

std::string CharacterEffectThreeHitWithLoop::OwnerAnimationTaskLog() const {
    const DispatcherTasks& tasks = m_owner->Locomotion().State->Tasks();
    const CharacterTaskDispatcher& dispatcher = m_owner->Locomotion().TaskDispatcher();
    const auto nameOf = [](base::Ptr<CharacterTask> task) { return task ? task->GetName() : std::string("None"); };
    return " Task: " + nameOf(tasks.m_curTask) + " Next task: " + nameOf(tasks.m_nextTask) +
           " Disp task: " + nameOf(dispatcher.GetCurrentTask()) +
           " Disp next task: " + nameOf(dispatcher.GetNextTask());
}

void CharacterEffectThreeHitWithLoop::CopyState(CharacterEffect::SyncData& data, EffectStateCopy copy) {
    CharacterEffectHit::CopyState(data, copy);
    copy(m_cooldownStartTime, static_cast<SyncData&>(data).CooldownStartTime);
}

void CharacterEffectThreeHitWithLoop::ApplySyncData(CharacterEffect::SyncData& data) {
    CharacterEffectHit::ApplySyncData(data);
    EffectState = State::WaitRun; // Begin continues the attack
}

// ---- Ram

void CharacterEffectRam::Init(IConfigurationPoint& point) {
    CharacterEffectThreeHitWithLoop::Init(point);
    m_damagePower = RamDesc().DamagePower;
    m_subscriptions.Add(m_owner->EventCharacterPunch, Method<&CharacterEffectRam::OnCharacterPunch>(this));
    INavMeshAgent& agent = *m_owner->NavMeshAgent;
    agent.SetAvoidancePriority(agent.AvoidancePriority() - 1); // others make way
    // The amount is stored because DeInit can't derive it from the enlarged radius. A radius of
    // 0.4 grows by 0.2 to 0.6, and half of 0.6 would be 0.3.
    m_addedAgentRadius = agent.Radius() * 0.5f;
    agent.SetRadius(agent.Radius() + m_addedAgentRadius);
}

void CharacterEffectRam::DeInit() {
    INavMeshAgent& agent = *m_owner->NavMeshAgent;
    agent.SetRadius(agent.Radius() - m_addedAgentRadius);
    agent.SetAvoidancePriority(agent.AvoidancePriority() + 1);
    // These are the ram's own subscriptions. The base class keeps a separate private set and
    // clears it in its own DeInit.
    m_subscriptions.Clear();
    m_damagedTargets.Clear();
    CharacterEffectThreeHitWithLoop::DeInit();
}

void CharacterEffectRam::Tick() {
    CharacterEffectThreeHitWithLoop::Tick();
    // Walls only matter during the loop. The start and end attacks may move the owner more slowly
    // than the charge speed.
    if (m_loopTask && !m_loopTask->IsFinished() && !m_endTask) StopAtWall();
}

// Ends the charge only if two signs agree: the owner moved less than expected since the last tick,
// and the ray test reports a wall. With a speed of 8, a frame of 0.02 seconds and a factor of 1,
// 0.16 is expected, so a step of 0.05 counts as stuck. The first tick has no earlier position and
// never counts. If RaycastCharacterWalls isn't set, walls don't end the charge.
void CharacterEffectRam::StopAtWall() {
    const Vector3f position = m_owner->Position();
    const float expected = RamDesc().TargetMoveSpeed * TimeManager::DeltaTime * m_owner->Locomotion().MovementSpeed();
    const bool isStuck = m_lastPos && Vector3f::Distance(position, *m_lastPos) < expected;
    m_lastPos = position;
    if (!isStuck || !Character::RaycastCharacterWalls ||
        !Character::RaycastCharacterWalls(*m_owner, RamDesc().WallAngleForBreak))
        return;
    PunchInfo bump = NewHit(PunchType::Default, m_owner, /*damage*/ 0);
    m_owner->CallEventMPTakeHit(bump);
    Finish(FinishMode::BreakedByAbility);
}

// Records each enemy at its first punch. From then on GetResultMultiplier, CanApplyShock and
// IsCanSelectTarget treat that enemy as done with.
void CharacterEffectRam::OnCharacterPunch(Character&, Character& enemy, PunchInfo&) {
    if (!HasDamaged(enemy)) {
        TurnAside(enemy);
        m_damagedTargets.Add(&enemy);
    } else if (!static_cast<CharacterHuman&>(enemy).Locomotion().State->IsDustFallDown()) {
        TurnAside(enemy); // who is still standing
    }
    // Lets go of an enemy that has been hit, so that the charge can go on to others. Under forced
    // automatic attacks the lock has to stay.
    if (m_owner->Target() == &enemy && !m_owner->Locomotion().ModeNormal->ForceAutoAttack())
        Battle().LockManager->UnLock(*m_owner, /*resetRunToTarget*/ true);
}

// Turns the enemy towards the side that the charge passes on. If the owner faces (0, 0, 1) and the
// enemy lies towards (0.6, 0, 0.8), the difference is (-0.6, 0, 0.2), so the enemy looks left and
// slightly forward. An enemy exactly ahead gives a zero difference and keeps its direction.
void CharacterEffectRam::TurnAside(Character& enemy) const {
    Vector3f direction = m_owner->Direction().normalized() - (enemy.Position() - m_owner->Position()).normalized();
    direction.Y = 0; // keeps the enemy upright on slopes
    if (Mathf::IsNearZero(direction.sqrMagnitude())) return;
    enemy.SetDirection(direction.normalized());
    enemy.TargetDirection = direction.normalized();
}

bool CharacterEffectRam::HasDamaged(const ITarget& target) const {
    return m_damagedTargets.Exists([&](const auto& damaged) { return damaged == &target; });
}

// The angle counts to each side, so 60 covers a sector of 120 in total. Height is left out of the
// offset.
bool CharacterEffectRam::IsTargetInSector(const Character& owner, const ITarget& target, float angle) {
    Vector3f offset = target.Position() - owner.Position();
    offset.Y = 0;
    return Vector3f::Angle(owner.Direction(), offset) <= angle;
}

bool CharacterEffectRam::IsCanSelectTarget(const ITarget& target) const {
    return !IsAttackEffectActive() ||
           (!HasDamaged(target) && IsTargetInSector(*m_owner, target, RamDesc().SelectTargetSectorAngle));
}

// Chooses where the charge heads: first the movement input, then the current target, then a newly
// found one. Once the end attack is queued, none of these apply and the owner keeps its direction
// until that attack is over.
base::Ref<ITarget> CharacterEffectRam::TryFoundDirectionTarget(Vector3f& effectTargetDir) {
    if (IsRemoteBattleLogic() && m_smoothedRotation) {
        effectTargetDir = Vector3f::zero; // SyncRotation turns the owner
        return nullptr;
    }
    const base::Ref<ITarget>& target = m_owner->Target();
    if (!m_endTask || IsOver(*m_endTask)) {
        const CharacterStateControllerHuman& input = m_owner->StateController();
        if (!Mathf::IsNearZero(input.StateMoveX()) || !Mathf::IsNearZero(input.StateMoveY())) {
            // The two input axes lie on the ground plane, so the second one becomes Z.
            effectTargetDir = Vector3f(input.StateMoveX(), 0, input.StateMoveY()).normalized();
            return target;
        }
        if (target && target->IsValid()) {
            effectTargetDir = m_owner->GetTargetPos() - m_owner->Position();
            effectTargetDir.Y = 0;
            effectTargetDir.Normalize();
            return target;
        }
        if (const auto found =
                m_owner->Locomotion().ModeNormal->TryFoundDirectionTarget(/*isFirstSearch*/ true, effectTargetDir))
            return found;
    }
    effectTargetDir = m_owner->Direction();
    return target;
}

bool CharacterEffectRam::IsNeedChangeRotateSpeed() const {
    return IsAttackEffectActive() || CharacterEffectThreeHitWithLoop::IsNeedChangeRotateSpeed();
}

float CharacterEffectRam::GetRotateSpeed() const {
    return IsAttackEffectActive() ? RamDesc().LoopAnimationRotateSpeed
                                  : CharacterEffectThreeHitWithLoop::GetRotateSpeed();
}

float CharacterEffectRam::GetResultMultiplier(base::Ptr<const ITarget> target) const {
    // An enemy that is already recorded takes no further damage from this charge. A null target
    // keeps the full multiplier.
    return target && HasDamaged(*target) ? 0 : 1;
}

bool CharacterEffectRam::CanApplyShock(const Character& target) const { return !HasDamaged(target); }

HitChange CharacterEffectRam::HitChanges() const {
    using enum HitChange;
    return IsAttackEffectActive() ? BlockIgnored | AlwaysShockWhenNotBlocked | BlockDamageReductionIgnored
                                  : BlockIgnored;
}

// ---- Whirligig

void CharacterEffectWhirligigBase::Init(IConfigurationPoint& point) {
    CharacterEffectThreeHitWithLoop::Init(point);
    m_damagePower = DescAs<ZR_Core::WhirligigEffectDesc>().DamagePower;
}

bool CharacterEffectWhirligigBase::CheckForHitImmune(const Weapon& forWeapon, const PunchInfo& punchInfo) const {
    // During a fatality only another fatality attack gets through. The base check is skipped, so
    // even a stun doesn't.
    if (TypeInfo().IsFatality()) return !forWeapon.IsFatalityAttack;
    return CharacterEffectThreeHitWithLoop::CheckForHitImmune(forWeapon, punchInfo);
}

float CharacterEffectWhirligigBase::IgnoreBlockFraction() const {
    // A BlockPercentage of 30 gives 0.3 while the attacks run.
    return IsAttackEffectActive() ? static_cast<float>(DescAs<ZR_Core::WhirligigEffectDesc>().BlockPercentage) / 100
                                  : 0;
}

HitChange CharacterEffectWhirligigBase::HitChanges() const {
    using enum HitChange;
    // The ban on shocks also holds outside the attacks, whereas the block reduction is ignored
    // only during them.
    return IsAttackEffectActive() ? NeverShockWhenNotBlocked | BlockDamageReductionIgnored : NeverShockWhenNotBlocked;
}
