/*
 * Makes a character rush at an enemy and strike it. While the effect waits for a target, Tick
 * chooses one on the machine that decides and proposes it, and OnJerkTargeted stores the accepted
 * choice and ends the wait. ProcessAnimations then plays a looped run, pulled towards the target
 * by the magnet of the locomotion, and hands over to the single hit of the base class when the run
 * is over. The strike has a handshake of its own: ProcessStartAttackTask proposes a start time,
 * and StartTask sets the agreed one.
 */
#include "game/effects/kinds/Jerk.h"

#include "base/DescribeWire.h"
#include "game/battle/targeting/DistanceHelper.h"
#include "game/battle/targeting/LockManager.h"
#include "game/characters/CharacterHelper.h"
#include "game/characters/CharacterManager.h"
#include "game/effects/ICharacterEffectListener.h"
#include "game/effects/InBattle.h"

using namespace effects;
using ZR_Core::Utils::DistanceHelper;

DESCRIBE_WIRE(CharacterEffectJerk::SyncData, Base<CharacterEffectHit::SyncData>, JerkTargetUID, JerkTargetPosition,
              IsRunning, AttackWithoutRun)

void CharacterEffectJerk::ChangeListener(ICharacterEffectListener& listener, bool isSet) {
    CharacterEffectSingleHit::ChangeListener(listener, isSet);
    using L = ICharacterEffectListener;
    SetSubscribed(EventJerkTargeted, Method<&L::OnCharacterEffectJerkTargeted>(&listener), isSet);
    SetSubscribed(EventJerkStart, Method<&L::OnCharacterEffectJerkStart>(&listener), isSet);
}

void CharacterEffectJerk::Init(IConfigurationPoint& point) {
    CharacterEffectSingleHit::Init(point);
    m_damagePower = JerkDesc().DamagePower;
    // OnTaskStarted uses this marker to skip the start of the strike after a run. A negative value
    // means that the strike isn't moved.
    if (const auto task = TaskOf(*m_owner, "Ability 2"))
        m_mrkSprintAttack = task->GetMarkers().GetMarkerFrame("mrk_sprintattack");
}

void CharacterEffectJerk::DeInit() {
    // The subscription is still there if the effect ends before the strike has started.
    m_subscriptions.Clear();
    JerkTarget = nullptr;
    CharacterEffectSingleHit::DeInit();
}

// ---- Target selection

void CharacterEffectJerk::Tick() {
    if (!m_waitForTargeting) {
        // During the run, the magnet may move its target point. Following it keeps FaceTarget and
        // ToSyncData up to date. Before StartRun has set the task, the magnet doesn't belong to
        // this run yet, so its point is not read.
        if (m_isRunning && m_runTask) TargetPosition = m_owner->Locomotion().ModeNormal->LastMagnetTargetPos();
        return;
    }
    // Other machines keep waiting until OnJerkTargeted brings them the choice.
    if (!IsLocalBattleLogic()) return;
    JerkTarget = ChooseTarget();
    // Without a valid target, the owner runs straight ahead: from (2, 0, 3) in the direction (0,
    // 0, 1) with a maximum distance of 8, the point is (2, 0, 11).
    TargetPosition = IsTargetValid()
                         ? JerkTarget->Position()
                         : m_owner->Position() + m_owner->Direction().normalized() * JerkDesc().MaxActivationDistance;
    // A target that is already as near as the run would bring the owner needs no run. With a final
    // distance of 1.5, a target at 1.2 is struck at once. Without a target, this is false.
    AttackWithoutRun = JerkTarget && DistanceHelper::CalcDist(m_owner->Position(), TargetPosition) <=
                                         JerkDesc().DistanceToTargetAfterJerk;
    EventJerkTargeted.SafeInvoke(*this);
}

// Tries the current target first, then the one in the steered direction, then the closest enemy in
// the weapon's sector.
base::Ref<ITarget> CharacterEffectJerk::ChooseTarget() const {
    const float distance = JerkDesc().MaxActivationDistance;
    const auto isCharacterInReach = [&](const base::Ref<ITarget>& target) {
        return target && target->TargetType() == TargetType::Character &&
               DistanceHelper::CompareDistance(m_owner->Position(), target->Position(), distance) <= 0;
    };
    const base::Ref<ITarget>& current = m_owner->Target();
    // The order matters: isCharacterInReach rejects null before IsValid is called.
    if (isCharacterInReach(current) && current->IsValid()) return current;
    Vector3f direction;
    const auto inDirection =
        m_owner->Locomotion().ModeNormal->TryFoundDirectionTarget(/*isFirstSearch*/ true, direction);
    if (isCharacterInReach(inDirection)) return inDirection;
    if (const auto closest = FindClosestTarget(*m_owner, distance)) return base::Ref<ITarget>(closest.Get());
    return inDirection; // may be far away: then the run ends on the way
}

