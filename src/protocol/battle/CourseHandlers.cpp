/*
 * Applies the messages about a battle's course to the running session. A handler typically looks
 * up the player by account or the character by UID, then passes the values on to the controller
 * for the session, scores, map signals or emotes. Requests from players and announcements from the
 * host have separate handlers, even where both lead to the same controller method.
 * RegisterCourseHandlers ties each handler to the side that its message comes from, and for
 * players also to the way the message names its sender.
 */
#include "game/battle/score/ScoreController.h"
#include "game/battle/session/AccountGameplayInfo.h"
#include "game/battle/signals/BattleSmileyController.h"
#include "game/battle/signals/MapActionController.h"
#include "protocol/battle/BattleHandler.h"
#include "protocol/battle/CourseCommands.h"
#include "protocol/metagame/RatingCommands.h"

namespace ZR_MultiplayerCore {

namespace {

using ZR_Core::SessionInfoPlayer;

SessionController& GetSessionController() { return *Session().SessionController; }

void CmdBattleStateChanged(const CmdBattleStateChangedDesc& command) { Session().SetSessionState(command.State); }

// ---- Players

/// Updates the player's state and notifies their character.
void ChangePresence(SessionInfoPlayer& player, SessionInfoPlayer::State state, void (Character::*notify)()) {
    // The state is set before the notification, so a character that looks at its player meanwhile
    // finds the new state.
    player.SetCurrentState(state);
    // Players without a spawned character have no usable UID. For them, only the state changes.
    const auto human = player.CharacterSpawned() ? TryHuman(player.CharacterUID()) : nullptr;
    if (human) (*human.*notify)();
}

void CmdPlayerDisconnected(const CmdPlayerDisconnectedDesc& command) {
    // Messages about unknown accounts are ignored.
    if (const auto player = Session().GetSessionInfoPlayerByAccount(command.AccountID))
        ChangePresence(*player, SessionInfoPlayer::State::Leave, &Character::DisconnectedPlayer);
}

void CmdPlayerReconnected(const CmdPlayerReconnectedDesc& command) {
    const auto player = Session().GetSessionInfoPlayerByAccount(command.AccountID);
    if (!player) return;
    // Set before ChangePresence, so that the notified character already finds the new connection.
    player->ConnectionID = command.ConnectionID;
    ChangePresence(*player, SessionInfoPlayer::State::Loading, &Character::ReconnectedPlayer);
}

// The request and the host's answer are unrelated types that both have an AccountID, hence the
// template. Both have the same effect on the session.
template <class M> void LeaveBattle(const M& command) {
    if (const auto player = Session().GetSessionInfoPlayerByAccount(command.AccountID))
        GetSessionController().SetLeaveBattle(*player);
}
void CmdLeaveBattle(const CmdLeaveBattleDesc& command) { LeaveBattle(command); }
void CmdLeaveBattleAnswer(const CmdLeaveBattleAnswerDesc& command) { LeaveBattle(command); }

// ---- Surrender

void CmdPlayerSurrenderChange(const CmdPlayerSurrenderChangeDesc& command) {
    // The remaining time counts only if the battle delays surrender at all.
    const bool isEarly = Battle().IsSurrenderDelayed() && Battle().TimeToAllowSurrender() > 0;
    // Only a vote for surrender can be too early. With 30 seconds left, IsSurrendered = true is
    // refused, while false, which withdraws a vote, passes.
    Require(command, !command.IsSurrendered || !isEarly, "It is too early to give up");
    // The message carries no account. Taking it from the sender means that players can vote only
    // for themselves.
    GetSessionController().SetCharacterSurrender(SenderOf(command).AccountID, command.IsSurrendered);
}
void CmdPlayerSurrenderChangeAnswer(const CmdPlayerSurrenderChangeAnswerDesc& command) {
    GetSessionController().SetCharacterSurrender(command.AccountID, command.IsSurrendered);
}
void CmdSurrenderTimer(const CmdSurrenderTimerDesc& command) {
    // The same call starts and cancels the countdown, depending on IsStarted.
    GetSessionController().SetWaitSurrender(Session().GetTeam(command.TeamUID), command.IsStarted);
}

/// The player's opinion of another player.
void CmdSetAccountRateType(const CmdSetAccountRateTypeDesc& command) {
    // AccountId is the player being rated, not the sender, so it has to be looked up here.
    Require(command, bool(Session().GetSessionInfoPlayerByAccount(command.AccountId)), "Unknown player");
    RequireNamed(command, command.RateType);
    // The first account gives the rating, the second receives it.
    GetSessionController().SetAccountRateType(SenderOf(command).AccountID, command.AccountId, command.RateType);
}

// ---- Scores and the end of the battle

void CmdScoringActionHappened(const CmdScoringActionHappenedDesc& command) {
    const auto owner = TryHuman(command.OwnerCharacterId);
    // The message is useless without both characters and the score item, so each failed lookup
    // throws, with the whole message in the text. Nothing has been changed by then.
    if (!owner) throw ValidateException(command, "Owner character not found for " + command.ToString());
    const auto target = TryHuman(command.TargetCharacterId);
    if (!target) throw ValidateException(command, "Target character not found for " + command.ToString());
    // Account and hero must both match, so that a score goes to the hero who earned it and not to
    // another one of the same player.
    const auto* item = Battle().ScoreController->Scores().Find([&](const auto& score) {
        return score->AccountID == command.AccountId && score->CharacterDBID == command.ItemCharacterDBID;
    });
    if (!item) throw ValidateException(command, "Score item not found for " + command.ToString());
    // Find returns a pointer to a list element, which is itself a reference to the score. That
    // takes two dereferences.
    Battle().ScoreController->ScoringActionHappened(**item, command.Score, command.BonusScore, *owner, target,
                                                    command.ActionType);
}

void CmdSyncCurrentScores(const CmdSyncTeamScoresDesc& command) {
    Battle().ScoreController->SyncCurrentScores(command.Team1Score, command.Team2Score, command.AccountScores);
}

void CmdDominationHappened(const CmdDominationHappenedDesc& command) {
    Battle().ScoreController->DominationTriggered(command.Team);
}

void CmdTeamWin(const CmdTeamWinDesc& command) {
    // In a draw, TeamUID is ignored.
    if (command.Reason == BattleEndReason::Parity)
        GetSessionController().SetDraw();
    else
        GetSessionController().SetTeamWin(command.TeamUID, command.Reason);
}

// ---- Communication between players

/// False if the signal is for a single player outside the sender's team. A bot there would follow it, too.
bool IsForOwnTeam(const CmdDoMapActionDesc& command) {
    // Either lookup may fail. That matters only for the intent OtherPlayer, which then counts as
    // not for the own team. With any other intent, the result is true even if TargetID is -1.
    const auto sender = Session().GetSessionInfoPlayerByAccount(command.AccountID);
    const auto target = Session().GetSessionInfoPlayerByAccount(command.TargetID);
    return command.IntentKind != MessageIntentKind::OtherPlayer ||
           (sender && target && sender->TeamUID == target->TeamUID);
}

/// True if this client has already placed the signal, because it comes from its own player. In replays, signals are
/// only placed by these messages.
bool IsEcho(const CmdDoMapActionDesc& command) {
    return GameProgram().IsRemoteBattleLogic() && !GameProgram().IsReplay() &&
           command.AccountID == Session().AccountID();
}

void CmdDoMapAction(const CmdDoMapActionDesc& command) {
    // Must come first: the player's own signal is already on the map, and going on would place it
    // twice.
    if (IsEcho(command)) return;
    auto& signals = *Battle().MapActionController;
    Require(command, signals.CanAddMapAction(command.AccountID), "The player has sent too many signals");
    RequirePosition(command, command.Point);
    RequireNamed(command, command.Type, command.IntentKind);
    // None is a named value of the enum, so the check for names doesn't rule it out.
    Require(command, command.Type != MapActionType::None, "The signal has no type");
    Require(command, IsForOwnTeam(command), "The command isn't for the player's own team");
    signals.DoMapAction(command.Type, command.IntentKind, command.Point, command.AccountID, command.TargetID);
}

/// Emotes and signals share a budget.
void SpendActionBudget(const CmdDesc& command, int32_t account) {
    auto& budget = Battle().MapActionController->GetActionCooldownController(account);
    // Checked before anything is added, so a refused message costs nothing.
    Require(command, budget.CanAddAction(), "The player has sent too many messages");
    budget.AddAction();
}

void CmdSendBattleSmiley(const CmdSendBattleSmileyDesc& command) {
    const ZR_Core::BattleSmileyDesc& smiley = command.SmileyInfo;
    Require(command, Session().PlayersGameplayInfo[smiley.SenderAccountID]->Smileys.Contains(smiley.Type),
            "The player doesn't have that emote");
    // Both checks precede SpendActionBudget, so an invalid emote doesn't use up the sender's
    // budget.
    RequireNamed(command, smiley.RecipientType);
    SpendActionBudget(command, smiley.SenderAccountID);
    Battle().BattleSmileyController->SelectSmiley(smiley);
}
/// Commands on the map don't use up the budget: each accompanies a CmdDoMapAction, which has already done so.
void CmdSendBattleCommand(const CmdSendBattleCommandDesc& command) {
    const ZR_Core::BattleCommandDesc& signal = command.CommandInfo;
    RequireNamed(command, signal.RecipientType, signal.Type, signal.IntentKind);
    if (!IsCommandOnMap(signal.Type)) SpendActionBudget(command, signal.SenderAccountID);
    Battle().BattleSmileyController->SelectCommand(signal);
}
void CmdSelectBattleSmiley(const CmdSelectBattleSmileyDesc& command) {
    Battle().BattleSmileyController->AddSmiley(command.SmileyInfo);
}
void CmdSelectBattleCommand(const CmdSelectBattleCommandDesc& command) {
    Battle().BattleSmileyController->AddSmiley(command.CommandInfo); // displayed like an emote
}
// The sender's account lies inside a nested record, which a single pointer to member can't reach.
// These functions take its place in the registration.
int32_t SmileySender(const CmdSendBattleSmileyDesc& command) { return command.SmileyInfo.SenderAccountID; }
int32_t CommandSender(const CmdSendBattleCommandDesc& command) { return command.CommandInfo.SenderAccountID; }

}

void RegisterCourseHandlers(CmdHandlerContainer& handlers) {
    // The second template argument tells where the message names its sender: a member or a
    // function. NamesNoPlayer{} is for messages without such a field, whose handlers call
    // SenderOf. CmdSetAccountRateType is among them although it has an AccountId, because that is
    // the rated player.
    FromPlayers<CmdLeaveBattle, &CmdLeaveBattleDesc::AccountID>(handlers);
    FromPlayers<CmdPlayerSurrenderChange, NamesNoPlayer{}>(handlers);
    FromPlayers<CmdSetAccountRateType, NamesNoPlayer{}>(handlers);
    FromPlayers<CmdDoMapAction, &CmdDoMapActionDesc::AccountID>(handlers);
    FromPlayers<CmdSendBattleSmiley, SmileySender>(handlers);
    FromPlayers<CmdSendBattleCommand, CommandSender>(handlers);

    // These handlers rely on the host's decisions. They take accounts and teams from the message
    // as they are, and don't compare them with a sender.
    FromHost<CmdBattleStateChanged, CmdPlayerDisconnected, CmdPlayerReconnected, CmdLeaveBattleAnswer,
             CmdPlayerSurrenderChangeAnswer, CmdSurrenderTimer, CmdScoringActionHappened, CmdSyncCurrentScores,
             CmdDominationHappened, CmdTeamWin, CmdSelectBattleSmiley, CmdSelectBattleCommand>(handlers);
}

}
