/*
 * Runs the scenario's behaviour tree from construction until Dispose and moves chosen tree
 * variables in and out of sync data. The constructor gathers the scenario tasks, tells them of the
 * start, then resolves the variable names listed in the tree; a name's place in that list becomes
 * the variable's index in the data. Questions about teams go to ActiveRuleSet and those about
 * domination read tree variables by name, with defaults for whatever is absent.
 */
#include "arena/scenario/BehaviourController.h"

#include "arena/scenario/ScenarioTasks.h"
#include "base/Describe.h"
#include "core/diagnostics/Guards.h"
#include "logging/AotLog.h"

namespace Vevozu::Engine {
DESCRIBE_SHARED(SharedTeamType)
DESCRIBE_SHARED(SharedRespawnGroupList)
}

namespace Vevozu::Engine::Scenario {

using Aldermoor::Logging::AotLog;
using engine::SharedBool;
using engine::SharedFloat;
using engine::SharedInt;
using engine::TreeVariable;
using ZR_Core::SyncVariablesData;

BehaviourController::BehaviourController(Vevozu::Engine::ScenarioManager& scenarioManager)
    : ScenarioManager(scenarioManager),
      BehaviourTree(scenarioManager.Settings->GetObject().Get<engine::BehaviourTree>()) {
    Enable(); // finds the tree's tasks
    _behaviours = Tasks<IScenarioBehaviour>();
    // The synchronised variables are not collected yet, so a task that calls SyncVariables from
    // ScenarioStarted would only get an error logged.
    for (IScenarioBehaviour* behaviour : _behaviours) behaviour->ScenarioStarted(*this);
    if (const auto* names = BehaviourTree->Variable<engine::SharedStringList>(ScenarioUtils::SyncVariablesVariable))
        for (const std::string& name : names->Value) {
            _syncVariables.push_back(BehaviourTree->Variable(name));
            // A listed name without a variable in the tree ends construction here, so the other
            // methods can dereference the entries of _syncVariables unchecked.
            BX::Core::ReferenceTypeGuard::ShouldNotBeNull(_syncVariables.back(), name);
        }
    Tick();
}

void BehaviourController::Dispose() {
    // The tree stops before the tasks hear of the finish. Clearing ActiveRuleSet afterwards
    // returns the rule queries to their defaults.
    Disable();
    for (IScenarioBehaviour* behaviour : _behaviours) behaviour->ScenarioFinished();
    _behaviours.clear();
    ActiveRuleSet = nullptr;
}

void BehaviourController::Tick() {
    // Tasks tick before the tree updates, so the tree decides on the values they have just set.
    for (IScenarioBehaviour* behaviour : _behaviours) behaviour->Tick();
    BehaviourTree->Update();
}

// ---- Rules

bool BehaviourController::AreTeamsAllied(TeamType team1, TeamType team2) const {
    // Without a rule set a team is allied only with itself, and the two queries below allow
    // everything.
    return ActiveRuleSet ? ActiveRuleSet->AreTeamsAllied(team1, team2) : team1 == team2;
}
bool BehaviourController::CanCaptureControlPoints(TeamType team) const {
    return !ActiveRuleSet || ActiveRuleSet->CanCaptureControlPoints(team);
}
bool BehaviourController::CanRobBuildings(TeamType team) const {
    return !ActiveRuleSet || ActiveRuleSet->CanRobBuildings(team);
}

std::optional<Vevozu::Engine::ScenarioManager::Domination> BehaviourController::DominationInProcess() const {
    const auto* team = BehaviourTree->Variable<SharedTeamType>(ScenarioUtils::DominatingTeamVariable);
    // The team variable alone decides whether a domination is running. The other two may be
    // missing and then count as 0 seconds and not contested.
    if (!team || team->Value == TeamType::Neutral) return {};
    const auto* timeLeft = BehaviourTree->Variable<SharedFloat>(ScenarioUtils::DominationTimeLeftVariable);
    const auto* isContested = BehaviourTree->Variable<SharedBool>(ScenarioUtils::DominationContestedVariable);
    return Vevozu::Engine::ScenarioManager::Domination{team->Value, timeLeft ? timeLeft->Value : 0,
                                                       isContested && isContested->Value};
}
float BehaviourController::DominationTime() const {
    const auto* time = BehaviourTree->Variable<SharedFloat>(ScenarioUtils::DominationTimeVariable);
    return time ? time->Value : 0;
}

// ---- Synchronised variables

void BehaviourController::Sync(TreeVariable& variable, int32_t index, SyncVariablesData& data, bool write) {
    // The variable's concrete type selects the format. The casts to void give both branches of
    // each conditional the same type.
    if (auto* flag = dynamic_cast<SharedBool*>(&variable)) {
        write ? data.AddVariable(index, flag->Value) : void(flag->Value = data.ReadBool(index));
    } else if (auto* fraction = dynamic_cast<SharedFloat*>(&variable)) {
        write ? data.AddVariable(index, fraction->Value) : void(fraction->Value = data.ReadFloat(index));
    } else if (auto* number = dynamic_cast<SharedInt*>(&variable)) {
        write ? data.AddVariable(index, number->Value) : void(number->Value = data.ReadInt(index));
    } else if (auto* team = dynamic_cast<SharedTeamType*>(&variable)) {
        // A team travels as an integer, so both sides must agree on the numeric values of
        // TeamType.
        write ? data.AddVariable(index, int32_t(team->Value)) : void(team->Value = TeamType(data.ReadInt(index)));
    } else {
        AotLog::Error("Attempted to sync unknown variable: {0}!", variable.AsRecord().Type.SimpleName());
    }
}

void BehaviourController::SyncScenarioVariables(SyncVariablesData& data, bool write) {
    // Writing starts from empty data and stores every variable. Reading assigns only the indices
    // present: if the data holds just index 1, variables 0 and 2 keep their values.
    if (write) data.Clear();
    for (int32_t i = 0; i < int32_t(_syncVariables.size()); ++i)
        if (write || data.HasValue(i)) Sync(*_syncVariables[size_t(i)], i, data, write);
}

void BehaviourController::SyncVariables(std::initializer_list<TreeVariable*> variables) {
    if (variables.size() == 0) return;
    SyncVariablesData changed;
    for (TreeVariable* variable : variables) {
        // The position in the full list, not in the argument list, is the index: the third listed
        // variable is sent as 2 even when it is sent alone. A null argument is skipped silently.
        const auto position = std::ranges::find(_syncVariables, variable);
        if (position != _syncVariables.end())
            Sync(*variable, int32_t(position - _syncVariables.begin()), changed, /*write*/ true);
        else if (variable)
            AotLog::Error("Attempted to sync variable: {0} not included in sync list in behaviour tree!",
                          variable->AsRecord().Type.SimpleName());
    }
    // The listener is called even if no variable was accepted and the data is empty.
    if (ScenarioManager.Listener) ScenarioManager.Listener->OnScenarioVariablesSynced(changed);
}

}
