/*
 * Takes each player from the connection request to the running battle and back out, and lets
 * characters appear once clients have loaded them. A slot's stage carries the progress:
 * OnCanConnect answers with the welcome, OnLevelLoaded moves Loading to Ready, and SendBattle
 * sends the snapshot and moves to Playing. Before the battle begins, players wait at Ready until
 * Begin serves them all; later arrivals are served at once. Bots fill in for absent players. New
 * characters pass through OnPrepared and wait in m_joining until clients have answered or
 * TickJoining finds the deadline reached.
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

static CanConnectResult CheckLogin(const CmdCanConnectDesc& request, base::Ptr<const BattleClients::PlayerSlot> slot,
                                   base::Ptr<const SessionInfoPlayer> player) {
    if (request.ProtocolVersion != CmdDesc::Version) return CanConnectResult::OldVersion;
    // Returns before player is dereferenced below, so an account without a slot gets InvalidToken.
    // An empty key in the slot matches nothing, not even an empty key in the request.
    if (!slot || slot->SecretKey.empty() || request.SecretKey != slot->SecretKey) return CanConnectResult::InvalidToken;
    return IsLeft(player->CurrentState()) ? CanConnectResult::NoFreePlaces : CanConnectResult::Allow;
}

void HostedBattle::OnCanConnect(CmdCanConnectDesc& request) {
    const auto connection = request.ReceiveInfo().Connection.Lock();
    const Ref client(dynamic_cast<BattleClients::Connection*>(connection.Get()));
    // A connection that has expired or is of another type is ignored without an answer.
    if (!client) return;
    // A connection that already belongs to a slot may not log in a second time, whichever account
    // it names.
    if (m_clients->SenderOf(request))
        throw KickValidateException(request, DisconnectMessage::NotValidated, "The player is already connected");
    const auto slot = m_clients->Find(request.AccountID);
    const auto player = GetSessionInfoPlayerByAccount(request.AccountID);
    const CanConnectResult result = CheckLogin(request, slot, player);
    if (result != CanConnectResult::Allow) {
        AotLog::Warning("Account {Account} can't join the battle: {Result}", request.AccountID, result);
        // The refusal goes straight to the connection, because no slot has been assigned to it
        // yet.
        client->Send(Make<CmdConnectAnswerDesc>([&](auto& answer) { answer.CanConnect = result; }));
        return client->Disconnect(BX::Network::NetTransportCloseStatus::NormalClosure);
    }
    m_clients->Flush(); // the messages so far are older than the state that this player gets
    m_clients->AssignConnection(*slot, client);
    slot->IsUnattended = request.DevicePlatform == CmdCanConnectDesc::Unattended;
    SessionInfoPlayerFunctions::SetSessionInfoPlayer(*client, Ref(player.Get()));
    // Must be set before the messages below are built: both the reconnect notice and the ClientId
    // in the welcome read it.
    player->ConnectionID = client->ConnectionID();
    player->SetCurrentState(SessionInfoPlayer::State::Loading);
    Send<CmdPlayerReconnectedDesc>([&](auto& message) {
        message.AccountID = player->AccountID;
        message.ConnectionID = player->ConnectionID;
    });
    // There is no hero to tell if the player has no character in the battle at this moment.
    if (const auto hero = GetPlayerByAccountID(player->AccountID)) hero->ReconnectedPlayer();
    BattleClients::Send(*slot, MakeWelcome(*slot));
}

// Builds the first message a client gets after its login is accepted. Begin also uses it to open
// the recording, so it depends on the slot's account and not on a live connection.
Ref<CmdDesc> HostedBattle::MakeWelcome(const PlayerSlot& slot) {
    const auto gameplayOf = [this](int32_t account) {
        const auto gameplay = PlayersGameplayInfo[account]->Clone();
        gameplay->PopulateSyncData(*PlayersGameplayInfo[account]); // the glyphs' cooldowns, which Clone resets
        return gameplay;
    };
    // Copies the message, because it refers to objects that may change before another thread serialises it.
    return BattleClients::CopyOf(*Make<CmdConnectAnswerDesc>([&](auto& answer) {
        answer.ClientId = GetSessionInfoPlayerByAccount(slot.Account)->ConnectionID;
        answer.ArenaType = ArenaType();
        answer.BattleLevel = BattleLevel;
        answer.BattleID = BattleID;
        answer.NeedLoggingHealthCallstacks = Character::NeedLoggingHealthCallstacks;
        answer.NeedValidateHealthEquality = Character::NeedValidateHealthEquality;
        answer.PlayerBattleInfoSendInterval = 60; // seconds
        answer.SessionInfoPlayers = SessionInfoPlayers;
        // The receiver's own gameplay info is sent separately here and once more in the list of
        // all accounts below.
        answer.LocalAccountGameplayInfo.CopyFrom(*gameplayOf(slot.Account));
        for (const auto& player : SessionInfoPlayers)
            answer.AccountGameplayInfos.Add(player->AccountID, gameplayOf(player->AccountID));
        for (const auto& human : BattleController->CharacterManager->Objects)
            answer.CharactersRespawnData.Add(human->ToRespawnData());
        // Characters still waiting in m_joining aren't in the manager's list yet. Their prepare
        // message went out before this player connected, so without this loop the client wouldn't
        // learn of them here.
        for (const JoiningCharacter& character : m_joining) answer.CharactersRespawnData.Add(character.Data->Clone());
        for (const Team* team : {Team1.Get(), Team2.Get()})
            for (const auto& [account, player] : team->Players)
                answer.PlayersSurrenderState.Add(account, player->IsSurrendered);
        answer.SceneVersion = SceneController->Version();
    }));
}

void HostedBattle::OnLevelLoaded(CmdLevelLoadedDesc& message) {
    const auto slot = m_clients->SenderOf(message);
    // A repeated message does nothing, because the first one has already moved the stage on from
    // Loading.
    if (!slot || slot->Stage != Stage::Loading) return;
    slot->Stage = Stage::Ready;
    // While the session still waits for players the slot just stays Ready, and Begin sends it the
    // battle later.
    if (SessionState() != BattleSessionState::WaitPlayers) SendBattle(*slot);
}

/// Sends the player the current state of the battle and everything that follows.
void HostedBattle::SendBattle(PlayerSlot& slot) {
    m_clients->Flush();
    GetSessionInfoPlayerByAccount(slot.Account)->SetCurrentState(SessionInfoPlayer::State::Loaded);
    // Switches off the bot that stood in for the player while they were away, or keeps one playing
    // if the slot is unattended.
    LetBotPlay(slot.Account, slot.IsUnattended);
    const Ref<CmdDesc> state = MakeSnapshot(slot);
    // The cast holds because MakeSnapshot copies a CmdStartGameDesc. The tokens are added here and
    // not in MakeSnapshot, so the snapshot that Begin records carries none.
    AddVoiceTokens(slot, static_cast<CmdStartGameDesc&>(*state));
    BattleClients::Send(slot, state);
    if (const auto team = SessionController->TeamToSurrender)
        BattleClients::Send(slot, MakeSurrenderTimer(team->TeamUID, /*isWait*/ true));
    // Set last, after the snapshot is on its way. From now on OnPrepared waits for this player's
    // client before a new character appears.
    slot.Stage = Stage::Playing;
    AotLog::Information("Player {Account} has joined the battle.", slot.Account);
}

