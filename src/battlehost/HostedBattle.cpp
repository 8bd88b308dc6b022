#include "battlehost/HostedBattle.h"

#include "game/balance/BalanceManager.h"
#include "game/battle/IMainManager.h"
#include "game/battle/bots/BotGenerator.h"
#include "game/battle/session/AccountGameplayInfo.h"
#include "game/battle/session/TrophiesCalculator.h"
#include "game/battle/signals/FireAlertController.h"
#include "game/battle/world/Drakar.h"
#include "game/characters/BotManager.h"
#include "game/characters/CharacterManager.h"
#include "game/effects/Abilities.h"
#include "game/effects/fatality/FatalityController.h"
#include "protocol/battle/CourseCommands.h"
#include "protocol/battle/RespawnCommands.h"
#include "protocol/battle/SteeringCommands.h"
#include "protocol/core/MultiplayerCommands.h"
#include "protocol/login/Handshakes.h"
#include "protocol/services/VoiceCommands.h"

using namespace ZR_MultiplayerCore;
using ZR_Core::Managers::BalanceManager;

// ---- Setup

HostedBattle::HostedBattle(const BattleSetup& setup, base::Ref<BattleClients> clients)
    : LocalBattleSession(
          BalanceManager::Instance().GetBattleSettingsModded(setup.ArenaType, setup.BattleMode, setup.Mods)),
      BattleID(setup.BattleID), m_setup(setup), m_clients(std::move(clients)) {
    m_clients->Server->AddHandler<CmdCanConnectDesc>(Method<&HostedBattle::OnCanConnect>(this));
    m_clients->Server->AddHandler<CmdLevelLoadedDesc>(Method<&HostedBattle::OnLevelLoaded>(this));
    m_clients->Server->AddHandler<CmdResourcesPreparedDesc>(Method<&HostedBattle::OnResourcesPrepared>(this));
    m_clients->Server->AddHandler<CmdVivoxLoginTokenRequestDesc>(Method<&HostedBattle::OnVoiceLogin>(this));
    m_clients->Server->AddHandler<CmdVivoxJoinTokenRequestDesc>(Method<&HostedBattle::OnVoiceJoin>(this));
    m_clients->EventDisconnected += Method<&HostedBattle::OnDisconnected>(this);
}

void HostedBattle::Init() {
    LocalBattleSession::Init();
    SetSessionState(BattleSessionState::WaitPlayers);
    LocalIDOnServer = INT32_MIN; // there is no local player
    BattleLevel = m_setup.Level;
    AddPlayers();
    AddBots();
    SetStakes();
    TeamsLoaded = true;
}

/// All players get the same number of heroes at a time: the limit for the least experienced one.
void HostedBattle::AddPlayers() {
    const auto& balance = BalanceManager::Instance();
    const bool hasNewPlayer = m_setup.Players.Exists([&](const auto& player) {
        return balance.ShouldUseSingleCharacterSlot(player.GameplayInfo->PlayerTotalBattles);
    });
    m_characterSlots = hasNewPlayer ? 1 : BattleSettings().MaxCharactersPerPlayer;
    for (const BattleSetup::Player& playerSetup : m_setup.Players) {
        const SessionInfoPlayer& info = *playerSetup.SessionInfo;
        const auto player =
            base::Make<SessionInfoPlayer>(/*isBot*/ false, info.AccountID, info.TeamUID, m_characterSlots);
        player->SetName(info.Name());
        player->Platform = info.Platform;
        player->IsBattlePassPremium = info.IsBattlePassPremium;
        AddSessionInfoPlayer(player, playerSetup.GameplayInfo->Clone());
    }
}

static int32_t DefaultShipLevel(int32_t trophies) {
    int32_t level = 1;
    for (const auto& matchmaking : BalanceManager::Instance().MatchmakingLevels)
        if (trophies >= matchmaking->MinTrophies) level = std::max(level, matchmaking->Level);
    return level;
}

/// The bots' ships, which determine their heroes, match the players' trophies, so players don't get stronger opponents
/// by upgrading their ship. In a player's first battles, bots have easy heroes, unless another player has fought more
/// battles.
void HostedBattle::AddBots() {
    int64_t battles = 0;
    for (const auto& player : m_setup.Players) battles = std::max(battles, player.GameplayInfo->PlayerTotalBattles);
    const int32_t shipLevel = DefaultShipLevel(m_setup.MeanTrophies());
    const auto easyHeroes = BotManager->BeginNurseryBattle(battles);
    const auto settings = BalanceManager::Instance().GetBotGenerationSettings(BattleLevel, ArenaType());
    ZR_Core::BotGenerator generator(m_setup.SeasonNumber);
    for (const BattleSetup::Bot& bot : m_setup.Bots) {
        if (easyHeroes.empty())
            generator.CreateSessionInfoBot(bot.Team, *settings, bot.Avatar, m_characterSlots, shipLevel, bot.AccountID);
        else
            generator.CreateBotByTypes(bot.Team, bot.Avatar, easyHeroes, m_characterSlots, shipLevel, bot.AccountID);
        auto& player = *SessionInfoPlayers[SessionInfoPlayers.Count() - 1];
        player.SetName(bot.Name);
        PlayersGameplayInfo[player.AccountID]->AccountLevel = bot.Level;
    }
    BotsCount = m_setup.Bots.Count();
}

