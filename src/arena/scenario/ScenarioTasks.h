#pragma once

#include "arena/scenario/BehaviourController.h"
#include "engine/tree/TreeComposites.h"
#include "game/battle/loot/RandomLoot.h"
#include "game/battle/world/Keys.h"
#include "game/data/kinds/Metagame.h"

// The tasks from which designers build the scenario of a battle.

namespace Vevozu::Engine::Scenario {

using engine::SharedBool;
using engine::SharedFloat;
using engine::TreeStatus;

/// The common base of all tasks. TaskBase is the type of tree task.
template <class TaskBase> class ScenarioTask : public TaskBase, public IScenarioBehaviour {
public:
    base::Ptr<BehaviourController> Controller; ///< set while the scenario is running

    void ScenarioStarted(BehaviourController& controller) final {
        Controller = &controller;
        HandleScenarioState(true);
    }
    void ScenarioFinished() final {
        HandleScenarioState(false);
        Controller = nullptr;
    }
    void Tick() final { HandleInactiveUpdate(); }

protected:
    Vevozu::Engine::ScenarioManager& Manager() const { return Controller->ScenarioManager; }
    /// Null if there is no listener.
    base::Ptr<ZR_Core::IScenarioListener> Listener() const { return Manager().Listener; }
    virtual void HandleScenarioState(bool started) {}
    /// Called every frame, even while the task isn't running.
    virtual void HandleInactiveUpdate() {}
};
using ScenarioAction = ScenarioTask<engine::TreeAction>;
using ScenarioConditional = ScenarioTask<engine::TreeConditional>;
using ScenarioDecorator = ScenarioTask<engine::TreeDecorator>;

// ---- Rules of a phase: they apply while its branch of the tree is running

class ScenarioRuleSet : public ScenarioDecorator {
public:
    virtual bool AreTeamsAllied(TeamType team, TeamType other) const { return team == other; }
    virtual bool CanCaptureControlPoints(TeamType team) const { return true; }
    virtual bool CanRobBuildings(TeamType team) const { return true; }
    bool Activated() const noexcept { return IsRunning(); }
    void OnBegin() override { Controller->ActiveRuleSet = this; }
    void OnEnd() override {
        if (Controller) Controller->ActiveRuleSet = nullptr;
    }
    RECORD(ScenarioRuleSet)
};

/// Defenders are allied with neutral characters, and can't capture control points or rob houses.
class AssaultRuleSet final : public ScenarioRuleSet {
public:
    bool AreTeamsAllied(TeamType team, TeamType other) const override;
    bool CanCaptureControlPoints(TeamType team) const override { return team != _defendingTeam.Get(); }
    bool CanRobBuildings(TeamType team) const override { return team != _defendingTeam.Get(); }
    RECORD(AssaultRuleSet)

private:
    SharedTeamType::Field _defendingTeam;
};

// ---- Actions

/// A team that owns all control points for long enough wins.
class TrackDominationConditions final : public ScenarioAction {
public:
    TreeStatus OnUpdate() override;
    RECORD(TrackDominationConditions)

private:
    TreeStatus UpdateHost();
    void UpdateClient();
    /// True if the team owns all control points. `isContested` is set if any of them is being contested.
    bool HasTotalControl(TeamType team, bool& isContested) const;
    void SetDomination(TeamType team, bool isContested);