// The content depends on the account it is populated for, so one player's snapshot can't be reused
// for another.
Ref<CmdDesc> HostedBattle::MakeSnapshot(const PlayerSlot& slot) {
    return BattleClients::CopyOf(*Make<CmdStartGameDesc>([&](auto& state) { state.Populate(slot.Account); }));
}

/// Sends a beginner's best heroes into the battle automatically: otherwise the beginner would still be choosing heroes
/// while the other players already fight.
void HostedBattle::SendBeginnerHeroes() {
    for (const BattleSetup::Player& playerSetup : m_setup.Players) {
        SessionInfoPlayer& player = *GetSessionInfoPlayerByAccount(playerSetup.SessionInfo->AccountID);
        if (!PlayersGameplayInfo[player.AccountID]->IsBeginner()) continue;
        auto heroes = BattleController->DrakarManager->GetCharacterDrakar(player.AccountID)->Characters;
        // Sorts by level in descending order, with Metascore breaking ties. Heroes with (level,
        // score) of (8, 90), (10, 30) and (10, 50) end up as (10, 50), (10, 30), (8, 90).
        std::ranges::stable_sort(heroes, std::greater(),
                                 [](const auto& hero) { return std::pair(hero->Level(), hero->Desc.Metascore); });
        // The hero that is sent last appears first, and is the one that the player controls.
        for (int32_t i = std::min(player.CharacterSlotCount(), heroes.Count()); i-- > 0;)
            LocalBattleSession::OnSetNextPlayerToSpawn(*heroes[i], GetFreeRespawnSlot(player.AccountID), player);
    }
}

