/*
 * Decides where a living character faces, which target it proposes, and which move or stand
 * animation plays. UpdateDirection takes the direction from an effect, an attack or the movement,
 * keeps it in TargetDirection and then turns the character. Attacks look for targets through
 * TryFoundDirectionTarget, which filters candidates in FindTargets and ranks them in
 * GetMinAngleTarget. During a run, ContinueRun either interacts with the target or lets
 * UpdateMoveDirToTargetPos feed the path's direction into the input, from which ProcessMoveTask
 * picks the animation. The search flags m_foundFirstOnStartAttack and m_isAttackTargetFound are
 * shared with the attack code, which sets them anew when an attack loops.
 */
#include "game/battle/IMainManager.h"
#include "game/battle/combat/Weapon.h"
#include "game/battle/session/BattleSessionBase.h"
#include "game/battle/targeting/DistanceHelper.h"
#include "game/battle/targeting/LockManager.h"
#include "game/battle/world/Breakables.h"
#include "game/characters/CharacterHelper.h"
#include "game/characters/CharacterManager.h"
#include "game/characters/TargetTerrain.h"
#include "game/data/kinds/EffectTypes.h"
#include "game/effects/CharacterEffect.h"

// Direction, targeting, movement and standing of a living character.

using ZR_Core::Utils::DistanceHelper;

namespace {

void Face(Character& character, Vector3f direction) {
    // A zero direction, as when the character stands exactly on its target, keeps the previous
    // one.
    if (direction != Vector3f::zero) character.TargetDirection = direction;
}

}

int32_t CharacterModeControllerHumanNormal::MoveTaskId() const { return m_id->Move; }
bool CharacterModeControllerHumanNormal::HasMoveHi() const {
    return m_character->ViewType == CharacterViewType::Strider;
}

bool CharacterModeControllerHumanNormal::HasMoveInput() const {
    return m_input->StateMoveX() != 0 || m_input->StateMoveY() != 0;
}
Vector3f CharacterModeControllerHumanNormal::MoveInputDirection() const {
    // The stick's Y becomes the world's Z: an input of (3, 4) gives (0.6, 0, 0.8).
    return Vector3f{m_input->StateMoveX(), 0, m_input->StateMoveY()}.normalized();
}
Vector3f CharacterModeControllerHumanNormal::DirectionTo(Vector3f position) const {
    Vector3f offset = position - m_character->Position();
    // Height is removed before normalizing, so a target on higher ground neither tilts nor
    // shortens the direction.
    offset.Y = 0;
    return offset.normalized();
}

// ---- Direction

/// Returns by how many degrees the character has turned.
float CharacterModeControllerHumanNormal::UpdateDirection() {
    // Starts at 0 on each call. Only following a path in UpdateMoveDirToTargetPos sets it again.
    CurrentAgentSteeringAngle = 0;
    if (m_character->IsStunned() || m_character->StateIsBlocking()) return 0;
    // One running effect animation that prevents movement is enough.
    bool isMovementPrevented = false;
    for (const auto& effect : m_character->CharacterEffects)
        if (const auto* animated = effect->As<ICharacterEffectAnimated>(); animated && animated->AnimationInProcess())
            isMovementPrevented |= animated->PreventsMovementOutsideAttack();

    const PunchInfo& punch = m_character->ReceivePunch;
    const bool isHit = m_ls->IsHit() || (punch.m_valid && punch.m_isNeedReactOnAttack);
    // Effects are asked first and can turn the character even while it is being hit. A hit without
    // such an effect leaves TargetDirection as it is.
    if (!ApplyEffectDirection() && !isHit) {
        // An attack whose effect skips attack rotation is steered like normal movement.
        if (m_ls->IsThrow() || (m_ls->IsAttack() && !IsSkipAttackRotation()))
            ChooseAttackDirection();
        else
            ChooseMoveDirection(isMovementPrevented);
    }

    // The first effect with its own speed decides, and it turns the character even if movement is
    // prevented.
    for (const auto& effect : m_character->CharacterEffects)
        if (const auto* changer = effect->As<ICharacterEffectRotateSpeedChanger>();
            changer && changer->IsNeedChangeRotateSpeed())
            return m_character->RotateToTargetDir(changer->GetRotateSpeed());
    return isMovementPrevented ? 0 : m_character->RotateToTargetDir(TurningSpeed());
}

