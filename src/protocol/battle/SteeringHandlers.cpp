#include "game/battle/session/ChangeSoulController.h"
#include "game/battle/signals/FireAlertController.h"
#include "game/characters/CharacterManager.h"
#include "game/characters/TargetTerrain.h"
#include "protocol/battle/BattleHandler.h"
#include "protocol/battle/SteeringCommands.h"

namespace ZR_MultiplayerCore {

namespace {

void RequireAlive(const CmdDesc& command, const CharacterHuman& human) {
    if (human.Dead())
        throw ValidateException(command, "Can't set target for dead character " + std::to_string(human.UID()));
}

// ---- Targets

void CmdSetTarget(const CmdSetTargetDesc& command) {
    CharacterHuman& human = HumanOf(command, command.CharacterUID);
    const auto target = TryTarget<ITarget>(command.TargetUID);
    if (!target) throw ValidateException(command, "Can't get target with uid " + std::to_string(command.TargetUID));
    RequireAlive(command, human);
    if (const auto* victim = dynamic_cast<const Character*>(target.Get()); victim && victim->Dead())
        throw ValidateException(command, base::Format("Can't set dead target {0} for character {1}", command.TargetUID,
                                                      command.CharacterUID));
    RequirePlace(command, command.TargetPoint);
    Session().SetTarget(human, base::Ref(target.Get()), command.RunToTarget, command.TargetPoint);
}

void CmdSetPointTarget(const CmdSetPointTargetDesc& command) {
    CharacterHuman& human = HumanOf(command, command.CharacterUID);
    RequireAlive(command, human);
    RequirePlace(command, command.TargetPoint);
    Session().SetTarget(human, base::Make<TargetTerrain>(command.TargetPoint), command.RunToTarget);
}

void CmdSetIsRunToTarget(const CmdSetIsRunToTargetDesc& command) {
    ModeOf(HumanOf(command, command.CharacterUID)).RunToTarget(command.IsRunToTarget, command.Time, false);
}

void CmdAutoRunToTarget(const CmdAutoRunToTargetDesc& command) {
    ModeOf(HumanOf(command, command.CharacterUID)).RunToTarget(true, -1, false);
}

void CmdAutoUnLock(const CmdAutoUnLockDesc& command) { Session().AutoUnLock(HumanOf(command, command.CharacterUID)); }

void CmdGamepadLockMode(const CmdGamepadLockModeDesc& command) {
    CharacterHuman& human = HumanOf(command, command.CharacterUid);
    if (command.LockModeActive && human.Locomotion().IsIntercatWithSomeThing())
        throw ValidateException(command, "Can`t go in lock mode if interact with something");
    Session().GamepadLockMode(human, command.LockModeActive);
}

// ---- Moves

/// Everybody else hears of it when the character takes it up.
void CmdWantMove(const CmdWantMoveDesc& command) {
    if (const auto human = Session().GetPlayerByAccountID(SenderOf(command).AccountID))
        human->StateController().SetNextMove(command.MoveX, command.MoveY, true, false, -1);
}

/// It may come when he has gone.
void CmdSignificantChangeMove(const CmdSignificantChangeMoveDesc& command) {
    if (const auto human = TryHuman(command.CharacterUID))
        human->StateController().SetNextMove(command.MoveX, command.MoveY, command.MoveByStick,
                                             command.NeedResetRunToTarget, command.Time);
}

/// Whom it doesn't mention, the player's team doesn't see.
void CmdCharacterSynch(const CmdCharacterSynchDesc& command) {
    const TeamType team = Session().GetLocalPlayerSessionInfo().TeamUID;
    for (const auto& data : command.Data) {
        const auto human = TryHuman(data.CharacterUID);
        if (!human) continue;
        human->SetHostPosition(data.Position);
        human->StateController().SetNextMove(data.MoveX, data.MoveY, data.MoveByStick, false, command.Time);
        human->NextDetected = team;
    }
    for (const auto& human : Battle().CharacterManager->Objects)
        if (!human->Dead()) human->SetDetected(std::exchange(human->NextDetected, TeamType{}));
    if (Main().IsReplay()) return;
    auto& alerts = *Battle().FireAlertController;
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

void CmdTeleportPlayers(const CmdTeleportPlayersDesc& command) {
    for (const auto& entry : command.TeleportEntries)
        if (const auto human = TryHuman(entry.CharacterUID)) human->Teleport(entry.Position, entry.Rotation);
}

void CmdSetCharacterMovementSpeedCoef(const CmdSetCharacterMovementSpeedCoefDesc& command) {
    HumanOf(command, command.CharacterUID).Locomotion().SetMovementSpeedCoef(command.TargetMovementSpeedCoef);
}

void CmdAiNeedRotateToTarget(const CmdAiNeedRotateToTargetDesc& command) {
    for (const auto& flag : command.Flags)
        if (const auto human = TryHuman(flag.CharacterUID))
            ModeOf(*human).NeedRotateToTargetInStand = flag.NeedRotateToTarget;
}

// ---- Input and control

void CmdSetState(const CmdSetStateDesc& command) {
    CharacterHuman& human = HumanOf(command, command.CharacterUID);
    Require(command, std::isfinite(command.Value), "There is no such input");
    if (human.CanSetState(command.Action, command.Value))
        human.StateController().SetState(command.Action, command.Value);
}

void CmdBreakAutoAttack(const CmdBreakAutoAttackDesc& command) {
    ModeOf(HumanOf(command, command.CharacterUID)).BreakAutoAttack();
}

void CmdChangeControlType(const CmdChangeControlTypeDesc& command) {
    const auto player = Session().GetSessionInfoPlayerByAccount(command.AccountID);
    const int32_t index = command.SessionInfoIndex;
    if (!player || index < 0 || index >= player->AIs().Count())
        throw ValidateException(command, "SessionInfoAI is null");
    const auto& companion = player->AIs()[index];
    auto& souls = *Battle().ChangeSoulController;
    Require(command, souls.CanChangeSoul(*player, *companion), "He can't go on as this companion now");
    souls.ChangeSoul(*player, *companion);
}

void CmdSetCharacterEnabled(const CmdSetCharacterEnabledDesc& command) {
    if (const auto human = TryHuman(command.CharacterUID)) human->SetActive(command.Enabled);
}

}

void RegisterSteeringHandlers(CmdHandlerContainer& handlers) {
    FromPlayers<CmdSetTarget, &CmdSetTargetDesc::CharacterUID>(handlers);
    FromPlayers<CmdSetPointTarget, &CmdSetPointTargetDesc::CharacterUID>(handlers);
    FromPlayers<CmdSetIsRunToTarget, &CmdSetIsRunToTargetDesc::CharacterUID>(handlers);
    FromPlayers<CmdAutoRunToTarget, &CmdAutoRunToTargetDesc::CharacterUID>(handlers);
    FromPlayers<CmdGamepadLockMode, &CmdGamepadLockModeDesc::CharacterUid>(handlers);
    FromPlayers<CmdWantMove, ForHimself{}>(handlers);
    FromPlayers<CmdSetState, &CmdSetStateDesc::CharacterUID>(handlers);
    FromPlayers<CmdBreakAutoAttack, &CmdBreakAutoAttackDesc::CharacterUID>(handlers);
    FromPlayers<CmdChangeControlType, &CmdChangeControlTypeDesc::AccountID>(handlers);

    FromHost<CmdAutoUnLock, CmdSignificantChangeMove, CmdCharacterSynch, CmdReachMovePoint, CmdSpringboardJump,
             CmdTeleportPlayers, CmdSetCharacterMovementSpeedCoef, CmdAiNeedRotateToTarget, CmdSetCharacterEnabled>(
        handlers);
}

}
