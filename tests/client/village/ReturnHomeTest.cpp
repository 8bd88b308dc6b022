#include "client/village/ScreenActions.h"
#include "client/village/VillageControllerClient.h"
#include "client/village/VillageUiTest.h"
#include "client/village/actions/TaskActions.h"
#include "game/balance/BalanceManager.h"
#include "screens/results/BattleResultsCharacter.h"
#include "village/TestBattle.h"
#include "village/heroes/Arsenal.h"
#include "village/session/RaidController.h"
#include "village/tasks/Task.h"
#include "village/tasks/TaskController.h"

namespace {

using ZR_Core::TaskType;

/// Client and host update tasks and rewards independently. If they disagree, claiming a reward disconnects the player.
struct ReturnHomeTest : VillageUiTest {
    ReturnHomeTest() { AnswerAllBoards(); }
    void FinishBattle(bool isWon) {
        Servers->Realm->Villages->ApplyAction({PlayerSession().AccountID, TestBattle(isWon).End});
        RunUntil([] { return !PlayerBattleResults().empty(); });
        AnswerAllBoards();
    }
    /// The host keeps the result until the next login.
    void FinishBattleWhileAway(const TestBattle& battle) {
        Servers->Realm->OnlinePlayers->Remove(PlayerSession().AccountID);
        Servers->Realm->Villages->ApplyAction({PlayerSession().AccountID, battle.End});
    }
    /// Gives the player a daily task of this type in addition to the others, and returns its ID. Replaces such a task
    /// that they already have, because its reward may need the battle pass.
    int32_t AddDailyTask(TaskType type) {
        return AccessHostVillage([type](GameServers::HostVillage& village) {
            TaskController& tasks = *village.TaskController;
            for (const auto& [quality, descs] : Balance().DailyTaskDescs)
                for (const auto& [id, desc] : descs) {
                    if (desc->TaskType() != type) continue;
                    const auto previous = tasks.DailyTasks().ContainsKey(id) ? BXList<int32_t>{id} : BXList<int32_t>();
                    tasks.EventDailyTasksUpdate.SafeInvoke(previous, {tasks.CreateProgress(*desc, /*premium*/ false)},
                                                           /*updateChangeCounter*/ false);
                    return id;
                }
            throw base::Exception("The balance has no tasks of this type.");
        });
    }
};

TEST_F(ReturnHomeTest, ADefeatTakesNoRewardAway) {
    const int32_t id = AddDailyTask(TaskType::DailyTaskWinsBattlesConsecutive);
    RunUntil([=] { return PlayerTasks().DailyTasks().ContainsKey(id); });
    for (int32_t wins = PlayerTasks().GetTaskByID(id)->GoalScore(); wins > 0; --wins) FinishBattle(/*isWon*/ true);
    FinishBattle(/*isWon*/ false);
    PlayerActions::TakeTaskReward(id);
    EXPECT_TRUE(PlayerTasks().GetTaskByID(id)->IsRewardTaken());
    ExpectEqualVillages();
}

TEST_F(ReturnHomeTest, ADayCountsEvenIfAnEarlierRewardStillWaits) {
    const auto findReached = [] {
        BXList<int32_t> days;
        for (const auto& [id, task] : PlayerTasks().GeneralTasks())
            if (task->TaskType() == TaskType::GeneralTaskComeIntoGame && task->IsCompleted())
                days.Add(task->GoalScore());
        return days;
    };
    for (int32_t day = 2; day <= 3; ++day) {
        SkipOfflineTime(std::chrono::days(1));
        AnswerAllBoards();
    }
    EXPECT_THAT(findReached(), testing::ElementsAre(2, 3));
    for (const int32_t id : PlayerTasks().GeneralTasks().Keys()) PlayerActions::TakeTaskReward(id);
    EXPECT_THAT(findReached(), testing::IsEmpty());
    AnswerAllBoards();
    ExpectEqualVillages();
}

/// The second battle ends before the player has seen the results of the first.
TEST_F(ReturnHomeTest, EachResultShowsTheProgressOfItsBattle) {
    const CharacterDesc& hero = *Village().Arsenal().DrakkarCharacters().begin()->Value;
    const int32_t level = hero.Level(),
                  valor = Balance().GetCharacterValorByLevel(level + 1) - Balance().GetCharacterValorByLevel(level);
    for (int32_t battles = 0; battles < 2; ++battles) {
        TestBattle battle(/*isWon*/ true);
        battle.Reward().CharactersValor.Add(hero.DBID, {valor, 0});
        FinishBattleWhileAway(battle);
    }
    Restart();
    for (const int32_t shownLevel : {level, level + 1}) {
        while (ShownScreen() != "BattleResultsPanel") {
            ASSERT_TRUE(AnswerNextBoard());
            WaitUntilStable();
        }
        const auto card = GetFrontPanel()->GetObject().GetInChildren<BattleResultsCharacter>();
        EXPECT_EQ(card->GetObject().Find("current/number")->Get<ZRText>()->Text(), base::ToText(shownLevel));
        AnswerNextBoard();
        WaitUntilStable();
    }
    AnswerAllBoards();
    ExpectEqualVillages();
}

TEST_F(ReturnHomeTest, TheBlessingWaitsForANewBattle) {
    FinishBattleWhileAway(TestBattle(/*isWon*/ true));
    SkipOfflineTime(std::chrono::days(8));
    EXPECT_THAT(AnswerAllBoards(), testing::Contains("BattleResultsPanel"));
    EXPECT_FALSE(Village().IsPremiumAccount());
    ExpectEqualVillages();
    FinishBattle(/*isWon*/ true);
    EXPECT_TRUE(Village().IsPremiumAccount());
    ExpectEqualVillages();
}

/// The host already knows the result when it gets the player's messages.
TEST_F(ReturnHomeTest, TasksAndRaidsCanBeChangedWhenABattleEnds) {
    const int32_t id = AddDailyTask(TaskType::DailyTaskPlayBattles);
    RunUntil([=] { return PlayerTasks().DailyTasks().ContainsKey(id); });
    for (int32_t battles = PlayerTasks().GetTaskByID(id)->GoalScore() - 1; battles > 0; --battles)
        FinishBattle(/*isWon*/ true);
    Servers->Realm->Villages->ApplyAction({PlayerSession().AccountID, TestBattle(/*isWon*/ true).End});
    AccessHostVillage([](GameServers::HostVillage& village) { village.SendRaids(); }); // as after a won raid
    const int32_t raid = Balance().RaidDescs.Keys()[1];
    PlayerActions::ChangeDailyTask(id);
    PlayerActions::SetCurrentRaidProgress(raid);
    RunUntil([=] { return PlayerTasks().GetTaskByID(id)->IsCompleted(); });
    AnswerAllBoards();
    ExpectEqualVillages();
    EXPECT_EQ(PlayerSession().RaidController->ProgressDesc.CurrentRaidProgressDescID, raid);
    const int32_t next =
        PlayerTasks().DailyTasks().FindValue([](const auto& task) { return !task.Value->IsCompleted(); })->ID();
    PlayerActions::ChangeDailyTask(next);
    RunUntil([=] { return !PlayerTasks().DailyTasks().ContainsKey(next); });
}

/// The host keeps the tasks of past events until it has applied the battle. Meanwhile, the next event has begun.
TEST_F(ReturnHomeTest, TheTasksOfTheNextEventReplaceThoseOfTheLast) {
    FinishBattleWhileAway(TestBattle(/*isWon*/ true));
    SkipOfflineTime(std::chrono::days(40));
    AnswerAllBoards();
    ExpectEqualVillages();
}

}
