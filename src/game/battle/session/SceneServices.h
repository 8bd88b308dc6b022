#pragma once

#include "core/collections/BXDictionary.h"
#include "core/collections/BXList.h"
#include "game/battle/session/ITarget.h"
#include "game/battle/session/SyncVariablesData.h"
#include "game/battle/world/ControlPoints.h"
#include "game/data/kinds/Combat.h"
#include "game/data/kinds/States.h"

#include <functional>
#include <optional>
#include <variant>

// The battle logic's view of the arena. Most of these interfaces are implemented in src/arena.

namespace ZR_Core {

/// Decisions of the scenario that all participants have to receive.
struct IScenarioListener {
    virtual ~IScenarioListener() = default;
    virtual void OnControlPointStateChanged(const ControlPointSyncData& data) {}
    virtual void OnSetActiveSceneObject(int32_t index, bool state) {}
    virtual void OnOpenGate(uint32_t scenarioPointId) {}
    virtual void OnEnableZone(BattleZone zone) {}
    virtual void OnBattleStateChanged(BattleSessionState state) {}
    struct Teleport {
        uint32_t CharacterUID;
        Vector3f Position;
        Quaternion Rotation;
    };
    virtual void OnPlayersTeleported(const BXList<Teleport>& players) {}
    virtual void OnScenarioVariablesSynced(const SyncVariablesData& data) {}
    virtual void OnResetAllBuildings() {}
    virtual void OnInteractiveExpired(InteractiveObject& interactiveObject) = 0;
    virtual void OnTorchPickedUp(CharacterHuman& character, Torch& torch) = 0;
    virtual void OnThorHammerPickedUp(CharacterHuman& character, ThorHammer& thorHammer) = 0;
    virtual void OnRespawnInteractivObject(Interactive::InteractiveObjectRespawnData& respawnData) = 0;
};

}

namespace ZR_Core::Interfaces {

struct ICharacterBehaviourListener;

struct IMapZoneController {
    virtual ~IMapZoneController() = default;
    virtual BattleZone GetZoneInPoint(Vector3f position) const = 0;
    virtual BattleZone ActiveZones() const = 0;
    virtual void EnableZone(BattleZone zones) {}
    /// True if there is an obstacle between the two points.
    virtual bool HasLocationHit(Vector3f from, Vector3f to) const = 0;
    /// Returns false if there is no path.
    virtual bool LengthPathToTarget(Vector3f from, Vector3f to, float& distance) const = 0;
    /// Points of interest in the arena.
    virtual BXList<Vector3f> PatrolPoints() const { return {}; }
    /// How close a torchbearer is to the enemy's ships: 0 (closest) to 2, or 3 outside all fire zones.
    virtual int32_t GetFireAlarmLevel(Vector3f point, TeamType torchbearerTeam) const = 0;
};

struct IScenarioRespawnController {
    virtual ~IScenarioRespawnController() = default;
    virtual int32_t NpcRespawnPointCount() const = 0;
    struct SpawnPoint {
        Vector3f Position;
        Quaternion Rotation;
        std::string PointName;
    };
    /// The spawn point for the next character of an account.
    virtual SpawnPoint FindSpawnPoint(int32_t accountId) const { return {}; }
    virtual bool HasAvailableSpawnPoint(int32_t accountId) const { return true; }
    /// Also considers occupied spawn points. Returns nullopt if the team has none at all.
    virtual std::optional<SpawnPoint> FindAnySpawnPoint(int32_t accountId) const { return std::nullopt; }
    /// Assigns a berth to the ship of an account, by its index in the team. Returns nullopt if there is none left.
    virtual std::optional<SpawnPoint> FindShipPosition(int32_t accountId, TeamType team, int32_t index) {
        return SpawnPoint();
    }
    /// Spawns a character whose resources have been loaded.
    virtual void MakeCharacterRespawn(uint32_t characterId, Vector3f position, Vector3f targetDirection) {}
    /// Adds a character that took part before the player joined.
    virtual void SyncCharacterRespawn(const CharacterRespawnData& data) {}
};

struct IScenarioManager {
    virtual ~IScenarioManager() = default;
    base::Ptr<IScenarioListener> Listener;

    virtual bool AreTeamsAllied(TeamType team1, TeamType team2) const = 0;
    virtual bool CanRobBuildings(TeamType team) const = 0;
    virtual IMapZoneController& Zones() = 0;
    virtual IScenarioRespawnController& Respawn() = 0;
    virtual bool CanCaptureControlPoints(TeamType team) const { return true; }

