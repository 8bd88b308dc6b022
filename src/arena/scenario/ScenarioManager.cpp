/*
 * Prepares the scene's scripted objects for a battle, ticks them, and answers questions about team
 * rules, control points and spawn places. Init takes the active settings, numbers the NPC groups,
 * creates the placed objects and then builds the spawn and behaviour controllers; it has to run
 * before Tick, DeInit and nearly everything else, since they read Settings or the controllers.
 * State is exchanged by position in the settings' lists, so their order has to be the same on the
 * host and the clients. Spawn searches narrow the respawn points down by team, occupancy and ship,
 * and each spawn leaves the character's id on its point for later tasks.
 */
#include "arena/scenario/ScenarioManager.h"

#include "arena/bridge/SceneController.h"
#include "arena/scenario/BehaviourController.h"
#include "arena/scenario/ScenarioTasks.h"
#include "base/Describe.h"
#include "base/Errors.h"
#include "core/diagnostics/Guards.h"
#include "core/utils/RandomUtils.h"
#include "game/battle/IMainManager.h"
#include "game/battle/loot/RandomLoot.h"
#include "game/battle/robbing/RobBuildingController.h"
#include "game/battle/session/BattleController.h"
#include "game/battle/session/BattleSessionBase.h"
#include "game/battle/world/Keys.h"
#include "game/characters/CharacterHuman.h"
#include "game/characters/CharacterManager.h"
#include "logging/AotLog.h"

