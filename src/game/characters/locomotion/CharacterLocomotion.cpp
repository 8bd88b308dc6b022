#include "game/characters/locomotion/CharacterLocomotion.h"

#include "base/Errors.h"
#include "game/battle/IMainManager.h"
#include "game/battle/session/TimeManager.h"
#include "game/characters/CharacterHuman.h"
#include "game/characters/animation/CharacterLocomotionManager.h"

namespace {
constexpr float NoSample = std::numeric_limits<float>::max();
}

void CharacterLocomotion::Init(CharacterHuman& character) {
    Character = &character;
    m_characterRadius = character.CharacterController->radius();
    m_navMeshAgent = character.NavMeshAgent;
    m_lastArrow = {};
    m_lastStateTime = NoSample;
    m_desc = &CharacterLocomotionManager::Instance().GetLocomotionDesc(character.ViewType);
    m_dispather = base::Make<CharacterTaskDispatcher>(*this);
    InitTasks();
    for (const auto& controller : m_modeControllers) controller->Init(*this);
    m_dispather->Init();
    if (const auto archive = m_desc->GetAssetArchive(); archive && !GameProgram().IsHost()) archive->IncRefCount();
    m_activeMode = 0;
    m_modeControllers[0]->OnActivate();
    m_arrowZSpeedCoef = 1;
    character.EventRenderVisibleChanged += Method<&CharacterLocomotion::OnRenderVisibleChanged>(this);
}

void CharacterLocomotion::InitTasks() {
    m_tasks.Clear();
    for (const auto& desc : m_desc->GetTasks()) m_tasks.Add(base::Make<CharacterTask>(*this, *desc))->Init();
    m_initTask = m_tasks[m_desc->GetInitTask().m_id];
    m_transitTasks.Clear();
    for (const auto& desc : m_desc->GetTransitTasks())
        m_transitTasks.Add(base::Make<CharacterTaskTransit>(*this, *desc))->Init();
}

void CharacterLocomotion::DeInit() {
    GetActiveModeController().OnDeactivate();
    Character->EventRenderVisibleChanged -= Method<&CharacterLocomotion::OnRenderVisibleChanged>(this);
    for (const auto& controller : m_modeControllers) controller->DeInit();
    for (const auto& task : m_tasks) task->DeInit();
    for (const auto& task : m_transitTasks) task->DeInit();
    if (const auto archive = m_desc->GetAssetArchive(); archive && !GameProgram().IsHost()) archive->DecRefCount();
}

void CharacterLocomotion::Tick() {
    if (const int32_t mode = GetActiveModeController().DetermineCurrentMode(); mode != m_activeMode) {
        GetActiveModeController().OnDeactivate();
        m_activeMode = mode;
        GetActiveModeController().OnActivate();
    }
    GetActiveModeController().Tick();
    m_dispather->Tick();
}

base::Ptr<CharacterTask> CharacterLocomotion::FindTask(int32_t id) const {
    return id >= 0 && id < m_tasks.Count() ? base::Ptr<CharacterTask>(m_tasks[id]) : nullptr;
}

void CharacterLocomotion::SetSpeed(float value) {
    m_speed = value;
    if (const auto task = m_dispather->GetCurrentTask()) task->SetSpeed(value);
}

// ---- Dispatcher events

void CharacterLocomotion::OnTaskStarted(CharacterTask& task) {
    EventTaskStarted.SafeInvoke(*Character, task);
    m_curTask = &task;
    AnchorArrow();
    m_lastStateTime = task.Time();
}
void CharacterLocomotion::OnTaskEnd(CharacterTask& task) { EventTaskEnded.SafeInvoke(*Character, task); }
void CharacterLocomotion::OnDispatherStateChanged() {
    for (const auto& controller : m_modeControllers) controller->UpdateTaskIDs();
}
void CharacterLocomotion::OnLoopTaskLooped(CharacterTask& task) { EventLoopTaskLooped.SafeInvoke(*Character, task); }

// ---- Movement by animations

// An arrow is the movement of an animation: see ICharacterArrow.

CharacterLocomotion::ArrowSample CharacterLocomotion::Sample(float time) const {
    return {{m_curArrow->PositionX().Evaluate(time), 0, m_curArrow->PositionZ().Evaluate(time)},
            m_curArrow->Rotation().Evaluate(time)};
}

/// Lets the animation of the current task move the character from now on.
void CharacterLocomotion::AnchorArrow() {
    m_curArrow = m_curTask->CurrentArrow;
    m_lastArrow = Sample(m_curTask->Time());
}