/// Starts the countdown.
void HostedBattle::Begin() {
    AotLog::Information("The battle has begun.");
    BattleController->SetStartBattleTime(TimeManager::RealtimeSinceStartup());
    // From here on, OnLevelLoaded sends the battle itself to players who finish loading late.
    SetSessionState(BattleSessionState::WaitStartBattle);
    // The battle needs at least one player slot, since front() on an empty list is undefined.
    const PlayerSlot& first = m_clients->Players().front(); // the replay shows what this player sees
    // The recording opens with the same two kinds of message that a joining client gets, built
    // before any hero is sent below.
    m_clients->Record(first, {MakeWelcome(first).Get(), MakeSnapshot(first).Get()});
    SendBeginnerHeroes(); // before the remaining slots are filled with random heroes
    PrespawnPlayers([this](SessionInfoPlayer& player, DrakarCharacter& character, int32_t slot) {
        LocalBattleSession::OnSetNextPlayerToSpawn(character, slot, player);
    });
    // Runs after the heroes have been chosen, so the snapshots are taken with those choices made.
    // Players who aren't Ready get a bot, which SendBattle switches off when they arrive, unless
    // the slot is unattended.
    for (PlayerSlot& playerSlot : m_clients->Players()) {
        if (playerSlot.Stage == Stage::Ready)
            SendBattle(playerSlot);
        else
            LetBotPlay(playerSlot.Account, /*plays*/ true);
    }
}

// ---- Voice chat of the team

static base::Ptr<IVoiceService> Voice() { return BX::Core::SingletonManual<IVoiceService>::Instance(); }
static const std::string& VoiceNameOf(const BattleClients::PlayerSlot& slot) {
    return Session().GetSessionInfoPlayerByAccount(slot.Account)->UniqueSessionId;
}
// Combines battle and team, so teammates get the same name while the two teams of a battle get
// different ones.
std::string HostedBattle::VoiceChannelOf(const PlayerSlot& slot) const {
    return base::Format("{0}-{1}", BattleID, slot.Team);
}

void HostedBattle::AddVoiceTokens(const PlayerSlot& slot, CmdStartGameDesc& state) const {
    // Without a voice service the three voice fields stay as Populate left them.
    if (!Voice()) return;
    // Stored first, because the join token below must be made for exactly this channel.
    state.VivoxSessionId = VoiceChannelOf(slot);
    state.VivoxLoginToken = Voice()->MakeLoginToken(VoiceNameOf(slot));
    state.VivoxJoinToken = Voice()->MakeJoinToken(VoiceNameOf(slot), state.VivoxSessionId);
}

// Clients request a new token to log in again or rejoin the channel, because each token can be used only once.
void HostedBattle::OnVoiceLogin(CmdVivoxLoginTokenRequestDesc& request) {
    const auto slot = m_clients->SenderOf(request);
    // Requests from a connection without a slot go unanswered, as do all requests when there is no
    // voice service.
    if (!slot || !Voice()) return;
    BattleClients::Send(*slot, Make<CmdVivoxLoginTokenAnswerDesc>(
                                   [&](auto& answer) { answer.Token = Voice()->MakeLoginToken(VoiceNameOf(*slot)); }));
}
void HostedBattle::OnVoiceJoin(CmdVivoxJoinTokenRequestDesc& request) {
    const auto slot = m_clients->SenderOf(request);
    if (!slot || !Voice()) return;
    BattleClients::Send(*slot, Make<CmdVivoxJoinTokenAnswerDesc>([&](auto& answer) {
        // User and channel are derived from the slot and not from the request, so a client can
        // only get a token for its own team's channel.
        answer.Token = Voice()->MakeJoinToken(VoiceNameOf(*slot), VoiceChannelOf(*slot));
    }));
}

// ---- A player leaves

void HostedBattle::OnDisconnected(PlayerSlot& slot) {
    SessionInfoPlayer& player = *GetSessionInfoPlayerByAccount(slot.Account);
    // A player who has left for good has already been announced by OnLeft and replaced by a bot.
    if (IsLeft(player.CurrentState())) return;
    player.SetCurrentState(SessionInfoPlayer::State::Leave); // unlike Left, allows the player to return
    // Before the start only the state changes. Begin decides later whether a bot takes over.
    if (SessionState() == BattleSessionState::WaitPlayers) return;
    if (IsAnyFinish(SessionState())) return; // the player has stayed until the end
    Send<CmdPlayerDisconnectedDesc>([&](auto& message) { message.AccountID = slot.Account; });
    if (const auto hero = GetPlayerByAccountID(slot.Account)) {
        hero->DisconnectedPlayer();
        // The player may have been holding the keys for blocking and aiming.
        OnSetState(*hero, CharacterAction::Block, 0);
        OnAutoUnLock(*hero);
    }
    LetBotPlay(slot.Account, /*plays*/ true);
}