namespace Vevozu::Engine {

// PatrolPoints isn't listed here: OnCreated fills it from _patrolPoints.
DESCRIBE(ScenarioSettings, Base<engine::Component>, _zoneCollector, _triggers, _sceneObjects, _simpleBreakables,
         _robBuildings, _respawnPoints, _controlPoints, _breakablePoints, _drakkarPoints, _patrolPoints, _interactives,
         _prespawnedInteractives)

engine::Handle<ScenarioSettings> ScenarioSettings::Active;

// The positions are copied once, so a point of interest that moves later doesn't change
// PatrolPoints. The settings created last become the active ones.
void ScenarioSettings::OnCreated() {
    for (const auto& point : _patrolPoints) PatrolPoints.Add(point->GetObject().Position());
    Active = *this;
}
void ScenarioSettings::OnDestroyed() {
    if (Active.Get() == this) Active = nullptr; // unless a newer one has replaced it
}

// The constructor and destructor are defined here because the header only declares the two
// controller classes, and a unique_ptr needs the complete type to delete its object.
ScenarioManager::ScenarioManager() = default;
ScenarioManager::~ScenarioManager() = default;

// ---- Lifetime

void ScenarioManager::Init() {
    // A ScenarioSettings component must have been created before this, as everything below goes
    // through the handle.
    Settings = ScenarioSettings::Active;
    const ::BattleController& battle = *GameProgram().BattleController();
    EnableOnlyTutorialPoints();
    // Both numberings run before the breakables are created further down, so that Create gets
    // points that already have their group numbers.
    AssignDefenceGroupIds();
    AssignOwnerGroupIds();
    Settings->_zoneCollector->Init(*this);
    for (const auto& trigger : Settings->_triggers) trigger->Init();
    for (const auto& point : Settings->_prespawnedInteractives)
        battle.InteractivObjectManager->Create(*point->ToRespawnData());
    // Scene objects start hidden. They appear when the scenario activates them or when
    // synchronised states arrive.
    for (const auto& object : Settings->_sceneObjects) object->SetActive(false);
    for (const auto& point : Settings->_breakablePoints) battle.BreakableManager->Create(*point);
    RegisterBuildings();
    // The constructor reads the respawn points from Settings, so it can't run before the first
    // line of Init.
    SpawnController = std::make_unique<RespawnController>(*this);
    // Once this is set, the rule methods such as AreTeamsAllied ask the behaviour tree instead of
    // using their defaults.
    BehaviourController = std::make_unique<Scenario::BehaviourController>(*this);
}

// Needs a completed Init. The controllers are disposed of first, in reverse order of their
// creation, while the zones and triggers are still initialised.
void ScenarioManager::DeInit() {
    BehaviourController->Dispose();
    SpawnController->Dispose();
    Settings->_zoneCollector->DeInit();
    for (const auto& trigger : Settings->_triggers) trigger->DeInit();
}

void ScenarioManager::Tick() {
    // The tree goes first, so control points already tick with whatever it changed in this frame.
    BehaviourController->Tick();
    for (const auto& point : Settings->_controlPoints) point->Tick();
}

/// Does nothing in ordinary battles.
void ScenarioManager::EnableOnlyTutorialPoints() {
    const BattleMode mode = GameProgram().Session()->BattleMode();
    if (mode != BattleMode::Tutorial && mode != BattleMode::Benchmark) return;
    // This also switches the remaining points off, which takes them out of FindRandomPoint's
    // choice.
    for (const auto& point : Settings->_respawnPoints) point->SetEnabled(point->IsDefaultTutorialPoint());
}

/// Numbers the NPCs that defend something, and then the breakable objects that are defended. Each of them is a group of
/// its own. Lancelots, the knights, always get a number, because the scenario can give them something to defend later.
void ScenarioManager::AssignDefenceGroupIds() {
    int32_t group = 0;
    for (const auto& point : Settings->_respawnPoints) {
        NPCRespawn& npc = point->NPCRespawn();
        // Skipped points neither get nor use up a number. With a defender, an ordinary NPC without
        // targets and a Lancelot without targets, the defender becomes group 1 and the Lancelot
        // group 2.
        if (point->IsForPlayers() || (npc.m_defTargets.empty() && !IsLancelot(npc.m_viewType))) continue;
        npc.DefenseGroupId = ++group;
        for (const auto& target : npc.m_defTargets) {
            // Each target learns who defends it, so a target with two defenders collects two
            // numbers. It may be a scene group, a respawn point, both or neither.
            if (const auto defended = target->Get<ISceneGroup>()) defended->MutableDefendersGroupIds().Add(group);
            if (const auto other = target->Get<RespawnPoint>()) other->NPCRespawn().DefendersGroupIds.Add(group);
        }
    }
    // The count continues from the NPCs, so no number is shared: after NPC groups 1 and 2, the
    // first defended breakable becomes group 3.
    for (const auto& point : Settings->_breakablePoints)
        if (!point->m_defendersGroupIds.empty()) point->m_defenseGroupId = ++group;
}

/// Numbers the NPCs that have bodyguards, from 1. The bodyguards get the number of their owner.
void ScenarioManager::AssignOwnerGroupIds() {
    int32_t group = 0;
    for (const auto& point : Settings->_respawnPoints) {
        NPCRespawn& npc = point->NPCRespawn();
        if (point->IsForPlayers() || !npc.m_owner) continue;
        // A reference, so the number is stored at the owner's point. Zero means that the owner has
        // none yet.
        int32_t& owner = npc.m_owner->NPCRespawn().OwnerGroupId;
        // The first bodyguard numbers the owner and later ones reuse that number: two bodyguards
        // of one owner both end up with 1, and the bodyguard of the next owner gets 2.
        if (owner == 0) owner = ++group;
        npc.OwnerGroupId = owner;
        npc.Protector = true;
    }
}

void ScenarioManager::RegisterBuildings() {
    // Makes a new point for each building on every call and never removes old ones. With 5
    // buildings, m_buildingPoints has 5 entries after Init and 10 after one reset.
    for (const auto& building : Settings->_robBuildings) {
        const auto point = base::Make<RobBuildingPoint>(*building);
        m_buildingPoints.Add(point);
        GameProgram().BattleController()->RobBuildingController->RegisterRobBuilding(*point);
    }
}

void ScenarioManager::ResetAllBuildings() {
    const ::BattleController& battle = *GameProgram().BattleController();
    const auto& objects = battle.InteractivObjectManager->Objects;
    for (int32_t i = 0; i < objects.Count(); ++i)
        if (auto* gate = dynamic_cast<KeyGate*>(objects[i].Get())) gate->Close();
    // The old registrations have to go before RegisterBuildings adds the new points, or each
    // building would be registered twice.
    battle.RobBuildingController->DeregisterAllBuildings(/*cancelRobbing*/ true);
    RegisterBuildings();
    // Loot is generated after the new buildings are registered, and only where the battle logic
    // runs locally.
    if (GameProgram().IsLocalBattleLogic())
        ZR_Core::Interactive::LootRandomizer::GenerateLoot(*GameProgram().Session());
    // Raised last, so that handlers find the new buildings already registered.
    battle.RobBuildingController->EventAllBuildingsReset.SafeInvoke();
}

// ---- Rules

ZR_Core::Interfaces::IScenarioRespawnController& ScenarioManager::Respawn() { return *SpawnController; }
bool ScenarioManager::AreTeamsAllied(TeamType team1, TeamType team2) const {
    // Until Init has made the behaviour controller, a team is allied only with itself.
    return BehaviourController ? BehaviourController->AreTeamsAllied(team1, team2) : team1 == team2;
}
bool ScenarioManager::CanCaptureControlPoints(TeamType team) const {
    // Without a behaviour controller, every team may capture. CanRobBuildings has the same
    // default.
    return !BehaviourController || BehaviourController->CanCaptureControlPoints(team);
}
bool ScenarioManager::CanRobBuildings(TeamType team) const {
    return !BehaviourController || BehaviourController->CanRobBuildings(team);
}

// ---- Control points

void ScenarioManager::CaptureControlPoint(int32_t index, TeamType team) {
    // With 3 control points, only 0 to 2 have an effect; -1 and 3 are ignored.
    if (index >= 0 && index < Settings->_controlPoints.Count()) Settings->_controlPoints[index]->Capture(team);
}

int32_t ScenarioManager::PointsUnderControl(TeamType team) const {
    return int32_t(std::ranges::count_if(Settings->_controlPoints,
                                         [&](const auto& point) { return point->ControllingTeam() == team; }));
}
bool ScenarioManager::AreAllPointsUnderControl(TeamType team) const {
    const int32_t count = Settings->_controlPoints.Count();
    // Without the check for zero, a scene with no control points would count as fully controlled
    // by every team, since 0 equals 0.
    return count > 0 && PointsUnderControl(team) == count;
}

std::optional<ScenarioManager::Domination> ScenarioManager::DominationInProcess() const {
    return BehaviourController ? BehaviourController->DominationInProcess() : std::nullopt;
}
// Unlike DominationInProcess, this has no default, so it may only be called after Init.
float ScenarioManager::DominationTime() const { return BehaviourController->DominationTime(); }

void ScenarioManager::SyncControlPointState(const ZR_Core::ControlPointSyncData& data, bool isInitial) {
    // The Id is the point's position in the list.
    Settings->_controlPoints[data.Id]->Sync(data, isInitial);
}
BXList<ZR_Core::ControlPointSyncData> ScenarioManager::GetControlPointSyncInfo() const {
    BXList<ZR_Core::ControlPointSyncData> states;
    for (const auto& point : Settings->_controlPoints) states.Add(point->ToSyncData());
    return states;
}

// ---- Synchronised states

BXList<bool> ScenarioManager::GetSceneObjectStates() const {
    BXList<bool> states;
    for (const auto& object : Settings->_sceneObjects) states.Add(object->IsActive());
    return states;
}
void ScenarioManager::SyncSceneObjectStates(const BXList<bool>& states) {
    // Too few states are refused before the first object changes. Extra ones are ignored: of 4
    // states for 3 objects, the last has no effect.
    if (states.Count() < Settings->_sceneObjects.Count()) throw base::ArgumentOutOfRangeException("states");
    for (int32_t i = 0; i < Settings->_sceneObjects.Count(); ++i) Settings->_sceneObjects[i]->SetActive(states[i]);
}
void ScenarioManager::SetSceneObjectState(int32_t index, bool state) {
    Settings->_sceneObjects[index]->SetActive(state);
}

BXDictionary<int32_t, bool> ScenarioManager::GetSimpleBreakableStates() const {
    BXDictionary<int32_t, bool> states;
    for (int32_t i = 0; i < Settings->_simpleBreakables.Count(); ++i)
        states.Add(i, Settings->_simpleBreakables[i]->IsBroken());
    return states;
}
void ScenarioManager::SyncSimpleBreakableStates(const BXDictionary<int32_t, bool>& states) {
    const int32_t count = Settings->_simpleBreakables.Count();
    // Two passes make this all or nothing. If breakables 0 to 2 exist and key 1 is missing, the
    // first pass throws while breakable 0 still has its old state.
    for (int32_t i = 0; i < count; ++i) static_cast<void>(states[i]); // throws if one is missing
    for (int32_t i = 0; i < count; ++i) Settings->_simpleBreakables[i]->SetBroken(states[i]);
}
void ScenarioManager::SyncScenarioVariables(ZR_Core::SyncVariablesData& data, bool write) {
    BehaviourController->SyncScenarioVariables(data, write);
}

// ---- Thor's hammer

void ScenarioManager::ForceThorHammerRespawn() {
    // Execute doesn't look at whether the task has been cancelled or has already run, so each call
    // asks for another spawn.
    for (const auto& task : BehaviourController->Tasks<Scenario::RespawnRandomInteractive>())
        if (task->HasThorHammer()) task->Execute();
}
void ScenarioManager::CancelThorHammerRespawn() {
    for (const auto& task : BehaviourController->Tasks<Scenario::RespawnRandomInteractive>())
        if (task->HasThorHammer()) task->Cancel();
}

// ---- Characters

ScenarioManager::RespawnController::RespawnController(ScenarioManager& scenarioManager)
    : _scenarioManager(scenarioManager),
      _resourceLoader(static_cast<SceneController&>(*GameProgram().SceneController()).Resources()) {
    // Indexes the points by name for FindPoint. The NPC count leaves out player points and the
    // default tutorial points.
    for (const auto& point : scenarioManager.Settings->_respawnPoints) {
        _respawnPointsByName.Add(point->Name(), point);
        if (!point->IsForPlayers() && !point->IsDefaultTutorialPoint()) ++m_npcRespawnPointCount;
    }
}

void ScenarioManager::RespawnController::Dispose() {
    _resourceLoader.Dispose();
    _respawnPointsByName.Clear();
}

/// True if a character is standing on the point.
static bool IsObstructed(const engine::Handle<RespawnPoint>& point) {
    return std::ranges::any_of(GameProgram().BattleController()->CharacterManager->Humans(), [&](const auto& human) {
        // Twice the radius is the distance at which two characters of equal size touch. With a
        // radius of 0.5 the reach is 1: someone 0.8 away blocks the point (0.64 <= 1), someone 1.2
        // away doesn't (1.44 > 1).
        const float reach = human->Locomotion().GetCharacterRadius() * 2;
        return (human->Position() - point->Position()).sqrMagnitude() <= reach * reach;
    });
}

// Collects the enabled points of the player's team, drops the occupied ones if asked, narrows the
// rest to the player's own ship if possible, and picks one at random.
engine::Handle<RespawnPoint> ScenarioManager::RespawnController::FindRandomPoint(int32_t accountId,
                                                                                 bool filterOccupied) const {
    const TeamType team = GameProgram().Session()->SessionInfoPlayersByAccountID[accountId]->TeamUID;
    std::vector<engine::Handle<RespawnPoint>> points;
    for (const auto& point : _scenarioManager.Settings->_respawnPoints)
        if (point->IsEnabled() && point->Team() == team) points.push_back(point);
    // Occupied points are dropped only if a free one remains. With 2 of 3 occupied, one is left;
    // with all 3 occupied, all stay, so the player can still spawn.
    if (filterOccupied && !std::ranges::all_of(points, &IsObstructed)) std::erase_if(points, &IsObstructed);
    const auto isOwn = [&](const engine::Handle<RespawnPoint>& point) {
        // The account was put there by BindDrakkarPointToAccount.
        return point->DrakarPoint() && point->DrakarPoint()->AccountID == accountId;
    };
    // This comes after the occupancy filter, so a free point elsewhere wins over an occupied one
    // at the player's own ship.
    if (std::ranges::any_of(points, isOwn)) std::erase_if(points, [&](const auto& point) { return !isOwn(point); });
    return points.empty() ? nullptr : BX::Core::RandomUtils::GetRandomElement(points);
}

RespawnPoint& ScenarioManager::RespawnController::FindEmptyPoint(int32_t accountId) const {
    const auto point = FindRandomPoint(accountId, /*filterOccupied*/ true);
    BX::Core::ReferenceTypeGuard::ShouldNotBeNull(point.Get(), {},
                                                  base::Format("No free RespawnPoints for player {0}", accountId));
    return *point;
}

static ScenarioManager::RespawnController::SpawnPoint SpawnPointOf(const RespawnPoint& point) {
    return {point.Position(), point.Rotation(), point.Name()};
}

ScenarioManager::RespawnController::SpawnPoint
ScenarioManager::RespawnController::FindSpawnPoint(int32_t accountId) const {
    return SpawnPointOf(FindEmptyPoint(accountId));
}

std::optional<ScenarioManager::RespawnController::SpawnPoint>
ScenarioManager::RespawnController::FindAnySpawnPoint(int32_t accountId) const {
    // Occupied points count as equal here, and a team without points gives an empty result instead
    // of an exception.
    const auto point = FindRandomPoint(accountId, /*filterOccupied*/ false);
    return point ? std::optional(SpawnPointOf(*point)) : std::nullopt;
}

std::optional<ScenarioManager::RespawnController::SpawnPoint>
ScenarioManager::RespawnController::FindShipPosition(int32_t accountId, TeamType team, int32_t index) {
    // Asking for the position also assigns the ship to the player, which makes later spawn
    // searches prefer its points.
    const auto point = BindDrakkarPointToAccount(accountId, team, index);
    if (!point) return std::nullopt;
    return SpawnPoint{point->GetObject().Position(), point->GetObject().Rotation(), point->Name()};
}

engine::Handle<RespawnPoint> ScenarioManager::RespawnController::FindPoint(const std::string& name) const {
    const auto* found = _respawnPointsByName.Find(name);
    return found ? *found : nullptr;
}

engine::Handle<DrakarPoint>
ScenarioManager::RespawnController::BindDrakkarPointToAccount(int32_t accountId, TeamType team, int32_t index) {
    int32_t number = 0;
    for (const auto& point : _scenarioManager.Settings->_drakkarPoints) {
        // The number goes up only for ships of the right team, because the team is tested first.
        // For ships of Team1, Team2 and Team1, index 1 of Team1 is the third entry.
        if (point->TeamType != team || number++ != index) continue;
        point->AccountID = accountId;
        return point;
    }
    Aldermoor::Logging::AotLog::Fatal("Failed to find drakkar with index: {0} and team: {1}", index, team);
    return nullptr;
}

void ScenarioManager::RespawnController::SyncCharacterRespawn(const CharacterRespawnData& data) {
    _resourceLoader.SyncRespawn(data, *this);
}
void ScenarioManager::RespawnController::MakeCharacterRespawn(uint32_t characterId, Vector3f position,
                                                              Vector3f targetDirection) {
    _resourceLoader.Respawn(characterId, position, targetDirection, *this);
}

void ScenarioManager::RespawnController::Respawn(const CharacterRespawnData& data) {
    // Create and ApplyRespawnData work on the same copy, so the caller's data stays as it was.
    CharacterRespawnData respawnData = data;
    const auto character = GameProgram().BattleController()->CharacterManager->Create(respawnData);
    character->ApplyRespawnData(respawnData);
    const auto point = respawnData.RespawnPointName.empty() ? nullptr : FindPoint(respawnData.RespawnPointName);
    // A character without a point name, or with an unknown one, is spawned all the same; there is
    // just no point to notify.
    if (!point) return;
    // Handlers run before the id is stored, so during the event the point still has the id of its
    // previous character.
    point->EventCharacterSpawn.SafeInvoke(*point, *character);
    // DespawnCharacters finds the character through this id. A point remembers only its latest
    // character.
    point->SpawnedCharacterId = character->UID();
}

}