    SharedTeamType::Field _dominatingTeam;
    SharedFloat::Field _dominationTime, _dominationTimeLeft;
    SharedBool::Field _dominationContested;
};

class CaptureControlPoint final : public ScenarioAction {
public:
    TreeStatus OnUpdate() override;
    RECORD(CaptureControlPoint)

private:
    SharedTeamType::Field _captureTeam;
    engine::Handle<ControlPoint> _controlPoint;
};

class ChangeBattleState final : public ScenarioAction {
public:
    TreeStatus OnUpdate() override;
    RECORD(ChangeBattleState)

private:
    BattleSessionState _state{};
};

class ChangeControlPointState final : public ScenarioAction {
public:
    TreeStatus OnUpdate() override;
    RECORD(ChangeControlPointState)

private:
    SharedBool::Field _enable;
    engine::Handle<ControlPoint> _controlPoint;
};

/// Changes the target of the defenders who belong to the given spawn points.
class ChangeDefenderTarget final : public ScenarioAction {
public:
    TreeStatus OnUpdate() override;
    RECORD(ChangeDefenderTarget)

private:
    engine::Handle<engine::SceneObject> _newDefenderTargetPoint;
    BXList<engine::Handle<RespawnPoint>> _respawnPoints;
};

/// Ends the battle. The team that was faster in its round wins; if both were equally fast, the one that has earned more
/// points in the battle.
class ConcludeAssault final : public ScenarioAction {
public:
    TreeStatus OnUpdate() override;
    RECORD(ConcludeAssault)

private:
    SharedFloat::Field _team1Score, _team2Score; // the seconds that each team needed
};

/// A task for spawn points and groups of them.
class PointsTask : public ScenarioAction {
public:
    RECORD(PointsTask)

protected:
    std::vector<engine::Handle<RespawnPoint>> Points() const;

private:
    BXList<engine::Handle<RespawnPoint>> _respawnPoints;
    BXList<engine::Handle<RespawnGroup>> _respawnGroups;
};

class DespawnCharacters final : public PointsTask {
public:
    TreeStatus OnUpdate() override;
    RECORD(DespawnCharacters)

private:
    bool _despawnAll = false; // all NPCs, wherever they spawned
};

/// Only for the spawn points of NPCs. The tree must only run it where HasServerLogic succeeds.
class RespawnCharacters final : public PointsTask {
public:
    TreeStatus OnUpdate() override;
    RECORD(RespawnCharacters)
};

class OpenKeyGate final : public ScenarioAction {
public:
    TreeStatus OnUpdate() override;
    RECORD(OpenKeyGate)

private:
    engine::Handle<InteractivObjectPoint> _respawnPoint;
};

/// Loot points of which a random selection is used.
struct InteractiveObjectGroup {
    int32_t _countToEnable = 0;
    BXList<engine::Handle<InteractivObjectPoint>> _points;
    /// Selects points and returns the data from which their loot is created.
    BXList<base::Ref<LootRespawnData>> Spawn() const;
    RECORD(InteractiveObjectGroup)
};

class RespawnInteractiveGroups final : public ScenarioAction {
public:
    TreeStatus OnUpdate() override;
    RECORD(RespawnInteractiveGroups)

private:
    BXList<InteractiveObjectGroup> _interactiveGroups;
};

class RespawnInteractives final : public ScenarioAction {
public:
    TreeStatus OnUpdate() override;
    RECORD(RespawnInteractives)

private:
    BXList<engine::Handle<InteractivObjectPoint>> _respawnPoints;
};

/// Creates the object of one random point. If the tree runs this task again before the whole tree has ended, nothing
/// more is created.
class RespawnRandomInteractive final : public ScenarioAction {
public:
    TreeStatus OnUpdate() override;
    void OnTreeComplete() override { _executed = _cancelled = false; }
    /// Creates the object now, even after Cancel.
    void Execute();
    /// Makes the task wait for a call of Execute.
    void Cancel() { _cancelled = true; }
    bool MaySpawnInteractiveType(InteractiveType type) const;
    bool HasThorHammer() const { return MaySpawnInteractiveType(InteractiveType::ThorHammer); }
    RECORD(RespawnRandomInteractive)

private:
    BXList<engine::Handle<InteractivObjectPoint>> _respawnPoints;
    bool _executed = false, _cancelled = false;
};

class RestoreAllBuildings final : public ScenarioAction {
public:
    TreeStatus OnUpdate() override;
    RECORD(RestoreAllBuildings)
};

class SaveCurrentBattleTime final : public ScenarioAction {
public:
    TreeStatus OnUpdate() override;
    RECORD(SaveCurrentBattleTime)

private:
    SharedFloat::Field _time;
};

class SetActiveSceneObject final : public ScenarioAction {
public:
    TreeStatus OnUpdate() override;
    RECORD(SetActiveSceneObject)

private:
    engine::Handle<engine::SceneObject> _sceneObject;
    bool _enable = false;
};

/// Makes players spawn at the points for their role in the round.
class SetAssaultRespawnGroups final : public ScenarioAction {
public:
    TreeStatus OnUpdate() override;
    RECORD(SetAssaultRespawnGroups)

private:
    SharedTeamType::Field _attackingTeam, _defendingTeam;
    SharedRespawnGroupList::Field _assaultGroups, _defenseGroups;
};

/// Sets the attackers' score to the time that they needed.
class SetAssaultTimeScore final : public ScenarioAction {
public:
    TreeStatus OnUpdate() override;
    RECORD(SetAssaultTimeScore)

private:
    SharedTeamType::Field _attackingTeam;
    SharedFloat::Field _roundStartTime, _roundDuration, _team1Score, _team2Score;
};

class SwapTeams final : public ScenarioAction {
public:
    TreeStatus OnUpdate() override;
    RECORD(SwapTeams)

private:
    SharedTeamType::Field _team1, _team2;
};

class TeleportPlayersToSpawn final : public ScenarioAction {
public:
    TreeStatus OnUpdate() override;
    RECORD(TeleportPlayersToSpawn)
};

// ---- Conditions

/// Succeeds on the machine that decides the battle.
class HasServerLogic final : public ScenarioConditional {
public:
    TreeStatus OnUpdate() override;
    RECORD(HasServerLogic)
};

class InBattleMode final : public ScenarioConditional {
public:
    TreeStatus OnUpdate() override;
    RECORD(InBattleMode)

private:
    BattleMode _battleMode{};
};

class InBattleState final : public ScenarioConditional {
public:
    TreeStatus OnUpdate() override;
    RECORD(InBattleState)

private:
    BattleSessionState _battleState{};
};

class IsControlPointCapturedByTeam final : public ScenarioConditional {
public:
    TreeStatus OnUpdate() override;
    RECORD(IsControlPointCapturedByTeam)

private:
    engine::Handle<ControlPoint> _controlPoint;
    SharedTeamType::Field _team;
};

/// Succeeds once `_duration` seconds have passed since `_startTime`.
class IsItTime final : public ScenarioConditional {
public:
    TreeStatus OnUpdate() override;
    RECORD(IsItTime)

private:
    SharedFloat::Field _startTime, _duration;
};

class IsKeyGateOpened final : public ScenarioConditional {
public:
    TreeStatus OnUpdate() override;
    RECORD(IsKeyGateOpened)

private:
    engine::Handle<InteractivObjectPoint> _spawnPoint;
};

class IsNoOneRobbing final : public ScenarioConditional {
public:
    TreeStatus OnUpdate() override;
    RECORD(IsNoOneRobbing)
};

class IsTriggerActivated final : public ScenarioConditional {
public:
    TreeStatus OnUpdate() override;
    RECORD(IsTriggerActivated)

private:
    engine::Handle<Trigger> _trigger;
};

}