bool CharacterModeControllerHumanNormal::ApplyEffectDirection() {
    for (int32_t i = 0; i < m_character->CharacterEffects.Count(); ++i) {
        auto* changer = m_character->CharacterEffects[i]->As<ICharacterEffectAttackTargetDirChanger>();
        if (!changer || !changer->IsNeedChangeTargetDir()) continue;
        Vector3f direction = m_character->TargetDirection;
        // `direction` goes in as the current direction and is read again afterwards, since the
        // effect can change it.
        const base::Ref<ITarget> target = changer->TryFoundDirectionTarget(direction);
        Face(*m_character, direction);
        if (target && target != m_character->Target()) ProposeTarget(target);
        // True even without a target: the effect has claimed the direction, and UpdateDirection
        // mustn't choose another.
        return true;
    }
    return false;
}

void CharacterModeControllerHumanNormal::ChooseAttackDirection() {
    const bool hasTarget = TargetIsValid(*m_character), isAI = m_character->IsControlledByAI();
    if (hasTarget && (isAI || GamepadLockActive || m_ls->IsThrow())) // a throw ends if the target changes
        return Face(*m_character, DirectionTo(m_character->GetTargetPos()));
    // AI characters don't search here. Without a valid target, they keep their direction.
    if (isAI) return;

    const float time = m_curTask->NormalizedTime();
    // Each attack searches for a target at least once, even if its first frame takes long.
    const bool isFirst = std::exchange(m_foundFirstOnStartAttack, false);
    // With markers at 0.3 and 0.7, the attack looks for a target at 0.2, keeps its direction at
    // 0.5, and follows the stick at 0.8.
    if (isFirst || time < m_ls->m_mrkCanRotateBefore) {
        // Once a target is found, the rest of this phase only follows it, so the attack doesn't
        // jump between enemies.
        if (m_isAttackTargetFound || !CanChangeTargetWhileChangingAttackDirection) {
            if (hasTarget) Face(*m_character, DirectionTo(m_character->GetTargetPos()));
            return;
        }
        Vector3f direction = m_character->TargetDirection;
        const auto target = TryFoundDirectionTarget(isFirst, direction);
        if (target) {
            // The current target isn't proposed again, which avoids needless events.
            if (target != m_character->Target()) ProposeTarget(target);
            m_isAttackTargetFound = true;
        }
        Face(*m_character, direction);
    } else if (time > m_ls->m_mrkCanRotateAfter && HasMoveInput()) {
        m_stickTargetDirection = MoveInputDirection();
        Face(*m_character, m_stickTargetDirection);
    }
}

void CharacterModeControllerHumanNormal::ChooseMoveDirection(bool isMovementPrevented) {
    const bool turnsToTarget = (NeedRotateToTargetInStand || GamepadLockActive) && TargetIsValid(*m_character);
    // Running to a target or point counts as going even before the character's state is moving.
    const bool isGoing = m_character->StateIsMoving() || m_input->IsRunToTarget || m_input->IsMoveToPoint();
    const bool mayGo = isGoing && !m_character->StateIsRobbing() && !isMovementPrevented;
    if (mayGo && HasMoveInput())
        Face(*m_character, MoveInputDirection());
    else if (turnsToTarget)
        Face(*m_character, DirectionTo(m_character->GetTargetPos()));
    if (!mayGo) return;

    // Also clears IsRunToTarget, which keeps the next condition from dereferencing a missing
    // target.
    if (m_input->IsRunToTarget && !m_character->Target()) RunToTarget(/*run*/ false); // ends the run
    // A player who runs to a character that its team no longer detects loses the lock.
    if (m_input->IsRunToTarget && m_character->IsPlayer() && !m_character->IsBotAccountCharacter() &&
        m_character->Target()->TargetType() == TargetType::Character &&
        !CheckCharacterTargetVisibility(*m_character, *m_character->Target()))
        Battle().LockManager->EventMPAutoUnLock.SafeInvoke(*m_character);
    // The flags are read again because the run may have ended just above.
    if (m_input->IsRunToTarget || m_input->IsMoveToPoint()) ContinueRun();
}

