/*
 * Plays short battles with the game's own controllers and checks how they end and what the players
 * get for them. The fixture BattleResult connects the controllers to a Fight, starts the session
 * and adds players, whom the tests address by index through helpers such as Kill, Burn and
 * Surrender. The end of a battle comes back through EventTeamWin, whose handler appends to
 * Outcomes and moves the session to BattleFinishing. Scores, loot and statistics are then read
 * from their controllers. Tests that need several battles create PlayedBattle objects one after
 * another, each with its own Fight.
 */
#include "game/battle/Fight.h"
#include "game/battle/loot/LootController.h"
#include "game/battle/robbing/RobBuildingController.h"
#include "game/battle/score/BattleResultCalculator.h"
#include "game/battle/score/BattleStatisticsController.h"
#include "game/battle/score/CharacterLogController.h"
#include "game/battle/score/ScoreController.h"
#include "game/battle/world/Drakar.h"
#include "game/data/kinds/EffectTypes.h"

#include <gmock/gmock.h>

namespace ZR_Core {
namespace {

/// Two players against two others, each with a ship and a hero. The battle has started.
struct BattleResult : testing::Test {
    // The ship factory has to be in place before AddPlayer creates the first ship, because it
    // gives every ship the shared Hull as its controller. The controllers are initialised before
    // the session enters Battle and before anybody joins, so nothing that a player does can come
    // before them.
    explicit BattleResult(std::optional<BattleModsArenaDesc> mods = {}) : Field(std::move(mods)) {
        Factories.Add(Drakar::CreateControllerFunc, [this](Drakar& ship, auto&) { ship.Controller = &Hull; });
        Battle.ScoreController->Init(Battle);
        Battle.CharacterLogController->Init(Battle);
        Battle.LootController->Init(Battle);
        Battle.StatisticsController->Init(Battle);
        Battle.BattleStatisticsController->Init(Battle);
        Session.SessionController = base::Make<::SessionController>(Session);
        Controller().Init();
        // A missing winner is recorded as Neutral, which is how a draw appears in Outcomes.
        // Changing the state here is part of ending the battle: what happens afterwards meets a
        // session that is already finishing.
        Controller().EventTeamWin += [this](base::Ptr<Team> winner, BattleEndReason reason) {
            Outcomes.emplace_back(winner ? winner->TeamUID : TeamType::Neutral, reason);
            Session.SetSessionState(BattleSessionState::BattleFinishing);
        };
        Session.SetSessionState(BattleSessionState::Battle);
        // Players 0 and 1 belong to Team1, players 2 and 3 to Team2. All tests rely on these
        // indices.
        for (const TeamType team : {TeamType::Team1, TeamType::Team2})
            for (int32_t i = 0; i < 2; i++) AddPlayer(team);
    }
    // Shuts the controllers down in the reverse order of their Init calls, while Field and the
    // other members still exist.
    ~BattleResult() override {
        Controller().DeInit();
        Battle.BattleStatisticsController->DeInit();
        Battle.StatisticsController->DeInit();
        Battle.LootController->DeInit();
        Battle.CharacterLogController->DeInit();
        Battle.ScoreController->DeInit();
    }
    /// In the game, a bot has `isBot` and an account below 10000. Each test only sets what it needs.
    void AddPlayer(TeamType team, int32_t account = 0, bool isBot = false) {
        // The index of the new player in both Heroes and Ships, so it must be read before either
        // list grows. Everything else follows from it: the fifth player gets index 4, account
        // 10004, DBID 5 and a place at x = 40.
        const int32_t number = Heroes.Count();
        const Vector3f position{10.0f * static_cast<float>(number), 0, 0};
        CharacterRespawnData data =
            Field.MakeRespawnData(CharacterViewType::Swordsman, team, position, Vector3f::forward);
        // Account 0 stands for "derive it from the index", so 0 itself cannot be requested.
        data.AccountID = account ? account : 10000 + number;
        data.DBID = 1 + number;
        data.ControlType = CharacterControlType::RemotePlayer;
        const auto player = base::Make<SessionInfoPlayer>(isBot, data.AccountID, team, 1);
        player->ConnectionID = data.AccountID;
        player->SetCharacterUID(data.UID);
        player->SetCurrentState(SessionInfoPlayer::State::Loaded);

        const auto info = base::Make<AccountGameplayInfo>();
        CharacterDesc hero;
        hero.DBID = data.DBID;
        // The hero and its equipment entries are filed under the same DBID as the spawned
        // character, so that lookups by DBID find them.
        info->Characters.Add(hero);
        info->CharactersEquipment.Add(data.DBID, {});
        info->CharactersDefaultEquipment.Add(data.DBID, {});
        // All empty slots refer to item 0.
        info->CharactersEquippedItems.Add(data.DBID, {{CharacterEquipmentDesc().ChestID, {}}});
        info->DrakarLevel = 1;
        // The stakes are set by hand instead of being calculated. AddsUpScoresAndLoot expects
        // exactly these two numbers back as received trophies.
        info->DeltaTrophiesWin = 30;
        info->DeltaTrophiesDefeat = -20;
        info->PlayerTrophies = info->Metascore = 1000;
        info->PlayerTotalBattles = 100;
        Session.AddSessionInfoPlayer(player, info);

        DrakarRespawnData ship;
        ship.UID = NoUID;
        ship.AccountID = data.AccountID;
        Ships.Add(Battle.DrakarManager->Create(ship));
        // Works because Ships and Heroes grow together, one entry per player. Adding a ship
        // without a hero would shift all later indices.
        Ships[number]->SetCharactersQueue(*info);
        Heroes.Add(&Field.Spawn(data));
    }
    ::SessionController& Controller() const { return *Session.SessionController; }
    // Finds the team through the derived account, so it does not work for a player who was added
    // with an explicit account.
    Team& TeamOf(int32_t player) const { return Session.GetTeamByAccount(10000 + player); }

