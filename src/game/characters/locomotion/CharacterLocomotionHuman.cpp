/*
 * Connects a human's animation tasks to the game. The task callbacks run the base class first,
 * then bring State or the speeds up to date, and the character's events go out last, so listeners
 * find the new state. Speed changes reach the running task at once if it is of the matching kind,
 * and otherwise apply when the next such task starts. Init has to run before anything else here,
 * because the speed code reads the task IDs and the length of the run animation.
 */
#include "core/diagnostics/Assert.h"
#include "game/characters/CharacterHelper.h"
#include "game/characters/CharacterHuman.h"
#include "game/characters/animation/CharacterLocomotionManager.h"
#include "game/characters/locomotion/CharacterLocomotion.h"

using Priority = CharacterTask::Priority;

CharacterLocomotionHuman::CharacterLocomotionHuman()
    : TaskIDs(base::Make<CharacterTaskIDsHuman>()), State(base::Make<CharacterLocomotionStateHuman>()),
      ModeNormal(base::Make<CharacterModeControllerHumanNormal>()),
      ModeDead(base::Make<CharacterModeControllerHumanDead>()) {}
CharacterLocomotionHuman::~CharacterLocomotionHuman() = default;

void CharacterLocomotionHuman::Init(CharacterHuman& character) {
    // State->Init reads Character->ViewType, so this assignment has to come first.
    Character = &character;
    // The order must match CharacterModeControllerHuman::Type (Normal is 0, Dead is 1), because
    // GetActiveModeController uses the mode as an index into this list.
    m_modeControllers = {ModeNormal, ModeDead};
    State->Init(*this);
    m_desc = &CharacterLocomotionManager::Instance().GetLocomotionDesc(character.ViewType);
    TaskIDs->Init(*this);
    CharacterLocomotion::Init(character);

    const auto setPriority = [this](const auto& ids, Priority priority) {
        // The IDs serve directly as indices into Tasks(), so -1 or another ID without a task must
        // not be in these lists.
        for (const int32_t id : ids) Tasks()[id]->SetPriority(priority);
    };
    const PunchToHitInfo& reactions = State->GetPunchToHitInfo();
    setPriority(reactions.GetDeadTasks(), Priority::Realtime);
    setPriority(reactions.GetHitTasks(), Priority::Hight);
    setPriority(character.ComboController().GetAttackTasks(), Priority::AboveNormal);

    // An arrow is the movement of an animation.
    const IAnimationCurve& run = Tasks()[TaskIDs->Move]->CurrentArrow->PositionZ();
    // Subtracting the first key keeps the result right for a curve that doesn't start at 0. A run
    // from 0 to 3 m in 0.75 s gives a speed of 4 m/s and a step of 1.5 m, as one cycle counts as
    // two steps.
    const float distance = run.LastKeyValue() - run.FirstKeyValue();
    ArrowMovementSpeed = distance / run.Duration();
    StepLength = distance * 0.5f;

    // Both setters do nothing if the value is already 1, as it is after construction. That is why
    // UpdateMovementTaskSpeed is also called directly.
    SetMovementSpeedCoef(1);
    SetAttackSpeed(1);
    UpdateMovementTaskSpeed();
    character.EventAttachWeapon += Method<&CharacterLocomotionHuman::OnWeaponAttached>(this);
}

void CharacterLocomotionHuman::DeInit() {
    // Mirrors the subscription in Init. The handler reads TaskIDs, so it is removed before they
    // are released.
    Character->EventAttachWeapon -= Method<&CharacterLocomotionHuman::OnWeaponAttached>(this);
    CharacterLocomotion::DeInit();
    TaskIDs->DeInit();
}

// ---- Dispatcher events