/// Sets how many trophies each participant can win or lose. Must be called when all participants are known.
void HostedBattle::SetStakes() {
    const int32_t trophies = m_setup.MeanTrophies();
    std::vector<ZR_Core::TrophiesCalculator::Contender> contenders;
    for (const auto& info : SessionInfoPlayers) {
        AccountGameplayInfo& gameplay = *PlayersGameplayInfo[info->AccountID];
        if (info->IsBot()) gameplay.PlayerTrophies = trophies;
        contenders.push_back({info->TeamUID, gameplay, info->IsBot()});
    }
    ZR_Core::TrophiesCalculator::SetStakes(m_setup.BattleMode, contenders);
    // Players see the trophies of bots, so these vary by up to 5%. The function suits any score, not only metascores.
    for (const auto& contender : contenders)
        if (contender.IsBot)
            contender.Info.PlayerTrophies = ZR_Core::BotClientGenerator::GenerateRandomMetascoreForBot(trophies);
}

void HostedBattle::GameBegin() {
    LocalBattleSession::GameBegin();
    BattleController->FatalityController->FatalityEnabled = m_setup.FatalityEnabled;
    SpawnDrakars();
    m_hostEvents.Add(SessionController->EventCharacterSurrenderChange, [this](Team&, int32_t account, bool value) {
        Send<CmdPlayerSurrenderChangeAnswerDesc>([&](auto& message) {
            message.AccountID = account;
            message.IsSurrendered = value;
        });
    });
    m_hostEvents.Add(SessionController->EventLeaveBattle, Method<&HostedBattle::OnLeft>(this));
    // Players already know which heroes they have chosen, but a replay only contains the host's messages.
    m_hostEvents.Add(RespawnController()->EventSlotReserved, [this](DrakarCharacter& hero, int32_t slot) {
        m_clients->RecordForReplay(Make<CmdReservePlayerRespawnByBotDesc>([&](auto& message) {
            message.CharacterDBID = hero.DBID();
            message.Slot = slot;
        }));
    });
}

void HostedBattle::GameEnd() {
    m_hostEvents.Clear();
    m_joining.clear();
    LocalBattleSession::GameEnd();
}

// ---- Each frame

void HostedBattle::Tick() {
    m_clients->CloseOldPendingConnections();
    if (SessionState() == BattleSessionState::WaitPlayers) {
        m_waitTime += TimeManager::DeltaTime;
        const bool isAnybodyReady = m_clients->IsAny(BattleClients::Stage::Ready);
        if (isAnybodyReady) m_readyWaitTime += TimeManager::DeltaTime;
        if (isAnybodyReady && (m_readyWaitTime > ReadyTimeout || !IsWaitingForPlayers()))
            Begin();
        else
            m_isAbandoned = m_waitTime > MaxWait && m_clients->AreAll(BattleClients::Stage::Absent);
    }
    LocalBattleSession::Tick();
}

/// The battle doesn't wait for players who have left, since they can come back during the fight.
bool HostedBattle::IsWaitingForPlayers() {
    return std::ranges::any_of(m_clients->Players(), [this](const BattleClients::PlayerSlot& slot) {
        return slot.Stage != BattleClients::Stage::Ready &&
               !IsLeave(GetSessionInfoPlayerByAccount(slot.Account)->CurrentState());
    });
}

void HostedBattle::TickBattle() {
    LocalBattleSession::TickBattle();
    TickJoining();
}

void HostedBattle::LateTick() {
    LocalBattleSession::LateTick();
    constexpr float Period = 0.1f;
    m_positionsTimeLeft -= TimeManager::DeltaTime;
    if (m_positionsTimeLeft > 0 || !m_clients->HasBegun()) return;
    m_positionsTimeLeft = std::max(m_positionsTimeLeft + Period, 0.0f);
    SendPositions();
}

/// Each team only gets the positions of characters that it can see. Replays contain all of them, since their viewers
/// can watch any player.
void HostedBattle::SendPositions() {
    const auto& alerts = *BattleController->FireAlertController;
    const auto addPositions = [this](CmdCharacterSynchDesc& message, TeamType seenBy, TeamType unseenBy) {
        message.Time = Now();
        for (const auto& human : BattleController->CharacterManager->Objects) {
            if (human->Dead() || !HasAnyFlag(human->Detected(), seenBy) || HasAnyFlag(human->Detected(), unseenBy))
                continue;
            // Characters that wait at their target still have the direction of their run.
            const auto& input = human->StateController();
            const bool isStanding = input.IsRunToTarget && human->Locomotion().State->IsStand();
            message.Data.Add({human->UID(), human->Position(), isStanding ? 0 : input.StateMoveX(),
                              isStanding ? 0 : input.StateMoveY(), /*MoveByStick*/ false});
        }
    };
    for (const TeamType team : {TeamType::Team1, TeamType::Team2}) {
        const TeamType enemies = IsTeam1(team) ? TeamType::Team2 : TeamType::Team1;
        SendToTeam<CmdCharacterSynchDesc>(team, [&](auto& message) {
            message.DeliveryMethod = BX::Network::DeliveryMethod::UnreliableSequenced;
            message.SequenceChannel = int32_t(BattleSequenceChannel::GlobalCharacterState);
            addPositions(message, team, /*unseenBy*/ {});
            message.AllyZone = alerts.GetZone(team);
            message.AllyCharactersWithTorchCount = alerts.GetCharactersCount(team);
            message.EnemyZone = alerts.GetZone(enemies);
            message.EnemyCharactersWithTorchCount = alerts.GetCharactersCount(enemies);
        });
    }
    // The replay contains what the first player gets. Add the characters that this player's team can't see.
    const TeamType recordedTeam = m_clients->Players().front().Team;
    const auto others = Make<CmdCharacterSynchDesc>(
        [&](auto& message) { addPositions(message, TeamType::Team1 | TeamType::Team2, /*unseenBy*/ recordedTeam); });
    if (!others->Data.empty()) m_clients->RecordForReplay(others);
}