/// Called when the task has started over. Shifts the last sample of a loop, so that the next step continues from the
/// end of the loop.
void CharacterLocomotion::ContinueAcrossWrap(const CharacterTask& task) {
    switch (task.GetDesc().m_type) {
    case CharacterTaskDesc::Type::Looped:
        m_lastArrow.Position -= {m_curArrow->PositionX().LastKeyValue(), 0, m_curArrow->PositionZ().LastKeyValue()};
        m_lastArrow.Angle -= m_curArrow->Rotation().LastKeyValue();
        break;
    case CharacterTaskDesc::Type::Single:
    case CharacterTaskDesc::Type::Special:
    case CharacterTaskDesc::Type::Transit: break;
    default: throw base::Exception("unknown task type " + base::EnumText(task.GetDesc().m_type));
    }
}

void CharacterLocomotion::CalculateMovement() {
    const auto& normal = *Character->Locomotion().ModeNormal;
    const bool isSteering = normal.CurrentAgentSteeringAngle > AgentSteeringSpeedAngleThreshold;
    m_navMeshAgent->SetSpeed(isSteering ? AgentSteeringSpeed : AgentDefaultSpeed);
    CharacterTask& task = *m_curTask;
    if (!Character->Active()) return;
    if (task.IsFinished()) { // waits for the next task from the host, but keeps following the host position
        if (Character->UseHostPosition && !normal.SpringboardController().HandleSpringboardMovement())
            ApproachHostPosition(/*isMovingFrame*/ false);
        return;
    }

    const float previousTime = task.Time();
    task.Tick();
    const bool isMovingFrame = previousTime >= m_lastStateTime; // false after NoSample
    if (task.Time() < previousTime) ContinueAcrossWrap(task);

    const ArrowSample last = std::exchange(m_lastArrow, Sample(task.Time()));
    m_lastStateTime = task.Time();
    Vector3f step = m_lastArrow.Position - last.Position;
    step.Z *= m_arrowZSpeedCoef;
    m_lastDeltaPosition = Character->Rotation() * step + std::exchange(MovementCorrection, {});
    if (normal.SpringboardController().HandleSpringboardMovement())
        m_lastDeltaPosition = {};
    else
        MoveBody(m_lastArrow.Angle - last.Angle, isMovingFrame);
}

/// Pulls the character past an obstacle. The host moves its character around the obstacle, while the copy here cuts the
/// corner and gets stuck. The host position already includes this frame's whole movement. `blockedMovement` is
/// subtracted from it, or the character would be pulled into the wall.
static void PassObstacle(CharacterHuman& character, Vector3f blockedMovement) {
    if (!character.UseHostPosition) return;
    const Vector3f host = character.HostPosition() - Vector3f(blockedMovement.X, 0, blockedMovement.Z);
    Vector3f offset = host - character.Position();
    if (offset.Y < -0.5f) return character.SetPosition(host); // otherwise the character would climb onto the obstacle
    offset.Y = 0;
    const float part = character.Locomotion().MagnetSpeed() * TimeManager::DeltaTime;
    character.SetPosition(character.Position() + offset * Mathf::Min(part, 1.0f));
    character.SetHostPosition(host); // SetPosition changes it too, but the character hasn't arrived at `host` yet
}

void CharacterLocomotion::MoveBody(float turn, bool isMovingFrame) {
    Vector3f& delta = m_lastDeltaPosition;
    if (Immobilized) delta = {};
    ICharacterController& body = *Character->CharacterController;
    if (!body.Enabled() || !body.SceneObjectActiveInHierarchy() || TimeManager::TimeScale() <= 0) return;
    if (Character->UseHostPosition && !ApproachHostPosition(isMovingFrame)) return;

    const bool isMoving = delta != Vector3f::zero;
    if (isMoving || !body.isGrounded())
        delta.Y = Mathf::Min(TimeManager::FixedDeltaTime, TimeManager::DeltaTime) * GravitationCoefficient;
    if (Immobilized) delta = {}; // no gravity either
    const bool isMovedByAgent = m_navMeshAgent->UpdatePosition() && m_navMeshAgent->HasPath() &&
                                !m_navMeshAgent->PathPending() && Character->StateController().IsRunToTarget;
    if (isMovedByAgent && delta != Vector3f::zero) delta -= m_navMeshAgent->Velocity() * TimeManager::DeltaTime;

    if (!isMovingFrame || !ApplyStrelaToCapsule) return; // the animation doesn't move the character
    const Vector3f target = Character->Position() + delta;
    if (isMoving) Character->Move(delta);
    if (isMoving && HasAnyFlag(body.collisionFlags(), CollisionFlags::Sides))
        PassObstacle(*Character, target - Character->Position());
    if (turn != 0) Character->Rotate(turn);
}

