/*
 * Takes players and characters into a battle and lets players go again. A connection first passes
 * OnCanConnect, which ties it to a seat and sends Welcome. OnLevelLoaded then marks the seat
 * Ready, and SendBattle hands over a snapshot and makes it Playing, either at once or when Begin
 * starts the battle. A bot takes over for players who are missing at the start or drop out later.
 * New characters wait in m_joining until the playing clients have loaded them or a deadline
 * passes. OnCanConnect, SendBattle and OnLeft flush the queued messages before they change who
 * receives them.
 */
#include "battlehost/HostedBattle.h"
#include "battlehost/IVoiceService.h"
#include "game/battle/IMainManager.h"
#include "game/battle/session/AccountGameplayInfo.h"
#include "game/characters/CharacterManager.h"
#include "game/characters/respawn/RespawnController.h"
#include "logging/AotLog.h"
#include "net/core/NetMessageFraming.h"
#include "protocol/battle/ConnectAnswer.h"
#include "protocol/battle/CourseCommands.h"
#include "protocol/battle/JoiningCommands.h"
#include "protocol/battle/Participants.h"
#include "protocol/battle/RespawnCommands.h"
#include "protocol/core/ValidateException.h"
#include "protocol/login/Handshakes.h"
#include "protocol/services/VoiceCommands.h"

// Players and characters joining the battle, and players leaving it.

using namespace ZR_MultiplayerCore;
using Aldermoor::Logging::AotLog;
using base::Ref;
using BX::Network::CmdDesc;
using Stage = BattleClients::Stage;

// ---- A player joins

static CanConnectResult CheckLogin(const CmdCanConnectDesc& hello, base::Ptr<const BattleClients::PlayerSlot> seat,
                                   base::Ptr<const SessionInfoPlayer> player) {
    if (hello.ProtocolVersion != CmdDesc::Version) return CanConnectResult::OldVersion;
    // A seat without a key lets nobody in, since an empty key in the message would otherwise match
    // it. The test for a seat also has to come before the next line, which reads the player
    // without checking for null.
    if (!seat || seat->SecretKey.empty() || hello.SecretKey != seat->SecretKey) return CanConnectResult::InvalidToken;
    return IsLeft(player->CurrentState()) ? CanConnectResult::NoFreePlaces : CanConnectResult::Allow;
}

void HostedBattle::OnCanConnect(CmdCanConnectDesc& hello) {
    const auto connection = hello.ReceiveInfo().Connection.Lock();
    const Ref client(dynamic_cast<BattleClients::Connection*>(connection.Get()));
    // The connection may be gone by now or be of another class. Then there is nobody to answer.
    if (!client) return;
    if (m_audience->SenderOf(hello))
        throw KickValidateException(hello, DisconnectMessage::NotValidated, "He is here already");
    const auto seat = m_audience->Find(hello.AccountID);
    const auto player = GetSessionInfoPlayerByAccount(hello.AccountID);
    const CanConnectResult result = CheckLogin(hello, seat, player);
    if (result != CanConnectResult::Allow) {
        AotLog::Warning("Account {Account} may not take part: {Result}", hello.AccountID, result);
        client->Send(Make<CmdConnectAnswerDesc>([&](auto& answer) { answer.CanConnect = result; }));
        return client->Disconnect(BX::Network::NetTransportCloseStatus::NormalClosure);
    }
    m_audience->Flush(); // the others still get the previous state
    m_audience->AssignConnection(*seat, client);
    seat->IsUnattended = hello.DevicePlatform == CmdCanConnectDesc::Unattended;
    SessionInfoPlayerFunctions::SetSessionInfoPlayer(*client, Ref(player.Get()));
    // Must be set before Welcome is called, which reads it back as the ClientId of the answer.
    player->ConnectionID = client->ConnectionID();
    player->SetCurrentState(SessionInfoPlayer::State::Loading);
    Send<CmdPlayerReconnectedDesc>([&](auto& message) {
        message.AccountID = player->AccountID;
        message.ConnectionID = player->ConnectionID;
    });
    if (const auto hero = GetPlayerByAccountID(player->AccountID)) hero->ReconnectedPlayer();
    BattleClients::Send(*seat, Welcome(*seat));
}