/// Lets the character continue running to its target or to a point, and stop there.
void CharacterModeControllerHumanNormal::ContinueRun() {
    const bool isLocal = GameProgram().IsLocalBattleLogic();
    const bool isClientsPlayer = GameProgram().IsRemoteBattleLogic() && m_character->IsLocalPlayer();
    const bool isPlayerControlled = m_character->IsPlayer() && !m_character->IsControlledByAI();
    const base::Ref<ITarget> target = m_character->Target();
    if (IsTargetUnusable()) {
        // Only the local battle logic ends this run, and only for characters that a player
        // controls. Others just don't move on here.
        if (isLocal && isPlayerControlled) RunToTarget(/*run*/ false);
    } else if (TargetIsValid(*m_character) && CharacterHelper::IsCanInteract(*m_character, target, /*extraReach*/ 0)) {
        if (isLocal) InteractWithTarget(*m_character, *target);
        // The battle logic stops the run only if nothing is in the way. A client stops its own
        // player as soon as the target is in reach.
        if (isLocal ? isPlayerControlled && !Obstructed() : isClientsPlayer) RunToTarget(/*run*/ false);
    } else if (isLocal || isClientsPlayer) {
        UpdateMoveDirToTargetPos();
    }
}

bool CharacterModeControllerHumanNormal::IsTargetUnusable() const {
    const auto& target = m_character->Target();
    // No target isn't an unusable one, so a run to a point can continue.
    if (!target) return false;
    const TargetType type = target->TargetType();
    return (type == TargetType::InteractivObject || type == TargetType::RobBuilding) &&
           !target->IsPossibleToInteractBy(*m_character);
}

float CharacterModeControllerHumanNormal::TurningSpeed() const {
    const auto weapon = m_character->MainWeapon();
    // Once the weapon is deactivated, the rest of the attack already turns at the speed of walking
    // or standing.
    if (!m_ls->IsAttack() || (weapon && weapon->IsAlreadyDeactivated())) {
        // An animation with step markers counts as walking, even if the character's state isn't
        // moving.
        const bool isWalking = m_character->StateIsMoving() || !m_curTask->GetMarkers().GetSteps().empty();
        return isWalking ? m_playerRotVelMove : m_playerRotVelStand;
    }
    const bool hasNoTarget = !m_character->Target() || m_character->Target()->IsTerrain();
    const bool isWhirling =
        m_character->ViewType == CharacterViewType::Berserk && m_character->IsAnimatedAbilityAnimate();
    // Without a real target, a whirling Berserk turns at a tenth of the attack speed: 20 instead
    // of 200.
    return isWhirling && hasNoTarget ? m_playerRotVelAttack / 10 : m_playerRotVelAttack;
}

bool CharacterModeControllerHumanNormal::IsSkipAttackRotation() const {
    return m_character->CharacterEffects.Exists([](const auto& effect) {
        const auto* hit = effect->template As<ICharacterEffectHit>();
        return hit && hit->SkipAttackRotation();
    });
}

// ---- Targets

void CharacterModeControllerHumanNormal::ProposeTarget(const base::Ref<ITarget>& target) {
    if (!GameProgram().Session()->CanSetTarget(*m_character, target)) return;
    // A manual attack mustn't start automatic attacks on the target that it finds.
    SetAutoAttackControllerIgnoreBlock(true);
    EventSetTarget.SafeInvoke(*m_character, target, /*runToTarget*/ true);
    SetAutoAttackControllerIgnoreBlock(false);
}

base::Ref<ITarget> CharacterModeControllerHumanNormal::TryFoundDirectionTarget(bool isFirstSearch,
                                                                               Vector3f& targetDirection) {
    const base::Ref<ITarget> current = m_character->Target();
    // A run feeds its own direction into the input, so move input counts as steering only outside
    // a run.
    const bool isByStick = HasMoveInput() && !m_input->IsRunToTarget;
    if (isByStick) {
        m_stickTargetDirection = MoveInputDirection();
    } else if (TargetIsValid(*m_character) && m_character->IsCanAttack(current)) {
        targetDirection = DirectionTo(m_character->GetTargetPos());
        // Without steering, an attackable target is kept and no search takes place.
        return current;
    }
    targetDirection = isByStick ? m_stickTargetDirection : m_character->TargetDirection;
    base::Ref<ITarget> result = current;
    // Later searches of the same attack keep the current target, and look for a new one only if
    // there is none.
    if (isFirstSearch || !current) result = base::Ref<ITarget>(FindInDirection(targetDirection).Get());
    // `targetDirection` is replaced by the way to the result. If that can't be attacked, the
    // character's present direction is used instead of the stick's.
    if (result)
        targetDirection =
            m_character->IsCanAttack(result) ? DirectionTo(result->Position()) : m_character->TargetDirection;
    return result;
}