    // Raises the hit event on the victim instead of changing its health, so the hit takes the same
    // path as one reported during a battle.
    void Hit(int32_t attacker, int32_t victim, float damage) const {
        PunchInfo punch = MakePunch(attacker, damage);
        Heroes[victim]->CallEventMPTakeHit(punch);
    }
    // A kill is an ordinary hit with far more damage than the heroes here can survive. A torch
    // bearer survives it nevertheless if it is the first hit, as CountsKillsOfTorchBearers shows.
    void Kill(int32_t attacker, int32_t victim) const { Hit(attacker, victim, 5000); }
    void Burn(int32_t burner, int32_t ship) const {
        // A thrown torch counts as lost until it burns a ship.
        Battle.StatisticsController->GetItemByCharacterDBID(Heroes[burner]->DBID)
            .IncreaseStatisticValue(StatisticsActionType::TotalTorchesLost, 1);
        // Breaks the ship at once, without any health being lost first. The punch has no damage
        // and serves to name the burner, who gets the credit.
        Ships[ship]->OnBreak(MakePunch(burner, 0), /*sync*/ false);
    }
    // Passing false takes back an earlier surrender. Like TeamOf, this needs a player with a
    // derived account.
    void Surrender(int32_t player, bool surrenders = true) const {
        Controller().SetCharacterSurrender(10000 + player, surrenders);
    }
    // Puts silver directly into the player's loot, without a building or a bag.
    void Rob(int32_t player, int32_t silver) const {
        Battle.LootController->GetAccountLootItem(10000 + player).ChangeRobbedSilverCount(silver);
    }
    /// Updates only the SessionController, and no characters.
    void AdvanceTime(float seconds) {
        // The clock is moved by hand in half seconds, with one controller tick per step: 3.5 s
        // make 7 ticks, and 610 s make 1220. DeltaTime has to match the step, or timers that add
        // it up would disagree with Field.Now.
        constexpr float Step = 0.5f;
        TimeManager::DeltaTime = Step;
        for (const float end = Field.Now + seconds; Field.Now < end;) {
            Field.Now += Step;
            Controller().Tick();
        }
        // DeltaTime is static and outlives this call, so the step that Fight uses is put back.
        TimeManager::DeltaTime = Fight::Step;
    }