Ref<CmdDesc> HostedBattle::Welcome(const PlayerSlot& seat) {
    const auto gameplayOf = [this](int32_t account) {
        // The message gets a clone, filled from the stored info, and not the stored object itself.
        const auto gameplay = PlayersGameplayInfo[account]->Clone();
        gameplay->PopulateSyncData(*PlayersGameplayInfo[account]);
        return gameplay;
    };
    // The answer is filled from objects that the battle goes on changing, so a copy of the
    // finished message is returned.
    return BattleClients::CopyOf(*Make<CmdConnectAnswerDesc>([&](auto& answer) {
        answer.ClientId = GetSessionInfoPlayerByAccount(seat.Account)->ConnectionID;
        answer.ArenaType = ArenaType();
        answer.BattleLevel = BattleLevel;
        answer.BattleID = BattleID;
        answer.NeedLoggingHealthCallstacks = Character::NeedLoggingHealthCallstacks;
        answer.NeedValidateHealthEquality = Character::NeedValidateHealthEquality;
        answer.PlayerBattleInfoSendInterval = 60;
        answer.SessionInfoPlayers = SessionInfoPlayers;
        answer.LocalAccountGameplayInfo.CopyFrom(*gameplayOf(seat.Account));
        for (const auto& player : SessionInfoPlayers)
            answer.AccountGameplayInfos.Add(player->AccountID, gameplayOf(player->AccountID));
        for (const auto& human : BattleController->CharacterManager->Objects)
            answer.CharactersRespawnData.Add(human->ToRespawnData());
        // These characters have been announced but not yet passed to Respawn. Their data is added
        // here so that a player who comes in between can load them too.
        for (const JoiningPlayer& arrival : m_joining) answer.CharactersRespawnData.Add(arrival.Data->Clone());
        for (const Team* team : {Team1.Get(), Team2.Get()})
            for (const auto& [account, player] : team->Players)
                answer.PlayersSurrenderState.Add(account, player->IsSurrendered);
        answer.SceneVersion = SceneController->Version();
    }));
}

void HostedBattle::OnLevelLoaded(CmdLevelLoadedDesc& message) {
    const auto seat = m_audience->SenderOf(message);
    // A repeated message finds the seat no longer Loading and is ignored, so nobody gets the
    // battle twice. While the battle still waits for players, the seat just stays Ready until
    // Begin.
    if (!seat || seat->Stage != Stage::Loading) return;
    seat->Stage = Stage::Ready;
    if (SessionState() != BattleSessionState::WaitPlayers) SendBattle(*seat);
}

/// Sends the player the current state of the battle and everything that follows.
void HostedBattle::SendBattle(PlayerSlot& seat) {
    // What was queued so far is already contained in the snapshot below. It has to go out while
    // this seat isn't Playing yet, or the player would get old events on top of the newer state.
    m_audience->Flush();
    GetSessionInfoPlayerByAccount(seat.Account)->SetCurrentState(SessionInfoPlayer::State::Loaded);
    LetBotPlay(seat.Account, seat.IsUnattended);
    const Ref<CmdDesc> state = Snapshot(seat);
    // The cast relies on Snapshot returning a copy of the CmdStartGameDesc it has filled. The
    // tokens are added here and not in Snapshot, so the snapshot that Begin records doesn't
    // contain them.
    AddVoiceTokens(seat, static_cast<CmdStartGameDesc&>(*state));
    BattleClients::Send(seat, state);
    // Whoever comes after a team's surrender has been started would otherwise not hear of it.
    if (const auto team = SessionController->TeamToSurrender)
        BattleClients::Send(seat, SurrenderTimer(team->TeamUID, true));
    // Set last, after the state has been sent, so that queued messages about the battle reach the
    // player only after the snapshot they build on.
    seat.Stage = Stage::Playing;
    AotLog::Information("The player {Account} is in the battle.", seat.Account);
}

Ref<CmdDesc> HostedBattle::Snapshot(const PlayerSlot& seat) {
    return BattleClients::CopyOf(*Make<CmdStartGameDesc>([&](auto& state) { state.Populate(seat.Account); }));
}

/// Sends a beginner's best heroes automatically: otherwise the others would already fight while the beginner reads
/// which heroes they can send.
void HostedBattle::SendBeginnerHeroes() {
    for (const BattleSetup::Player& ordered : m_order.Players) {
        SessionInfoPlayer& player = *GetSessionInfoPlayerByAccount(ordered.SessionInfo->AccountID);
        if (!PlayersGameplayInfo[player.AccountID]->IsBeginner()) continue;
        auto heroes = BattleController->DrakarManager->GetCharacterDrakar(player.AccountID)->Characters;
        const auto waits = [](const auto& hero) { return hero->State() == DrakarCharacterState::Wait; };
        if (!std::ranges::all_of(heroes, waits)) continue; // a bot plays for this player, and has already chosen
        // Highest level first, then highest Metascore, for example (10, 500), (10, 300), (8, 900).
        // With two slots, the loop below sends index 1 and then index 0, so the best hero comes
        // last. A player without heroes gets a count of 0, and nothing is sent.
        std::ranges::stable_sort(heroes, std::greater(),
                                 [](const auto& hero) { return std::pair(hero->Level(), hero->Desc.Metascore); });
        // The hero that is sent last appears first, and is the one that the player controls.
        for (int32_t i = std::min(player.CharacterSlotCount(), heroes.Count()); i-- > 0;)
            LocalBattleSession::OnSetNextPlayerToSpawn(*heroes[i], GetFreeRespawnSlot(player.AccountID), player);
    }
}

