/*
 * Applies arena messages to the current battle: it looks up the characters, objects or buildings
 * that a message names and passes them to the session, the scenario or the object itself.
 * RegisterArenaHandlers binds each function to its message type and to the side that may send it.
 * Players may request only two things, dropping the grail and moving to a building; these run on
 * the host first and then on the clients. The rest comes from the host. How a missing target is
 * treated differs: some handlers skip the message, some reject it, and the robbery steps
 * disconnect.
 */
#include "game/battle/robbing/RobBuildingController.h"
#include "game/battle/world/Fires.h"
#include "game/battle/world/Keys.h"
#include "game/battle/world/ThorHammer.h"
#include "game/characters/CharacterManager.h"
#include "protocol/battle/ArenaCommands.h"
#include "protocol/battle/BattleHandler.h"
#include "protocol/battle/BuildingsReset.h"

namespace ZR_MultiplayerCore {

namespace {

InteractivObjectManager& Objects() { return *Battle().InteractivObjectManager; }
IScenarioManager& Scenario() { return *GameProgram().SceneController()->ScenarioManager(); }

// ---- Ships

void CmdDrakarRespawn(CmdDrakarRespawnDesc& command) {
    // The host has already given the ship a UID, so this client's counter has to move on too. The
    // handlers for interactive objects and loot do the same.
    ReserveTargetUIDForLoadedClient();
    CreateDrakar(command.RespawnData);
}

void CmdDrakkarBreak(const CmdDrakkarBreakDesc& command) {
    const auto drakar = Battle().DrakarManager->TryGetDrakar(command.DrakkarId);
    // A ship that is unknown here is skipped without an error.
    if (!drakar) return;
    PunchInfo hit;
    hit.ApplySyncData(command.PunchInfoSyncData);
    drakar->OnBreak(hit, /*sync*/ false);
}

// ---- Objects that characters use

void CmdCreateInteractive(CmdCreateInteractiveDesc& command) {
    ReserveTargetUIDForLoadedClient();
    Objects().Create(*command.RespawnData);
}

void CmdCreateLoot(CmdCreateLootDesc& command) {
    ReserveTargetUIDForLoadedClient();
    Objects().Create(command.LootRespawnData);
}

// Works for each message with an InteractivObjectUID. Throws instead of returning null, so callers
// can use the result directly.
template <class M> InteractiveObject& ObjectOf(const M& command) {
    if (const auto object = TryTarget<InteractiveObject>(command.InteractivObjectUID)) return *object;
    throw ValidateException(command, "Can't get target with uid " + std::to_string(command.InteractivObjectUID));
}

void CmdBeginProcessInteract(const CmdBeginProcessInteractDesc& command) {
    CharacterHuman& human = RequireHuman(command, command.CharacterUID);
    // Both lookups are finished before the session is called, so an unknown character or object
    // changes nothing.
    Session().BeginProcessInteract(human, ObjectOf(command));
}

void CmdEndProcessInteract(const CmdEndProcessInteractDesc& command) {
    CharacterHuman& human = RequireHuman(command, command.CharacterUID);
    Session().EndProcessInteract(human, ObjectOf(command), command.IsSuccess);
}

void CmdInteractiveExpired(const CmdInteractiveExpiredDesc& command) {
    const auto object = TryTarget<InteractiveObject>(command.TargetUID);
    if (!object) return;
    // Ends a running interaction as failed while the object is still registered. Removing the
    // object first would leave its user in the middle of an interaction with something that is
    // gone.
    if (const auto user = object->InteractingCharacter)
        ModeOf(*user).OnEndProcessInteract(*object, /*isSuccess*/ false);
    Objects().DeregisterImmediate(*object);
}

void CmdTorchPickedUp(const CmdTorchPickedUpDesc& command) {
    const auto human = TryHuman(command.CharacterUID);
    const auto torch = TryTarget<Torch>(command.TorchUID);
    // If either of them is missing, the message has no effect.
    if (human && torch) torch->PickUp(*human);
}

void CmdThorHammerPickedUp(const CmdThorHammerPickedUpDesc& command) {
    const auto human = TryHuman(command.CharacterUID);
    const auto hammer = TryTarget<ThorHammer>(command.HammerUID);
    if (human && hammer) hammer->ApplyThorEffect(*human);
}

void CmdDropFire(const CmdDropFireDesc& command) {
    if (const auto human = TryHuman(command.CharacterUid))
        human->TryDropFire(/*createTorch*/ true); // the torch stays on the ground
}

// The message names no character, so the carrier is found by searching the battle. Returns null if
// nobody has the grail.
base::Ptr<CharacterHuman> GrailCarrier() {
    for (const auto& human : Battle().CharacterManager->Objects)
        if (human->IsHaveGrail()) return human;
    return nullptr;
}
/// The host drops the grail where its carrier is, whatever position the player sent. It ignores the message if the
/// grail isn't carried by that player's character any more.
void CmdDropGrail(CmdDropGrailDesc& command) {
    const auto carrier = GrailCarrier();
    if (GameProgram().IsHost()) {
        // Tests the carrier for null before asking for its account. If this throws, the position
        // stays as it was and nothing is dropped.
        Require(command, carrier && BelongsToSender(command, carrier->AccountID()),
                "The player doesn't have the grail");
        // Changes the message itself, which the host sends to all players afterwards. If a player
        // sends (9, 0, 9) while the carrier stands at (2, 0, 3), the clients get (2, 0, 3). That's
        // why the command isn't const.
        command.Position = carrier->Position();
    }
    // Null is only possible on a client here, since the host has thrown above.
    if (carrier) carrier->DropGrail(command.Position);
}

void CmdOpenGate(const CmdOpenGateDesc&) { InteractivObjectManagerExtensions::OpenAllGates(Objects()); }

// ---- Buildings

base::Ptr<RobBuilding> TryBuilding(int32_t id) { return Battle().RobBuildingController->GetRobBuildingByIDTry(id); }

/// Closes the connection: if the host names an object that doesn't exist here, this client's battle differs from the
/// host's.
[[noreturn]] void DisconnectForUnknown(std::string_view what, int64_t id) {
    // The ID is 64 bits wide so that unsigned UIDs and signed building IDs both keep their value:
    // 4294967295 and -1 stay different in the text.
    throw KickValidateException(DisconnectMessage::InvalidIndexOrUID, std::string(what) + std::to_string(id));
}

void CmdMoveToRobBuilding(const CmdMoveToRobBuildingDesc& command) {
    CharacterHuman& human = RequireHuman(command, command.CharacterUID);
    // Runs on clients as well, unlike the IsCanRobBuilding check below.
    if (human.Dead())
        throw ValidateException(command, "Dead character trying to enter building! CharacterUID: " +
                                             std::to_string(command.CharacterUID));
    const auto building = TryBuilding(command.RobBuildingID);
    // An unknown building gets the sender kicked, while a dead character or a forbidden robbery
    // only gets the message rejected.
    if (!building)
        throw KickValidateException(command, DisconnectMessage::InvalidIndexOrUID,
                                    "Invalid RobBuildingID " + std::to_string(command.RobBuildingID));
    // Only the host decides this. Clients follow the forwarded message even if their own state
    // would say no.
    if (GameProgram().IsHost() && !Battle().RobBuildingController->IsCanRobBuilding(human, *building))
        throw ValidateException(
            command, base::Format("IsCanRobBuilding = false {0} {1}", command.CharacterUID, command.RobBuildingID));
    Session().MoveToRobBuilding(human, *building);
}

void CmdStartRobbingBuilding(const CmdStartRobbingBuildingDesc& command) {
    const auto human = TryHuman(command.CharacterUID);
    // DisconnectForUnknown never returns, so `human` isn't null below.
    if (!human) DisconnectForUnknown("CmdStartRobbingBuilding. Invalid CharacterUID ", command.CharacterUID);
    const auto building = TryBuilding(command.BuildingInfo.ID);
    if (!building) DisconnectForUnknown("CmdStartRobbingBuilding. Invalid BuildingInfo.ID ", command.BuildingInfo.ID);
    // Passes a pointer into the message, not a copy.
    building->StartRobbing(*human, &command.BuildingInfo);
}

void CmdFinishRobbingBuilding(const CmdFinishRobbingBuildingDesc& command) {
    const auto human = TryHuman(command.CharacterUID);
    if (!human) DisconnectForUnknown("CmdFinishRobbingBuilding. Invalid CharacterUID ", command.CharacterUID);
    const auto building = TryBuilding(command.BuildingID);
    if (!building) DisconnectForUnknown("CmdFinishRobbingBuilding. Invalid RobBuildingID ", command.BuildingID);
    building->OnStartFinishingRobbingBuilding(*human);
}

/// Passes the next step of a robbery to the character's mode.
template <auto Step> void NotifyRobberyStep(const CmdCharacterAndBuildingDesc& command) {
    const auto human = TryHuman(command.CharacterUID);
    // The three steps share this function, so the text includes the message to tell them apart.
    if (!human) DisconnectForUnknown(command.ToString() + ". Invalid CharacterUID ", command.CharacterUID);
    const auto building = TryBuilding(command.BuildingID);
    if (!building) DisconnectForUnknown(command.ToString() + ". Invalid RobBuildingID ", command.BuildingID);
    (ModeOf(*human).*Step)(*building);
}
using Mode = CharacterModeControllerHumanNormal;
// This wrapper and the two below are needed because registration takes the message type from the
// function's parameter. NotifyRobberyStep itself would give the common base class for all three.
void CmdCharacterRobbingDoorBreak(const CmdCharacterRobbingDoorBreakDesc& command) {
    NotifyRobberyStep<&Mode::OnRobbingDoorBreak>(command);
}
void CmdCharacterRobbingHouseEnter(const CmdCharacterRobbingHouseEnterDesc& command) {
    NotifyRobberyStep<&Mode::OnRobbingHouseEnter>(command);
}
void CmdCharacterRobbingHouseLeave(const CmdCharacterRobbingHouseLeaveDesc& command) {
    NotifyRobberyStep<&Mode::OnRobbingHouseLeave>(command);
}

// ---- The scene

void CmdEnableZone(const CmdEnableZoneDesc& command) { Scenario().Zones().EnableZone(command.ZoneForEnable); }

void CmdControlPointStateChanged(const CmdControlPointStateChangedDesc& command) {
    Scenario().SyncControlPointState(command.SyncData, /*isInitial*/ false);
}

void CmdSetActiveSceneObject(const CmdSetActiveSceneObjectDesc& command) {
    // With three states, 0 to 2 are applied, while -1 and 3 are ignored.
    if (command.Index >= 0 && command.Index < Scenario().GetSceneObjectStates().Count())
        Scenario().SetSceneObjectState(command.Index, command.State);
}

void CmdResetAllBuildings(const CmdResetAllBuildingsDesc& command) {
    // The reset has to come first, so that the host's infos are applied to buildings that are
    // already reset.
    Scenario().ResetAllBuildings();
    Battle().RobBuildingController->ApplySyncInfos(command.RobBuildingInfos);
}

void CmdSyncScenarioVariables(CmdSyncScenarioVariablesDesc& command) {
    Scenario().SyncScenarioVariables(command.VariableData, false); // false: copies them from the message
}

}

void RegisterArenaHandlers(CmdHandlerContainer& handlers) {
    // The message has no UID to check, so CmdDropGrail compares the carrier's account with the
    // sender itself.
    FromFightersToAll<CmdDropGrail, NamesNoPlayer{}>(handlers);
    // The host kicks a sender whose CharacterUID belongs to another player.
    FromFightersToAll<CmdMoveToRobBuilding, &CmdMoveToRobBuildingDesc::CharacterUID>(handlers);

    // A new message from the host needs an entry here, or its function is never registered.
    FromHost<CmdDrakarRespawn, CmdDrakkarBreak, CmdCreateInteractive, CmdCreateLoot, CmdBeginProcessInteract,
             CmdEndProcessInteract, CmdInteractiveExpired, CmdTorchPickedUp, CmdThorHammerPickedUp, CmdDropFire,
             CmdOpenGate, CmdStartRobbingBuilding, CmdFinishRobbingBuilding, CmdCharacterRobbingDoorBreak,
             CmdCharacterRobbingHouseEnter, CmdCharacterRobbingHouseLeave, CmdEnableZone, CmdControlPointStateChanged,
             CmdSetActiveSceneObject, CmdResetAllBuildings, CmdSyncScenarioVariables>(handlers);
}

}