    // Must stay the first member. Session and Battle are references that are initialised from it,
    // and because members are destroyed in reverse order, it also outlives the hull, the factories
    // and the ships.
    Fight Field;
    BattleSessionBase& Session = *Field.Session();
    ::BattleController& Battle = Field.Battle();
    FlatGround Water;
    FlatBody Hull{Water, {}, Quaternion::identity};
    Subscriptions Factories;
    BXList<CharacterHuman*> Heroes;
    BXList<base::Ptr<Drakar>> Ships;
    std::vector<std::pair<TeamType, BattleEndReason>> Outcomes;

private:
    // Names the attacker in three ways, by pointer, DBID and account, all taken from the same hero
    // so that they cannot contradict each other.
    PunchInfo MakePunch(int32_t attacker, float damage) const {
        PunchInfo punch;
        punch.m_type = PunchType::Default;
        punch.m_enemy = Heroes[attacker];
        punch.m_enemyDBID = Heroes[attacker]->DBID;
        punch.m_enemyAccountID = Heroes[attacker]->AccountID();
        punch.m_damageDone = damage;
        return punch;
    }
};

/// A BattleResult that tests can create themselves, to play several battles one after another.
struct PlayedBattle : BattleResult {
    using BattleResult::BattleResult;
    // GoogleTest leaves TestBody pure virtual. The empty body makes this type concrete, so a test
    // can create it as a local variable.
    void TestBody() override {}
};

using Ending = std::tuple<const char*, std::function<void(BattleResult&)>, TeamType, BattleEndReason>;

// Each row has a name, the moves to play, the expected winner and the expected reason. A row may
// also check intermediate states itself. EndsByItsRules demands exactly one outcome per row, so
// the moves must end the battle, and nothing may end it twice.
const Ending Endings[] = {
    {"all ships of a team burn", [](auto& battle) { battle.Burn(0, 2), battle.Burn(0, 3); }, TeamType::Team1,
     BattleEndReason::AllDrakarsDead},
    {"all heroes of a team are dead",
     [](auto& battle) { battle.Kill(2, 0), battle.Kill(2, 1), battle.AdvanceTime(3.5f); }, TeamType::Team2,
     BattleEndReason::AllPlayersDead},
    {"time is up, and one team has more points", [](auto& battle) { battle.Kill(0, 2), battle.AdvanceTime(610); },
     TeamType::Team1, BattleEndReason::TimeLeftScore},
    {"time is up, and one team has burnt more ships",
     [](auto& battle) {
         // Each battle loads its own settings, so this doesn't affect the others.
         auto& condition = const_cast<WinCondition&>(battle.Session.BattleSettings().WinCondition);
         // Adds the flag and keeps the conditions that are already set. Team1 would lead by points
         // as well, with 300 for the ship against 100 for the kill, so it is the reason
         // TimeLeftDrakars that proves that the ships decided.
         condition = condition | WinCondition::ByDrakkarsWhenTimeIsUp;
         battle.Burn(0, 2), battle.Kill(2, 0), battle.AdvanceTime(610);
     },
     TeamType::Team1, BattleEndReason::TimeLeftDrakars},
    {"somebody dies in a deathmatch",
     [](auto& battle) {
         // The fixture has already initialised the controller with its default rules, so it is
         // shut down before it starts again with others. The handler on EventTeamWin must survive
         // this, since the row still expects an outcome.
         battle.Controller().DeInit();
         battle.Controller().Init(::SessionController::Rules::Deathmatch);
         // One kill is enough under these rules, although player 0 of the losing team is still
         // alive.
         battle.Kill(3, 1);
     },
     TeamType::Team2, BattleEndReason::DeathmatchTargetKilled},
    {"time is up, and both teams have the same score", [](auto& battle) { battle.AdvanceTime(610); }, TeamType::Neutral,
     BattleEndReason::Parity},
    {"a team surrenders",
     [](auto& battle) {
         // A surrender takes effect after a delay. After 17 s nothing has happened yet, and after
         // 20 s in total the battle is over.
         battle.Surrender(2), battle.Surrender(3), battle.AdvanceTime(17);
         EXPECT_TRUE(battle.Outcomes.empty());
         battle.AdvanceTime(3);
     },
     TeamType::Team1, BattleEndReason::TeamSurrendered},
    {"the last player of a team surrenders, and the team's bot follows",
     [](auto& battle) {
         battle.AddPlayer(TeamType::Team2, /*account*/ 0, /*isBot*/ true);
         // Player 3 has not given up yet, so the bot, which is player 4 with account 10004, must
         // not follow. Then player 2 takes the surrender back and leaves, which makes player 3 the
         // last one whose decision counts.
         battle.Surrender(2);
         EXPECT_FALSE(battle.TeamOf(4).Players[10004]->IsSurrendered);
         battle.Surrender(2, /*surrenders*/ false);
         battle.Session.GetSessionInfoPlayerByAccount(10002)->SetCurrentState(SessionInfoPlayer::State::Leave);
         battle.Surrender(3), battle.AdvanceTime(20);
     },
     TeamType::Team1, BattleEndReason::TeamSurrendered},
    {"a team surrenders, but one player takes it back in time",
     [](auto& battle) {
         // 10 s are too short for the surrender to take effect. The quiet 60 s afterwards show
         // that taking it back stops the countdown for good and does not merely pause it.
         battle.Surrender(2), battle.Surrender(3), battle.AdvanceTime(10);
         battle.Surrender(3, /*surrenders*/ false), battle.AdvanceTime(60);
         EXPECT_TRUE(battle.Outcomes.empty());
         // Team2 wins here by burning both ships of Team1. The moves in the next line would let
         // Team1 win, but they come too late and must not add a second outcome.
         battle.Burn(2, 0), battle.Burn(2, 1);
         battle.Surrender(2), battle.Burn(0, 2), battle.Burn(0, 3); // the first outcome counts
     },
     TeamType::Team2, BattleEndReason::AllDrakarsDead},
};

TEST(Battle, EndsByItsRules) {
    // Every row gets a fresh battle, so no score, surrender or changed setting reaches the next
    // one.
    for (const auto& [name, play, winner, reason] : Endings) {
        PlayedBattle battle;
        play(battle);
        EXPECT_THAT(battle.Outcomes, testing::ElementsAre(std::pair(winner, reason))) << name;
    }
}

// The drop event is still raised for each death, but with 0 silver, and the victims keep their
// 1000. Expecting two zeros instead of an empty list also proves that both deaths were noticed.
TEST(Battle, WithoutLootNobodyLosesSilver) {
    PlayedBattle battle({{.Mods = {{BattleModType::LootDisabled, "true"}}}});
    std::vector<int32_t> losses;
    battle.Battle.LootController->EventCharacterDroppedSilverOnDead +=
        [&](Character&, const PunchInfo&, int32_t silver) { losses.push_back(silver); };
    for (const int32_t victim : {2, 3}) {
        battle.Rob(victim, 1000);
        battle.Kill(0, victim);
        EXPECT_EQ(battle.Battle.LootController->GetCountTotalSilver(10000 + victim), 1000);
        battle.Field.IsRemote = true; // the second hero dies on the device of an online player
    }
    EXPECT_THAT(losses, testing::ElementsAre(0, 0));
}

/// The first player kills an enemy and burns both ships, and the second one assists. The winners get a part of the
/// losers' silver.
TEST_F(BattleResult, AddsUpScoresAndLoot) {
    // Otherwise the dying player 2 could drop a part of the 60 silver, and the profits below would
    // no longer be fixed numbers.
    Battle.LootController->DropLootAfterDead = false;
    Rob(0, 10);
    Rob(2, 60);
    Rob(3, 41);
    // This small hit before the kill is what makes player 1 an assistant, worth 50 points.
    Hit(1, 2, 10);
    Kill(0, 2);
    Burn(0, 2);
    Burn(0, 3);
    // The second burnt ship has already ended the battle, and the handler has set BattleFinishing.
    // The test takes the last step itself before it reads the profits.
    Session.SetSessionState(BattleSessionState::BattleFinished);
    ASSERT_EQ(Outcomes.size(), 1u);

    const auto& scores = *Battle.ScoreController;
    EXPECT_EQ(scores.GetTotalScoreByAccount(10000), 100 + 300 + 300);
    EXPECT_EQ(scores.GetTotalScoreByAccount(10001), 50);
    EXPECT_EQ(scores.GetScoresByTeam(TeamType::Team1), 750);
    EXPECT_EQ(scores.GetScoresByTeam(TeamType::Team2), 0);
    // A quarter of 101 is 25.25. Split by 700 and 50 of 750 points, that is about 23.6 and 1.7,
    // expected as 24 and 2. The losers give up a quarter of their own silver, 15 of 60 and 10.25
    // of 41, the latter expected as 10. With whole numbers, the winners' 26 need not equal the
    // losers' 25.
    EXPECT_EQ(TeamOf(0).Players[10000]->SilverProfit, 10 + 24); // the winners share 25 % of the 101 by score
    EXPECT_EQ(TeamOf(0).Players[10001]->SilverProfit, 2);
    EXPECT_EQ(TeamOf(2).Players[10002]->SilverProfit, 60 - 15);
    EXPECT_EQ(TeamOf(2).Players[10003]->SilverProfit, 41 - 10);

    // With 150 of 700 already filled, 550 of the 700 received valor still fit, and the other 150
    // are burnt. The index 1 used below is the hero's DBID.
    TeamOf(0).Players[10000]->AccountGameplayInfo->Characters[0].Valor = 150; // the ship allows up to 700
    Analytics::BattleResultCalculator result(Session, *Battle.StatisticsController, /*isBattleWithRewards*/ true);
    // The battle ID differs from both versions, so a mix-up of the arguments would show in
    // ReplayInfoDesc below.
    result.GenerateBattleResult(/*battleID*/ 5, /*balanceVersion*/ 1, /*cmdVersion*/ 1);
    result.GeneratePlayersResults();
    EXPECT_TRUE(result.BattleResultDesc.Team1Win && !result.BattleResultDesc.Team2Win);
    EXPECT_EQ(result.ShortBattleInfoDesc.Team1KillsCount, 1);
    EXPECT_EQ(result.BattleResultDesc.Team1TotalScore, 750);
    EXPECT_EQ(result.BattleResultDesc.Team2TotalScore, 0);
    EXPECT_EQ(result.ShortBattleInfoDesc.Team1DrakkarBurnedCount, 2);
    ASSERT_EQ(result.PlayerData.Count(), 4);
    const auto& winner = result.PlayerData[10000];
    const auto& loser = result.PlayerData[10002];
    EXPECT_EQ(winner.Result.ReceivedTrophies, 30);
    EXPECT_EQ(winner.Result.ReceivedValor, 700);
    EXPECT_EQ(winner.Reward.CharactersValor[1].TotalValor(), 550);
    EXPECT_EQ(winner.Reward.BurntValor[1].TotalValor(), 150);
    EXPECT_EQ(winner.Reward.BattleReward.Silver, 34);
    EXPECT_EQ(winner.Reward.BattleStatistics.Kills, 1);
    EXPECT_EQ(winner.Reward.BattleStatistics.DrakkarsBurnt, 2);
    EXPECT_EQ(winner.AnalyticsData.Kills, 1);
    EXPECT_EQ(loser.Result.ReceivedTrophies, -20);
    EXPECT_FALSE(loser.Result.Survived || loser.Result.DrakkarSurvived);
    EXPECT_EQ(loser.Reward.BattleStatistics.Deaths, 1);
    EXPECT_EQ(winner.Reward.ShortBattleInfoDesc.Team1Score, 750);
    EXPECT_EQ(loser.Reward.ShortBattleInfoDesc.Team2Score, 750) << "players see their own team's numbers first";
    // Has to be an ASSERT: the static_cast below is valid for this type of action only, so the
    // test must stop if it is another one.
    ASSERT_EQ(result.BattleEndActions[10000].Type(), VillageActionType::BattleEnd);
    const auto& end = static_cast<const VillageActionBattleEndData&>(*result.BattleEndActions[10000].Data);
    EXPECT_EQ(end.BattleRewardDesc.BattleReward.Silver, 34);
    EXPECT_EQ(end.ReplayInfoDesc.BattleId, 5);
    EXPECT_EQ(end.ReplayInfoDesc.Team1TotalScore, 750);
    EXPECT_EQ(end.ReplayInfoDesc.Team2TotalScore, 0);
}

/// The first hit only makes the victim drop the torch, and later hits can kill. So a kill shortly afterwards counts
/// too.
TEST_F(BattleResult, CountsKillsOfTorchBearers) {
    CharacterHuman& bearer = *Heroes[2];
    bearer.AttachTorch(*Battle.WeaponManager->CreateWeapon(
        EquipmentItemType::RightWeapon, WeaponInfo(NoUID, WeaponType::Torch), CharacterViewType::Swordsman));
    Hit(0, 2, 10);
    EXPECT_FALSE(bearer.HasTorch());
    Kill(0, 2);
    // Player 3 has never carried a torch, so this kill must leave the counter at 1.
    Kill(0, 3);
    const auto kills = [this](int32_t player) {
        return Battle.StatisticsController->GetItemByCharacterDBID(
            Heroes[player]->DBID)[StatisticsActionType::TotalKillsCharactersWithTorch];
    };
    EXPECT_EQ(kills(0), 1);
    // The same kill must also appear in the statistics of the account, which are kept by character
    // type.
    const auto statistics = Battle.BattleStatisticsController->GetBattleStatisticsDescForAccount(10000);
    EXPECT_EQ(statistics.KillsCharactersWithTorchByCharacters[CharacterViewType::Swordsman], 1);
}

TEST_F(BattleResult, IgnoresLootAndFiresAfterTheEnd) {
    const auto bag = base::Make<LootObject>();
    bag->SilverCount = 70;
    // Returns the running total of player 0, not the gain. The same bag is collected twice, so a
    // second success would give 140.
    const auto collect = [&] {
        Heroes[0]->EventLootObjectCollected.SafeInvoke(*Heroes[0], *bag);
        return Battle.LootController->GetCountTotalSilver(10000);
    };
    int32_t burnedShips = 0;
    // Counts the break events of all ships hit so far, so an unchanged number means that the
    // latest ship did not break.
    const auto burn = [&](int32_t ship) {
        Ships[ship]->EventMpBreak += [&](Drakar&, const PunchInfo&) { ++burnedShips; };
        PunchInfo fire;
        fire.m_damageDone = 100'000;
        Ships[ship]->TakeHit(fire);
        return burnedShips;
    };
    EXPECT_EQ(collect(), 70);
    // Ship 3 is still intact, so this does not decide the battle. The state is changed by hand
    // below, and it alone makes the difference between the two rounds.
    EXPECT_EQ(burn(2), 1);
    Session.SetSessionState(BattleSessionState::BattleFinishing);
    EXPECT_EQ(collect(), 70);
    EXPECT_EQ(burn(3), 1);
}

TEST_F(BattleResult, CountsKillsAndKillsWithoutAssists) {
    constexpr int32_t Bot = 1001; // accounts below 10000 belong to bots
    // The bot is player 4 for Hit and Kill. The isBot flag stays false, so the account number
    // alone marks it as a bot.
    AddPlayer(TeamType::Team2, Bot);
    const auto getSoloKills = [this] {
        return Battle.StatisticsController->GetTotalStatisticsForAllAccountCharacters(
            10000, StatisticsActionType::TotalKillsWithoutAsist);
    };
    Hit(1, 2, 10);
    Kill(0, 2);
    EXPECT_EQ(getSoloKills(), 0);
    // The bot hurts itself before it is killed. That must not count as somebody's assist, so the
    // next kill is a solo one.
    Hit(4, 4, 10); // some abilities cost their user health
    Kill(0, 4);
    EXPECT_EQ(getSoloKills(), 1);
    const auto getStatistics = [this] {
        return Battle.BattleStatisticsController->GetBattleStatisticsDescForAccount(10000);
    };
    const auto statistics = getStatistics();
    EXPECT_EQ(statistics.KillsPlayersByCharacters.Find(CharacterViewType::Swordsman)[0], 2) << "bots count too";
    // Damage to oneself is not damage dealt, so the number must equal the one in the copy taken
    // before.
    Hit(0, 0, 10);
    EXPECT_EQ(getStatistics().DamageDealt, statistics.DamageDealt);
}

/// Heroes may have any ability, including new ones without a counter of their own.
TEST_F(BattleResult, CountsTheUsesOfEachAbility) {
    // Adds an ability with two levels to the shared balance data. The doubled braces are escapes
    // for base::Format, and {0} becomes the level.
    auto& balance = Managers::BalanceManager::Instance();
    for (const int32_t level : {1, 2})
        balance.Abilities.Add(MakeRecord(base::FromJson<AbilityDesc>(
            base::Format(R"({{"AbilityType":"GuardSpirit","Level":{0},"Effect":{{}}}})", level))));
    // The balance has one record per level, but the set keeps each type once, so the two
    // GuardSpirit records lead to one round.
    std::set<CharacterEffectType> types;
    for (const auto& ability : balance.Abilities) // except finishing moves
        if (ability->AbilityType() < CharacterEffectType::FatalitySwordsman) types.insert(ability->AbilityType());
    for (const CharacterEffectType type : types) {
        SCOPED_TRACE(base::EnumText(type));
        // The record is copied, changed and put back as a whole. This must happen before
        // AddPlayer, because the new hero takes its primary ability from the balance.
        CharacterBalanceDesc swordsman = *balance.Characters[CharacterViewType::Swordsman];
        swordsman.Ability1 = type;
        balance.Characters.Set(CharacterViewType::Swordsman, MakeRecord(std::move(swordsman)));
        // A new hero in every round starts with a counter of 0, so one use must give exactly 1.
        AddPlayer(TeamType::Team1);
        CharacterHuman& hero = *Heroes.Last();
        IAbility& ability = *hero.AbilitiesByAbilityType[AbilityType::Primary];
        ability.Activate(AbilityActivateDesc(ability.EffectDesc(), hero, AbilityType::Primary));
        Field.Run(0.5f);
        const auto& statistics = Battle.StatisticsController->GetItemByCharacterDBID(hero.DBID);
        EXPECT_EQ(statistics[StatisticsActionType::TotalUsedAbilities], 1);
    }
}

/// The silver in the bag of a dead character is subtracted from the player's loot exactly once. Not every character
/// drops a bag, so the test repeats the battle until there is one.
TEST(Battle, DeadCharactersLoseTheLootThatTheyDrop) {
    // The check also holds in rounds without a bag, where 1000 - 0 is left. With a bag of 250, for
    // example, it expects 750. ASSERT_EQ leaves the test on a failure, so a wrong result cannot
    // keep the loop going.
    for (int32_t silverInBag = 0; silverInBag == 0;) {
        PlayedBattle battle;
        LootController& loot = *battle.Battle.LootController;
        loot.EventLootObjectDropped += [&](LootRespawnData& bag) { silverInBag += bag.SilverCount; };
        battle.Rob(2, 1000);
        battle.Kill(0, 2);
        ASSERT_EQ(loot.GetCountTotalSilver(10002), 1000 - silverInBag);
    }
}

}
}
