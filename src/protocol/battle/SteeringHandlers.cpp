/*
 * Applies steering messages to the battle. The handlers find the character, check the command and
 * then call the session, the character's mode or its state controller. RegisterSteeringHandlers
 * decides who may send which command: fighters, with or without forwarding to all players, or only
 * the host. Invalid commands from fighters are mostly refused with an exception before anything
 * changes, whereas most handlers for the host's commands skip characters that don't exist here.
 */
#include "game/battle/session/ChangeSoulController.h"
#include "game/battle/signals/FireAlertController.h"
#include "game/characters/CharacterManager.h"
#include "game/characters/TargetTerrain.h"
#include "protocol/battle/BattleHandler.h"
#include "protocol/battle/SteeringCommands.h"

namespace ZR_MultiplayerCore {

namespace {

// Concerns the character that is to get a target. Whether the target itself is dead is checked
// separately in CmdSetTarget.
void RequireAlive(const CmdDesc& command, const CharacterHuman& human) {
    if (human.Dead())
        throw ValidateException(command, "Can't set target for dead character " + std::to_string(human.UID()));
}

// Also used by the handlers for running to the target, so a character that can't choose a target
// now can't change its run either.
void RequireCanSetTarget(const CmdDesc& command, const CharacterHuman& human) {
    Require(command, Session().CanSetTarget(human), "The character can't choose another target now");
}

// ---- Targets

void CmdSetTarget(const CmdSetTargetDesc& command) {
    CharacterHuman& human = RequireHuman(command, command.CharacterUID);
    const auto target = TryTarget<ITarget>(command.TargetUID);
    if (!target) throw ValidateException(command, "Can't get target with uid " + std::to_string(command.TargetUID));
    RequireAlive(command, human);
    // Null if the target isn't a character. The checks for death and visibility don't apply to
    // such targets and are skipped.
    const auto* victim = dynamic_cast<const Character*>(target.Get());
    if (victim && victim->Dead())
        throw ValidateException(command, base::Format("Can't set dead target {0} for character {1}", command.TargetUID,
                                                      command.CharacterUID));
    RequireCanSetTarget(command, human);
    // Detected holds the teams that see the victim as flags, so it's enough if the flag of the
    // human's team is among them.
    Require(command, !victim || HasAnyFlag(victim->Detected(), human.TeamUID()),
            "The character doesn't see the target");
    // A zero point, which stands for the target itself, goes through the same check as any other.
    RequirePosition(command, command.TargetPoint);
    // This comes after all checks, so that a refused command leaves the previous target as it was.
    Session().SetTarget(human, base::Ref(target.Get()), command.RunToTarget, command.TargetPoint);
}

void CmdSetPointTarget(const CmdSetPointTargetDesc& command) {
    CharacterHuman& human = RequireHuman(command, command.CharacterUID);
    RequireAlive(command, human);
    RequireCanSetTarget(command, human);
    RequirePosition(command, command.TargetPoint);
    // The point becomes a target object of its own, so the session can treat the ground and
    // characters alike. The object already holds the point, so it isn't passed separately.
    Session().SetTarget(human, base::Make<TargetTerrain>(command.TargetPoint), command.RunToTarget);
}

/// The host sets the time. A client's time in the future would make later messages look outdated.
void CmdSetIsRunToTarget(CmdSetIsRunToTargetDesc& command) {
    CharacterHuman& human = RequireHuman(command, command.CharacterUID);
    RequireCanSetTarget(command, human);
    // The time is written into the command itself, which is why this parameter isn't const. Other
    // machines keep the time that they received.
    if (GameProgram().IsHost()) command.Time = TimeManager::BattleHostTime();
    ModeOf(human).RunToTarget(command.IsRunToTarget, command.Time, /*isResetTarget*/ false);
}

// Can only start a run. Ending one takes CmdSetIsRunToTarget, which has a flag for it.
void CmdAutoRunToTarget(const CmdAutoRunToTargetDesc& command) {
    CharacterHuman& human = RequireHuman(command, command.CharacterUID);
    RequireCanSetTarget(command, human);
    ModeOf(human).RunToTarget(true, -1, /*isResetTarget*/ false); // -1: no host time
}

// Doesn't ask whether the character may choose a target, because this command comes from the host.
void CmdAutoUnLock(const CmdAutoUnLockDesc& command) {
    Session().AutoUnLock(RequireHuman(command, command.CharacterUID));
}

void CmdGamepadLockMode(const CmdGamepadLockModeDesc& command) {
    CharacterHuman& human = RequireHuman(command, command.CharacterUid);
    // Only entering the mode is refused. Leaving it stays possible during an interaction, so a
    // character can't get stuck in it.
    if (command.LockModeActive && human.Locomotion().IsIntercatWithSomeThing())
        throw ValidateException(command, "Can`t go in lock mode if interact with something");
    Session().GamepadLockMode(human, command.LockModeActive);
}

// ---- Moves

/// Isn't forwarded: the host notifies all players when the character starts to move.
void CmdWantMove(const CmdWantMoveDesc& command) {
    // The message names no character, so the sender's account determines who moves. Players
    // therefore can't steer anyone else with it. If the account has no character now, the message
    // has no effect.
    if (const auto human = Session().GetPlayerByAccountID(SenderOf(command).AccountID))
        human->StateController().SetNextMove(command.MoveX, command.MoveY, /*moveByStick*/ true,
                                             /*needResetRunToTarget*/ false, /*hostTime*/ -1);
}

/// Does nothing if the character has left in the meantime. The local player's own joystick moves are ignored when they
/// come back from the host: an old one could stop the character. The exception is a move that ends a run to the target,
/// because the host decides that (NeedResetRunToTarget).
void CmdSignificantChangeMove(const CmdSignificantChangeMoveDesc& command) {
    const auto human = TryHuman(command.CharacterUID);
    // False if the character is missing, too, so the next condition still has to test `human`.
    const bool isEcho = human && human->IsLocalPlayer() && command.MoveByStick && !command.NeedResetRunToTarget;
    if (human && !isEcho)
        human->StateController().SetNextMove(command.MoveX, command.MoveY, command.MoveByStick,
                                             command.NeedResetRunToTarget, command.Time);
}

/// The list contains all characters that the player's team can see. All others become invisible. Replays find out by
/// themselves who sees whom, since their viewers can watch either team.
void CmdCharacterSynch(const CmdCharacterSynchDesc& command) {
    const TeamType team = Session().GetLocalPlayerSessionInfo().TeamUID;
    for (const auto& data : command.Data) {
        const auto human = TryHuman(data.CharacterUID);
        // A character that doesn't exist on this machine is skipped, so that the other entries
        // still take effect.
        if (!human) continue;
        // Unlike the moves, the host's position is also passed on for the local player.
        human->SetHostPosition(data.Position);
        if (!human->IsLocalPlayer()) // the local player's own moves are newer than the host's
            human->StateController().SetNextMove(data.MoveX, data.MoveY, data.MoveByStick,
                                                 /*needResetRunToTarget*/ false, command.Time);
        // This is only a mark. The loop below applies it, because it must also reach the
        // characters that aren't in the list.
        human->NextDetected = team;
    }
    // In a replay, positions and moves have been applied by now, but the marks are left unused and
    // the fire alerts aren't updated from this message.
    if (GameProgram().IsReplay()) return;
    // Takes each mark and clears it for the next message. If the list names characters 1 and 3,
    // they get the player's team, while 2 gets the empty value and is seen by nobody. Dead
    // characters are left out and keep their state.
    for (const auto& human : Battle().CharacterManager->Objects)
        if (!human->Dead()) human->SetDetected(std::exchange(human->NextDetected, TeamType{}));
    auto& alerts = *Battle().FireAlertController;
    // The message counts from the receiver's point of view, but the alerts are kept by team. For a
    // player of Team2, the ally values go to Team2 and the enemy values to Team1.
    alerts.UpdateFireAlert(team, command.AllyZone, command.AllyCharactersWithTorchCount);
    alerts.UpdateFireAlert(IsTeam1(team) ? TeamType::Team2 : TeamType::Team1, command.EnemyZone,
                           command.EnemyCharactersWithTorchCount);
}

void CmdReachMovePoint(const CmdReachMovePointDesc& command) {
    if (const auto human = TryHuman(command.CharacterUid)) human->StateController().SetReachMoveToPoint();
}

void CmdSpringboardJump(const CmdSpringboardJumpDesc& command) {
    if (const auto human = TryHuman(command.CharacterId))
        ModeOf(*human).SpringboardController().SyncMovement(command.End, command.StartTime, command.EndTime,
                                                            command.MinTime, command.Height, command.IsSliding);
}

// Entries are independent of each other: a missing character doesn't prevent the others from being
// teleported.
void CmdTeleportPlayers(const CmdTeleportPlayersDesc& command) {
    for (const auto& entry : command.TeleportEntries)
        if (const auto human = TryHuman(entry.CharacterUID)) human->Teleport(entry.Position, entry.Rotation);
}

// Throws if the character doesn't exist, unlike the neighbouring handlers, which ignore that.
void CmdSetCharacterMovementSpeedCoef(const CmdSetCharacterMovementSpeedCoefDesc& command) {
    RequireHuman(command, command.CharacterUID).Locomotion().SetMovementSpeedCoef(command.TargetMovementSpeedCoef);
}

// Characters that aren't in the list keep their setting, so a message can be limited to the
// changes.
void CmdAiNeedRotateToTarget(const CmdAiNeedRotateToTargetDesc& command) {
    for (const auto& flag : command.Flags)
        if (const auto human = TryHuman(flag.CharacterUID))
            ModeOf(*human).NeedRotateToTargetInStand = flag.NeedRotateToTarget;
}

// ---- Input and control

/// True for the actions that players can send with CmdSetStateDesc. Moves and abilities have their own messages. Only
/// the host sends FunnyStand, but it gives players no advantage.
bool IsButton(CharacterAction action) {
    using enum CharacterAction;
    return action == Attack1 || action == Attack2 || action == Block || action == ThrowingAutomatic ||
           action == DropFire || action == FunnyStand;
}

void CmdSetState(const CmdSetStateDesc& command) {
    CharacterHuman& human = RequireHuman(command, command.CharacterUID);
    // Both checks are needed because ReadFrom accepts any byte as the action and any float as the
    // value. A NaN would make every later `<` or `>` comparison with it false.
    Require(command, IsButton(command.Action) && std::isfinite(command.Value), "Invalid input");
    CharacterModeControllerHumanNormal& mode = ModeOf(human);
    // An action that doesn't fit the character's state is dropped without an error, since a button
    // can be pressed at any moment. One that can follow the current ability is accepted even if
    // CanSetState refuses it.
    if (human.CanSetState(command.Action, command.Value) || mode.CanFollowAbility(command.Action, command.Value))
        mode.SetOrDelayState(command.Action, command.Value);
}

void CmdBreakAutoAttack(const CmdBreakAutoAttackDesc& command) {
    ModeOf(RequireHuman(command, command.CharacterUID)).BreakAutoAttack();
}

void CmdChangeControlType(const CmdChangeControlTypeDesc& command) {
    const auto player = Session().GetSessionInfoPlayerByAccount(command.AccountID);
    const int32_t index = command.SessionInfoIndex;
    // The order matters: the player must exist before its companions can be counted, and the index
    // must be in range before it's used below. With three companions, 0 to 2 are valid, while -1
    // and 3 are refused.
    if (!player || index < 0 || index >= player->AIs().Count())
        throw ValidateException(command, "SessionInfoAI is null");
    const auto& companion = player->AIs()[index];
    auto& souls = *Battle().ChangeSoulController;
    // The index being valid isn't enough: the controller also has to permit the switch at this
    // moment, and it's asked before anything changes.
    Require(command, souls.CanChangeSoul(*player, *companion), "The player can't switch to this companion now");
    souls.ChangeSoul(*player, *companion);
}

void CmdSetCharacterEnabled(const CmdSetCharacterEnabledDesc& command) {
    if (const auto human = TryHuman(command.CharacterUID)) human->SetActive(command.Enabled);
}

}

// Each command from fighters is registered with the member that names the character or account
// concerned. CmdWantMove has no such member and says so with NamesNoPlayer. A new command has to
// state one or the other.
void RegisterSteeringHandlers(CmdHandlerContainer& handlers) {
    FromFightersToAll<CmdSetTarget, &CmdSetTargetDesc::CharacterUID>(handlers);
    FromFightersToAll<CmdSetPointTarget, &CmdSetPointTargetDesc::CharacterUID>(handlers);
    FromFightersToAll<CmdSetIsRunToTarget, &CmdSetIsRunToTargetDesc::CharacterUID>(handlers);
    FromFightersToAll<CmdAutoRunToTarget, &CmdAutoRunToTargetDesc::CharacterUID>(handlers);
    FromFightersToAll<CmdGamepadLockMode, &CmdGamepadLockModeDesc::CharacterUid>(handlers);
    FromFighters<CmdWantMove, NamesNoPlayer{}>(handlers);
    FromFightersToAll<CmdSetState, &CmdSetStateDesc::CharacterUID>(handlers);
    FromFighters<CmdBreakAutoAttack, &CmdBreakAutoAttackDesc::CharacterUID>(handlers);
    FromFightersToAll<CmdChangeControlType, &CmdChangeControlTypeDesc::AccountID>(handlers);

    // These handlers take positions, times and speeds as they arrive. A command that is moved from
    // here to the fighters' groups needs checks of its own.
    FromHost<CmdAutoUnLock, CmdSignificantChangeMove, CmdCharacterSynch, CmdReachMovePoint, CmdSpringboardJump,
             CmdTeleportPlayers, CmdSetCharacterMovementSpeedCoef, CmdAiNeedRotateToTarget, CmdSetCharacterEnabled>(
        handlers);
}

}
