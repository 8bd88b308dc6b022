/*
 * Turns decisions about where a bot should go into a target, a focus or movement input. Each task
 * does one small step and reports success or failure to its behaviour tree. Tasks hand data on
 * through shared fields and through slots of the Controller, so the order in a tree matters:
 * patrol points must exist before one is selected, and NextTarget must be filled before it is
 * taken. Selecting a target and walking to it are separate: NavMeshMoveToTarget steers only while
 * the character's run-to-target state is set.
 */
#include "arena/bots/BotTasks.h"
#include "arena/bridge/IBattleView.h"
#include "arena/scenario/ScenarioManager.h"
#include "base/Describe.h"
#include "engine/navigation/Navigation.h"
#include "engine/routine/Time.h"
#include "game/battle/robbing/RobBuildingController.h"
#include "game/battle/session/BattleController.h"
#include "game/battle/targeting/LockManager.h"
#include "game/battle/world/Breakables.h"
#include "game/characters/CharacterHelper.h"
#include "game/characters/TargetTerrain.h"

// How bots move, and how they select their target and their focus. The focus is what a bot goes to or stays near.
// Some bots have a master: the character that they follow.

namespace Vevozu::Engine::AI {

using BX::Core::RandomUtils;
using engine::Navigation;

/// Follows the target on the ground. If the target is the master, the bot can slow down to the master's speed.
class NavMeshMoveToTarget final : public CharacterAction {
public:
    static constexpr float WalkSpeedModifier = 0.4f;