base::Ptr<CharacterHuman> CharacterEffectJerk::FindClosestTarget(const CharacterHuman& owner, float distance) {
    base::Ptr<CharacterHuman> closest;
    float best = std::numeric_limits<float>::max();
    for (const auto& human : Battle().CharacterManager->Humans()) {
        // Enemies that the owner's team hasn't detected are skipped, so the ability doesn't give
        // away hidden ones.
        if (human.Get() == &owner || !human->IsValid() || !HasAnyFlag(human->Detected(), owner.TeamUID()) ||
            CharacterHelper::CharactersAreAlly(owner, *human))
            continue;
        // Comparing squares saves a root. With a distance of 5, an offset of (3, 0, 4) gives 25
        // and is still in reach. Of equally near enemies, the first is kept.
        const float squaredDistance = (human->Position() - owner.Position()).sqrMagnitude();
        if (squaredDistance > distance * distance || squaredDistance >= best || !FitsSector(owner, *human)) continue;
        best = squaredDistance;
        closest = human;
    }
    return closest;
}

bool CharacterEffectJerk::FitsSector(const Character& owner, const Character& target) {
    Vector3f offset = target.Position() - owner.Position();
    // Height is ignored, so a target on a slope is judged by its horizontal direction alone. An
    // owner without a weapon has no sector, and nothing fits.
    offset.Y = 0;
    return owner.MainWeapon() && Vector3f::Angle(owner.Direction(), offset) <= owner.MainWeapon()->GetSectorAngle();
}

bool CharacterEffectJerk::IsPulsationActive(const EffectBalanceDesc& desc, const Character& owner) {
    const auto isInRange = [](const EffectBalanceDesc& desc, const Character& owner, const CharacterHuman& enemy) {
        const auto& jerk = static_cast<const ZR_Core::JerkEffectDesc&>(desc);
        // The range is shorter than the maximum by the distance kept to the target: with 8 and
        // 1.5, enemies within 6.5 count.
        return HasAnyFlag(enemy.Detected(), owner.TeamUID()) &&
               DistanceHelper::Distance(owner, enemy) <= jerk.MaxActivationDistance - jerk.DistanceToTargetAfterJerk;
    };
    return HasEnemyInReach(isInRange, desc, owner);
}

void CharacterEffectJerk::OnJerkTargeted(CharacterHuman& owner, const base::Ref<ITarget>& target,
                                         Vector3f targetPosition, bool attackWithoutRun) {
    // A target that may not be locked is still stored below, and the run goes to the given
    // position even if there is no target.
    if (target && Session().CanSetTarget(owner, target.Get())) Battle().LockManager->Lock(owner, target);
    JerkTarget = target;
    TargetPosition = targetPosition;
    AttackWithoutRun = attackWithoutRun;
    // From here on, Tick stops choosing and ProcessAnimations can begin.
    m_waitForTargeting = false;
}

// ---- Run and strike

bool CharacterEffectJerk::ProcessAnimations() {
    // True keeps the effect's animations in process while the target isn't known yet.
    if (m_waitForTargeting) return true;
    StopRunToTarget(*m_owner); // the automatic run to a chosen target; this effect has its own
    if (m_isRunning && !AttackWithoutRun) {
        auto& mode = *m_owner->Locomotion().ModeNormal;
        if (!m_runTask) {
            StartRun();
        } else if (mode.IsMagnetDone() ||
                   Vector3f::Distance(m_runStart, m_owner->Position()) >= JerkDesc().MaxActivationDistance) {
            // The strike begins with the next call, which finds m_isRunning false and goes on to
            // the base class. The distance limit ends a run whose target keeps moving away.
            m_isRunning = false;
            m_runTask->Finish(); // the run is a loop that would never end, and the strike waits for its end
        } else {
            mode.UpdateMagnetTargetPosByDir = true;
        }
        return true;
    }
    if (m_isRunning) {
        // Reached only if no run was needed. The owner, which StartRun would have turned, is
        // turned here once, and the strike follows in the same call.
        m_isRunning = false;
        FaceTarget();
    }
    return CharacterEffectSingleHit::ProcessAnimations();
}

void CharacterEffectJerk::StartRun() {
    m_runTask = TaskOf(*m_owner, "Ability 2 Loop");
    // Without the run animation, there is no task whose end could start the strike, so the effect
    // ends.
    if (!m_runTask) return Finish(FinishMode::Normal);
    m_owner->Locomotion().TaskDispatcher().PlayTask(*m_runTask, /*queued*/ false);
    m_owner->Locomotion().ModeNormal->ActivateMagnet(JerkDesc().DistanceToTargetAfterJerk, JerkDesc().MagnetPower,
                                                     m_runTask, TargetPosition);
    // ProcessAnimations measures the length of the run from this point.
    m_runStart = m_owner->Position();
    FaceTarget();
    EventJerkRunStarted.SafeInvoke(*this);
}

