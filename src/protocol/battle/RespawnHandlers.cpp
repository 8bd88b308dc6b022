/*
 * Carries out the messages about characters that enter and leave a battle, and about the slots of
 * a lineup. For a new character, the client first loads the resources in an async controller, and
 * a separate command makes it appear. Requests from players are checked against the state of the
 * battle before they change a slot, while commands from the host are carried out directly.
 */
#include "game/battle/world/Drakar.h"
#include "game/characters/CharacterManager.h"
#include "game/characters/respawn/RespawnController.h"
#include "protocol/battle/BattleHandler.h"
#include "protocol/battle/MultiPlayerSessionBase.h"
#include "protocol/battle/RespawnCommands.h"

namespace ZR_MultiplayerCore {

namespace {

// ---- Characters that appear or disappear

void CmdPrepareResources(const CmdPrepareResourcesDesc& command) {
    if (command.IncTargetUID) ReserveTargetUIDForLoadedClient();
    // The controller outlives this call, so it gets its own copy of the data.
    BX::Core::SingletonManual<IMultiplayerManager>::Instance()->MPSession()->AsyncContainer.AddAsyncController(
        base::Make<ResourcesPreparingController>(command.RespawnData.Clone()));
}

void CmdRespawn(const CmdRespawnDesc& command) {
    GameProgram().SceneController()->ScenarioManager()->Respawn().MakeCharacterRespawn(
        command.CharacterUID, command.Position, command.TargetDir);
}

void CmdNeedDeregisterCharacter(const CmdNeedDeregisterCharacterDesc& command) {
    Session().DeregisterCharacter(RequireHuman(command, command.CharacterUID), command.ForcedDespawn);
}

// ---- The slots of a player's lineup

RespawnControllerBase& GetRespawnController() { return *Session().RespawnController(); }

/// The account of the only player who may send the command, or -1 if the hero doesn't exist.
int32_t HeroAccount(const CmdSetNextSpawnedPlayerDesc& command) {
    // RegisterRespawnHandlers passes this function along with the handler, so that the sender can
    // be compared with the hero's owner.
    const auto drakar = Battle().DrakarManager->GetDrakarByCharacterDBID(command.CharacterDBID);
    return drakar ? drakar->AccountID : -1;
}

// Reserves a slot for the hero that the player wants next. Each check throws if it fails, so
// nothing is reserved unless all of them pass.
void CmdSetNextSpawnedPlayer(const CmdSetNextSpawnedPlayerDesc& command) {
    const auto kickUnless = [&](bool condition, auto... comment) {
        if (!condition)
            throw KickValidateException(command, DisconnectMessage::NotValidated, (base::ToText(comment) + ...));
    };
    const int32_t dbid = command.CharacterDBID, slot = command.RespawnSlot;
    const auto drakar = Battle().DrakarManager->GetDrakarByCharacterDBID(dbid);
    const int32_t account = drakar ? drakar->AccountID : -1;
    // The ship is tested first, because the account is only meaningful if it exists. After this
    // check, the code below can use the ship without testing it again.
    kickUnless(drakar && Session().GetSessionInfoPlayerByAccount(account) &&
                   GetRespawnController().HasValidSlot(account, slot),
               "There is no character with DBID ", dbid, " for slot ", slot);

    DrakarCharacter& hero = drakar->GetCharacter(dbid);
    kickUnless(hero.State() == DrakarCharacterState::Wait, "Character with DBID ", dbid,
               " is not in state 'Wait'. Current state is ", hero.State());
    // The hero's state and the characters in the battle are checked separately, because a body
    // with this DBID may still be there.
    kickUnless(!Battle().CharacterManager->Objects.Find([&](const auto& human) { return human->DBID == dbid; }),
               "Character with DBID ", dbid, " is already spawned");
    // An account can have only one character waiting to spawn as its player, whichever slot it is
    // in. The next check is about the slot itself.
    kickUnless(!GetRespawnController().IsPlayerSetToSpawn(account, hero),
               "There is already a character set to spawn as player for account id = ", account);
    kickUnless(!GetRespawnController().IsSlotOccupied(account, slot),
               "There is already a character set to slot = ", slot, ", for account id = ", account);
    GetRespawnController().ReserveCharacterSlot(account, hero, slot);
}

void CmdReservePlayerRespawnByBot(const CmdReservePlayerRespawnByBotDesc& command) {
    // The host has already made this choice, so the checks for players aren't repeated. The DBID
    // must belong to a ship that exists here.
    Drakar& drakar = *Battle().DrakarManager->GetDrakarByCharacterDBID(command.CharacterDBID);
    GetRespawnController().ReserveCharacterSlot(drakar.AccountID, drakar.GetCharacter(command.CharacterDBID),
                                                command.Slot);
}

void CmdModifySlotPlayerAIMode(const CmdModifySlotPlayerAIModeDesc& command) {
    // The message names no account, so the sender's own is used. A player can therefore only
    // change slots of their own lineup.
    const int32_t account = SenderOf(command).AccountID;
    RequireNamed(command, command.CompanionMode);
    Require(command, GetRespawnController().HasValidSlot(account, command.RespawnSlot), "Unknown respawn slot");
    GetRespawnController().ModifySlotPlayerAIMode(account, command.RespawnSlot, command.CompanionMode);
}

}

void RegisterRespawnHandlers(CmdHandlerContainer& handlers) {
    // The second argument tells how the permitted sender is found: through the hero's account
    // here, and not at all for the next message, which names no player.
    FromPlayers<CmdSetNextSpawnedPlayer, HeroAccount>(handlers);
    FromPlayers<CmdModifySlotPlayerAIMode, NamesNoPlayer{}>(handlers);

    FromHost<CmdPrepareResources, CmdRespawn, CmdNeedDeregisterCharacter, CmdReservePlayerRespawnByBot>(handlers);
}

}