    // Switches the character to running to its target unless it already does. OnUpdate gives up as
    // soon as that state is gone, so this has to happen before the first update.
    void OnBegin() override {
        // The random start puts bots that begin together at different phases of the speed update.
        // A negative value makes the first OnUpdate past the cooldown adjust the speed at once.
        _currentTime = RandomUtils::GetRandomNumber(-1.0f, _updateTime);
        _hadPath = false;
        _agent = Character().NavMeshAgent;
        UpdateDirection();
        _adjustmentDynamicBuffer = 0;
        EqualizeSpeed();
        if (TargetIsValid(Character()) && !RunsToTarget())
            Report(&ICharacterBehaviourListener::OnSetIsRunToTarget, Character(), true);
    }
    // Never returns Success: the action runs until the target becomes invalid, the run is
    // cancelled elsewhere or the path to a point ends. Reaching a character is therefore for other
    // parts of the tree to notice.
    TreeStatus OnUpdate() override {
        if (IsOnCooldown()) return TreeStatus::Running;
        // IsAtPathEnd dereferences Target(), so it has to stay behind the validity check.
        if (!TargetIsValid(Character()) || !RunsToTarget() || IsAtPathEnd()) return TreeStatus::Failure;
        if (_adjustSpeedWithMaster && _adjustmentRange > 0 && _adjustmentRangeDelta > 0)
            _adjustmentDynamicBuffer = PingPong(float(engine::Time::Game()), _adjustmentRangeDelta);
        UpdateDirection();
        _currentTime -= TimeManager::DeltaTime;
        // An _updateTime of zero or less adjusts the speed on each update that gets this far.
        if (_updateTime <= 0 || _currentTime <= 0) {
            EqualizeSpeed();
            _currentTime = _updateTime;
        }
        // The comparison is with the direction last sent, not with the last frame's, so a slow
        // turn adds up and is still sent. If X changes by 0.07 per update, the differences are
        // 0.07, 0.14 and 0.21, and the third one passes.
        constexpr float MinChange = 0.2f;
        if (std::abs(_moveX - _lastMoveX) < MinChange && std::abs(_moveY - _lastMoveY) < MinChange)
            return TreeStatus::Running;
        _lastMoveX = _moveX;
        _lastMoveY = _moveY;
        const auto& opponent = Character().OpponentProvider();
        // While the opponent provider is in force mode, its own run flag overrides _walkMode.
        const bool isRunning = opponent.IsForceMode() ? opponent.IsRun() : !_walkMode;
        const float speed = isRunning ? 1 : WalkSpeedModifier;
        // Z comes first, then X. The stick flag must be false here: with true, Move would end the
        // run to the target and the next update would fail.
        Controller->Move(_moveY * speed, _moveX * speed, /*moveByStick*/ false);
        return TreeStatus::Running;
    }
    // Undoes all that the action changed on the character: the run state, the speed coefficient
    // and the movement input. _agent is valid only between OnBegin and this point.
    void OnEnd() override {
        Report(&ICharacterBehaviourListener::OnSetIsRunToTarget, Character(), false);
        ResetSpeed();
        Controller->Move(0, 0, /*moveByStick*/ false);
        _agent = nullptr;
    }
    RECORD(NavMeshMoveToTarget)

private:
    bool RunsToTarget() const { return Character().StateController().IsRunToTarget; }
    /// The path to a point is planned once and may end before the point, for example at a wall.
    bool IsAtPathEnd() {
        // A pending path counts as a path. _hadPath then stays set, so the time before the first
        // path isn't mistaken for the end of one. For a target that isn't terrain, losing the path
        // doesn't end the action.
        const bool hasPath = _agent->HasPath() || _agent->PathPending();
        _hadPath = _hadPath || hasPath;
        return _hadPath && !hasPath && Target()->IsTerrain();
    }
    void UpdateDirection() {
        const Vector3f direction = _agent->Forward();
        _moveY = direction.Z;
        _moveX = direction.X;
    }
    /// Rises to `length` and falls back to 0, repeatedly.
    static float PingPong(float time, float length) {
        const float phase = std::fmod(time, 2 * length);
        return length - std::abs(phase - length);
    }
    // Keeps two separate thresholds so that the speed doesn't flip at a single distance. With a
    // range of 5 and a delta of 1, a bot faster than its master slows down below 4 to 5, depending
    // on the dynamic buffer, and a slowed bot gets its own speed back from 6. In between, the
    // current speed stays.
    void EqualizeSpeed() {
        const auto master = Master();
        if (!_adjustSpeedWithMaster || !master || master->Dead() || Target() != master.Get()) return;
        const float masterSpeed = master->Locomotion().MovementSpeed();
        const float distance = Vector3f::Distance(Character().Position(), master->Position());
        if (Character().Locomotion().MovementSpeed() <= masterSpeed) {
            if (distance >= _adjustmentRange + _adjustmentRangeDelta) ResetSpeed();
        } else if (_adjustmentRange < 0 ||
                   distance < _adjustmentRange - _adjustmentRangeDelta + _adjustmentDynamicBuffer) {
            Report(&ICharacterBehaviourListener::OnSetMovementSpeedCoef, Character(),
                   Character().Locomotion().CalculateFollowSpeedCoef(masterSpeed));
        }
    }
    // EqualizeSpeed can call this on many updates in a row while the bot is far behind. The
    // comparison keeps the listeners from being told the same coefficient again. Without
    // _adjustSpeedWithMaster the action never touches the coefficient.
    void ResetSpeed() {
        if (!_adjustSpeedWithMaster) return;
        const float coefficient = GetCalculatedMovementSpeedCoeff(Character());
        if (std::abs(Character().Locomotion().MovementSpeedCoef() - coefficient) > 1e-5f)
            Report(&ICharacterBehaviourListener::OnSetMovementSpeedCoef, Character(), coefficient);
    }

