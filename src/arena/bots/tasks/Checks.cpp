/*
 * Answers yes-or-no questions for the behaviour trees about the bot, its master, command, target,
 * cooldowns and patrol route. Each check turns a condition into Success or Failure. IsHurt and
 * IsStuckOrIdle also keep time and start over after they succeed, but only when they are evaluated
 * directly and not when the tree tests whether to interrupt another task. The checks on the target
 * fail if there is no target.
 */
#include "arena/bots/BotTasks.h"
#include "base/Describe.h"
#include "game/battle/session/BattleController.h"
#include "game/battle/targeting/Distributor.h"
#include "game/battle/world/Drakar.h"
#include "game/battle/world/Fires.h"
#include "game/battle/world/Keys.h"
#include "game/characters/TargetTerrain.h"

namespace Vevozu::Engine::AI {

// ---- Conditions without fields

#define CHECK(Name, ...)                                                                                               \
    struct Name final : CharacterConditional {                                                                         \
        TreeStatus OnUpdate() override { return SuccessIf(__VA_ARGS__); }                                              \
        RECORD(Name)                                                                                                   \
    };                                                                                                                 \
    DESCRIBE(Name, Base<CharacterConditional>)

// Conditions on the bot itself.
CHECK(IsActive, Character().Active())
CHECK(IsAlive, Character().Alive)
CHECK(InTutorialMode, Character().TutorialMode)
CHECK(HasTorch, CharacterTaskOf::HasTorch())
CHECK(IsCurrentlyRobbing, Character().StateIsRobbing())
CHECK(IsBusyInteracting, Character().Locomotion().IsIntercatWithSomeThing())
CHECK(IsUsingAnimatedAbility, Character().IsAnimatedAbilityInProcess())
CHECK(HasControl, Session().SessionState() != BattleSessionState::BattlePaused &&
                      !Character().StateController().IsMoveToPoint() &&
                      !Character().Locomotion().ModeNormal->ForceAutoAttack())
CHECK(IsRestrictedToPassiveTargeting,
      Battle().Distributor->GetCharacterRole(Character()) == ZR_Core::Targeting::Distributor::Role::Passive)

// Conditions on the bot's master, focus and command.
CHECK(HasAliveMaster, Master() && Master()->IsRegistered() && Master()->IsAliveHuman())
CHECK(HasValidMaster, Master() && Master()->IsValid())
CHECK(IsMasterRobbing, Master() && Master()->StateIsRobbing())
CHECK(IsMasterFocused, Focus() == Master().Get())
CHECK(IsFocusValid, Focus() && Focus()->IsValid())
CHECK(IsExecutingDirectCommand, Controller->ActiveCommand && !Controller->ActiveCommand->Completed &&
                                    BehaviourUtils::IsExecutedDirectlyByPlayer(Controller->ActiveCommand->Type))

// Conditions on the arena.
static bool IsBarredGate(const base::Ref<InteractiveObject>& object) {
    // The cast gives null for other kinds of objects, so these don't count, and neither does an
    // open gate.
    const auto* gate = dynamic_cast<const ZR_Core::Interactive::KeyGate*>(object.Get());
    return gate && !gate->IsOpened;
}
CHECK(IsGateBarred, Battle().InteractivObjectManager->Objects.Exists(IsBarredGate))

// Conditions on the bot's target.
CHECK(CanAttackTarget, Target() && Character().IsCanAttack(Target()))
CHECK(HasHumanTarget, TargetAs<CharacterHuman>())
CHECK(HasValidTerrainTarget, TargetAs<TargetTerrain>())
CHECK(IsExistingTargetInvalid, Target() && !Target()->IsValid())

static float CooldownOf(const ITarget* target) {
    // A null target or an object without a cooldown gives a null cast and thus 0, which means
    // ready.
    const auto* resting = dynamic_cast<const ZR_Core::Interactive::IInteractivObjectCooldown*>(target);
    return resting ? resting->CooldownTimeLeft() : 0;
}
// Estimates how long the bot would wait at the target after going there in a straight line. With 5
// seconds of cooldown and 12 metres to go, 5 - 12 / 4 = 2 seconds remain. A negative result means
// that the cooldown ends before the bot arrives.
float WaitTimeAt(const ITarget& target, const ::Character& character) {
    constexpr float Speed = 4; // m/s
    return CooldownOf(&target) - Vector3f::Distance(character.Position(), target.Position()) / Speed;
}
constexpr float MaxWaitTime = 2; // seconds that a bot waits for an object that others have just used
// The type check must stay first: it rules out the null target that the other two conditions would
// dereference. A wait of exactly MaxWaitTime is already too long.
CHECK(IsTargetInteractable, TargetAs<InteractiveObject>() &&
                                TargetAs<InteractiveObject>()->IsPossibleToInteractBy(Character()) &&
                                WaitTimeAt(*Target(), Character()) < MaxWaitTime)
CHECK(IsTargetInteractionOnCooldown, CooldownOf(Target().Get()) > 0)

static bool IsBurnable(const ITarget* target) {
    // A drakar is decided here in full; another target must be an unlit fireplace. With a null
    // target, both casts are null and the result is false.
    if (const auto* drakar = dynamic_cast<const Drakar*>(target)) return !drakar->IsDestroyed && !drakar->IsOnFire();
    const auto* fireplace = dynamic_cast<const Fireplace*>(target);
    return fireplace && !fireplace->IsBurning;
}
CHECK(IsTargetBurnable, CharacterTaskOf::HasTorch() && IsBurnable(Target().Get()))
// Torches on the ground always burn.
CHECK(IsTargetFireplaceBurning, TargetAs<Torch>() || (TargetAs<Fireplace>() && TargetAs<Fireplace>()->IsBurning))

#undef CHECK

// ---- Conditions with fields

/// True if the character has little health left. False during the cooldown that follows.
struct IsHurt final : CharacterConditional {
    // With 0.3, a character with 25 of 100 health is hurt and one with 40 isn't.
    float _healthShare = 0.3f;

