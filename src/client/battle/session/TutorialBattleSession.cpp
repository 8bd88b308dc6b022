/*
 * Sets up and finishes the battles on this device that belong to the village: lessons, training,
 * benchmarks and others against bots. Init takes the player from the village, fills both teams
 * with bots that suit the battle mode and the player's progress, and names them. GameBegin then
 * spawns the ships and first heroes. When the battle is finished, LogBattleResults calculates the
 * results, logs them and passes them to the village if it is still there.
 */
#include "client/battle/session/TutorialBattleSession.h"

#include "client/ITutorialFlow.h"
#include "client/battle/session/HostLog.h"
#include "core/utils/RandomUtils.h"
#include "game/balance/BalanceManager.h"
#include "game/characters/BotManager.h"
#include "net/core/CmdDesc.h"
#include "village/session/TrainingBattles.h"

using BX::Core::RandomUtils;
using ZR_Core::Managers::BalanceManager;

/// Only certain to exist at the start of the battle. Later, the connection to the village may be lost.
static IBattleVillage& BattleVillage() { return *BX::Core::SingletonManual<IBattleVillage>::Instance(); }

// The order matters: AddBots uses the generator, the battle level, and the slot count and player
// info that AddLocalPlayer stores. NameBots goes through the finished list of players.
void TutorialBattleSession::Init() {
    SingleBattleSession::Init();
    BotGenerator = std::make_unique<ZR_Core::BotGenerator>(BattleVillage().SeasonNumber());
    BattleLevel = BattleVillage().LeagueNumber();
    AddLocalPlayer();
    AddBots();
    NameBots();
    TeamsLoaded = true;
}

void TutorialBattleSession::GameBegin() {
    SingleBattleSession::GameBegin();
    SpawnDrakars();
    PrespawnPlayers([this](SessionInfoPlayer& player, DrakarCharacter& character, int32_t slot) {
        // Unlike in OnRespawnPlayer, fromBot is false here, for bots as well.
        InputController()->SetNextPlayerToSpawn(player, character, slot, /*fromBot*/ false,
                                                /*changeSoulIfNeeded*/ false);
    });
    if (BattleMode() == ::BattleMode::Training)
        HostLog::SendLogEventToHost("training_battle_game_begin", {{"arena_type", base::EnumText(ArenaType())},
                                                                   {"battle_mode", base::EnumText(BattleMode())}});
}

bool TutorialBattleSession::TutorialSpawnMode() const {
    return CallIfRegistered(&ZR_Client::ITutorialFlow::TutorialSpawnModeEnabled);
}

void TutorialBattleSession::OnSessionStateChanged() {
    // Asked first, because handlers of the new state may end the lesson that the battle belongs to.
    const bool isBattleWithRewards = CallIfRegistered(&IBattleVillage::IsBattleWithRewardsPlaying);
    SingleBattleSession::OnSessionStateChanged();
    // The base class has already handled the new state, so the results are calculated after its
    // work.
    if (SessionState() == BattleSessionState::BattleFinished) LogBattleResults(isBattleWithRewards);
}

/// Normally, the battle ends after a short delay, but not while the player is sailing home.
void TutorialBattleSession::TickBattleFinishing() {
    // LogBattleResults sets m_waitsForPlayer after the first tutorial. From then on, the short
    // delay of SingleBattleSession is skipped.
    m_waitsForPlayer ? BattleSessionBase::TickBattleFinishing() : SingleBattleSession::TickBattleFinishing();
}

