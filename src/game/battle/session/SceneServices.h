#pragma once

#include "core/collections/BXList.h"
#include "game/battle/session/ITarget.h"
#include "game/data/kinds/Combat.h"
#include "game/data/kinds/States.h"

#include <functional>
#include <variant>

// The arena as the logic of a battle sees it. The world of the battle implements these.

namespace ZR_Core {

struct IScenarioListener {
    virtual ~IScenarioListener() = default;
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
    /// Whether something stands between two points.
    virtual bool HasLocationHit(Vector3f from, Vector3f to) const = 0;
    /// False when no way leads there.
    virtual bool LengthPathToTarget(Vector3f from, Vector3f to, float& distance) const = 0;
    /// How far a torchbearer has come: 0 to 2, and 3 outside every fire zone.
    virtual int32_t GetFireAlarmLevel(Vector3f point, TeamType torchbearerTeam) const = 0;
};

struct IScenarioRespawnController {
    virtual ~IScenarioRespawnController() = default;
    virtual int32_t NpcRespawnPointCount() const = 0;
};

struct IScenarioManager {
    virtual ~IScenarioManager() = default;
    base::Ptr<IScenarioListener> Listener;

    virtual bool AreTeamsAllied(TeamType team1, TeamType team2) const = 0;
    virtual bool CanRobBuildings(TeamType team) const = 0;
    virtual IMapZoneController& Zones() = 0;
    virtual IScenarioRespawnController& RespawnController() = 0;
};

/// A value for a variable of a bot's tree.
using BehaviourValue = std::variant<bool, int32_t, float, Vector3f>;

/// The bots of a battle.
struct IBehaviourManager {
    virtual ~IBehaviourManager() = default;
    virtual void SetListener(ICharacterBehaviourListener& listener) = 0;
    virtual void RemoveListener() = 0;
    virtual void AddCommand(BattleCommandType command, Vector3f position, SessionInfoPlayer& sender,
                            const BXList<int32_t>& accounts) = 0;
    /// Of the trees that decide for a player or a bot in his place.
    virtual void SetSessionVariableForAll(std::string_view name, const BehaviourValue& value) = 0;
    virtual void SetNpcVariableForAll(std::string_view name, const BehaviourValue& value) = 0;
    /// Those of the group go there, once in a battle.
    virtual void ChangeDefenseTarget(int32_t defenseGroupId, Vector3f position) = 0;
    /// A bot takes over for the player, or gives him back his character.
    virtual void ForceSwitchBotBehaviour(int32_t accountID) = 0;
    virtual bool IsBotEnabled(int32_t accountID) const = 0;
};

struct ISceneController : base::Object {
    virtual void Init(BattleController& battleController) = 0;
    virtual void DeInit() = 0;
    virtual void Tick() = 0;
    virtual void LateTick() = 0;
    virtual base::Ptr<IScenarioManager> ScenarioManager() = 0;
    virtual base::Ptr<IBehaviourManager> BehaviourManager() = 0;
};

}

namespace ZR_Core::Managers {

/// Makes the scene of each battle. The bridge to the engine installs it.
struct MainManager {
    static inline std::function<base::Ref<ISceneController>()> CreateSceneController;
};

}

using ZR_Core::IScenarioListener;
using ZR_Core::Interfaces::IBehaviourManager;
using ZR_Core::Interfaces::IMapZoneController;