    // States that are synchronised between the host and its clients.
    virtual void CaptureControlPoint(int32_t index, TeamType team) {}
    /// If `isInitial` is set, a new owner isn't announced.
    virtual void SyncControlPointState(const ControlPointSyncData& data, bool isInitial) {}
    virtual BXList<ControlPointSyncData> GetControlPointSyncInfo() const { return {}; }
    // By index; true for broken objects.
    virtual void SyncSimpleBreakableStates(const BXDictionary<int32_t, bool>& states) {}
    virtual BXDictionary<int32_t, bool> GetSimpleBreakableStates() const { return {}; }
    // True for active objects.
    virtual void SyncSceneObjectStates(const BXList<bool>& states) {}
    virtual BXList<bool> GetSceneObjectStates() const { return {}; }
    virtual void SetSceneObjectState(int32_t index, bool state) {}
    /// Stores the variables in `data` if `write` is set; otherwise, sets them from it.
    virtual void SyncScenarioVariables(SyncVariablesData& data, bool write) {}
    virtual void ResetAllBuildings() {}
};

/// A value for a variable of a bot's behaviour tree.
using BehaviourValue = std::variant<bool, int32_t, float, Vector3f>;

/// Controls the bots of a battle.
struct IBehaviourManager {
    virtual ~IBehaviourManager() = default;
    virtual void SetListener(ICharacterBehaviourListener& listener) = 0;
    virtual void RemoveListener() = 0;
    /// Passes a player's command on to the bots among `accounts`.
    virtual void AddCommand(BattleCommandType command, Vector3f position, SessionInfoPlayer& sender,
                            const BXList<int32_t>& accounts) = 0;
    /// Sets a variable in the behaviour tree of each participant: bots that play like players, and players themselves,
    /// since a bot can take over for them.
    virtual void SetSessionVariableForAll(std::string_view name, const BehaviourValue& value) = 0;
    virtual void SetNpcVariableForAll(std::string_view name, const BehaviourValue& value) = 0;
    /// Sends the guard of the group to the position. Each guard can only be sent once.
    virtual void ChangeDefenseTarget(int32_t defenseGroupId, Vector3f position) = 0;
    /// Lets a bot take over for the player, or gives the player their character back.
    virtual void ForceSwitchBotBehaviour(int32_t accountID) = 0;
    virtual bool IsBotEnabled(int32_t accountID) const = 0;
};

/// The engine's side of one type of object.
struct IControllerBase : base::Object {
    virtual void Init(BattleController& battleController) = 0;
    virtual void DeInit() = 0;
    virtual void Tick() {}
    virtual void LateTick() {}
};

struct ICharacterResourceLoader {
    virtual ~ICharacterResourceLoader() = default;
    using Callback = std::function<void(CharacterRespawnData& data, bool successfully)>;
    /// Loads the resources for a character's appearance before it spawns. The callback may be called before this
    /// returns.
    virtual void PrepareResources(const CharacterRespawnData& data, Callback callback) = 0;
    virtual void ClearResources(uint32_t characterUID) = 0;
};

struct ISceneController : base::Object {
    virtual void Init(BattleController& battleController) = 0;
    virtual void DeInit() = 0;
    virtual void Tick() = 0;
    virtual void LateTick() = 0;
    virtual base::Ptr<ICharacterResourceLoader> ResourceLoader() { return {}; }
    virtual base::Ptr<IControllerBase> PhysicCharactersController() { return {}; }
    virtual base::Ptr<IControllerBase> PhysicBreakablesController() { return {}; }
    virtual base::Ptr<IControllerBase> PhysicInteractivObjectsController() { return {}; }
    virtual base::Ptr<IControllerBase> PhysicDrakarsController() { return {}; }
    virtual base::Ptr<IControllerBase> PhysicRobBuildingsController() { return {}; }
    virtual base::Ptr<IBehaviourManager> BehaviourManager() = 0;
    virtual base::Ptr<IScenarioManager> ScenarioManager() = 0;
    /// The version of the arena's scene. It must be the same for all players of a battle.
    virtual int64_t Version() const { return 0; }
};

}

namespace ZR_Core::Managers {

struct MainManager {
    /// Creates the scene of each battle. Set by src/arena/bridge.
    static inline std::function<base::Ref<ISceneController>()> CreateSceneController;
};

}

using ZR_Core::IScenarioListener;
using ZR_Core::Interfaces::IBehaviourManager;
using ZR_Core::Interfaces::IMapZoneController;
