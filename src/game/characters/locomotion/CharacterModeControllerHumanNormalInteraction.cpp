/*
 * Moves a living human through three timed actions: throwing a torch, using an object and robbing
 * a house. The Process methods return true while their action still occupies the character, and
 * they raise events at set points of the animation. The On methods make the matching changes to
 * input, tasks, target lock and robbing stage. Throwing and object use each keep a started flag
 * that splits the first call from the later ones, while a robbery advances through m_robbingStage,
 * whose order the code depends on.
 */
#include "core/diagnostics/Assert.h"
#include "game/balance/BalanceManager.h"
#include "game/battle/IMainManager.h"
#include "game/battle/combat/ThrowingManager.h"
#include "game/battle/combat/Weapon.h"
#include "game/battle/robbing/RobBuildingController.h"
#include "game/battle/session/BattleController.h"
#include "game/battle/targeting/DistanceHelper.h"
#include "game/battle/targeting/LockManager.h"
#include "game/battle/world/Breakables.h"
#include "game/battle/world/InteractiveObject.h"
#include "game/characters/CharacterHelper.h"
#include "game/characters/CharacterHuman.h"
#include "game/characters/CharacterManager.h"
#include "game/characters/TargetTerrain.h"

// Throwing, using objects and robbing houses, for living characters.

// ---- Throwing

void CharacterModeControllerHumanNormal::StartThrowing(bool isAbility) {
    // Sets the flag directly, so the next ProcessThrowing call skips the input and target checks
    // for a new throw and goes straight to supervising the running one.
    OnThrowStart(isAbility);
    m_throwingStarted = true;
}

/// True if the character can hit the target with a thrown torch.
static bool CanReachWithTorch(const CharacterHuman& thrower, const base::Ref<ITarget>& target) {
    if (!thrower.IsCanAttack(target)) return false;
    const bool isShip = target->TargetType() == TargetType::Drakar; // the reach for ships already includes the throw
    return CharacterHelper::IsCanInteract(thrower, target, isShip ? 0 : Weapon::TorchThrowDistance());
}

// Tries the current target first, then looks for one living human or breakable in range. Only the
// searched candidates must also pass the visibility check, and a breakable must be a melee target
// as well. A distance exactly equal to the throw distance still counts as in reach.
bool CharacterModeControllerHumanNormal::CanThrowTorch() const {
    const auto isInReach = [this](const ITarget& target) {
        return m_character->IsCanAttack(&target) && CheckCharacterTargetVisibility(*m_character, target) &&
               ZR_Core::Utils::DistanceHelper::CompareDistance(*m_character, target, Weapon::TorchThrowDistance()) <= 0;
    };
    return CanReachWithTorch(*m_character, m_character->Target()) ||
           Battle().CharacterManager->Humans().Exists(
               [&](const auto& human) { return !human->Dead() && isInReach(*human); }) ||
           Battle().BreakableManager->Objects.Exists(
               [&](const auto& breakable) { return isInReach(*breakable) && IsMeleeTarget(*breakable); });
}