void CharacterLocomotionHuman::OnTaskStarted(CharacterTask& task) {
    CharacterLocomotion::OnTaskStarted(task);
    // Has to precede the IsAttack query below, which returns a flag set by this call. IsAbility,
    // in contrast, reads the IDs that OnDispatherStateChanged copied last.
    State->OnTaskStarted(task);
    // UpdateMovementTaskSpeed returns early for tasks that aren't movement. Without this reset, an
    // attack after a run would keep the run's factor.
    m_arrowZSpeedCoef = 1;
    UpdateMovementTaskSpeed(task);
    const bool isAttack = State->IsAttack();
    // A task with its own speed keeps it; the attack speed and the Axefighter's 1.2 are only for
    // the others.
    if (!task.HasOwnSpeed()) {
        if (isAttack)
            task.SetSpeed(m_attackSpeed);
        else if (Character->ViewType == CharacterViewType::Axefighter && State->IsAbility())
            task.SetSpeed(1.2f);
    }
    if (isAttack) Character->EventAttackStarted.SafeInvoke(*Character);
    EventTaskStartedAction.SafeInvoke(task, GetTaskAction(task.GetID(), Character->ComboController().GetCurAction()));
}

void CharacterLocomotionHuman::OnTaskEnd(CharacterTask& task) {
    CharacterLocomotion::OnTaskEnd(task);
    // Tests the ID of the ending task, because State->IsAttack() describes the task that started
    // last.
    if (TaskIDs->IsAttack(task.GetID())) Character->EventAttackEnd.SafeInvoke(*Character);
    if (State->IsDustFallDown()) State->m_mrkDustFallDown = State->m_mrkDustFallDownFront = -1; // the fall is over
    if (State->IsThrow() || task.GetID() == ModeNormal->ThrowingTaskID)
        Character->EventWeaponStateChanged.SafeInvoke(true); // shows the weapons again
}

void CharacterLocomotionHuman::OnTaskQueued(CharacterTask& task) { State->OnTaskQueued(task); }

void CharacterLocomotionHuman::OnDispatherStateChanged() {
    CharacterLocomotion::OnDispatherStateChanged();
    State->UpdateTaskIDs();
}

// ---- Speed

float CharacterLocomotionHuman::GetTaskNormalSpeed(const CharacterTask& task) const {
    if (TaskIDs->IsAttack(task.GetID())) return m_attackSpeed;
    return IsMoveTask(task) ? CurrentAnimationCoef() : m_speed;
}

bool CharacterLocomotionHuman::IsMoveTask(const CharacterTask& task) const {
    const int32_t id = task.GetID();
    const CharacterTaskIDsHuman& ids = *TaskIDs;
    // Tasks in this list follow the movement coefficient. An ID added here also gets the matching
    // arrow factor from UpdateMovementTaskSpeed.
    return id == ids.Move || id == ids.MoveStart || id == ids.MoveStopL || id == ids.MoveStopR || id == ids.MoveHi;
}

void CharacterLocomotionHuman::UpdateMovementTaskSpeed() {
    if (const auto task = GetActiveModeController().GetCurTask()) UpdateMovementTaskSpeed(*task);
}
/// The animation coefficient only speeds up the animation; the movement coefficient also speeds up the character.
void CharacterLocomotionHuman::UpdateMovementTaskSpeed(CharacterTask& task) {
    // A dead character keeps the speed its task already has.
    if (!IsMoveTask(task) || Character->Dead()) return;
    task.SetSpeed(CurrentAnimationCoef() * CurrentMovementCoef());
    // Takes the animation's share out of the forward movement again. With a coefficient of 1.2,
    // the task runs at 1.44 and this factor is about 0.83, and their product is 1.2, the factor
    // MovementSpeed() uses. The coefficient is a divisor here, so it must not be 0.
    m_arrowZSpeedCoef = 1 / CurrentAnimationCoef();
}

void CharacterLocomotionHuman::SetMovementSpeedCoef(float value) {
    // The exchange stores the new value before the update reads it, and an unchanged value leaves
    // the task alone.
    if (std::exchange(m_movementSpeedCoef, value) != value) UpdateMovementTaskSpeed();
}

void CharacterLocomotionHuman::SetAttackSpeed(float value) {
    // The value is stored even if no attack is running; OnTaskStarted then applies it to the next
    // one.
    if (std::exchange(m_attackSpeed, value) == value || !State->IsAttack()) return;
    TaskDispatcher().GetCurrentTask()->SetSpeed(value);
}

