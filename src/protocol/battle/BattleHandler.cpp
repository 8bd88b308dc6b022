/*
 * Holds the checks and lookups that the battle handlers share. On the host, a message is first
 * traced through its connection to a player, then the ownership of what it names is compared, and
 * then the phase of the battle is checked; only after that does its function run. Violations of
 * ownership kick the sender, while bad timing only rejects the message.
 */
#include "protocol/battle/BattleHandler.h"

#include "protocol/battle/Participants.h"

namespace ZR_MultiplayerCore {

void RegisterBattleHandlers(CmdHandlerContainer& handlers) {
    RegisterSteeringHandlers(handlers);
    RegisterFightingHandlers(handlers);
    RegisterEffectHandlers(handlers);
    RegisterArenaHandlers(handlers);
    RegisterRespawnHandlers(handlers);
    RegisterCourseHandlers(handlers);
    RegisterJoiningHandlers(handlers);
}

// ---- On the battle host

ZR_Core::SessionInfoPlayer& SenderOf(const CmdDesc& command) {
    // The message doesn't keep its connection alive. If that is gone, Lock returns null and the
    // sender counts as absent.
    const auto connection = command.ReceiveInfo().Connection.Lock();
    const auto player = connection ? SessionInfoPlayerFunctions::MaybeSessionInfoPlayer(*connection) : nullptr;
    if (!player)
        throw KickValidateException(command, DisconnectMessage::NotValidated, "The sender isn't in the battle");
    return *player; // kept alive by the connection and the battle
}

bool BelongsToSender(const CmdDesc& command, uint32_t characterUID) {
    const auto character = TryHuman(characterUID);
    // Without a character, the sender's account is compared with itself. For sender 7, an unknown
    // UID gives true, and a character of account 9 gives false. SenderOf still throws if the
    // sender isn't in the battle.
    return BelongsToSender(command, character ? character->AccountID() : SenderOf(command).AccountID);
}
// The argument's type picks the overload: uint32_t is a character's UID, int32_t an account's ID.
// Changing the type of a message's member therefore changes what is checked.
bool BelongsToSender(const CmdDesc& command, int32_t accountID) { return SenderOf(command).AccountID == accountID; }

void KickSender(const CmdDesc& command) {
    const int32_t account = SenderOf(command).AccountID;
    throw KickValidateException(command, DisconnectMessage::NotValidated,
                                base::Format("Account {0} isn't allowed to send this", account), account);
}

void RequirePhase(const CmdDesc& command, BattlePhase phase) {
    const BattleSessionState state = Session().SessionState();
    const bool isInBattle = state != BattleSessionState::WaitPlayers && state != BattleSessionState::BattleFinished;
    // Never doesn't get here from BattleHandler, because KickSender has thrown before; it would be
    // treated like InBattle.
    const bool isAllowed = phase == BattlePhase::InFight ? IsBattlable(state) : isInBattle;
    if (!isAllowed || !IsLoaded(SenderOf(command).CurrentState()))
        throw ValidateException(command, "This isn't allowed at this stage of the battle");
}

std::set<const BX::Network::NetMessageTypeInfo*>& BroadcastTypes() {
    // One set for the whole program, created on first use. Registering a type again adds nothing.
    static std::set<const BX::Network::NetMessageTypeInfo*> types;
    return types;
}

// ---- Characters named by commands

base::Ptr<CharacterHuman> TryHuman(uint32_t uid) { return TryTarget<CharacterHuman>(uid); }

CharacterHuman& RequireHuman(const CmdDesc& command, uint32_t uid, std::string_view comment) {
    const auto human = TryHuman(uid);
    if (!human) throw ValidateException(command, std::string(comment) + std::to_string(uid));
    // Require only throws on the host, so clients accept companions here.
    Require(command, !human->IsPlayerAI(), "The player has switched to another character");
    return *human;
}

CharacterHuman& GetHumanOrDisconnect(uint32_t uid) {
    return *Battle().TargetController->GetUidTarget<CharacterHuman>(uid);
}

BXList<base::Ptr<CharacterHuman>> HumansOf(const BXList<uint32_t>& uids) { return uids.ConvertAll(TryHuman); }

void CreateDrakar(DrakarRespawnData& data) {
    const auto drakar = Battle().DrakarManager->Create(data);
    drakar->ApplyRespawnData(data);
    // The key is the account's ID, not the UID of a character or ship.
    drakar->SetCharactersQueue(*Session().PlayersGameplayInfo[data.AccountID]);
}

void ReserveTargetUIDForLoadedClient() {
    // A handler that creates something with a UID but skips this call would leave a loaded
    // client's counter behind the host's.
    if (GameProgram().IsRemoteBattleLogic() && IsLoaded(Session().LocalPlayerSessionState()))
        Battle().TargetController->ReserveTargetUID();
}

}