    bool _walkMode = false, _adjustSpeedWithMaster = false;
    float _adjustmentRange = -1, _adjustmentRangeDelta = 1; // a negative range means any distance
    float _updateTime = 0.02f;                              // seconds between updates of the speed
    float _adjustmentDynamicBuffer = 0;                     // varies the distance at which the bot slows down
    float _currentTime = -1;                                // seconds until the next update of the speed
    bool _hadPath = false;
    float _moveY = 1, _moveX = 1, _lastMoveY = 1, _lastMoveX = 1;
    base::Ptr<INavMeshAgent> _agent;
};
DESCRIBE(NavMeshMoveToTarget, Base<CharacterAction>, _walkMode, _adjustSpeedWithMaster, _adjustmentRange,
         _adjustmentRangeDelta, _updateTime)

struct MoveAwayFromTarget final : CharacterAction {
    void OnBegin() override {
        if (!Target()) return;
        const Vector3f away = (Character().Position() - Character().GetTargetPos()).normalized();
        Controller->Move(away.Z, away.X, /*moveByStick*/ true); // true: also ends a run to the target
    }
    void OnEnd() override { Controller->Move(0, 0, /*moveByStick*/ true); }
    RECORD(MoveAwayFromTarget)
};
DESCRIBE(MoveAwayFromTarget, Base<CharacterAction>)

struct MoveToNextBuilding final : CharacterAction {
    TreeStatus OnUpdate() override {
        const base::Ptr<RobBuilding> building = Controller->NextBuilding;
        if (!building || Character().Dead() ||
            !Battle().RobBuildingController->IsCanRobBuilding(Character(), *building))
            return TreeStatus::Failure;
        Report(&ICharacterBehaviourListener::OnMoveToRobBuilding, Character(), *building);
        Controller->NextBuilding = nullptr;
        return SuccessIf(TargetAs<RobDoorTarget>());
    }
    RECORD(MoveToNextBuilding)
};
DESCRIBE(MoveToNextBuilding, Base<CharacterAction>)

// ---- Patrols

/// Finds points around a position to patrol between.
class GeneratePatrolPoints final : public CharacterAction {
public:
    // During the cooldown this fails and leaves the shared fields as they are. Custom points come
    // from the scenario; if it has none, points are generated around the source instead.
    TreeStatus OnUpdate() override {
        if (IsOnCooldown()) return TreeStatus::Failure;
        const bool isNearFocus = _generateNearFocus.Get() && Focus() && Focus()->HasValidPosition();
        const Vector3f source = isNearFocus ? Focus()->Position() : Character().Position();
        BXList<Vector3f> points;
        if (_useCustomPoints.Get()) points = Scenario().Zones().PatrolPoints();
        if (points.empty()) points = GeneratePoints(source);
        _patrolPoints.Set(points);
        _lastGeneratedSource.Set(source);
        _lastWasCustom.Set(_useCustomPoints.Get());
        // The list is stored even if it is too short. Two points are the minimum because
        // SelectRandomPatrolPointTarget refuses a list with fewer.
        return SuccessIf(points.Count() >= 2);
    }
    RECORD(GeneratePatrolPoints)

private:
    static constexpr float MaxHeightDifference = 1.5f;

