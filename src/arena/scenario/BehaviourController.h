#pragma once

#include "arena/scenario/ScenarioManager.h"
#include "engine/tree/BehaviourTree.h"
#include "game/battle/session/SyncVariablesData.h"

namespace Vevozu::Engine {

SHARED_VARIABLE(SharedTeamType, TeamType)
SHARED_VARIABLE(SharedRespawnGroupList, BXList<engine::Handle<RespawnGroup>>)

}

namespace Vevozu::Engine::Scenario {

class BehaviourController;
class ScenarioRuleSet;

/// A task of the scenario's tree. It is ticked whether or not the tree is running it.
struct IScenarioBehaviour {
    virtual ~IScenarioBehaviour() = default;
    virtual void ScenarioStarted(BehaviourController& controller) = 0;
    virtual void ScenarioFinished() = 0;
    virtual void Tick() = 0;
};

/// Names of the variables that code uses.
struct ScenarioUtils {
    static constexpr const char* DominatingTeamVariable = "Dominating Team";
    static constexpr const char* DominationTimeVariable = "Domination Time";
    static constexpr const char* DominationTimeLeftVariable = "Domination Time Left";
    static constexpr const char* DominationContestedVariable = "Domination Contested";
    static constexpr const char* SyncVariablesVariable = "Sync Variables"; // lists the synchronised ones
};

/// Runs the scenario's behaviour tree, and synchronises its variables between the host and the clients.
class BehaviourController {
public:
    /// Starts the tree.
    explicit BehaviourController(Vevozu::Engine::ScenarioManager& scenarioManager);
    void Dispose();
    void Tick();
    void Enable() { BehaviourTree->Enable(); }
    void Disable() { BehaviourTree->Disable(); }

    Vevozu::Engine::ScenarioManager& ScenarioManager;
    const engine::Handle<engine::BehaviourTree> BehaviourTree;
    base::Ptr<ScenarioRuleSet> ActiveRuleSet; ///< the rules of the running branch
    const std::vector<IScenarioBehaviour*>& Behaviours() const noexcept { return _behaviours; }
    template <class T> std::vector<T*> Tasks() const { return BehaviourTree->FindTasks<T>(); }

    bool AreTeamsAllied(TeamType team1, TeamType team2) const;
    bool CanCaptureControlPoints(TeamType team) const;
    bool CanRobBuildings(TeamType team) const;
    std::optional<Vevozu::Engine::ScenarioManager::Domination> DominationInProcess() const;
    float DominationTime() const;

    /// Writes all synchronised variables to the data, or reads those that it contains.
    void SyncScenarioVariables(ZR_Core::SyncVariablesData& data, bool write);
    /// On a battle host, sends the values of these variables to the clients.
    void SyncVariables(std::initializer_list<engine::TreeVariable*> variables);

private:
    static void Sync(engine::TreeVariable& variable, int32_t index, ZR_Core::SyncVariablesData& data, bool write);

    std::vector<IScenarioBehaviour*> _behaviours;
    std::vector<engine::TreeVariable*> _syncVariables; // host and clients identify them by their index
};

}