// The first call that finds throw input and a throw target starts the throw. Later calls cancel
// it, break it off or wait for the moment of release. The result is true from the start until the
// torch leaves the hand or the throw fails.
bool CharacterModeControllerHumanNormal::ProcessThrowing(bool isAbilityThrowing) {
    if (!m_throwingStarted) {
        if (m_input->StateThrowingManual() == 0 && m_input->StateThrowingAutomatic() == 0) return false;
        const ThrowingManager& throws = *Battle().ThrowingManager;
        // When the player presses the button, the throw has no target yet. It goes to the character's current target,
        // or else to the enemy in front.
        if (!throws.GetThrowTarget(*m_character) && GameProgram().IsLocalBattleLogic()) {
            // Reach is tested again after the proposal, because the search may find nothing or the
            // proposed target may not be reachable.
            if (!CanReachWithTorch(*m_character, m_character->Target()))
                ProposeTarget(base::Ref<ITarget>(FindInDirection(m_character->TargetDirection).Get()));
            if (CanReachWithTorch(*m_character, m_character->Target())) EventMPSetStateThrow.SafeInvoke(*m_character);
        }
        // Reads the throw target again, since the event above may just have set it. Without a
        // target the throw doesn't start, even if the button is held.
        if (!throws.GetThrowTarget(*m_character)) return false;
        EventMPThrowStart.SafeInvoke(*m_character);
        return m_throwingStarted = true;
    }
    const bool hasTorch = m_character->CharacterArmingType() == CharacterHuman::ArmingType::Torch;
    // A throw that belongs to an ability goes on without a torch in hand and while block is
    // pressed; an ordinary one is cancelled by either.
    if (!isAbilityThrowing && (!hasTorch || m_input->StateBlock() != 0)) {
        ThrowWeaponBreaked(ThrowEndReason::Cancelled);
        return false;
    }
    // The throw was aimed at one particular target, so a change of the character's target in
    // mid-throw breaks it off.
    if (m_character->Target() != Battle().ThrowingManager->GetThrowTarget(*m_character)) {
        ThrowWeaponBreaked(ThrowEndReason::Broken);
        return false;
    }
    // With a detach marker at 0.4, a normalized time of 0.3 keeps waiting and 0.4 releases the
    // torch. Without the marker, the release comes at 0.5. If no throw animation is playing, there
    // is nothing to wait for and the release follows at once.
    if (m_ls->IsThrow() &&
        m_curTask->NormalizedTime() < m_curTask->GetMarkers().GetMarkerFrame("mrk_detach_throw", 0.5f))
        return true;
    EventMPThrowWeapon.SafeInvoke(*m_character, ThrowEndReason::Success, true);
    return m_throwingStarted = false;
}

void CharacterModeControllerHumanNormal::ThrowWeaponBreaked(ThrowEndReason endReason) {
    EventMPThrowWeapon.SafeInvoke(*m_character, endReason, false);
    m_throwingStarted = false;
}

void CharacterModeControllerHumanNormal::OnThrowStart(bool isAbility) {
    // Ends a run to the target first, so that it doesn't go on moving the character during the
    // throw.
    RunToTarget(/*run*/ false);
    if (const auto task = m_locomotion->FindTask(ThrowingTaskID)) {
        // Keeps the throw from being replaced by other tasks. OnThrowedWeapon lifts this again
        // when the throw fails, so that Stand can take over.
        task->SetCanBreak(false);
        m_dispatcher->PlayTask(*task, /*queued*/ false);
        if (const auto weapon = m_character->MainWeapon())
            weapon->OnStartAttack(*task, /*attackAmplifier*/ 1, /*goreOnDead*/ nullptr,
                                  isAbility ? CharacterAction::SuperAbility : CharacterAction::ThrowingManual);
    }
    EventThrowStart.SafeInvoke(*m_character);
}

void CharacterModeControllerHumanNormal::OnSetStateThrow(CharacterHuman& character) {
    // ProcessThrowing needs both a throw target and a throw input to start, so both are supplied
    // here. ThrowingAutomatic isn't a held action, so ResetStates clears it.
    Battle().ThrowingManager->SetTarget(character, Rules().TorchThrowDamage, character.Target(), /*flyTimeModifier*/ 1,
                                        /*heightModifier*/ 1);
    m_input->SetState(CharacterAction::ThrowingAutomatic, true); // throws at the next tick
}

void CharacterModeControllerHumanNormal::OnThrowedWeapon(bool isSuccess, ThrowEndReason endReason) {
    // Fetched before the events, so that the unlocking below still compares the target of this
    // throw even if a handler changes it.
    const base::Ref<ITarget> target = Battle().ThrowingManager->GetThrowTarget(*m_character);
    if (isSuccess) {
        EventThrowWeapon.SafeInvoke(*m_character);
    } else {
        EventThrowBreak.SafeInvoke(*m_character, endReason);
        if (m_ls->IsThrow()) {
            m_curTask->SetCanBreak(true);
            PlayTask(m_id->Stand);
        }
    }
    m_throwingStarted = false;
    // Releases the lock on ships and objects after the throw, but keeps it on characters. If the
    // player has meanwhile chosen another target, that lock stays untouched.
    if (target && target == m_character->Target() && target->TargetType() != TargetType::Character)
        Battle().LockManager->TryUnLock(*m_character);
}

// ---- Using objects