void CharacterEffectJerk::FaceTarget() {
    Vector3f offset = TargetPosition - m_owner->Position();
    offset.Y = 0;
    // An owner that stands exactly on the target point keeps its direction, since a zero vector
    // has none.
    if (offset != Vector3f::zero) m_owner->SetDirection(offset);
}

bool CharacterEffectJerk::ProcessStartAttackTask() {
    // Repeated in each call until StartTask clears the flag, each time with the current time as
    // the proposed start.
    if (m_waitForStartTask) {
        FirstAnimStartTime = Now();
        EventJerkStart.SafeInvoke(*this);
    }
    return CharacterEffectSingleHit::ProcessStartAttackTask();
}

void CharacterEffectJerk::StartTask(float firstAnimStartTime) {
    m_waitForStartTask = false;
    FirstAnimStartTime = firstAnimStartTime;
}

bool CharacterEffectJerk::StartAttackTask() {
    // Subscribes before the base class starts the task, so that a start inside that call isn't
    // missed.
    m_subscriptions.Add(m_owner->Locomotion().EventTaskStarted, Method<&CharacterEffectJerk::OnTaskStarted>(this));
    return CharacterEffectSingleHit::StartAttackTask();
}

void CharacterEffectJerk::OnTaskStarted(CharacterHuman&, CharacterTask& task) {
    // Only the first task counts. Without this, later tasks would be moved to the marker too.
    m_subscriptions.Clear();
    if (!AttackWithoutRun && m_mrkSprintAttack >= 0) task.SetNormalizedTime(m_mrkSprintAttack);
}

// ---- How the owner moves and hits during the effect

bool CharacterEffectJerk::IsNeedChangeRotateSpeed() const {
    // Uses the same condition as GetRotateSpeed, so the speed of the run loop applies exactly when
    // this asks for it.
    return IsNeedRotateForLoop() || CharacterEffectSingleHit::IsNeedChangeRotateSpeed();
}

float CharacterEffectJerk::GetRotateSpeed() const {
    return IsNeedRotateForLoop() ? JerkDesc().LoopAnimationRotateSpeed : CharacterEffectSingleHit::GetRotateSpeed();
}

base::Ref<ITarget> CharacterEffectJerk::TryFoundDirectionTarget(Vector3f& effectTargetDir) {
    const CharacterStateControllerHuman& input = m_owner->StateController();
    const Vector3f stickDirection(input.StateMoveX(), 0, input.StateMoveY());
    // A released stick has no direction, so the owner's target direction is used then. Otherwise
    // only the angle counts: a stick at (0.3, 0.4) gives (0.6, 0, 0.8), however far it is pushed.
    const bool isSteered = !Mathf::IsNearZero(stickDirection.X) || !Mathf::IsNearZero(stickDirection.Z);
    effectTargetDir = isSteered ? stickDirection.normalized() : m_owner->TargetDirection;
    return m_owner->Target();
}

HitChange CharacterEffectJerk::HitChanges() const {
    using enum HitChange;
    // Outside the active attack no flag is set, so other hits of the owner keep their normal
    // rules.
    return IsAttackEffectActive() ? StunIgnoredWhenApplyingShock | AlwaysShockWhenBlocked | AlwaysShockWhenNotBlocked |
                                        BlockDamageReductionIgnored
                                  : HitChange{};
}

bool CharacterEffectJerk::ProcessSecondaryCharacterEffect(Character&, PunchInfo&) {
    return !IsRemoteBattleLogic() && IsAttackEffectActive();
}

// ---- Data for players who join

base::Ref<CharacterEffect::SyncData> CharacterEffectJerk::ToSyncData() {
    auto data = CharacterEffectSingleHit::ToSyncData();
    auto& jerk = static_cast<SyncData&>(*data);
    // The position below is sent even without a valid target, because a run can also go to a mere
    // point.
    if (IsTargetValid()) jerk.JerkTargetUID = JerkTarget->UID();
    jerk.JerkTargetPosition = TargetPosition;
    jerk.IsRunning = m_isRunning;
    return data;
}

void CharacterEffectJerk::ApplySyncData(CharacterEffect::SyncData& data) {
    CharacterEffectSingleHit::ApplySyncData(data);
    const auto& jerk = static_cast<SyncData&>(data);
    // If no target with this UID is found, JerkTarget stays as it is, and the position alone leads
    // the run.
    if (const auto target = Battle().TargetController->TryGetUidTarget(jerk.JerkTargetUID))
        JerkTarget = base::Ref<ITarget>(target.Get());
    TargetPosition = jerk.JerkTargetPosition;
    // The run task itself isn't restored. If the run was under way, ProcessAnimations starts it
    // again from where the owner stands now.
    m_isRunning = jerk.IsRunning;
    m_waitForTargeting = false;
}