    /// Finds points along rays in several directions, as far as the ground is walkable.
    BXList<Vector3f> GeneratePoints(Vector3f source) const {
        const engine::AreaMask ground{1u << Navigation::AreaNumber("Walkable")};
        // At least 1, because the angle step below divides by this number.
        const int32_t maxPoints = std::max(_pointAmount.Get(), 1);
        const float arc = _generatePointsInFront.Get() ? _frontGenerationAngle : 360;
        BXList<float> angles;
        float angle = RandomUtils::GetRandomNumber(0.0f, arc);
        // Prepares twice as many directions as points, since blocked or uneven rays may add
        // nothing. For 3 points and a full circle that is 6 rays, 60 degrees apart: a start at 50
        // gives 50, 110, 170, 230, 290 and 350. In front mode with 90 degrees they are 15 degrees
        // apart.
        for (int32_t i = 0; i < 2 * maxPoints; i++) {
            angles.Add(angle);
            angle = std::fmod(angle + arc / float(2 * maxPoints), arc);
        }
        source = Navigation::NearestPoint(source, _generationRadius.Get(), ground).value_or(source);
        BXList<Vector3f> points;
        // Takes the rays in random order, each at most once, so the loop ends even if no ray adds
        // a point. Subtracting half the arc centres it on the direction the bot faces: an arc of
        // 90 covers -45 to 45 degrees.
        while (!angles.empty() && points.Count() < maxPoints) {
            const int32_t index = RandomUtils::GetRandomNumber(0, angles.Count());
            const Vector3f direction =
                Quaternion::AngleAxis(angles[index] - arc / 2, Vector3f::up) * Character().Direction();
            angles.RemoveAt(size_t(index));
            AddPointsAlongRay(points, source, source + direction * _generationRadius.Get(), maxPoints, ground);
        }
        return points;
    }
    /// Adds points along a ray, starting at its end.
    void AddPointsAlongRay(BXList<Vector3f>& points, Vector3f source, Vector3f end, int32_t maxPoints,
                           engine::AreaMask ground) const {
        end = Navigation::FindBlock(source, end, ground).value_or(end);
        const float length = Vector3f::Distance(source, end);
        // A ray of length 4 with a minimum distance of 1.2 needs 4 steps (3.33 rounded up),
        // limited to 3 if maxPoints is 3. The lower limit of 1 keeps the division by steps valid
        // for a ray of length 0.
        const int32_t steps = std::clamp(int32_t(std::ceil(length / _minPointDistance)), 1, maxPoints);
        // Starts the points short of the ray's end by the agent's stopping distance. A ray of
        // length 0 uses the fraction 1, which avoids dividing by zero.
        const float stoppingFraction = length > 0 ? Character().NavMeshAgent->StoppingDistance() / length : 1;
        Vector3f last = Vector3f::Lerp(end, source, stoppingFraction);
        for (int32_t step = 0; step < steps && points.Count() < maxPoints; step++) {
            // Interpolates from the last added point, not from the ray's end, so the gaps grow
            // towards the source. With 3 steps and a start 3.9 from the source, the points lie at
            // 3.9, 2.6 and about 0.87, before they are moved onto the mesh. One open ray can thus
            // supply all points.
            const Vector3f point = Vector3f::Lerp(last, source, float(step) / float(steps));
            // Checks against the points of earlier rays too, as rays come close together near the
            // source.
            const bool isTooClose =
                points.Exists([&](Vector3f other) { return Vector3f::Distance(other, point) < _minPointDistance; });
            if (isTooClose || std::abs(point.Y - source.Y) > MaxHeightDifference) continue;
            last = Navigation::NearestPoint(point, _minPointDistance, ground).value_or(point);
            points.Add(last);
        }
    }

    SharedVectorList::Field _patrolPoints;
    SharedVector3::Field _lastGeneratedSource;
    SharedBool::Field _lastWasCustom, _useCustomPoints, _generateNearFocus, _generatePointsInFront;
    SharedFloat::Field _generationRadius{{{}, 4}};
    SharedInt::Field _pointAmount{{{}, 3}};
    float _frontGenerationAngle = 90, _minPointDistance = 1.2f;
};
DESCRIBE(GeneratePatrolPoints, Base<CharacterAction>, _patrolPoints, _lastGeneratedSource, _lastWasCustom,
         _useCustomPoints, _generateNearFocus, _generatePointsInFront, _generationRadius, _pointAmount,
         _frontGenerationAngle, _minPointDistance)

struct SelectRandomPatrolPointTarget final : CharacterAction {
    SharedVectorList::Field _patrolPoints;
    bool _exceptLastPoint = false, _alsoSetFocus = false;

    void OnTreeRestart() override { _lastSelectedPatrolPoint = {}; }
    TreeStatus OnUpdate() override {
        // With at least two points, one is still left to choose from after the last one is
        // removed.
        if (_patrolPoints.Get().Count() <= 1 || !Session().CanSetTarget(Character())) return TreeStatus::Failure;
        // A copy, so that removing the last point doesn't change the shared list. With two points
        // and _exceptLastPoint the bot goes back and forth between them.
        BXList<Vector3f> points = _patrolPoints.Get();
        if (_exceptLastPoint) points.Remove(_lastSelectedPatrolPoint);
        _lastSelectedPatrolPoint = RandomUtils::GetRandomElement(points);
        const base::Ref<ITarget> target = base::Make<TargetTerrain>(_lastSelectedPatrolPoint);
        Controller->SetTarget(target, /*runToTarget*/ false);
        if (_alsoSetFocus) Focus() = target;
        return TreeStatus::Success;
    }
    RECORD(SelectRandomPatrolPointTarget)

private:
    Vector3f _lastSelectedPatrolPoint;
};
DESCRIBE(SelectRandomPatrolPointTarget, Base<CharacterAction>, _patrolPoints, _exceptLastPoint, _alsoSetFocus)

struct MoveToNextWayPoint final : CharacterAction {
    SharedVectorList::Field _wayPoints;
    SharedInt::Field _currentWayPointIndex;