base::Ptr<ITarget> CharacterModeControllerHumanNormal::FindInDirection(Vector3f direction) {
    // Both lists are members that each search overwrites, so their contents are valid only until
    // the next one.
    m_candidates.Clear();
    for (const auto& human : Battle().CharacterManager->Humans())
        if (!human->Dead()) m_candidates.Add(human);
    // A throw considers every breakable object. Other attacks take only those that IsMeleeTarget
    // accepts.
    for (const auto& breakable : Battle().BreakableManager->Objects)
        if (m_ls->IsThrow() || IsMeleeTarget(*breakable)) m_candidates.Add(breakable);
    FindTargets(m_candidates, m_foundTargets);
    return GetMinAngleTarget(m_foundTargets, direction);
}

/// Attacking characters run to gates. All other objects, such as barrels, have to be in reach already, and not behind a
/// wall.
bool CharacterModeControllerHumanNormal::IsMeleeTarget(const BreakableBase& breakable) const {
    if (dynamic_cast<const BreakableGate*>(&breakable)) return true;
    constexpr float MaxPathLength = 8; // metres, including the way around obstacles
    float distance = 0;
    // The path is measured only for objects in reach. A barrel 2 m away behind a wall, with a way
    // around of 12 m, is rejected.
    return CharacterHelper::IsCanInteract(*m_character, &breakable, /*extraReach*/ 0) &&
           GameProgram().SceneController()->ScenarioManager()->Zones().LengthPathToTarget(
               m_character->Position(), breakable.Position(), distance) &&
           distance <= MaxPathLength;
}

base::Ptr<ITarget> CharacterModeControllerHumanNormal::NextTarget() {
    const bool isFree = !m_character->IsControlledByAI() && !m_ls->IsAttack() && !GamepadLockActive;
    const bool isByStick = isFree && HasMoveInput() && !m_input->IsRunToTarget;
    const base::Ref<ITarget>& current = m_character->Target();
    // The current target stays unless the player steers away from it. AI characters, attacking
    // ones and those with a gamepad lock can't be steered here.
    if (!isByStick && TargetIsValid(*m_character) && m_character->IsCanAttack(current)) return current.Get();
    // A character that isn't free and has no attackable target gets null instead of a search.
    return isFree ? FindInDirection(isByStick ? MoveInputDirection() : m_character->TargetDirection) : nullptr;
}

void CharacterModeControllerHumanNormal::FindTargets(const Targets& objects, Targets& found,
                                                     base::Ptr<ITarget>* nearestEnemy) const {
    // An automatic torch throw is checked first, because the range of other throws is unlimited.
    const float range = m_input->StateThrowingAutomatic() != 0 ? Weapon::TorchThrowDistance()
                        : m_ls->IsThrow()                      ? std::numeric_limits<float>::max()
                                                               : m_rotateDistanceMelee;
    // A single effect can veto a target.
    const auto isRejected = [this](const ITarget& target) {
        return m_character->CharacterEffects.Exists([&](const auto& effect) {
            const auto* founder = effect->template As<ICharacterEffectDirectionTargetFounder>();
            return founder && !founder->IsCanSelectTarget(target);
        });
    };
    found.Clear();
    float shortest = std::numeric_limits<float>::max();
    for (const base::Ptr<ITarget>& object : objects) {
        if (DistanceHelper::CompareDistance(*m_character, *object, range) > 0 ||
            !CheckCharacterTargetVisibility(*m_character, *object) || !m_character->IsCanAttack(object) ||
            isRejected(*object))
            continue;
        found.Add(object);
        // The list is complete without path lengths, so callers that don't want the nearest enemy
        // save the pathfinding.
        if (!nearestEnemy) continue;
        float distance = std::numeric_limits<float>::max();
        IMapZoneController& zones = GameProgram().SceneController()->ScenarioManager()->Zones();
        // An unreachable target gets the greatest possible distance, so any target with a path
        // beats it.
        if (!zones.LengthPathToTarget(m_character->Position(), object->Position(), distance))
            distance = std::numeric_limits<float>::max();
        // The first target found is always taken, even without a path, so `nearestEnemy` is set
        // whenever `found` isn't empty. If nothing is found, it stays untouched.
        if (found.size() > 1 && distance >= shortest) continue;
        shortest = distance;
        *nearestEnemy = object;
    }
}

