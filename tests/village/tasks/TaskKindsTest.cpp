/*
 * These tests play a simulated village through battles, upgrades, item changes and clock jumps,
 * and check how the scores of tasks follow. The fixture writes a task description into the
 * balance, has the TaskController build its progress and hands back the live task, so a test can
 * read the changing score through one reference. When a task starts matters as much as what
 * happens: some types take in everything the player did before, others count only from their
 * start. Events that normally come from the game or the host are raised directly on the
 * controllers.
 */
#include "base/RecordJson.h"
#include "village/TestBattle.h"
#include "village/TestVillage.h"
#include "village/buildings/Smithy.h"
#include "village/buildings/VillageController.h"
#include "village/challenges/ChallengeController.h"
#include "village/heroes/Arsenal.h"
#include "village/items/InventoryEquip.h"
#include "village/session/InvitedSocialFriendsControllerBase.h"
#include "village/session/SeasonControllers.h"
#include "village/session/TutorialController.h"
#include "village/tasks/ComeIntoGameTask.h"
#include "village/tasks/TaskController.h"

namespace {

using namespace std::chrono_literals;
using ZR_Core::Managers::BalanceManager;
using enum StatisticsActionType;

struct TaskKindsTest : testing::Test {
    TaskKindsTest() { Owner.SetFreeRenameCount(1); } // the player hasn't chosen a name yet

    // Village has to stay the first member: the two references below are initialized from its
    // controllers, and members are initialized in the order of their declaration.
    TestVillage Village;
    VillageController& Owner = *Village.VillageController;
    TaskController& Tasks = *Village.TaskController;