/// Called when a player has left the battle for good.
void HostedBattle::OnLeft(int32_t account) {
    const auto slot = m_clients->Find(account);
    if (!slot) return;
    // The answer with the exit key has to be sent and flushed while the slot is still at its old
    // stage, because lowering the stage below cuts the player off.
    m_clients->SendToPlayer(account, Make<CmdLeaveBattleAnswerDesc>([&](auto& answer) {
                                answer.AccountID = account;
                                answer.ExitToken = slot->ExitKey;
                            }));
    m_clients->Flush();
    slot->Stage = Stage::Ready; // this player gets no more messages about the battle
    // Goes out after the stage has dropped, so it informs the remaining players. TickJoining also
    // stops waiting for this account.
    Send<CmdLeaveBattleDesc>([&](auto& message) { message.AccountID = account; });
    LetBotPlay(account, /*plays*/ true);
}

// The manager can only toggle, hence the comparison first. OnDisconnected followed by OnLeft asks
// for a bot twice, and an unchecked second toggle would switch it off again.
void HostedBattle::LetBotPlay(int32_t account, bool plays) const {
    const auto bots = SceneController->BehaviourManager();
    if (bots->IsBotEnabled(account) != plays) bots->ForceSwitchBotBehaviour(account);
}

// ---- A character joins

void HostedBattle::OnPrepared(CharacterRespawnData& data) {
    constexpr float Timeout = 2;
    if (m_clients->HasBegun())
        m_clients->SendToAll(Make<CmdPrepareResourcesDesc>([&](auto& message) {
            // The message gets its own copy, independent of the data that Respawn uses later.
            message.RespawnData = data.Clone();
            message.IncTargetUID = true; // the character has a new UID
        }));
    // Keeps a pointer to the caller's data, which must therefore stay alive until TickJoining has
    // passed it to Respawn.
    JoiningCharacter character{&data, Now() + Timeout, {}};
    for (const PlayerSlot& slot : m_clients->Players())
        if (slot.Stage == Stage::Playing) character.PendingAccounts.push_back(slot.Account);
    // With nobody at the Playing stage there is no answer to wait for, so the character appears at
    // once.
    if (character.PendingAccounts.empty())
        Respawn(data);
    else
        m_joining.push_back(std::move(character));
}

// Only crosses the sender off the list. The character appears in the next TickJoining, even if
// this was the last answer. Repeated answers and unknown UIDs change nothing.
void HostedBattle::OnResourcesPrepared(CmdResourcesPreparedDesc& message) {
    const auto slot = m_clients->SenderOf(message);
    for (JoiningCharacter& character : m_joining)
        if (slot && character.Data->UID == message.CharacterUID) std::erase(character.PendingAccounts, slot->Account);
}

/// Players who aren't ready by the deadline load the character when it appears.
void HostedBattle::TickJoining() {
    for (size_t i = 0; i < m_joining.size();) {
        const JoiningCharacter& character = m_joining[i];
        // Accounts that are no longer Playing, such as those OnLeft has set back to Ready, don't
        // hold the character up.
        const bool isAwaited = std::ranges::any_of(character.PendingAccounts, [this](int32_t account) {
            return m_clients->Find(account)->Stage == Stage::Playing;
        });
        // A character prepared at time 10 has the deadline 12: at 11 it still waits for a pending
        // player, at 12 it appears regardless.
        if (isAwaited && Now() < character.Deadline) {
            ++i;
            continue;
        }
        // Taken before the erase, which invalidates the reference to the list entry but not the
        // data it points to.
        CharacterRespawnData& data = *character.Data;
        // Erased before Respawn, so the character isn't listed as joining while it is being
        // spawned. The next entry moves to index i, which is why i doesn't advance.
        m_joining.erase(m_joining.begin() + ptrdiff_t(i));
        Respawn(data);
    }
}

void HostedBattle::SpawnAt(uint32_t characterUID, Vector3f position, Vector3f direction) {
    Send<CmdRespawnDesc>([&](auto& message) {
        message.CharacterUID = characterUID;
        message.Position = position;
        message.TargetDir = direction;
    });
    LocalBattleSession::SpawnAt(characterUID, position, direction);
    // Comes after the spawn, when the resources prepared for this character have served their
    // purpose.
    SceneController->ResourceLoader()->ClearResources(characterUID);
}

void HostedBattle::OnNeedDeregister(CharacterHuman& human, bool isForced) {
    Send<CmdNeedDeregisterCharacterDesc>([&](auto& message) {
        message.CharacterUID = human.UID();
        message.ForcedDespawn = isForced;
    });
    // The base class acts after the message has been filled, so the UID is read while the
    // character is still registered.
    LocalBattleSession::OnNeedDeregister(human, isForced);
}