base::Ptr<ITarget> CharacterModeControllerHumanNormal::GetMinAngleTarget(const Targets& targets,
                                                                         Vector3f targetDirection) const {
    // Players who steer towards an enemy want to attack that one, even if another is closer.
    const bool isSteered = HasMoveInput() && !m_input->IsRunToTarget && !m_character->IsControlledByAI();
    const float doublingAngle = isSteered ? 20 : 180; // at this angle in degrees, a target counts as twice as far away
    base::Ptr<ITarget> best;
    float bestScore = 0;
    for (const base::Ptr<ITarget>& target : targets) {
        Vector3f offset = target->Position() - m_character->Position();
        offset.Y = 0;
        // When steering, an enemy at 4 m and 40 degrees scores 4 * (1 + 2) = 12 and loses to one
        // at 10 m straight ahead, which scores 10. Without steering, the near one scores about 4.9
        // and wins.
        const float score =
            offset.magnitude() * (1 + Vector3f::Angle(offset.normalized(), targetDirection) / doublingAngle);
        // On equal scores the earlier target stays. An empty list returns null.
        if (best && score >= bestScore) continue;
        best = target;
        bestScore = score;
    }
    return best;
}

bool CharacterModeControllerHumanNormal::CheckCharacterTargetVisibility(const ::Character& from,
                                                                        const ITarget& to) const {
    // Only characters can be hidden; objects always count as visible. The type check also has to
    // come before the cast, which is unchecked.
    return to.TargetType() != TargetType::Character ||
           CheckCharacterVisibility(from, static_cast<const CharacterHuman&>(to));
}
bool CharacterModeControllerHumanNormal::CheckCharacterVisibility(const ::Character& from,
                                                                  const ::Character& to) const {
    // Detected holds team flags, and one flag shared with the observer's team is enough.
    return HasAnyFlag(to.Detected(), from.TeamUID());
}

void CharacterModeControllerHumanNormal::OnChangeTarget(::Character&, base::Ptr<ITarget>,
                                                        base::Ptr<ITarget> newTarget) {
    // The new target gets its path at the next chance, without waiting for the interval that
    // depends on distance.
    m_needApplyFirstDestination = true;
    // Objects don't move, so their path is requested until it succeeds once and isn't refreshed
    // after that.
    m_targetIsStaticObject = newTarget && newTarget->TargetType() != TargetType::Character;
}

void CharacterModeControllerHumanNormal::OnWantLock() {
    // Only the target matters here. The direction that the search writes is thrown away, so the
    // character doesn't turn yet.
    Vector3f direction = m_character->TargetDirection;
    if (const auto target = TryFoundDirectionTarget(/*isFirstSearch*/ true, direction))
        EventSetTarget.SafeInvoke(*m_character, target, /*runToTarget*/ true);
}
void CharacterModeControllerHumanNormal::OnNeedMoveToTarget() {
    RunToTarget(/*run*/ true);
    EventAutoRunToTarget.SafeInvoke(*m_character);
}

// ---- The run to a target

int32_t CharacterModeControllerHumanNormal::GetEveryFrameBySqrDistance(float sqrDist) {
    // Pathfinding is expensive, and distant targets need it less often.
    constexpr std::pair<float, int32_t> Frames[] = {
        {15 * 15, 1},  {30 * 30, 3},  {45 * 45, 9},    {60 * 60, 12},
        {75 * 75, 15}, {90 * 90, 30}, {130 * 130, 60}, {std::numeric_limits<float>::max(), 90},
    };
    for (const auto& [upTo, frames] : Frames)
        if (upTo >= sqrDist) return frames;
    // Reached only by values that fit no limit, such as infinity.
    return -1;
}