/// Starts the countdown.
void HostedBattle::Begin() {
    AotLog::Information("The battle begins.");
    BattleController->SetStartBattleTime(TimeManager::RealtimeSinceStartup());
    // From this state on, OnLevelLoaded sends the battle to latecomers itself. Those who are Ready
    // by now are served by the loop at the end.
    SetSessionState(BattleSessionState::WaitStartBattle);
    const PlayerSlot& first = m_audience->Players().front();
    // The recording opens with the first player's view, taken before the heroes below are sent.
    // The temporary messages live until the end of this statement, so the pointers stay valid
    // during the call.
    m_audience->Record(first, {Welcome(first).Get(), Snapshot(first).Get()});
    PrespawnPlayers([this](SessionInfoPlayer& player, DrakarCharacter& character, int32_t slot) {
        LocalBattleSession::OnSetNextPlayerToSpawn(character, slot, player);
    });
    // Has to follow PrespawnPlayers, because it recognises players whose heroes are already chosen
    // by a hero that no longer waits.
    SendBeginnerHeroes();
    for (PlayerSlot& seat : m_audience->Players()) {
        // A bot stands in for a player who is still absent or loading. When that player is ready,
        // SendBattle switches the bot off again, unless the seat is unattended.
        if (seat.Stage == Stage::Ready)
            SendBattle(seat);
        else
            LetBotPlay(seat.Account, true);
    }
}

// ---- Voice chat of the team

static base::Ptr<IVoiceService> Voice() { return BX::Core::SingletonManual<IVoiceService>::Instance(); }
static const std::string& VoiceNameOf(const BattleClients::PlayerSlot& seat) {
    return Session().GetSessionInfoPlayerByAccount(seat.Account)->UniqueSessionId;
}
std::string HostedBattle::VoiceChannelOf(const PlayerSlot& seat) const {
    // The name contains battle and team, so the two teams of a battle get separate channels.
    return base::Format("{0}-{1}", BattleID, seat.Team);
}

void HostedBattle::AddVoiceTokens(const PlayerSlot& seat, CmdStartGameDesc& state) const {
    // Without a voice service the fields keep their defaults, and the battle goes on without voice
    // chat.
    if (!Voice()) return;
    state.VivoxSessionId = VoiceChannelOf(seat);
    state.VivoxLoginToken = Voice()->MakeLoginToken(VoiceNameOf(seat));
    state.VivoxJoinToken = Voice()->MakeJoinToken(VoiceNameOf(seat), state.VivoxSessionId);
}

// Called when a player's token was used or their voice connection was lost for a while.
void HostedBattle::OnVoiceLogin(CmdVivoxLoginTokenRequestDesc& request) {
    const auto seat = m_audience->SenderOf(request);
    if (!seat || !Voice()) return;
    BattleClients::Send(*seat, Make<CmdVivoxLoginTokenAnswerDesc>(
                                   [&](auto& answer) { answer.Token = Voice()->MakeLoginToken(VoiceNameOf(*seat)); }));
}
void HostedBattle::OnVoiceJoin(CmdVivoxJoinTokenRequestDesc& request) {
    const auto seat = m_audience->SenderOf(request);
    if (!seat || !Voice()) return;
    BattleClients::Send(*seat, Make<CmdVivoxJoinTokenAnswerDesc>([&](auto& answer) {
        // The channel is derived from the seat and not taken from the request, so a player only
        // gets a token for their own team.
        answer.Token = Voice()->MakeJoinToken(VoiceNameOf(*seat), VoiceChannelOf(*seat));
    }));
}

// ---- A player leaves

void HostedBattle::OnDisconnected(PlayerSlot& seat) {
    SessionInfoPlayer& player = *GetSessionInfoPlayerByAccount(seat.Account);
    // A player who counts as gone has been dealt with already, so the others aren't told a second
    // time.
    if (IsLeft(player.CurrentState())) return;
    player.SetCurrentState(SessionInfoPlayer::State::Leave);
    // Nobody is told and no bot is needed before the battle begins. Begin gives a bot to the seats
    // that aren't Ready.
    if (SessionState() == BattleSessionState::WaitPlayers) return;
    if (IsAnyFinish(SessionState())) return; // the player was there until the end and has only disconnected first
    Send<CmdPlayerDisconnectedDesc>([&](auto& message) { message.AccountID = seat.Account; });
    if (const auto hero = GetPlayerByAccountID(seat.Account)) hero->DisconnectedPlayer();
    LetBotPlay(seat.Account, true);
}