    void OnTreeRestart() override { _currentWayPointIndex.Set(0); }
    TreeStatus OnUpdate() override {
        const int32_t next = _currentWayPointIndex.Get() + 1;
        if (next >= _wayPoints.Get().Count()) return TreeStatus::Failure;
        _currentWayPointIndex.Set(next);
        return TreeStatus::Success;
    }
    RECORD(MoveToNextWayPoint)
};
DESCRIBE(MoveToNextWayPoint, Base<CharacterAction>, _wayPoints, _currentWayPointIndex)

struct SelectCurrentWayPointTarget final : CharacterAction {
    SharedVectorList::Field _wayPoints;
    SharedInt::Field _currentWayPointIndex;

    TreeStatus OnUpdate() override {
        const auto& points = _wayPoints.Get();
        const int32_t index = _currentWayPointIndex.Get();
        // The index and the list are shared separately, so they may not match. The check also has
        // to come before the cast, which would turn a negative index into a huge one.
        if (index < 0 || index >= points.Count() || !Session().CanSetTarget(Character())) return TreeStatus::Failure;
        Controller->SetTarget(base::Make<TargetTerrain>(points[size_t(index)]), /*runToTarget*/ false);
        return TreeStatus::Success;
    }
    RECORD(SelectCurrentWayPointTarget)
};
DESCRIBE(SelectCurrentWayPointTarget, Base<CharacterAction>, _wayPoints, _currentWayPointIndex)

// ---- Targets

class TargetingAction : public CharacterAction {
protected:
    /// Fails if the battle doesn't allow it.
    TreeStatus TrySetTarget(const base::Ref<ITarget>& target, bool runToTarget = false) {
        if (!target || !Session().CanSetTarget(Character(), target)) return TreeStatus::Failure;
        Controller->SetTarget(target, runToTarget);
        return TreeStatus::Success;
    }
};

struct SelectFocusTarget final : TargetingAction {
    bool _runToTarget = false;
    TreeStatus OnUpdate() override { return TrySetTarget(Focus(), _runToTarget); }
    RECORD(SelectFocusTarget)
};
DESCRIBE(SelectFocusTarget, Base<CharacterAction>, _runToTarget)

struct SetNextTargetAsCurrent final : TargetingAction {
    // Takes the target that a condition such as IsDrakkarInDanger left in NextTarget. The slot is
    // emptied even if the battle refuses the target, so an outdated one isn't tried again later.
    TreeStatus OnUpdate() override { return TrySetTarget(std::exchange(Controller->NextTarget, nullptr)); }
    RECORD(SetNextTargetAsCurrent)
};
DESCRIBE(SetNextTargetAsCurrent, Base<CharacterAction>)

struct SetCurrentTargetWithId final : TargetingAction {
    SharedInt::Field _targetId{{{}, -1}};
    bool _runToTarget = false;
    TreeStatus OnUpdate() override {
        const int32_t id = _targetId.Get();
        if (id == -1) return TreeStatus::Failure;
        // Cleared before the lookup, so each ID is tried once, whether or not it leads to a
        // target. -1 means that no ID is waiting.
        _targetId.Set(-1);
        return TrySetTarget(base::Ref(Battle().TargetController->TryGetUidTarget(uint32_t(id)).Get()), _runToTarget);
    }
    RECORD(SetCurrentTargetWithId)
};
DESCRIBE(SetCurrentTargetWithId, Base<CharacterAction>, _targetId, _runToTarget)

// ---- Out of the player's view

/// The direction from a hero to the player's camera, or the direction behind the hero if this machine has no camera for
/// that player.
static Vector3f DirectionToCamera(const CharacterHuman& hero) {
    const auto camera = hero.IsLocalPlayer() ? CallIfRegistered(&IBattleView::MainCamera) : nullptr;
    // The height is dropped before normalizing, so the callers get a horizontal vector of length 1
    // and can use it for projections.
    const Vector3f offset = camera ? camera->GetObject().Position() - hero.Position() : -hero.Direction();
    return Vector3f(offset.X, 0, offset.Z).normalized();
}

/// True while the bot is between its master and the camera.
struct IsBlockingMasterView final : CharacterConditional {
    float _range = 3.5f, _width = 0.7f;