void CharacterModeControllerHumanNormal::UpdateMoveDirToTargetPos() {
    if (m_character->StateIsRobbing()) return;
    INavMeshAgent& agent = *m_character->NavMeshAgent;
    Vector3f direction;
    if (m_input->IsMoveToPoint()) {
        // A move to a point goes straight there, without a path.
        direction = m_input->TargetMovePoint()->Position() - m_character->Position();
    } else if (m_character->Target()) {
        const Vector3f destination = m_character->GetTargetPos();
        const int32_t frame = TimeManager::FrameCount();
        const float sqrDistance = (destination - m_character->Position()).sqrMagnitude();
        // At 20 m the squared distance is 400, which falls under 30 * 30, so a moving target gets
        // a new path every 3 frames.
        const bool isDue =
            !m_targetIsStaticObject && frame - m_lastFrameAgentApplied >= GetEveryFrameBySqrDistance(sqrDistance);
        if (m_needApplyFirstDestination || isDue) {
            const bool isImmediate = m_character->IsPlayerOrCompanion();
            // If the request fails, neither the frame nor the flag changes, and the next call
            // tries again.
            if (isImmediate ? agent.ForceCalculatePath(destination) : agent.SetDestination(destination)) {
                m_lastFrameAgentApplied = frame;
                m_needApplyFirstDestination = false;
            }
        }
        // Until a path is ready, the character keeps going the way it faces.
        direction = m_character->CharacterController->forward();
        if (agent.HasPath()) {
            if (!agent.PathPending()) direction = agent.Forward();
            // Measured before TargetDirection is overwritten below; afterwards the angle would be
            // 0.
            CurrentAgentSteeringAngle = Vector3f::Angle(m_character->TargetDirection, direction);
        }
    }
    direction.Y = 0;
    direction.Normalize();
    if (direction == Vector3f::zero) return; // already there
    m_character->TargetDirection = direction;
    // These moves belong to the run itself, so they are marked as not coming from the stick and
    // don't reset it.
    m_input->SetNextMove(direction.X, direction.Z, /*moveByStick*/ false, /*needResetRunToTarget*/ false,
                         /*hostTime*/ -1);
}

void CharacterModeControllerHumanNormal::RunToTarget(bool run, float hostTime, bool isResetTarget) {
    // With a gamepad lock, a request to run becomes a request to stop.
    run = run && !GamepadLockActive;
    if (!run) {
        // Done even if no run is active, so that leftover movement and an old path are cleared
        // too.
        m_input->SetNextMove(0, 0, /*moveByStick*/ false, /*needResetRunToTarget*/ false, hostTime);
        INavMeshAgent& agent = *m_character->NavMeshAgent;
        if (GameProgram().IsLocalBattleLogic() || agent.HasPath() || agent.PathPending()) agent.ResetPath();
    }
    if (m_input->IsRunToTarget == run) return;
    // Set before the event and the unlocking below. If either leads back here to stop the run,
    // that call ends at the comparison above.
    m_input->IsRunToTarget = run;
    m_needApplyFirstDestination = true;
    if (run) return;
    EventBreakMoveToTarget.SafeInvoke(*m_character);
    // A run to a spot on the ground uses terrain as its target, which is of no use once the run is
    // over.
    const bool ranToPoint = m_character->IsPlayer() && m_character->Target() && m_character->Target()->IsTerrain();
    if (isResetTarget || ranToPoint) Battle().LockManager->UnLock(*m_character, /*resetRunToTarget*/ true);
}

// ---- Moving and standing