void TutorialBattleSession::LogBattleResults(bool isBattleWithRewards, bool firstTutorial) {
    ZR_Core::Analytics::BattleResultCalculator results(*this, *BattleController->StatisticsController,
                                                       isBattleWithRewards && BattleMode() != ::BattleMode::Training);
    // -1: battles on this device have no ID or balance version.
    if (firstTutorial) {
        // The first tutorial counts as a win, whatever happened in the battle. The player is in
        // Team2, so isTeam1 is false, and the call below gets false for Team1 and true for Team2.
        Team& team = GetTeamByAccount(m_player.AccountID);
        team.IsTeamWin = true; // also determines the points below
        const bool isTeam1 = team.TeamUID == TeamType::Team1;
        results.GenerateBattleResult(-1, -1, BX::Network::CmdDesc::Version, isTeam1, !isTeam1,
                                     BattleEndReason::AllPlayersDead);
    } else {
        results.GenerateBattleResult(-1, -1, BX::Network::CmdDesc::Version);
    }
    results.GeneratePlayersResults();
    const auto& player = results.PlayerData[m_player.AccountID];
    // Reads the team's flag, so the forced win of the first tutorial gives VictoryPoints here.
    const bool hasWon = GetTeam(player.AnalyticsData.Team).IsTeamWin;
    const int32_t battlePoints = hasWon ? BattleSettings().VictoryPoints : BattleSettings().DefeatPoints;
    HostLog::LogSelfHostedCombatDetails(player, battlePoints);
    HostLog::LogSelfHostedCombatResults(results.BattleResultDesc, player, battlePoints);
    // Asks for the village again instead of using BattleVillage(), because it may have gone during
    // the battle.
    if (const auto village = BX::Core::SingletonManual<IBattleVillage>::Instance())
        village->OnBattleFinished(results);
    else if (BattleMode() == ::BattleMode::Training)
        HostLog::SendLogEventToHost(TrainingBattles::EndEventName); // arrives with the next login, and counts then
    if (!firstTutorial) return;
    // Set before BattleFinishing, so that every tick of the finishing state already sees it.
    m_waitsForPlayer = true;
    BattleFinishing();
}

// ---- Players

void TutorialBattleSession::AddLocalPlayer() {
    using ZR_Core::BotGenerator;
    m_player = BattleVillage().LocalPlayer();
    BotGenerator::ValidatePlayerAccountID(m_player.AccountID);
    auto& gameplay = *m_player.GameplayInfo;
    // A battle against bots can't cost trophies: a win is worth a fixed number, and a defeat 0.
    gameplay.Metascore = 0;
    gameplay.DeltaTrophiesWin = BalanceManager::TrophiesForTutorialBattleWin;
    gameplay.DeltaTrophiesDefeat = 0;
    gameplay.IsDeveloper = false;
    // The IDs of the account, heroes and items are all checked before the first bot is generated.
    for (const auto& character : gameplay.Characters) BotGenerator::ValidatePlayerCharacterID(character.DBID);
    for (const auto& [characterID, items] : gameplay.CharactersEquippedItems)
        for (const auto& [itemID, item] : items) BotGenerator::ValidatePlayerEquipmentItemID(itemID);

    // New players may get a single slot, but lessons and benchmarks keep the full number. If the
    // balance asks for one slot, a training battle gives 1, and a tutorial gives
    // MaxCharactersPerPlayer. Bots get the same number, so m_maxSlots must be set before AddBots.
    const bool isSingle = BalanceManager::Instance().ShouldUseSingleCharacterSlot(gameplay.PlayerTotalBattles) &&
                          BattleMode() != ::BattleMode::Tutorial && BattleMode() != ::BattleMode::Benchmark;
    m_maxSlots = isSingle ? 1 : BattleSettings().MaxCharactersPerPlayer;

    const auto player = base::Make<SessionInfoPlayer>(/*isBot*/ false, m_player.AccountID, TeamType::Team2, m_maxSlots);
    player->IP = "127.0.0.1";
    player->ConnectionID = LocalIDOnServer;
    player->SetName(m_player.Name);
    // SingleBattleSession::GameBegin changes this to Loaded.
    player->SetCurrentState(SessionInfoPlayer::State::Loading);
    player->IsBattlePassPremium = m_player.IsBattlePassPremium;
    AddSessionInfoPlayer(player, m_player.GameplayInfo);
}