float CharacterLocomotionHuman::CalculateFollowSpeedCoef(float ownerMovementSpeed) const {
    // A follower matches its owner's speed but doesn't exceed its own coefficient. If the normal
    // run is 4 m/s and the owner moves at 5 m/s, the ratio is 1.25; a follower whose own
    // coefficient is 1.1 gets 1.1. ArrowMovementSpeed is 0 until Init has measured it.
    return Mathf::Min(GetCalculatedMovementSpeedCoeff(*Character), ownerMovementSpeed / ArrowMovementSpeed);
}

void CharacterLocomotionHuman::OnWeaponAttached(CharacterHuman&, Weapon&, bool) { UpdateMovementTaskSpeed(); }

// ---- Current actions

/// Returns CharacterAction::Number if the task belongs to no action.
CharacterAction CharacterLocomotionHuman::GetTaskAction(int32_t taskId,
                                                        const CharacterComboController::Cursor* cursor) const {
    // The combo input comes first, so a task listed there reports the input that triggered it,
    // even if it would also match a group below. A null cursor skips this step.
    if (cursor && cursor->m_input->m_tasks.Exists([taskId](const auto& task) { return task.m_id == taskId; }))
        return static_cast<CharacterAction>(cursor->m_input->m_input);
    const CharacterTaskIDsHuman& ids = *TaskIDs;
    if (ids.IsBlocking(taskId)) return CharacterAction::Block;
    if (taskId == ids.PickUpFire || taskId == ids.BurnFire || taskId == ids.PickUpKey || taskId == ids.PickUpGrail)
        return CharacterAction::Interact;
    if (ids.IsMove(taskId)) return CharacterAction::MoveX;
    if (ids.IsSuperAbility(taskId)) return CharacterAction::SuperAbility;
    return ids.IsAbility(taskId) ? CharacterAction::Ability : CharacterAction::Number;
}
CharacterAction CharacterLocomotionHuman::GetCurComboTaskAction() const {
    return GetTaskAction(State->Tasks().m_curID, Character->ComboController().GetCurAction());
}
CharacterAction CharacterLocomotionHuman::GetNextComboTaskAction() const {
    // Without a queued task there is no ID to look up, so the combo's next input isn't consulted
    // either.
    if (!State->Tasks().m_nextTask) return CharacterAction::Number;
    return GetTaskAction(State->Tasks().m_nextID, Character->ComboController().GetNextAction());
}

bool CharacterLocomotionHuman::IsIntercatWithSomeThing() const {
    // A queued interaction already counts, while throws and robbing count only once they are the
    // current task.
    return State->IsThrow() || State->IsInteract() || State->IsInteractNext() || State->IsRobbing();
}

int32_t CharacterLocomotionHuman::GetTagByName(std::string_view name) {
    // An empty name means "no tag" and gives General without an assertion, unlike an unknown one.
    if (name.empty()) return 0;
    if (const std::optional<Tags> tag = base::TryParseEnum<Tags>(name)) return static_cast<int32_t>(*tag);
    BX::Core::Assert::Throw(base::Format("Unknown tag name '{0}'!", name));
    return 0;
}

// ---- Snapshots

LocomotionSyncData CharacterLocomotionHuman::ToSyncData() {
    LocomotionSyncData data = CharacterLocomotion::ToSyncData();
    // Only the normal mode adds its data; ModeDead has no part in the snapshot.
    data.ModeControllerSyncData = ModeNormal->ToSyncData();
    data.LocomotionStateSyncData = State->ToSyncData();
    return data;
}

void CharacterLocomotionHuman::ApplySyncData(const LocomotionSyncData& data) {
    // The base class restores its part before the mode and the state apply theirs.
    CharacterLocomotion::ApplySyncData(data);
    ModeNormal->ApplySyncData(data.ModeControllerSyncData);
    State->ApplySyncData(data.LocomotionStateSyncData);
}
