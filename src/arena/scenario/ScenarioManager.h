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

/// The objects that designers have placed in the scene of a battle. This component is on the same scene object as the
/// scenario's behaviour tree.
class ScenarioSettings final : public engine::Component {
public:
    /// The settings of the current scene; null outside of battles.
    static engine::Handle<ScenarioSettings> Active;

    engine::Handle<ZonesCollector> _zoneCollector;
    BXList<engine::Handle<Trigger>> _triggers;
    // The host and all clients identify scene objects, simple breakables and control points by their index.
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
    BXList<Vector3f> PatrolPoints; ///< positions of the points of interest
    RECORD(ScenarioSettings)

private:
    void OnCreated() override;
    void OnDestroyed() override;
};

/// Runs the scripted part of a battle: its points, zones and triggers, and the scenario's behaviour tree.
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

    // The scenario's behaviour tree can change these rules during the battle.
    bool AreTeamsAllied(TeamType team1, TeamType team2) const override;
    bool CanCaptureControlPoints(TeamType team) const override;
    bool CanRobBuildings(TeamType team) const override;

    // ---- Control points

    /// Does nothing for an unknown index.
    void CaptureControlPoint(int32_t index, TeamType team) override;
    int32_t PointsUnderControl(TeamType team) const;
    bool AreAllPointsUnderControl(TeamType team) const;
    struct Domination {
        TeamType Team = TeamType::Neutral;
        float SecondsLeft = 0;
        bool IsContested = false;
    };
    /// Not set while no team owns all control points.
    std::optional<Domination> DominationInProcess() const;
    /// How long a team has to own all control points to win.
    float DominationTime() const;

    // ---- Synchronised states. An unknown index throws, before anything changes.

    void SyncControlPointState(const ZR_Core::ControlPointSyncData& data, bool isInitial) override;
    BXList<ZR_Core::ControlPointSyncData> GetControlPointSyncInfo() const override;
    BXList<bool> GetSceneObjectStates() const override;
    void SyncSceneObjectStates(const BXList<bool>& states) override;
    void SetSceneObjectState(int32_t index, bool state) override;
    BXDictionary<int32_t, bool> GetSimpleBreakableStates() const override;
    void SyncSimpleBreakableStates(const BXDictionary<int32_t, bool>& states) override;
    void SyncScenarioVariables(ZR_Core::SyncVariablesData& data, bool write) override;

    /// Closes all gates and restores all buildings.
    void ResetAllBuildings() override;
    void ForceThorHammerRespawn();
    void CancelThorHammerRespawn();

private:
    void EnableOnlyTutorialPoints();
    void AssignDefenceGroupIds();
    void AssignOwnerGroupIds();
    void RegisterBuildings();

    // Includes the points from before a reset: characters may still be on their way to them.
    BXList<base::Ref<RobBuildingPoint>> m_buildingPoints;
};

/// Finds spawn points for characters, and spawns them there.
class ScenarioManager::RespawnController final : public ZR_Core::Interfaces::IScenarioRespawnController,
                                                 public ICharacterSpawner {
public:
    explicit RespawnController(ScenarioManager& scenarioManager);
    void Dispose();

    int32_t NpcRespawnPointCount() const override { return m_npcRespawnPointCount; }
    /// A free spawn point for a player, preferably at their own ship. If all are occupied, one of them. Throws
    /// AssertionException if the player's team has none.
    RespawnPoint& FindEmptyPoint(int32_t accountId) const;
    SpawnPoint FindSpawnPoint(int32_t accountId) const override;
    std::optional<SpawnPoint> FindShipPosition(int32_t accountId, TeamType team, int32_t index) override;
    std::optional<SpawnPoint> FindAnySpawnPoint(int32_t accountId) const override;
    /// Also true if all points are occupied, since FindSpawnPoint then returns one of them.
    bool HasAvailableSpawnPoint(int32_t accountId) const override {
        return bool(FindRandomPoint(accountId, /*filterOccupied*/ true));
    }
    engine::Handle<RespawnPoint> FindPoint(const std::string& name) const;
    /// Assigns the point of the team's ship with this index to the player and returns it. If there are fewer points,
    /// returns null and logs a fatal error.
    engine::Handle<DrakarPoint> BindDrakkarPointToAccount(int32_t accountId, TeamType team, int32_t index);

    void SyncCharacterRespawn(const CharacterRespawnData& data) override;
    void MakeCharacterRespawn(uint32_t characterId, Vector3f position, Vector3f targetDirection) override;
    void Respawn(const CharacterRespawnData& data) override;

private:
    /// Returns null if the player's team has no points. `filterOccupied` has no effect if all points are occupied.
    engine::Handle<RespawnPoint> FindRandomPoint(int32_t accountId, bool filterOccupied) const;

    ScenarioManager& _scenarioManager;
    CharacterResourceLoader& _resourceLoader;
    BXDictionary<std::string, engine::Handle<RespawnPoint>> _respawnPointsByName;
    int32_t m_npcRespawnPointCount = 0;
};

}