    TreeStatus OnUpdate() override {
        const bool isHurt = !IsOnCooldown() && Character().HealthController->HealthRatio() <= _healthShare;
        // The cooldown doesn't start if the tree only checks whether to interrupt another task.
        if (isHurt && DirectlyEvaluating()) StartCooldown();
        return SuccessIf(isHurt);
    }
    RECORD(IsHurt)
};
DESCRIBE(IsHurt, Base<CharacterConditional>, _healthShare)

/// True if the character has been in one place for too long without any work, because something is in its way or
/// nothing happens around it.
class IsStuckOrIdle final : public CharacterConditional {
public:
    // Measures how long the bot has stayed within _radius of one position. Work or a move beyond
    // the radius restarts the measurement, and the check fails until _time has passed again. With
    // a start at 100 and the default of 8 seconds, it fails at 107 and succeeds from 108 on.
    TreeStatus OnUpdate() override {
        const CharacterHuman& bot = Character();
        const float now = TimeManager::BattleHostTime();
        const auto& order = Controller->ActiveCommand;
        // A guard may have to stand still, so an unfinished Defend order counts as work.
        const bool isGuarding = order && order->Type == BattleCommandType::Defend && !order->Completed;
        const bool isBusy = bot.StateIsAttacking() || bot.Locomotion().IsIntercatWithSomeThing() || isGuarding;
        if (isBusy || Vector3f::Distance(bot.Position(), _startPosition) > _radius) Restart();
        if (now - _startTime < _time) return TreeStatus::Failure;
        // A check that only decides about an interruption leaves the time expired, so the direct
        // evaluation that follows can still succeed.
        if (DirectlyEvaluating()) Restart();
        return TreeStatus::Success;
    }
    RECORD(IsStuckOrIdle)

private:
    // Gives the character a fresh time and position, so the first wait isn't measured from an
    // older start.
    void HandleCharacterRegistration(bool registered) override {
        if (registered) Restart();
    }
    void Restart() {
        _startPosition = Character().Position();
        _startTime = TimeManager::BattleHostTime();
    }
    float _time = 8, _radius = 1; // seconds and metres
    float _startTime = 0;
    Vector3f _startPosition;
};
DESCRIBE(IsStuckOrIdle, Base<CharacterConditional>, _time, _radius)

/// Checks the cooldown of another task.
class TaskCooldownCheck : public CharacterConditional {
protected:
    /// Null if the task has no cooldown.
    const ICharacterBehaviour* OtherTask() const { return dynamic_cast<const ICharacterBehaviour*>(TargetTask.Get()); }
    // The task whose cooldown is read. If it is unset or isn't an ICharacterBehaviour, OtherTask
    // gives null, and each check below decides for itself what this means.
    engine::Handle<engine::TreeTask> TargetTask;
};
// Also true once the cooldown is over, provided that Threshold is above 0: with 1.5, both 1 second
// left and 0 left succeed. Fails for a task without a cooldown.
struct CharacterTaskCooldownEnding final : TaskCooldownCheck {
    float Threshold = 0; // seconds
    TreeStatus OnUpdate() override { return SuccessIf(OtherTask() && OtherTask()->CooldownLeft() < Threshold); }
    RECORD(CharacterTaskCooldownEnding)
};
// The exact opposite of CharacterTaskOnCooldown: a task without a cooldown counts as ready here.
struct CharacterTaskHasNoCooldown final : TaskCooldownCheck {
    TreeStatus OnUpdate() override { return SuccessIf(!OtherTask() || OtherTask()->CooldownLeft() <= 0); }
    RECORD(CharacterTaskHasNoCooldown)
};
struct CharacterTaskOnCooldown final : TaskCooldownCheck {
    TreeStatus OnUpdate() override { return SuccessIf(OtherTask() && OtherTask()->CooldownLeft() > 0); }
    RECORD(CharacterTaskOnCooldown)
};
DESCRIBE(CharacterTaskCooldownEnding, Base<CharacterConditional>, TargetTask, Threshold)
DESCRIBE(CharacterTaskHasNoCooldown, Base<CharacterConditional>, TargetTask)
DESCRIBE(CharacterTaskOnCooldown, Base<CharacterConditional>, TargetTask)

struct HasCharacterViewType final : CharacterConditional {
    CharacterViewType _viewType{};
    TreeStatus OnUpdate() override { return SuccessIf(Character().ViewType == _viewType); }
    RECORD(HasCharacterViewType)
};
DESCRIBE(HasCharacterViewType, Base<CharacterConditional>, _viewType)

struct InCompanionMode final : CharacterConditional {
    CompanionMode _targetMode{};
    // Reads the mode of the character itself and not the tree's ActiveCompanionMode variable,
    // which ActivateCompanion resets.
    TreeStatus OnUpdate() override { return SuccessIf(Character().CompanionMode == _targetMode); }
    RECORD(InCompanionMode)
};
DESCRIBE(InCompanionMode, Base<CharacterConditional>, _targetMode)

struct IsExecutingCommand final : CharacterConditional {
    BattleCommandType _commandType{};
    TreeStatus OnUpdate() override {
        const auto& command = Controller->ActiveCommand;
        // CompleteActiveCommand leaves a completed command in ActiveCommand, so the flag must be
        // tested too.
        return SuccessIf(command && command->Type == _commandType && !command->Completed);
    }
    RECORD(IsExecutingCommand)
};
DESCRIBE(IsExecutingCommand, Base<CharacterConditional>, _commandType)

struct IsBranchActive final : CharacterConditional {
    engine::Handle<CharacterDecorator> _decorator;
    // What counts as active is up to the decorator: WatchForDirectHit, for example, is active only
    // after a hit during its branch.
    TreeStatus OnUpdate() override { return SuccessIf(_decorator && _decorator->Activated()); }
    RECORD(IsBranchActive)
};
DESCRIBE(IsBranchActive, Base<CharacterConditional>, _decorator)

struct HasWayPointAhead final : CharacterConditional {
    SharedVectorList::Field _wayPoints;
    SharedInt::Field _currentWayPointIndex;
    // With 4 points, index 2 still has one ahead, and index 3 is the last. An empty list gives -1
    // on the right, so index 0 fails as well.
    TreeStatus OnUpdate() override { return SuccessIf(_currentWayPointIndex.Get() < _wayPoints.Get().Count() - 1); }
    RECORD(HasWayPointAhead)
};
DESCRIBE(HasWayPointAhead, Base<CharacterConditional>, _wayPoints, _currentWayPointIndex)

struct HasValidPatrolPoints final : CharacterConditional {
    SharedVectorList::Field _patrolPoints;
    TreeStatus OnUpdate() override { return SuccessIf(_patrolPoints.Get().Count() >= 2); }
    RECORD(HasValidPatrolPoints)
};
DESCRIBE(HasValidPatrolPoints, Base<CharacterConditional>, _patrolPoints)

/// True if the last generated points can still be used.
struct HasGeneratedPatrolNearby final : CharacterConditional {
    SharedVectorList::Field _patrolPoints;
    SharedVector3::Field _lastGeneratedSource;
    SharedBool::Field _usePointsOfInterest, _lastGeneratedPointOfInterest, _nearFocus;
    float _minRangeToLastPoint = 2; // metres; farther away, the bot needs new points

    TreeStatus OnUpdate() override {
        // A route needs two points to walk between. It is also rejected if it was generated with
        // the other setting for points of interest.
        if (_patrolPoints.Get().Count() < 2 || _usePointsOfInterest.Get() != _lastGeneratedPointOfInterest.Get())
            return TreeStatus::Failure;
        // For points of interest, the distance to the last source doesn't matter.
        if (_usePointsOfInterest.Get()) return TreeStatus::Success;
        // Must come before the next line, which dereferences the focus.
        if (_nearFocus.Get() && !Focus()) return TreeStatus::Failure;
        const Vector3f reference = _nearFocus.Get() ? Focus()->Position() : Character().Position();
        // With the default of 2 metres, a reference 1.5 metres from the last source keeps the
        // points, and one 3 metres away doesn't.
        return SuccessIf(Vector3f::Distance(reference, _lastGeneratedSource.Get()) <= _minRangeToLastPoint);
    }
    RECORD(HasGeneratedPatrolNearby)
};
DESCRIBE(HasGeneratedPatrolNearby, Base<CharacterConditional>, _patrolPoints, _lastGeneratedSource,
         _usePointsOfInterest, _lastGeneratedPointOfInterest, _nearFocus, _minRangeToLastPoint)

}