bool CharacterModeControllerHumanNormal::ProcessMoveTask() {
    if (m_input->StateFunnyRunToEnemy() > 0) {
        PlayTaskQueued(m_id->FunnyRunToEnemy);
        return true;
    }
    const float strafe = m_input->StateStrafe();
    const bool runs = m_input->IsRunToTarget, goesToPoint = m_input->IsMoveToPoint();
    if (!HasMoveInput() && strafe == 0 && !runs && !goesToPoint) return false;

    const bool isRemote = GameProgram().IsRemoteBattleLogic();
    // Clients stop on their own when the target is in reach, unless there is still move input.
    if (isRemote && runs && !HasMoveInput() &&
        CharacterHelper::IsCanInteract(*m_character, m_character->Target(), /*extraReach*/ 0)) {
        m_input->SetMoveToPoint(false, nullptr);
        return false;
    }
    if (goesToPoint && CharacterHelper::IsCanInteract(*m_character, m_input->TargetMovePoint(), /*extraReach*/ 0)) {
        // Reports the arrival and returns false, so no move animation is played for a point that
        // has been reached.
        EventMPReachMovePoint.SafeInvoke(*m_character);
        return false;
    }
    const INavMeshAgent& agent = *m_character->NavMeshAgent;
    // Waits for a path, or on clients for the next move.
    if (runs && (isRemote ? !HasMoveInput() && !m_input->HasNextMove() : agent.UpdatePosition() && !agent.HasPath()))
        return false;

    const bool isFast = HasMoveHi() && m_character->CharacterEffects.Exists([](const auto& effect) {
        const auto* speeder = effect->template As<ICharacterEffectSpeeder>();
        return speeder && speeder->UsesUniqueAnimation();
    });
    // Strafing comes before running. MoveHi needs both a character that has it and an effect that
    // asks for it.
    const int32_t loop = strafe > 0   ? m_id->StrafeRight
                         : strafe < 0 ? m_id->StrafeLeft
                         : isFast     ? m_id->MoveHi
                                      : m_id->Move;
    const int32_t start = strafe > 0 ? m_id->StrafeRightStart : strafe < 0 ? m_id->StrafeLeftStart : m_id->MoveStart;
    // From standing, the start animation comes first and the loop is queued behind it: Stand,
    // MoveStart, Move. From any other animation, the loop is played directly.
    if (m_curID == m_id->Stand) return PlayTask(start);
    return m_curID == start ? PlayTaskQueued(loop) : PlayTask(loop);
}

bool CharacterModeControllerHumanNormal::ProcessStandTask() {
    // If the character isn't moving, standing waits for the current animation. The loops that have
    // stop animations end with the right foot, and any other movement, such as MoveHi, changes to
    // Stand directly.
    if (!m_ls->IsMove())
        PlayTaskQueued(m_input->StateFunnyStand() > 0 ? m_id->FunnyStand : m_id->Stand);
    else if (m_curID == m_id->Move)
        StopMoving(m_id->MoveStopL, m_id->MoveStopR);
    else if (m_curID == m_id->StrafeRight)
        StopMoving(m_id->StrafeRightStopL, m_id->StrafeRightStopR);
    else if (m_curID == m_id->StrafeLeft)
        StopMoving(m_id->StrafeLeftStopL, m_id->StrafeLeftStopR);
    else
        PlayTask(m_id->Stand);
    return true;
}

/// Stops with the foot that is on the ground. The animation has two zones for the left foot, then two for the right. In
/// the second zone of a foot, the stop begins at its second start point.
void CharacterModeControllerHumanNormal::StopMoving(int32_t leftFootTask, int32_t rightFootTask) {
    const auto& zones = m_curTask->GetMarkers().GetTransits();
    const float time = m_curTask->NormalizedTime();
    // With zones ending at 0.25, 0.5, 0.75 and 1, a time of 0.3 gives zone 1: left foot, second
    // start point. A time of 0.6 gives zone 2: right foot, from the beginning. Times after the
    // last end stay in the last zone.
    int32_t zone = 0;
    while (zone < zones.Count() - 1 && zones[zone].m_endTime <= time) zone++;
    const auto task = m_locomotion->FindTask(zone > 1 ? rightFootTask : leftFootTask);
    // The stop may be requested again while it is already next, and setting its time again would
    // restart it.
    if (!task || m_dispatcher->GetNextTask() == task) return;
    const auto& starts = task->GetMarkers().GetStartPoints();
    // A task with fewer than two start points begins at 0 in both zones of the foot.
    task->SetNormalizedTime(zone % 2 == 1 && starts.Count() > 1 ? starts[1] : 0);
    m_dispatcher->PlayTask(*task, /*queued*/ false);
}