/// Returns true if a wall has been between the character and its host position for over a second. At corners, this
/// happens only briefly.
bool CharacterLocomotion::IsCutOffFromHost() {
    constexpr float WallThickness = 1;  // metres between characters on both sides of a wall
    constexpr float MaxBlockedTime = 1; // seconds
    const Vector3f chest = Character->Position() + Vector3f::up, hostChest = Character->HostPosition() + Vector3f::up;
    const bool isCutOff = (hostChest - chest).sqrMagnitude() > WallThickness * WallThickness &&
                          GameProgram().SceneController()->ScenarioManager()->Zones().HasLocationHit(chest, hostChest);
    m_cutOffTime = isCutOff ? m_cutOffTime + TimeManager::DeltaTime : 0;
    return m_cutOffTime > MaxBlockedTime;
}

/// Pulls the character towards its position on the battle host. Returns false if it was moved there immediately. The
/// local player's own hero is never pulled in a standing pose, or it would glide.
bool CharacterLocomotion::ApproachHostPosition(bool isMovingFrame) {
    CharacterHuman& character = *Character;
    const Vector3f offset = character.HostPosition() - character.Position();
    const auto& normal = *character.Locomotion().ModeNormal;
    constexpr float MaxLead = 0.5f; // metres; the host learns with a delay where a player is running
    const bool isLocalPlayer = character.IsLocalPlayer();
    const bool isAhead =
        isLocalPlayer && character.StateController().IsRunToTarget && offset.sqrMagnitude() < MaxLead * MaxLead;
    // StateIsStanding is already false when the character has the order to run, but still stands.
    const bool isStanding = isLocalPlayer ? character.Locomotion().State->IsStand() : character.StateIsStanding();
    const bool keepsOffset = isAhead || Immobilized || isStanding || character.Dead();
    const bool mustTeleport =
        offset.sqrMagnitude() > ::Character::SynchHostSqrDistance || (keepsOffset && IsCutOffFromHost());
    if (mustTeleport && !normal.WasFallingRecently()) {
        character.Teleport(character.HostPosition(), character.Rotation());
        return false;
    }
    if (isMovingFrame && !character.StateIsRobbing())
        character.SetHostPosition(character.HostPosition() + m_lastDeltaPosition);
    if (!keepsOffset) m_lastDeltaPosition += offset * Mathf::Min(m_moveToTargetPosLerp * TimeManager::DeltaTime, 1.0f);
    return true;
}

/// Replaces CalculateMovement while the character is out of sight and a battle host controls it.
void CharacterLocomotion::HackCalculateMovement() {
    if (!Character->Active()) return;
    if (!m_curTask->IsFinished()) m_curTask->Tick();
    if (Character->Locomotion().ModeNormal->SpringboardController().HandleSpringboardMovement()) return;
    if (!Character->UseHostPosition) return;
    const Vector3f host = Character->HostPosition(), offset = host - Character->Position();
    const float part = offset.sqrMagnitude() > ::Character::SynchHostSqrDistance
                           ? 1
                           : m_moveToTargetPosLerp * MoveToTargetPosLerpInvisibleCoef * TimeManager::DeltaTime;
    Character->SetPosition(Character->Position() + offset * Mathf::Min(part, 1.0f));
    Character->SetHostPosition(host); // SetPosition changes it too
}

void CharacterLocomotion::OnRenderVisibleChanged(::Character& character) {
    if (!character.RenderVisible() || !GameProgram().IsRemoteBattleLogic()) return;
    AnchorArrow();
    m_lastStateTime = NoSample; // the movement since the last sample wasn't displayed
}

void CharacterLocomotion::SwitchAnimationsInSwitchTask(int32_t index) {
    if (index == m_curAnimationsSet) return;
    const auto current = m_dispather->GetCurrentTask();
    const auto switchTask = [&](CharacterTask& task) {
        task.SwitchAnimation(m_curAnimationsSet, index, current == &task);
    };
    for (const auto& task : m_tasks) switchTask(*task);
    for (const auto& task : m_transitTasks) switchTask(*task);
    m_curAnimationsSet = index;
    if (current && current->CurrentArrow != m_curArrow) {
        m_curArrow = current->CurrentArrow;
        m_lastStateTime = NoSample;
    }
}

// ---- Snapshots

LocomotionSyncData CharacterLocomotion::ToSyncData() {
    LocomotionSyncData data;
    data.NavMeshAgentEnableCounter = m_navMeshAgent->EnabledCounter();
    data.NeedApply = true;
    return data;
}

void CharacterLocomotion::ApplySyncData(const LocomotionSyncData& data) {
    // The current task disables the navigation agent again. Restoring the counter as well would count this twice.
    const ModeControllerSyncData& mode = data.ModeControllerSyncData;
    const float time = std::isfinite(mode.CurTaskTime) ? Mathf::Clamp01(mode.CurTaskTime) : 0;
    if (const auto task = FindTask(mode.CurTaskID)) m_dispather->ApplySyncData(*task, time);
}
