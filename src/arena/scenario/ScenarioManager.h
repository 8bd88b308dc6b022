#pragma once

#include "arena/bridge/CharacterResourceLoader.h"
#include "arena/scenario/ControlPoint.h"
#include "arena/scenario/RespawnPoint.h"
#include "arena/scenario/Triggers.h"
#include "arena/scenario/ZonesCollector.h"

namespace Vevozu::Engine {

namespace Scenario {
class BehaviourController;
}

/// What designers have placed in the scene of a battle. The scenario's tree stands on the same object.
class ScenarioSettings final : public engine::Component {
public:
    /// The settings of the scene that is loaded; none outside of battles.
    static engine::Handle<ScenarioSettings> Active;

    engine::Handle<ZonesCollector> _zoneCollector;
    BXList<engine::Handle<Trigger>> _triggers;
    // By its place in the list, an object is the same for the host and all clients.
    BXList<engine::Handle<engine::SceneObject>> _sceneObjects;
    BXList<engine::Handle<SimpleBreakablePoint>> _simpleBreakables;
    BXList<engine::Handle<RobBuildingSettings>> _robBuildings;
    BXList<engine::Handle<RespawnPoint>> _respawnPoints;
    BXList<engine::Handle<ControlPoint>> _controlPoints;
    BXList<engine::Handle<BreakablePoint>> _breakablePoints;
    BXList<engine::Handle<DrakarPoint>> _drakkarPoints;
    BXList<engine::Handle<PointOfInterest>> _patrolPoints;
    BXList<engine::Handle<InteractivObjectPoint>> _interactives;
    BXList<engine::Handle<InteractivObjectPoint>> _prespawnedInteractives;
    BXList<Vector3f> PatrolPoints; ///< places of the points of interest
    RECORD(ScenarioSettings)

private:
    void OnCreated() override;
    void OnDestroyed() override;
};

/// Runs what is scripted in a battle: its points, zones and triggers, and the scenario's tree.
class ScenarioManager final : public base::Object, public ZR_Core::Interfaces::IScenarioManager {
public:
    class RespawnController;
    ScenarioManager();
    ~ScenarioManager() override;

    engine::Handle<ScenarioSettings> Settings;
    std::unique_ptr<Scenario::BehaviourController> BehaviourController;
    std::unique_ptr<RespawnController> SpawnController;

    void Init();
    void DeInit();
    void Tick();

    IMapZoneController& Zones() override { return *Settings->_zoneCollector; }
    ZR_Core::Interfaces::IScenarioRespawnController& Respawn() override;

    // By the rules that hold now.
    bool AreTeamsAllied(TeamType team1, TeamType team2) const override;
    bool CanCaptureControlPoints(TeamType team) const override;
    bool CanRobBuildings(TeamType team) const override;

    // ---- Control points

    /// Nothing happens for an unknown index.
    void CaptureControlPoint(int32_t index, TeamType team) override;
    int32_t PointsUnderControl(TeamType team) const;
    bool AreAllPointsUnderControl(TeamType team) const;
    struct Domination {
        TeamType Team = TeamType::Neutral;
        float SecondsLeft = 0;
        bool IsContested = false;
    };
    /// None while no team has them all.
    std::optional<Domination> DominationInProcess() const;
    /// How long a team has to hold all control points.
    float DominationTime() const;

    // ---- States that travel. An index that nothing has throws, before anything changes.

    void SyncControlPointState(const ZR_Core::ControlPointSyncData& data, bool initialized) override;
    BXList<ZR_Core::ControlPointSyncData> GetControlPointSyncInfo() const override;
    BXList<bool> GetSceneObjectStates() const override;
    void SyncSceneObjectStates(const BXList<bool>& states) override;
    void SetSceneObjectState(int32_t index, bool state) override;
    BXDictionary<int32_t, bool> GetSimpleBreakableStates() const override;
    void SyncSimpleBreakableStates(const BXDictionary<int32_t, bool>& states) override;
    void SyncScenarioVariables(ZR_Core::SyncVariablesData& data, bool write) override;

    /// Closes all gates and builds all houses anew.
    void ResetAllBuildings() override;
    void ForceThorHammerRespawn();
    void CancelThorHammerRespawn();

private:
    void OpenTutorialPoints();
    void NumberDefenceGroups();
    void NumberOwnerGroups();
    void RegisterBuildings();

    BXList<base::Ref<RobBuildingPoint>> m_buildingPoints; // also those before a reset: somebody may still go there
};

/// Finds places for characters, and makes them there.
class ScenarioManager::RespawnController final : public ZR_Core::Interfaces::IScenarioRespawnController,
                                                 public ICharacterSpawner {
public:
    explicit RespawnController(ScenarioManager& scenarioManager);
    void Dispose();

    int32_t NpcRespawnPointCount() const override { return m_npcRespawnPointCount; }
    /// A free one for a player, at his own ship if he has one. Where all are crowded, any. Throws AssertException when
    /// his team has none.
    RespawnPoint& FindEmptyPoint(int32_t accountId) const;
    Place FindPlace(int32_t accountId) const override;
    std::optional<Place> FindShipPlace(int32_t accountId, TeamType team, int32_t index) override;
    std::optional<Place> FindAnyPlace(int32_t accountId) const override;
    bool HasAvailableSpawnPoint(int32_t accountId) const override { return bool(Find(accountId, true)); }
    engine::Handle<RespawnPoint> FindPoint(const std::string& name) const;
    /// The ship of a team with that number; none and a fatal log entry when there are fewer.
    engine::Handle<DrakarPoint> BindDrakkarPointToAccount(int32_t accountId, TeamType team, int32_t index);

    void SyncCharacterRespawn(const CharacterRespawnData& data) override;
    void MakeCharacterRespawn(uint32_t characterId, Vector3f position, Vector3f targetDirection) override;
    void Respawn(const CharacterRespawnData& data) override;

private:
    engine::Handle<RespawnPoint> Find(int32_t accountId, bool filterOccupied) const;

    ScenarioManager& _scenarioManager;
    CharacterResourceLoader& _resourceLoader;
    BXDictionary<std::string, engine::Handle<RespawnPoint>> _respawnPointsByName;
    int32_t m_npcRespawnPointCount = 0;
};

}