    TreeStatus OnUpdate() override {
        if (!Master() || !Master()->IsAliveHuman()) return TreeStatus::Failure;
        const Vector3f toCamera = DirectionToCamera(*Master()), offset = Character().Position() - Master()->Position();
        // Splits the offset into a part along the view line and the rest, whose length is the
        // distance from that line. With the camera along Z, an offset of (0.5, 0, 2) gives 2 along
        // and 0.5 beside, which blocks the view; (1, 0, 2) doesn't, as 1 exceeds the width of 0.7.
        const float along = Vector3f::Dot(offset, toCamera);
        return SuccessIf(along > 0 && along < _range && (offset - toCamera * along).magnitude() < _width);
    }
    RECORD(IsBlockingMasterView)
};
DESCRIBE(IsBlockingMasterView, Base<CharacterConditional>, _range, _width)

/// Finds a position beside the master, on the side where the bot already is.
struct SelectPositionBesideMaster final : TargetingAction {
    float _distance = 2;

    TreeStatus OnUpdate() override {
        const Vector3f master = Master()->Position(),
                       aside = Vector3f::Cross(Vector3f::up, DirectionToCamera(*Master()));
        // The sign picks the side, so the bot doesn't have to cross the view. With the master at
        // the origin and the camera along Z, aside is (1, 0, 0); a bot at (-0.3, 0, 2) gets -1 and
        // is sent to (-2, 0, 0). A bot exactly on the line goes to the positive side.
        const float side = Vector3f::Dot(Character().Position() - master, aside) < 0 ? -1 : 1;
        const Vector3f position = master + aside * (side * _distance);
        return TrySetTarget(base::Make<TargetTerrain>(Navigation::NearestPoint(position, 1).value_or(position)));
    }
    RECORD(SelectPositionBesideMaster)
};
DESCRIBE(SelectPositionBesideMaster, Base<CharacterAction>, _distance)

// ---- Other targets

struct SelectBreakableGateTarget final : TargetingAction {
    SharedBreakableGate::Field _targetGate;
    TreeStatus OnUpdate() override {
        const base::Ptr<BreakableGate> gate = _targetGate.Get();
        // Emptied in any case, so a gate that is destroyed or refused isn't tried again.
        _targetGate.Set(nullptr);
        return gate && !gate->IsDestroy() ? TrySetTarget(base::Ref<ITarget>(gate.Get())) : TreeStatus::Failure;
    }
    RECORD(SelectBreakableGateTarget)
};
DESCRIBE(SelectBreakableGateTarget, Base<CharacterAction>, _targetGate)

struct ResetCurrentTarget final : CharacterAction {
    TreeStatus OnUpdate() override {
        if (Target()) Battle().LockManager->EventMPAutoUnLock.SafeInvoke(Character());
        return TreeStatus::Success;
    }
    RECORD(ResetCurrentTarget)
};
DESCRIBE(ResetCurrentTarget, Base<CharacterAction>)

// ---- Focus

struct SelectFocusPoint final : CharacterAction {
    SharedVector3::Field _targetPoint;
    // The point stays available for the whole run of the tree and is dropped at its end, so the
    // next run can't reuse it.
    void OnTreeComplete() override { _targetPoint.Set({}); }
    TreeStatus OnUpdate() override {
        Controller->FocusPoint(_targetPoint.Get());
        return TreeStatus::Success;
    }
    RECORD(SelectFocusPoint)
};
DESCRIBE(SelectFocusPoint, Base<CharacterAction>, _targetPoint)

struct FocusCommandPoint final : CharacterAction {
    TreeStatus OnUpdate() override {
        if (!Controller->ActiveCommand) return TreeStatus::Failure;
        Controller->FocusPoint(Controller->ActiveCommand->SampledPoint);
        return TreeStatus::Success;
    }
    RECORD(FocusCommandPoint)
};
struct FocusCurrentPosition final : CharacterAction {
    TreeStatus OnUpdate() override {
        Controller->FocusPoint(Character().Position());
        return TreeStatus::Success;
    }
    RECORD(FocusCurrentPosition)
};
// Focuses the master itself, so the focus moves along with it. If the master is missing, inactive
// or not alive, the bot's own position becomes the focus, and the task still succeeds.
struct FocusMaster final : CharacterAction {
    TreeStatus OnUpdate() override {
        if (Master() && Master()->Active() && Master()->IsAliveHuman())
            Focus() = base::Ref<ITarget>(Master().Get());
        else
            Controller->FocusPoint(Character().Position());
        return TreeStatus::Success;
    }
    RECORD(FocusMaster)
};
// Unlike FocusMaster, this takes the master's position at this moment, and the focus stays there
// when the master walks on. Without a valid position the bot focuses its own place but reports
// failure, so the tree can react.
struct FocusMasterPosition final : CharacterAction {
    TreeStatus OnUpdate() override {
        const bool hasPosition = Master() && Master()->HasValidPosition();
        Controller->FocusPoint(hasPosition ? Master()->Position() : Character().Position());
        return SuccessIf(hasPosition);
    }
    RECORD(FocusMasterPosition)
};
DESCRIBE(FocusCommandPoint, Base<CharacterAction>)
DESCRIBE(FocusCurrentPosition, Base<CharacterAction>)
DESCRIBE(FocusMaster, Base<CharacterAction>)
DESCRIBE(FocusMasterPosition, Base<CharacterAction>)

/// Fails if the closest control point is already the focus.
class FocusClosestControlPoint final : public CharacterAction {
public:
    INNER_ENUM(Mode, int32_t, Neutral, Ally, Enemy)