void TutorialBattleSession::AddBots() {
    // Checks the battle mode, too: a new player may start with a training battle, because headless mode has no lessons.
    const bool isFirstLesson =
        BattleMode() == ::BattleMode::Tutorial && BattleVillage().IsFirstTutorialPackagePlaying();
    // The first lesson and the benchmark use the same heroes each time, so neither depends on
    // chance or on the player's progress.
    if (isFirstLesson || BattleMode() == ::BattleMode::Benchmark) return AddFixedBots();

    const BalanceManager& balance = BalanceManager::Instance();
    const auto fill = [&](const std::function<void(TeamType)>& add) {
        add(TeamType::Team1); // the player is already in Team2
        // Starts at 1, because each team has one member by now. With 3 players per team, Team1
        // gets 1 + 2 bots, and Team2 gets 2 bots beside the player.
        for (int32_t i = 1; i < BattleSettings().MaxPlayersPerTeam; i++) {
            add(TeamType::Team1);
            add(TeamType::Team2);
        }
    };
    // Later lessons choose the bots' heroes freely, but keep their ships at level 1.
    if (BattleMode() == ::BattleMode::Tutorial)
        return fill([&](TeamType team) { BotGenerator->CreateSessionInfoBot(team, m_maxSlots, /*drakkarLevel*/ 1); });

    // Depends on how many battles the player has had. An empty result means that ordinary bots
    // follow below.
    const auto easyHeroes = BotManager->BeginNurseryBattle(m_player.GameplayInfo->PlayerTotalBattles);
    if (!easyHeroes.empty())
        return fill([&](TeamType team) {
            BotGenerator->CreateSessionInfoBot(team, easyHeroes, m_maxSlots, /*drakkarLevel*/ 1);
        });

    const auto avatars = CallIfRegistered(&ZR_Client::ITutorialFlow::BotAvatars); // empty: any avatar
    // BattleLevel is the league number that Init took from the village, so the bots' strength
    // follows the player's league.
    const auto settings = balance.GetBotGenerationSettings(BattleLevel, ArenaType());
    fill([&](TeamType team) {
        // Chosen inside the function, so each bot gets its own avatar. Two bots may still get the
        // same one.
        const AvatarType avatar =
            avatars.empty() ? ZR_Core::BotGenerator::GetRandomAvatar() : RandomUtils::GetRandomElement(avatars);
        // The bots' ships have the level of the player's ship here, unlike the level 1 of the
        // easier battles above.
        BotGenerator->CreateSessionInfoBot(team, *settings, avatar, m_maxSlots, m_player.GameplayInfo->DrakarLevel);
    });
}

void TutorialBattleSession::AddFixedBots() {
    using enum CharacterViewType;
    // All three enemies get this same list. With the two allies below and the player, the battle
    // is three against three.
    const BXList<CharacterViewType> enemies{Gunnar, Spearman, Spearman, Brynhildr, Strider, Strider, Rurik};
    for (int32_t i = 0; i < 3; i++)
        BotGenerator->CreateSessionInfoBot(TeamType::Team1, enemies, m_maxSlots, /*drakkarLevel*/ 1);
    BotGenerator->CreateSessionInfoBot(TeamType::Team2, {Gunnar, Spearman}, m_maxSlots, /*drakkarLevel*/ 1);
    BotGenerator->CreateSessionInfoBot(TeamType::Team2, {Swordsman, Axefighter}, m_maxSlots, /*drakkarLevel*/ 1);
}

/// Gives bots names that players might have.
void TutorialBattleSession::NameBots() {
    const auto& names = BalanceManager::Instance().BotNames;
    // Also keeps the remainder below from dividing by zero.
    if (names.empty()) return;
    // The name follows from the account ID, so it needs no random choice. With 100 names, account
    // 1005 gets the name at index 5, and so would account 1105.
    for (const auto& player : SessionInfoPlayers)
        if (player->IsBot()) player->SetName(names[player->AccountID % names.Count()]->Name);
}