/// Called when a player has left the battle for good.
void HostedBattle::OnLeft(int32_t account) {
    const auto seat = m_audience->Find(account);
    if (!seat) return;
    m_audience->SendToPlayer(account, Make<CmdLeaveBattleAnswerDesc>([&](auto& answer) {
                                 answer.AccountID = account;
                                 answer.ExitToken = seat->ExitKey;
                             }));
    // Sends the answer with the exit token while the seat still receives messages. After the stage
    // has changed, only the others hear of the departure, and TickJoining no longer waits for this
    // player.
    m_audience->Flush();
    seat->Stage = Stage::Ready; // this player gets no more messages about the battle
    Send<CmdLeaveBattleDesc>([&](auto& message) { message.AccountID = account; });
    LetBotPlay(account, true);
}

void HostedBattle::LetBotPlay(int32_t account, bool plays) const {
    const auto bots = SceneController->BehaviourManager();
    // The manager can only toggle, so the current state is compared first. A second call with the
    // same value changes nothing.
    if (bots->IsBotEnabled(account) != plays) bots->ForceSwitchBotBehaviour(account);
}

// ---- A character joins

void HostedBattle::OnPrepared(CharacterRespawnData& data) {
    constexpr float Patience = 2;
    if (m_audience->IsListening())
        m_audience->SendToAll(Make<CmdPrepareResourcesDesc>([&](auto& message) {
            // The message takes a clone, since the original stays in use here until the character
            // appears.
            message.RespawnData = data.Clone();
            message.IncTargetUID = true;
        }));
    // The deadline is fixed now: a character prepared at time 10 appears at 12 at the latest, give
    // or take a tick. Only players in the battle are waited for, and if there are none the
    // character appears at once.
    JoiningPlayer arrival{&data, Now() + Patience, {}};
    for (const PlayerSlot& seat : m_audience->Players())
        if (seat.Stage == Stage::Playing) arrival.PendingAccounts.push_back(seat.Account);
    if (arrival.PendingAccounts.empty())
        Respawn(data);
    else
        m_joining.push_back(std::move(arrival));
}

void HostedBattle::OnResourcesPrepared(CmdResourcesPreparedDesc& message) {
    const auto seat = m_audience->SenderOf(message);
    // An answer for a character that has already appeared matches no entry and has no effect.
    for (JoiningPlayer& arrival : m_joining)
        if (seat && arrival.Data->UID == message.CharacterUID) std::erase(arrival.PendingAccounts, seat->Account);
}

/// Players who aren't ready by the deadline load the character when it appears.
void HostedBattle::TickJoining() {
    for (size_t i = 0; i < m_joining.size();) {
        const JoiningPlayer& arrival = m_joining[i];
        // Players who have stopped Playing since the announcement no longer hold the character up.
        // If the list is empty because everybody has answered, the result is false and the
        // character appears before the deadline.
        const bool isAwaited = std::ranges::any_of(arrival.PendingAccounts, [this](int32_t account) {
            return m_audience->Find(account)->Stage == Stage::Playing;
        });
        if (isAwaited && Now() < arrival.Deadline) {
            ++i;
            continue;
        }
        // Fetched before the erase, which makes the reference arrival invalid. The index stays as
        // it is, since the next entry moves into this place. With the entry gone before Respawn,
        // Welcome can't list the character both as arriving and as present.
        CharacterRespawnData& data = *arrival.Data;
        m_joining.erase(m_joining.begin() + ptrdiff_t(i));
        Respawn(data);
    }
}

void HostedBattle::SpawnAt(uint32_t characterUID, Vector3f position, Vector3f direction) {
    // The clients are told first, so that messages which the local spawn causes come after the one
    // that creates the character.
    Send<CmdRespawnDesc>([&](auto& message) {
        message.CharacterUID = characterUID;
        message.Position = position;
        message.TargetDir = direction;
    });
    LocalBattleSession::SpawnAt(characterUID, position, direction);
    SceneController->ResourceLoader()->ClearResources(characterUID);
}

void HostedBattle::OnNeedDeregister(CharacterHuman& human, bool isForced) {
    // Queued before the character is deregistered locally, so the clients hear of the removal
    // ahead of its consequences, and the UID is read while the character is still registered.
    Send<CmdNeedDeregisterCharacterDesc>([&](auto& message) {
        message.CharacterUID = human.UID();
        message.ForcedDespawn = isForced;
    });
    LocalBattleSession::OnNeedDeregister(human, isForced);
}