    TreeStatus OnUpdate() override {
        const engine::Handle<ControlPoint> point = FindClosest();
        if (!point) return TreeStatus::Failure;
        constexpr float MaxDistance = 3;
        // Only the closest point is tried: if no walkable place lies within 3 of its centre, the
        // task logs the object's path and fails rather than moving on to the next point.
        const auto position = Navigation::NearestPoint(point->Center().Position(), MaxDistance);
        if (!position) {
            GameProgram().SaveClientCrashLog("Failed to sample navmesh near control point: " +
                                             PathOf(point->GetObject()));
            return TreeStatus::Failure;
        }
        // Compares with the place on the mesh, because that is what FocusPoint receives below. The
        // tolerance also matches a focus that was set nearby by another task.
        if (Focus() && Vector3f::Distance(Focus()->Position(), *position) <= MaxDistance) return TreeStatus::Failure;
        Controller->FocusPoint(*position);
        return TreeStatus::Success;
    }
    RECORD(FocusClosestControlPoint)

private:
    bool IsWanted(TeamType owner) const {
        switch (_mode) {
        case Mode::Neutral: return owner == TeamType::Neutral;
        case Mode::Ally: return owner == Character().TeamUID();
        // Neutral is excluded explicitly, since it differs from the bot's team too.
        case Mode::Enemy: return owner != TeamType::Neutral && owner != Character().TeamUID();
        }
        return false;
    }
    // Returns an empty handle if no enabled point has a wanted owner. Between points at the same
    // distance, the first in the list wins.
    engine::Handle<ControlPoint> FindClosest() const {
        engine::Handle<ControlPoint> best;
        float bestRange = std::numeric_limits<float>::max();
        for (const auto& point : ControlPoints()) {
            const float range = Vector3f::Distance(Character().Position(), point->GetObject().Position());
            if (range >= bestRange || point->State().IsDisabled() || !IsWanted(point->ControllingTeam())) continue;
            best = point;
            bestRange = range;
        }
        return best;
    }
    // Recurses to the root first, so the names read from the top down, such as "Root/Group/Point".
    static std::string PathOf(const engine::SceneObject& object) {
        const auto parent = object.Parent();
        return parent ? PathOf(*parent) + "/" + object.Name() : object.Name();
    }

    Mode _mode{};
};
DESCRIBE(FocusClosestControlPoint, Base<CharacterAction>, _mode)

}