/// Returns what the character would do with the target, or CharacterAction::Number if there is nothing to do.
/// `character` is always *m_character.
CharacterAction CharacterModeControllerHumanNormal::GetInteractAction(const ::Character& character,
                                                                      const ITarget& target) const {
    if (character.IsAnimatedAbilityAnimate() || m_character->Locomotion().IsIntercatWithSomeThing())
        return CharacterAction::Number;
    switch (target.TargetType()) {
    case TargetType::InteractivObject:
        return target.IsPossibleToInteractBy(character) ? CharacterAction::Interact : CharacterAction::Number;
    case TargetType::RobBuilding: return CharacterAction::RobbingStart;
    case TargetType::Drakar: {
        // A ship can only be attacked with a torch. If TorchAttackDistance were 3, a character 2.9
        // away would strike with Attack1, while one at exactly 3 would throw.
        if (!character.HasTorch()) return CharacterAction::Number;
        const float distance = ZR_Core::Utils::DistanceHelper::Distance(character, target);
        return distance < Rules().TorchAttackDistance ? CharacterAction::Attack1 : CharacterAction::ThrowingAutomatic;
    }
    default: return CharacterAction::Number;
    }
}

// Turns the chosen action into one of three events: a throw, a robbery, or a plain input state for
// the rest. Nothing happens if there is no action or the character can't enter that state now.
void CharacterModeControllerHumanNormal::InteractWithTarget(CharacterHuman& character, ITarget& target) {
    const CharacterAction action = GetInteractAction(character, target);
    if (action == CharacterAction::Number || !character.CanSetState(action, 1)) return;
    if (action == CharacterAction::ThrowingAutomatic) {
        EventMPSetStateThrow.SafeInvoke(character);
    } else if (action == CharacterAction::RobbingStart) {
        // The cast relies on GetInteractAction, which returns RobbingStart only for a RobBuilding
        // target. Delayed objects and extra loot are prepared before the event that starts the
        // robbery.
        RobBuilding& building = *static_cast<RobDoorTarget&>(target).RobBuilding;
        Battle().RobBuildingController->GenerateDelayedObjects(building, character.ViewType);
        Battle().RobBuildingController->DistributeExtraRobbingLoot(character, building);
        EventMPRobbingStart.SafeInvoke(character, building);
    } else {
        EventSetState.SafeInvoke(character, action, 1);
    }
}

// Starts using the current target on the interact input, then waits for the attach marker of the
// animation. An attack in progress suspends all of this, and a changed target ends the use as
// failed.
bool CharacterModeControllerHumanNormal::ProcessInteract() {
    if (m_ls->IsAttack()) return false;
    const base::Ref<ITarget> target = m_character->Target();
    if (m_interactStarted) {
        if (target.Get() != m_curInteractiveObject.Get()) {
            BreakProcessInteract();
            return false;
        }
        if (m_ls->IsInteract() &&
            m_curTask->NormalizedTime() < m_curTask->GetMarkers().GetMarkerFrame("mrk_attach", 0.5f))
            return true;
        EndInteract(/*isSuccess*/ true);
        return false;
    }
    if (m_input->StateInteract() == 0 || !target || target->TargetType() != TargetType::InteractivObject) return false;
    auto& object = static_cast<InteractiveObject&>(*target);
    if (!object.IsInteractableBy(*m_character) || !m_character->CanSetState(CharacterAction::Interact, 1)) return false;
    // Must be set before EndInteract can run, since that method passes this object on and raises
    // no event without it.
    m_curInteractiveObject = &object;
    EventBeginProcessInteract.SafeInvoke(*m_character, object);
    const int32_t task = object.GetInteractTask(*m_character, *m_id);
    // A negative task id completes the use within this same call, so m_interactStarted isn't set
    // and the result is false.
    if (task < 0) { // there is no animation to wait for
        EndInteract(/*isSuccess*/ true);
        return false;
    }
    PlayTask(task);
    return m_interactStarted = true;
}

void CharacterModeControllerHumanNormal::EndInteract(bool isSuccess) {
    // Cleared before the event, so a handler that calls BreakProcessInteract doesn't end the same
    // use twice. The local copy below stays valid as a value when OnEndProcessInteract sets the
    // member to null.
    m_interactStarted = false;
    if (const auto object = m_curInteractiveObject)
        EventEndProcessInteract.SafeInvoke(*m_character, *object, isSuccess);
}
void CharacterModeControllerHumanNormal::BreakProcessInteract() {
    if (m_interactStarted) EndInteract(/*isSuccess*/ false);
}