    /// Gives the player a new task of this type, with its goal and its settings.
    Tasks::Task& StartTask(const std::string& type, int32_t goal, const std::string& settings = "{}") {
        // The doubled braces are literal braces for Format. The settings are pasted in without
        // quotes, so they must be a complete JSON object, and "{}" stands for none.
        auto desc = base::FromJson<TaskDesc>(
            base::Format(R"({{"ID":{0},"TaskType":"{1}","GoalScore":{2},"AdditionalSettings":{3}}})", ++m_lastID, type,
                         goal, settings));
        // This is read before the next line moves the description away; afterwards desc can no
        // longer be asked for its type.
        const bool isDaily = IsDailyTask(desc.TaskType());
        const auto task = ZR_Core::MakeRecord(std::move(desc));
        // The balance files daily tasks by quality and then by ID, but general tasks by ID alone.
        // Every daily task of these tests is filed as Easy.
        if (isDaily)
            Village.Environment->ChangeBalance(&BalanceManager::DailyTaskDescs,
                                               [&](auto& all) { all[DailyTaskQualityType::Easy].Add(task->ID, task); });
        else
            Village.Environment->ChangeBalance(&BalanceManager::GeneralTaskDescs,
                                               [&](auto& all) { all.Add(task->ID, task); });
        const TaskProgressDesc progress = Tasks.CreateProgress(*task, /*premium*/ false);
        isDaily ? Tasks.AddDailyTask(progress) : Tasks.CreateTask(progress);
        // This returns the controller's own task rather than a copy, so later events show up in
        // it. A test that lets the task end should keep the ID instead.
        return *Tasks.GetTaskByID(task->ID);
    }
    void FinishBattle(bool isWon, const PlayerStatisticDesc::Counters& counters = {}) {
        TestBattle(isWon, counters).Apply(Village);
    }
    // For statistics that the plain counters don't cover: the callback edits them before the
    // battle is applied. A braced list can't be deduced as F, so calls with counters still pick
    // the overload above.
    template <class F> void FinishBattle(bool isWon, F change) {
        TestBattle battle(isWon);
        change(battle.Statistics());
        battle.Apply(Village);
    }

private:
    // It is raised before each use, so the first task gets 90001. Separate IDs let one test start
    // several tasks of the same type.
    int32_t m_lastID = 90000;
};

TEST_F(TaskKindsTest, SomeCountAllBattlesAndOthersOnlyNewOnes) {
    // Battles 0, 2 and 4 are won, which makes 3 wins and 20 kills before any task exists. Only the
    // first task below may see them.
    for (int32_t i = 0; i < 5; ++i) FinishBattle(i % 2 == 0, {{TotalKills, 4}});
    const auto& allWins = StartTask("GeneralTaskWinBattles", 10);
    const auto& newWins = StartTask("GeneralTaskWinMoreBattles", 10);
    const auto& newBattles = StartTask("GeneralTaskPlayMoreBattles", 10);
    const auto& kills = StartTask("DailyTaskKills", 10);
    EXPECT_EQ(allWins.CurrentScore(), 3);
    EXPECT_EQ(newWins.CurrentScore(), 0);
    EXPECT_EQ(kills.CurrentScore(), 0);
    FinishBattle(/*isWon*/ true, {{TotalKills, 3}});
    // A defeat without counters raises nothing but the number of battles, so newBattles reaches 2
    // while the wins grow by just the one victory before it.
    FinishBattle(/*isWon*/ false);
    EXPECT_EQ(allWins.CurrentScore(), 4);
    EXPECT_EQ(newWins.CurrentScore(), 1);
    EXPECT_EQ(newBattles.CurrentScore(), 2);
    EXPECT_EQ(kills.CurrentScore(), 3);
}

TEST_F(TaskKindsTest, ADefeatEndsAWinStreak) {
    const auto& task = StartTask("DailyTaskWinsBattlesConsecutive", 3);
    // Each pair holds the result of a battle and the streak expected after it. The defeat in third
    // place resets 2 to 0, so the goal of 3 takes three more victories.
    const std::pair<bool, int32_t> battles[] = {{true, 1}, {true, 2}, {false, 0}, {true, 1}, {true, 2}, {true, 3}};
    for (const auto& [isWon, score] : battles) {
        FinishBattle(isWon);
        EXPECT_EQ(task.CurrentScore(), score);
    }
    FinishBattle(/*isWon*/ false);
    EXPECT_TRUE(task.IsCompleted()) << "the player can still claim the reward";
}

/// DailyTaskKills only counts kills after its start. When the host lowers the player's total, the earlier kills must
/// still not count. Otherwise, many players would finish the task immediately.
TEST_F(TaskKindsTest, ATotalThatTheHostCorrectsIsNoProgress) {
    FinishBattle(/*isWon*/ true, {{TotalKills, 20}});
    // This state has the 20 kills of the first battle but not the single kill of the second. The
    // task starts after both, so restoring it puts the total one below the task's starting point.
    const auto correct = Owner.PlayerStatisticDesc;
    FinishBattle(/*isWon*/ true, {{TotalKills, 1}});
    const auto& kills = StartTask("DailyTaskKills", 10);
    Owner.ChangePlayerStatisticDesc(correct);
    // The check leaves open whether the score drops to -1 or stays at 0. What it rules out is the
    // restored total being taken for new kills.
    EXPECT_LE(kills.CurrentScore(), 0);
}

TEST_F(TaskKindsTest, CountRobbedAndUsedGoods) {
    // The two tasks differ only in their settings. "Premium" has to follow the robbed gold and
    // "Silver" the robbed silver, and neither may pick up the other's amount.
    const auto& gold = StartTask("DailyTaskTakeResources", 10, R"({"ResourceType":"Premium"})");
    const auto& silver = StartTask("DailyTaskTakeResources", 10, R"({"ResourceType":"Silver"})");
    const auto& glyphs = StartTask("DailyTaskUseSpecificGlyphs", 10);
    TestBattle battle(/*isWon*/ true, {{TotalRobbedGold, 2}, {TotalRobbedSilver, 70}});
    // The test gives no glyph type, so it asks the new task which one it wants. The glyphs must be
    // added before Apply, which hands the statistics to the village.
    battle.End->DeltaStatisticsDesc.AddUsedGlyphs(glyphs.ProgressSettings<SpecificGlyphsTaskProgress>().GlyphType, 4);
    battle.Apply(Village);
    EXPECT_EQ(gold.CurrentScore(), 2);
    // The goal is 10, yet the score is 70: it isn't cut off at the goal.
    EXPECT_EQ(silver.CurrentScore(), 70);
    EXPECT_EQ(glyphs.CurrentScore(), 4);
}

/// A player can get a new task after a battle has ended, but before seeing the results. The host doesn't count the
/// battle for this task. If the client did, the host would refuse the task's reward.
TEST_F(TaskKindsTest, ABattleDoesNotCountForTasksThatFollowIt) {
    TestBattle battle(/*isWon*/ true);
    battle.Statistics().KillsPerMinute = 9;
    // The end of the battle and its reward are passed on separately here, so that the task can
    // start between them.
    Village.ProcessAction({Village.AccountID, battle.End});
    const auto& kills = StartTask("DailyTaskKillsPerMinute", 9);
    // The battle's 9 kills per minute would meet the goal at once, so a score of 0 shows that the
    // late reward brought nothing to the task.
    Owner.ApplyBattleReward(battle.Reward(), /*battleId*/ {}, /*updateVidezevud*/ false);
    EXPECT_EQ(kills.CurrentScore(), 0);
}

TEST_F(TaskKindsTest, OnlyTheBestBattleCounts) {
    const auto& kills = StartTask("DailyTaskKillsPerMinute", 9);
    const auto& deaths = StartTask("DailyTaskDeathsPerBattle", 2); // needs a victory with at most 2 deaths
    // The first battle is won, but its 3 deaths are over the limit of 2. The second has no deaths
    // but is lost, and its 2 kills per minute don't replace the best value of 3. The third is won
    // with exactly 2 deaths, which is still allowed and lifts that score straight to its goal.
    const struct {
        bool IsWon;
        int32_t Kills, Deaths, KillsScore, DeathsScore;
    } battles[] = {{true, 3, 3, 3, 0}, {false, 2, 0, 3, 0}, {true, 5, 2, 5, 2}};
    for (const auto& battle : battles) {
        FinishBattle(battle.IsWon, [&](BattleStatisticsDesc& statistics) {
            statistics.KillsPerMinute = battle.Kills;
            statistics.Deaths = battle.Deaths;
        });
        EXPECT_EQ(kills.CurrentScore(), battle.KillsScore);
        EXPECT_EQ(deaths.CurrentScore(), battle.DeathsScore);
    }
}

TEST_F(TaskKindsTest, SomeTasksOfAFeastCountOnlyOneTypeOfHero) {
    // The distant end keeps these tasks from running out during the test.
    const std::string settings = R"({"CharacterType":"Strider","FinishTime":"9000-01-01"})";
    const auto& kills = StartTask("TimeLimitedKillsPlayers", 9, settings);
    const auto& soloWins = StartTask("TimeLimitedWinWithOneCharacter", 9, settings);
    const auto& superWins = StartTask("TimeLimitedSuperWin", 9, settings);
    const auto strider = CharacterViewType::Strider, other = CharacterViewType::Berserk;
    const auto fight = [&](bool isWon, const BXList<CharacterViewType>& used, int32_t grails, int32_t lancelots) {
        FinishBattle(isWon, [&](BattleStatisticsDesc& statistics) {
            statistics.UsedCharacters = used;
            // Both heroes get kills in every battle, so a task that ignored the hero would gain 7
            // each time instead of 2. The Strider's 2 count even in the battle where only the
            // other hero is listed as used.
            statistics.KillsPlayersByCharacters = {{strider, 2}, {other, 5}};
            statistics.GrailCollectedByCharacters = {{strider, grails}};
            statistics.KillsLancelotsByCharacters = {{strider, lancelots}};
        });
    };
    // A super win takes exactly one grail and three killed Lancelots.
    fight(true, {strider, other}, 2, 3);
    // There is one grail, but four Lancelots instead of three, and the Strider isn't the hero who
    // was used. Neither win counts.
    fight(true, {other}, 1, 4);
    // Hero, grail and Lancelots all fit this time; only the victory is lacking.
    fight(false, {strider}, 1, 3);
    EXPECT_EQ(soloWins.CurrentScore(), 0);
    EXPECT_EQ(superWins.CurrentScore(), 0);
    fight(true, {strider}, 1, 3);
    EXPECT_EQ(soloWins.CurrentScore(), 1);
    EXPECT_EQ(superWins.CurrentScore(), 1);
    EXPECT_EQ(kills.CurrentScore(), 8); // 2 in each battle, won or lost
}

TEST_F(TaskKindsTest, TasksOfAFeastEndWithIt) {
    // The end is taken from the village's own clock, which AdvanceTime moves, and not from the
    // real time.
    const std::string finishTime = Village.Environment->UtcNow().AddHours(1).ToString(base::DateTime::Iso8601);
    const auto& task = StartTask("TimeLimitedYule", 1, R"({"FinishTime":")" + finishTime + R"("})");
    // The ID is copied while the task exists, because the last check runs after the task has left
    // the list.
    const int32_t id = task.ID();
    Village.AdvanceTime(59min);
    EXPECT_TRUE(Tasks.GeneralTasks().ContainsKey(id));
    // Together with the 59 minutes this makes 61, one minute past the end of the feast.
    Village.AdvanceTime(2min);
    EXPECT_FALSE(Tasks.GeneralTasks().ContainsKey(id));
}

TEST_F(TaskKindsTest, FollowTheVillage) {
    // Before is the score right after the task starts and After the score once Change has run.
    // Equal numbers mean that the change must not affect the task.
    const struct {
        std::string Type, Settings;
        int32_t Before, After;
        std::function<void()> Change;
    } cases[] = {
        {"GeneralTaskHireCharacterType", R"({"CharacterType":"Axefighter"})", 3, 3, // keeps the previous progress
         [&] { Owner.Arsenal().SyncCharacters({*Owner.Arsenal().Characters()[20103]}); }},
        {"GeneralTaskHireCharacterType", R"({"CharacterType":"Rurik"})", 0, 0, // a visitor isn't hired
         [&] {
             ZR_Core::CharacterInfoDesc visitor;
             visitor.Character.DBID = 5;
             visitor.Character.Type = CharacterViewType::Rurik;
             // The trial share is what makes this hero a visitor. The valor below lifts him high
             // enough for the next case, which must still find no hired hero of level 5.
             visitor.Character.SetTrialShareID(1);
             visitor.Character.AddValor(100'000);
             Owner.Arsenal().AddCharacter(visitor, {});
         }},
        {"GeneralTaskUpgradeCharaters", R"({"CharacterLevel":5})", 0, 0, [] {}}, // only the visitor has this level
        {"GeneralTaskHireCharaters", "{}", 1, 1, [&] { Owner.Arsenal().SyncCharacters({}); }},
        {"GeneralTaskUpgradeBuilding", R"({"VillageBuildingType":"Smithy"})", 1, 2,
         [&] {
             // Starting the upgrade isn't enough; the score rises from 1 to 2 once the time for
             // the work has passed.
             Owner.Smithy().StartUpgrade();
             Village.AdvanceTime(24h);
         }},
        {"GeneralTaskUpgradePlayer", "{}", 1, 2, [&] { Owner.AddBattlePoints(200); }},
        {"GeneralTaskSmithing", "{}", 0, 1, [&] { Owner.Smithy().EventItemCreated.SafeInvoke({}); }},
        {"GeneralTaskTiedMail", "{}", 0, 1, [&] { Owner.ConfirmEmail(); }},
        {"GeneralTaskPlayTrainingBattles", "{}", 0, 1,
         [&] {
             for (const int32_t package : {11, 12}) // only 12 is a training battle
                 Village.TutorialController->EventPackageFinished.SafeInvoke(package);
         }},
        {"GeneralTaskConnectSocialNetwork", "{}", 0, 1,
         [&] {
             // The ID remains in the account after this case, which is why the next one already
             // starts at 1.
             Village.AccountDesc.VKID = "7";
             Village.SocialNetworkConnected();
         }},
        {"GeneralTaskConnectSocialNetwork", "{}", 1, 1, [] {}}, // the player is already connected to one
        {"GeneralTaskTakeTrophies", "{}", 150, 180,             // the highest number that the player has had
         [&] {
             // The trophies go from 150 to 180 and then down to 120, while the score stays at the
             // peak of 180.
             for (const int32_t change : {30, -60}) Village.LeagueController().AddTrophies(change);
         }},
        {"GeneralTaskInviteSocialFriends", "{}", 0, 4,
         [&] { Village.InvitedSocialFriendsController->SetInvitesCount(4); }},
        {"GeneralTaskChangeName", "{}", 0, 1, [&] { Village.SetPlayerName("Gudrun"); }},
        {"RepeatableTaskAdvertisementView", R"({"AdvertisementType":2,"Period":"Day"})", 0, 1,
         [&] {
             // The settings ask for type 2, so viewing type 1 must add nothing.
             for (const int32_t type : {1, 2}) Village.AdvertisementViewed(type);
         }},
    };
    // All cases share one village, so their order matters. The first leaves a single hero in the
    // arsenal, for example, and the later task for hired heroes therefore starts at 1, with the
    // visitor left out. The goal of 1000 is out of reach, so no task completes on the way.
    for (const auto& each : cases) {
        const auto& task = StartTask(each.Type, 1000, each.Settings);
        EXPECT_EQ(task.CurrentScore(), each.Before) << each.Type;
        each.Change();
        EXPECT_EQ(task.CurrentScore(), each.After) << each.Type;
    }
}

TEST_F(TaskKindsTest, FollowTheLevelsOfHeroes) {
    const auto& heroes = StartTask("GeneralTaskUpgradeCharaters", 9, R"({"CharacterLevel":3})");
    const auto& levels = StartTask("DailyTaskUpgradeCharacters", 9);
    EXPECT_EQ(heroes.CurrentScore(), 0);
    Owner.Arsenal().AddValor(20101, 1000);
    const int32_t gained = Owner.Arsenal().Characters()[20101]->Level() - 2; // all heroes start at 2
    EXPECT_GT(gained, 0);
    // This task counts heroes who have reached level 3, so one hero adds 1 however many levels he
    // gains. The other task counts the levels themselves.
    EXPECT_EQ(heroes.CurrentScore(), 1);
    EXPECT_EQ(levels.CurrentScore(), gained);

    BXList<CharacterDesc> sentHeroes; // the host sends all heroes after a battle
    for (const auto& [id, hero] : Owner.Arsenal().Characters()) sentHeroes.Add(*hero);
    // The heroes come back unchanged, so this must add no levels, and it must not stop the task
    // from noticing the next gain either.
    Owner.Arsenal().EndBattleSyncCharacters(sentHeroes);
    Owner.Arsenal().AddValor(20101, 100000);
    EXPECT_EQ(levels.CurrentScore(), Owner.Arsenal().Characters()[20101]->Level() - 2);
    // Without this check the one above could pass even if the second helping of valor had raised
    // no level.
    EXPECT_GT(levels.CurrentScore(), gained);
}

/// If the player gets an item, loses it and gets an equal one, both gains count.
TEST_F(TaskKindsTest, EachGainOfStrengthCounts) {
    const auto& task = StartTask("DailyTaskMetascore", 10);
    EXPECT_EQ(task.GoalScore(), 10) << "10 for each level of the smithy, which is at level 1";
    std::vector<int64_t> scores;
    // The two swords differ only in their ID, and the first is destroyed before the second
    // arrives. A task that looked only at the player's highest strength would miss the second
    // gain.
    for (const int32_t id : {1, 2}) {
        EquipmentItemDesc sword;
        sword.DBID = id;
        sword.BalanceID = 1;
        sword.MainMaterial = MaterialQuality::Brilliant;
        Owner.InventoryEquip->AddUnequippedItemToInventory(sword, /*usesReservedSlot*/ false);
        scores.push_back(task.CurrentScore());
        Owner.InventoryEquip->DestroyItem(id);
        // Losing the sword must not take back what it has added.
        EXPECT_EQ(task.CurrentScore(), scores.back());
    }
    EXPECT_GT(scores[0], 0);
    EXPECT_EQ(scores[1], 2 * scores[0]) << "both swords count the same";

    // This item has an ID but no balance entry is set for it, so it must leave the score alone.
    EquipmentItemDesc unknown;
    unknown.DBID = 3;
    Owner.InventoryEquip->AddUnequippedItemToInventory(unknown, /*usesReservedSlot*/ false);
    EXPECT_EQ(task.CurrentScore(), scores[1]);
}

TEST_F(TaskKindsTest, OneTaskCountsOthers) {
    // With a goal of 0 the first task is complete from the start. The second needs a score of 1
    // and is still open when the counting task begins.
    const int32_t completedTask = StartTask("GeneralTaskChangeName", 0).ID(),
                  otherTask = StartTask("GeneralTaskChangeName", 1).ID();
    const auto& task =
        StartTask("TimeLimitedCompliteOther", 9,
                  base::Format(R"({{"TasksIDs":[{0},{1}],"FinishTime":"9000-01-01"}})", completedTask, otherTask));
    // This task isn't among the listed IDs, so claiming its reward doesn't count.
    Tasks.TakeTaskReward(StartTask("GeneralTaskTiedMail", 1).ID());
    EXPECT_EQ(task.CurrentScore(), 0);
    Tasks.GetTaskByID(otherTask)->SetCurrentScore(1);
    EXPECT_EQ(task.CurrentScore(), 1) << "it counts before its reward is claimed";
    // The task counted when it reached its goal; claiming the reward must not count it a second
    // time.
    Tasks.TakeTaskReward(otherTask);
    EXPECT_EQ(task.CurrentScore(), 1);
    Tasks.TakeTaskReward(completedTask);
    EXPECT_EQ(task.CurrentScore(), 1) << "it has counted for the last event";
}

TEST_F(TaskKindsTest, ATaskToLogInOnACertainDayEndsAfterThatDay) {
    // The account dates from 23:50 two days ago. Days are counted by the calendar, so that evening
    // is day 1, yesterday day 2 and today day 3, although far less than three times 24 hours have
    // passed.
    Village.AccountDesc.CreateDate =
        Village.Environment->UtcNow().Date().AddDays(-1).AddMinutes(-10); // so today is the player's third day
    const int32_t id = StartTask("GeneralTaskComeIntoGame", 4).ID();
    auto& task = dynamic_cast<Tasks::ComeIntoGameTask&>(*Tasks.GetTaskByID(id));
    // The task only announces its new score, and this handler passes it on to the controller. It
    // has to be attached before the first Tick.
    task.EventUpdateProgress += [&](Tasks::Task& updatedTask, int64_t score, bool hasFailed) { // as on the host
        Tasks.UpdateProgressTask(updatedTask, score, hasFailed);
    };
    Village.Tick();
    EXPECT_EQ(task.CurrentScore(), 3);
    EXPECT_EQ(task.DaysLeft(), 1);
    // Two days later it is day 5, past the goal of 4. A task that ends this way is recorded as if
    // its reward had been taken.
    Village.AdvanceTime(48h);
    EXPECT_TRUE(Tasks.IsGeneralTaskRewardTaken(id)); // the player missed day 4, which ends the task
}

// ---- Challenges

TEST_F(TaskKindsTest, EachChallengeOfAFeastCountsOnce) {
    const auto& task = StartTask("TimeLimitedYule", 4, R"({"FinishTime":"9000-01-01"})");
    const auto update = [&](int32_t balanceID, int32_t score) {
        // Each call builds a new description, so the task has to recognize a repeated challenge by
        // its content and not by the object.
        const auto challenge =
            ChallengeDesc::Create(*BalanceManager::Instance().Challenges[balanceID], ChallengeStatus::Active, {}, {});
        PersonalChallengeResultDesc result;
        result.TotalScore = score;
        Village.ChallengeController->EventChallengeResultUpdated.SafeInvoke(challenge, result);
        return task.CurrentScore();
    };
    EXPECT_EQ(update(1, 1000), 0); // a daily challenge, which isn't part of the feast
    // One point short: challenge 3 counts from a score of 100.
    EXPECT_EQ(update(3, 99), 0);
    EXPECT_EQ(update(3, 100), 1);
    EXPECT_EQ(update(3, 200), 1);
    EXPECT_EQ(update(10, 100), 2);
}

TEST_F(TaskKindsTest, PlayersWhoMissTheBestRanksCanTryAgainNextSeason) {
    auto& clock = Village.Environment->Clock;
    // This is the last second of winter. The clock must be set before the task starts, since the
    // task takes its season from the current date.
    clock.Advance(base::DateTime(2027, 2, 28, 23, 59, 59) - clock.UtcNow());
    auto& task = StartTask("GeneralTaskChallengeSeasonTopN", 1, R"({"PlaceStart":1,"PlaceEnd":10})");
    // The reference shows the task's live settings, so it follows the switch to the next season
    // below.
    const auto& season = task.ProgressSettings<ChallengeSeasonTaskProgress>();
    const auto finish = [&](int32_t year, ChallengeSeasonType type, int32_t place) {
        Village.ChallengeController->EventSeasonFinished.SafeInvoke(year, type, place);
    };
    EXPECT_EQ(season.SeasonType, ChallengeSeasonType::Winter);
    EXPECT_EQ(season.Year, 2026); // when this winter began
    // The task waits for winter, and the end of a different season is treated as an error instead
    // of being skipped.
    EXPECT_THROW(finish(2026, ChallengeSeasonType::Autumn, 5), base::Exception);
    // Place 11 is just outside 1 to 10, so the task moves on to spring even though the local clock
    // still shows winter.
    finish(2026, ChallengeSeasonType::Winter, 11); // the host's clock is ahead
    EXPECT_EQ(season.SeasonType, ChallengeSeasonType::Spring);
    EXPECT_FALSE(task.IsCompleted());
    // Place 10 completes the task, so PlaceEnd belongs to the range. Spring begins in 2027, hence
    // the new year.
    finish(2027, ChallengeSeasonType::Spring, 10);
    EXPECT_TRUE(task.IsCompleted());
}

}