void CharacterModeControllerHumanNormal::OnEndProcessInteract(InteractiveObject& interactiveObject, bool isSuccess) {
    interactiveObject.EndProcessInteract(*m_character, isSuccess);
    // Unlocks only if the used object is still the target, so a target chosen in the meantime is
    // kept.
    if (m_character->Target().Get() == &interactiveObject)
        Battle().LockManager->UnLock(*m_character, /*resetRunToTarget*/ true);
    m_curInteractiveObject = nullptr;
    m_interactStarted = false;
}

void CharacterModeControllerHumanNormal::ProcessDropFire() {
    if (m_input->StateDropFire() > 0) EventDropFire.SafeInvoke(*m_character);
}

// ---- Robbing: to the door, through it, a while inside, and out again

void CharacterModeControllerHumanNormal::OnStartRobbing(RobBuilding& robBuilding) {
    m_character->Teleport(robBuilding.Desc->WayPointPosition(), robBuilding.Desc->WayPointRotation());
    // From here until OnRobbingHouseLeave the character has no navigation agent and is in god
    // mode. That method must run to undo both.
    m_character->NavMeshAgent->SetEnabled(false);
    m_character->SetGodMode(true);
    m_input->SetState(CharacterAction::RobbingStart, true);
    m_robbingStage = RobbingStage::Begun;
    m_robbingBuilding = &robBuilding;
    EventRobbingStart.SafeInvoke(*m_character);
}

// Carries the robbery from Begun to the entry into the house and returns true on the way. It sets
// the stages up to AtDoor itself; OnRobbingDoorBreak and OnRobbingHouseEnter set the next two.
bool CharacterModeControllerHumanNormal::ProcessRobbingStart() {
    // Doesn't check the input RobbingStart: it only lasts one tick, and an ability may have used that tick.
    if (m_robbingStage == RobbingStage::None) return false;
    if (m_robbingStage == RobbingStage::Begun) {
        // Stops a run or steering, including the held move inputs, which ResetStates would leave
        // in place.
        if (m_input->IsRunToTarget || HasMoveInput()) {
            RunToTarget(/*run*/ false);
            m_input->SetState(CharacterAction::MoveX, false);
            m_input->SetState(CharacterAction::MoveY, false);
        }
        PlayTask(m_id->RobbingStart);
        m_robbingStage = RobbingStage::EntryRequested;
        return true;
    }
    if (RobbingHouseEntered()) return false;
    // Waits until the requested animation is really the current one. Without this stage, the line
    // below would take the missing animation for a finished one and break the door at once.
    if (m_robbingStage == RobbingStage::EntryRequested) {
        if (m_ls->IsRobbingStart()) m_robbingStage = RobbingStage::AtDoor; // the animation has begun
        return true;
    }
    // An animation that has ended or been replaced counts as time 1, so the robbery still goes on
    // to the door break and the entry instead of getting stuck.
    const float time = m_ls->IsRobbingStart() ? m_curTask->NormalizedTime() : 1;
    if (m_robbingStage == RobbingStage::AtDoor) {
        // With a marker at 0.3, time 0.2 does nothing and 0.35 raises the event. The stage changes
        // only in OnRobbingDoorBreak, so until that runs, later calls raise the event again.
        if (time >= m_curTask->GetMarkers().GetMarkerFrame("mrk_door_break", 0.3f))
            EventMPRobbingDoorBreak.SafeInvoke(*m_character, *m_robbingBuilding);
    } else if (time >= 1) {
        EventMPRobbingHouseEnter.SafeInvoke(*m_character, *m_robbingBuilding);
    }
    return true;
}

void CharacterModeControllerHumanNormal::OnRobbingDoorBreak(RobBuilding&) {
    m_robbingStage = RobbingStage::DoorBroken;
    EventRobbingDoorBreak.SafeInvoke();
}
void CharacterModeControllerHumanNormal::OnRobbingHouseEnter(RobBuilding&) {
    // The character stays inactive while inside; OnStartFinishingRobbing activates it again.
    m_character->SetActive(false);
    m_robbingStage = RobbingStage::Inside;
    EventRobbingHouseEnter.SafeInvoke();
}

bool CharacterModeControllerHumanNormal::ProcessRobbing() { return IsRobbing(); }

void CharacterModeControllerHumanNormal::OnStartFinishingRobbing(RobBuilding& building) {
    // Done is the signal on which ProcessRobbingEnd plays the exit animation.
    m_robbingStage = RobbingStage::Done;
    m_input->SetState(CharacterAction::RobbingEnd, true);
    m_character->SetActive(true);
    // Keeps the position but turns the character around: one that faced (0, 0, 1) on the way in
    // faces (0, 0, -1) on the way out.
    m_character->Teleport(m_character->Position(), Quaternion::LookRotation(-m_character->TargetDirection));
    m_character->RobbedBuilding(building);
}

/// Called at each tick, and when a task starts. Ends the robbery when the animation of coming out has finished or
/// another task replaces it. Returns true while the character is coming out; only ticks use the result.
bool CharacterModeControllerHumanNormal::UpdateProcessRobbingEndState(bool onStartTask) {
    // Relies on the order of RobbingStage: ExitRequested and Leaving must come after all other
    // stages, because whatever passes the first two checks is treated as Leaving.
    if (m_robbingStage < RobbingStage::ExitRequested) return m_robbingStage == RobbingStage::Done;
    const bool isAnimationPlaying = m_ls->IsRobbingEnd();
    if (m_robbingStage == RobbingStage::ExitRequested) {
        // The requested animation isn't current yet. A tick keeps waiting for it, and the start of
        // some other task doesn't end the robbery at this stage.
        if (!isAnimationPlaying) return !onStartTask;
        m_robbingStage = RobbingStage::Leaving; // the animation has begun
        return true;
    }
    // Once leaving, any task start ends the robbery immediately. A tick ends it when the animation
    // reaches time 1 or is no longer playing.
    if (!onStartTask && isAnimationPlaying && m_curTask->NormalizedTime() < 1) return true;
    EventMPRobbingHouseLeave.SafeInvoke(*m_character, *m_robbingBuilding);
    return false;
}

bool CharacterModeControllerHumanNormal::ProcessRobbingEnd() {
    if (m_robbingStage != RobbingStage::Done) return UpdateProcessRobbingEndState(/*onStartTask*/ false);
    PlayTask(RobbingEndTask());
    // Leaving Done at once makes sure that the exit animation is requested a single time; later
    // calls only watch it.
    m_robbingStage = RobbingStage::ExitRequested;
    return true;
}

// Picks the exit animation from the event of the last robbed building. A building without an event
// uses the standard one, and for loot the robbery type decides.
int32_t CharacterModeControllerHumanNormal::RobbingEndTask() const {
    const auto building = Battle().RobBuildingController->GetLastRobbedBuildingByCharacter(*m_character);
    if (!building || !building->RobbingEvent) return m_id->RobbingEndStandart;
    switch (building->RobbingEvent->Type) {
    case ZR_Core::RobbingEventType::Guard:
    case ZR_Core::RobbingEventType::Lancelot: return m_id->RobbingEndLancelot;
    case ZR_Core::RobbingEventType::Empty: return m_id->RobbingEndStandart;
    case ZR_Core::RobbingEventType::Loot:
        return building->RobberyType == ZR_Core::RobberyType::Violation ? m_id->RobbingEndAlternative
                                                                        : m_id->RobbingEndStandart;
    }
    // Only logs, so an unknown type still needs the fallback below.
    BX::Core::Assert::Throw("Unknown RobbingEventType: " + base::EnumText(building->RobbingEvent->Type));
    return m_id->RobbingEndStandart;
}

void CharacterModeControllerHumanNormal::OnRobbingHouseLeave(RobBuilding&) {
    m_robbingStage = RobbingStage::None;
    m_character->SetGodMode(false);
    m_character->NavMeshAgent->SetEnabled(true);
    EventRobbingHouseLeave.SafeInvoke();
    // Cleared last, as the door, entry and leave events before this point pass the building by
    // reference.
    m_robbingBuilding = nullptr;
}
