/*
 * Drives the task controller of a village through the life of its tasks: creation, progress,
 * reward, replacement and reloading. A test fills the balance through SetTasks and then calls
 * LoadVillage, whose event handlers play the host and answer the controller's requests at once.
 * Complete raises a score to the goal, and TakeTaskReward claims the reward and makes room for the
 * tasks that follow. Each LoadVillage destroys the previous village, so controller references
 * taken earlier must not be used after it.
 */
#include "village/tasks/TaskController.h"

#include "game/data/records/RewardContents.h"
#include "village/TestVillage.h"
#include "village/buildings/VillageController.h"
#include "village/heroes/Arsenal.h"
#include "village/items/InventoryJunk.h"
#include "village/session/SeasonControllers.h"
#include "village/tasks/Task.h"

namespace {

using namespace std::chrono_literals;
using testing::ElementsAre;
using testing::IsEmpty;
using ZR_Core::Managers::BalanceManager;

// Builds a task with goal 3 and a single reward of 10, which lands in silver since no resource
// type is set. The change runs last, so it can replace what is set here, rewards included.
BalanceRecord<TaskDesc> MakeTask(int32_t id, TaskType type, const std::function<void(TaskDesc&)>& change = {}) {
    TaskDesc desc(id, type);
    desc.GoalScore = 3;
    desc.RewardsWeight.Add({.Weight = 1, .Rewards = {RewardDesc(id, RewardType::ChangeResourceCount)}});
    static_cast<ChangeResourceCountRewardDesc&>(*desc.RewardsWeight[0].Rewards[0].BalanceDesc).ResourceCount = 10;
    if (change) change(desc);
    return ZR_Core::MakeRecord(std::move(desc));
}

/// The player hasn't chosen a name yet.
VillageSessionDesc MakeNamelessVillage() {
    VillageSessionDesc village = TestVillage::LoadStored();
    // With the free change still unused, a GeneralTaskChangeName task starts incomplete, and the
    // tests decide when it is completed.
    village.VillageDesc.FreeRenameCount = 1;
    return village;
}

/// Combines a village with its host, whose answers arrive immediately.
struct TaskControllerTest : testing::Test {
    const std::shared_ptr<TestEnvironment> Environment = TestVillage().Environment;
    std::optional<TestVillage> Village;
    BXList<std::string> Events;

    TaskControllerTest() {
        // Empty quality lists for level 1 mean no daily tasks, so the tests see just the tasks
        // they set. DailyTasksTest overrides this.
        Environment->ChangeBalance(&BalanceManager::GeneralSettings, [](auto& settings) {
            settings.DailyTaskQuality = settings.PremiumBattlePassTaskQuality = {{1, {}}};
        });
    }

    void SetTasks(const BXList<BalanceRecord<TaskDesc>>& tasks) {
        Environment->ChangeBalance(&BalanceManager::GeneralTaskDescs, [](auto& all) { all.Clear(); });
        Environment->ChangeBalance(&BalanceManager::NotificationTaskDescs, [](auto& all) { all.Clear(); });
        Environment->ChangeBalance(&BalanceManager::DailyTaskDescs, [](auto& all) {
            all.Clear();
            // Even a quality without tasks gets an empty entry, so that lookups by quality find
            // one.
            for (const auto quality : base::EnumValues<DailyTaskQualityType>()) all.Add(quality, {});
        });
        auto& balance = BalanceManager::Instance();
        for (const auto& task : tasks)
            if (IsDailyTask(task->TaskType()))
                balance.DailyTaskDescs[static_cast<const DailyTaskSettings&>(*task->AdditionalSettings).Quality].Add(
                    task->ID, task);
            else
                (IsNotificationTask(task->TaskType()) ? balance.NotificationTaskDescs : balance.GeneralTaskDescs)
                    .Add(task->ID, task);
    }
    TaskController& LoadVillage(const VillageSessionDesc& desc = MakeNamelessVillage()) {
        // Ends the old village before the new one starts. An argument such as Village->Save() is
        // evaluated before this line, while the old village still exists.
        Village.reset();
        Village.emplace(desc);
        TaskController& tasks = *Village->TaskController;
        // The controller asks for new tasks through events, and a request stays open until someone
        // calls back. These handlers answer within the same call, so tests needn't wait for the
        // host.
        tasks.EventCreateTask += [&](const TaskProgressDesc& progress) { tasks.CreateTask(progress); };
        tasks.EventDailyTasksUpdate += [&](const auto& removed, const auto& added, bool updateChangeCounter) {
            tasks.UpdateAllDailyTasks(removed, added, updateChangeCounter);
        };
        tasks.EventTaskRewardTaken +=
            [&](Tasks::Task& task, const auto&) { Events.Add("paid " + base::ToText(task.ID())); };
        // The first tick comes after the handlers are connected, so that requests made in it are
        // heard.
        Village->Tick();
        return tasks;
    }
    // 3 is the GoalScore set by MakeTask. The task must exist, because the result of the lookup is
    // used unchecked.
    static void Complete(TaskController& tasks, int32_t id) { tasks.GetTaskByID(id)->SetCurrentScore(3); }
};

TEST_F(TaskControllerTest, OneTaskLeadsToTheNext) {
    // RequiredTasks lists alternatives, and an alternative is met when all of its tasks are done.
    // Task 7 doesn't exist, so {1, 7} can't be met and task 2 opens through {1}; task 3, with {7}
    // alone, stays closed.
    SetTasks({MakeTask(1, TaskType::GeneralTaskChangeName),
              MakeTask(2, TaskType::GeneralTaskChangeName,
                       [](auto& desc) {
                           desc.RequiredTasks = {{1, 7}, {1}}; // both tasks, or only the first
                       }),
              MakeTask(3, TaskType::GeneralTaskChangeName, [](auto& desc) { desc.RequiredTasks = {{7}}; })});
    TaskController& tasks = LoadVillage();
    EXPECT_THAT(tasks.GeneralTasks().Keys(), ElementsAre(1));
    std::string error;
    EXPECT_FALSE(tasks.CanTakeTaskReward(1, error));
    EXPECT_EQ(error, "Task is not completed.");
    Complete(tasks, 1);
    EXPECT_TRUE(tasks.CanTakeTaskReward(1, error));
    tasks.TakeTaskReward(1);
    EXPECT_EQ(Village->VillageController->Silver(), 5010); // 10 more
    EXPECT_THAT(tasks.GeneralTasks().Keys(), ElementsAre(2));

    TaskController& reloaded = LoadVillage(Village->Save()); // a claimed reward stays claimed
    EXPECT_THAT(reloaded.GeneralTasks().Keys(), ElementsAre(2));
    EXPECT_TRUE(reloaded.IsGeneralTaskRewardTaken(1));
}

TEST_F(TaskControllerTest, StepsAddedLaterToCompletedChainsAreSkipped) {
    // The parameter is captured by copy because the returned function outlives this call.
    const auto after = [](int32_t required) { return [=](auto& desc) { desc.RequiredTasks = {{required}}; }; };
    const auto type = TaskType::GeneralTaskChangeName;
    SetTasks({MakeTask(1, type), MakeTask(4, type, after(1)), MakeTask(5, type, after(4))});
    TaskController& tasks = LoadVillage();
    const VillageSessionDesc beginner = Village->Save();
    for (const int32_t id : {1, 4}) {
        Complete(tasks, id);
        tasks.TakeTaskReward(id);
    }
    // Steps 2 and 3 are put between 1 and 4. The player who has finished 4 goes on with 5 and
    // isn't sent back, while the beginner, saved before the first claim, gets 2 after 1.
    SetTasks({MakeTask(1, type), MakeTask(2, type, after(1)), MakeTask(3, type, after(2)), MakeTask(4, type, after(3)),
              MakeTask(5, type, after(4))});
    EXPECT_THAT(LoadVillage(Village->Save()).GeneralTasks().Keys(), ElementsAre(5));
    TaskController& tasksOfBeginner = LoadVillage(beginner);
    Complete(tasksOfBeginner, 1);
    tasksOfBeginner.TakeTaskReward(1);
    EXPECT_THAT(tasksOfBeginner.GeneralTasks().Keys(), ElementsAre(2));
}

TEST_F(TaskControllerTest, RewardsForABuildingAreOnlyGivenOnceItIsOpen) {
    SetTasks({MakeTask(1, TaskType::GeneralTaskChangeName, [](auto& desc) {
        // As the results below show, material sacks depend on the smithy and rune sacks on the
        // shrine. A reward for a closed building is dropped, unless no reward would be left.
        desc.RewardsWeight[0].Rewards = {RewardDesc(2, RewardType::MaterialsSacks),
                                         RewardDesc(3, RewardType::RunesSacks)};
    })});
    const auto getRewardsWithout = [&](VillageBuildingType building) {
        VillageSessionDesc desc = MakeNamelessVillage();
        // Works only for a lesson that the stored village contains; a missing lesson isn't added.
        for (auto& lesson : desc.TutorialData)
            if (lesson.PackageID == BalanceManager::Instance().GetTutorialPackageIdForOpen(building))
                lesson.CurrentScreenID = 1; // not finished
        return LoadVillage(desc).GetTaskByID(1)->Rewards().ConvertAll([](const auto& reward) { return reward.Type(); });
    };
    EXPECT_THAT(getRewardsWithout(VillageBuildingType::Smithy), ElementsAre(RewardType::RunesSacks));
    EXPECT_THAT(getRewardsWithout(VillageBuildingType::Shrine), ElementsAre(RewardType::MaterialsSacks));
    SetTasks({MakeTask(1, TaskType::GeneralTaskChangeName, [](auto& desc) {
        desc.RewardsWeight[0].Rewards = {RewardDesc(2, RewardType::MaterialsSacks)};
    })});
    EXPECT_THAT(getRewardsWithout(VillageBuildingType::Smithy), ElementsAre(RewardType::MaterialsSacks))
        << "a task must have a reward";
}

TEST_F(TaskControllerTest, HiddenTasksArePaidImmediately) {
    SetTasks({MakeTask(1, TaskType::GeneralTaskChangeName, [](auto& desc) {
        static_cast<GeneralTaskSettings&>(*desc.AdditionalSettings).IsHidden = true;
    })});
    // Completing is enough: TakeTaskReward isn't called, yet the reward event arrives and the task
    // is gone.
    Complete(LoadVillage(), 1);
    EXPECT_THAT(Events, ElementsAre("paid 1"));
    EXPECT_THAT(Village->TaskController->GeneralTasks(), IsEmpty());
}

TEST_F(TaskControllerTest, ATaskCanEndWithoutTheHeroForItsReward) {
    SetTasks({MakeTask(1, TaskType::GeneralTaskChangeName, [](auto& desc) {
        // The list on the right copies the old Rewards[0] before the assignment replaces the
        // rewards, so the 10 silver follow the valor.
        desc.RewardsWeight[0].Rewards = {RewardDesc(2, RewardType::Valor), desc.RewardsWeight[0].Rewards[0]};
    })});
    TaskController& tasks = LoadVillage();
    // Without heroes nobody can receive the valor. The claim must still pay the silver and close
    // the task, or the player would be stuck with it.
    Village->VillageController->Arsenal().SyncCharacters({});
    const int32_t silver = Village->VillageController->Silver();
    Complete(tasks, 1);
    tasks.TakeTaskReward(1);
    EXPECT_EQ(Village->VillageController->Silver(), silver + 10);
    EXPECT_TRUE(tasks.IsGeneralTaskRewardTaken(1));
}

TEST_F(TaskControllerTest, ATaskWaitsForATutorialThatIsNewToThePlayer) {
    SetTasks({MakeTask(1, TaskType::NotificationTaskUpgradePlayer, [](auto& desc) {
        desc.RequiredTutorials = {999}; // not in the player's data yet
    })});
    EXPECT_THAT(LoadVillage().NotificationTask(), IsEmpty());
}

TEST_F(TaskControllerTest, RepeatableTasksHaveALimitPerPeriod) {
    for (const int32_t maximum : {0, 1, 2}) {
        SetTasks({MakeTask(1, TaskType::RepeatableTaskAdvertisementView, [maximum](auto& desc) {
            auto& settings = static_cast<RepeatableTaskSettings&>(*desc.AdditionalSettings);
            settings.Period = ChallengePeriodType::Day;
            settings.MaxCount = maximum;
            settings.Repeat = true;
        })});
        TaskController& tasks = LoadVillage();
        // Claims until the task is no longer offered, so a limit that doesn't hold would show up
        // as an endless loop instead of a wrong count.
        const auto claimAll = [&] {
            int32_t count = 0;
            for (; tasks.GeneralTasks().ContainsKey(1); ++count) {
                Complete(tasks, 1);
                tasks.TakeTaskReward(1);
            }
            return count;
        };
        EXPECT_EQ(claimAll(), maximum);
        // 23 hours later the limit still holds. At 23 + 2 = 25 hours a new period has begun and
        // the full number is back. With a maximum of 0 the task isn't offered in either.
        Village->AdvanceTime(23h);
        EXPECT_EQ(claimAll(), 0);
        Village->AdvanceTime(2h);
        EXPECT_EQ(claimAll(), maximum);
    }
}

TEST_F(TaskControllerTest, SurplusProgressCountsForTheNextTask) {
    const auto repeat = [](auto& desc) {
        static_cast<GeneralTaskSettings&>(*desc.AdditionalSettings).Repeat = true;
        // The function serves both tasks. The pointer is null for settings that have no period or
        // limit, which then keep just the Repeat flag.
        if (auto* limits = dynamic_cast<RepeatableTaskSettings*>(desc.AdditionalSettings.Get())) {
            limits->Period = ChallengePeriodType::Day;
            limits->MaxCount = 3;
        }
    };
    SetTasks({MakeTask(1, TaskType::RepeatableTaskAdvertisementView, repeat),
              MakeTask(2, TaskType::GeneralTaskPlayMoreBattles, repeat)});
    TaskController& tasks = LoadVillage();
    const auto play = [&] { Village->VillageController->AddPlayerStatistics(StatisticsActionType::TotalBattles, 1); };
    for (int i = 0; i < 7; ++i) {
        Village->AdvertisementViewed(0);
        play();
    }
    for (const int32_t id : {1, 2}) {
        // A claim takes away the goal of 3 and leaves the rest to the next round: 7, 4, 1. At 1
        // the goal isn't reached, so nothing is claimed.
        for (const int32_t left : {7, 4, 1}) {
            EXPECT_EQ(tasks.GetTaskByID(id)->CurrentScore(), left);
            if (left > 1) tasks.TakeTaskReward(id);
        }
    }
    play();
    // The remainder keeps growing: 1 left over plus 1 new battle.
    EXPECT_EQ(tasks.GetTaskByID(2)->CurrentScore(), 2);
}

TEST_F(TaskControllerTest, ATaskOfAFeastEndsWithItAndComesAgainEachYear) {
    const base::DateTime now = Environment->UtcNow();
    SetTasks({MakeTask(1, TaskType::TimeLimitedYule, [now](auto& desc) {
        auto& settings = static_cast<TimeLimitedTaskSettings&>(*desc.AdditionalSettings);
        settings.StartTime = now.AddHours(1);
        settings.FinishTime = now.AddHours(3);
    })});
    EXPECT_THAT(LoadVillage().GeneralTasks(), IsEmpty());
    Environment->Clock.Advance(2h);
    Complete(LoadVillage(), 1);
    Village->TaskController->TakeTaskReward(1);
    const VillageSessionDesc stored = Village->Save();
    EXPECT_THAT(LoadVillage(stored).GeneralTasks(), IsEmpty()) << "the player has finished the task";
    // The clock stands at 2 h, so this leads to a year minus 22 h, before the next start at a year
    // plus 1 h. Another 24 h lead into the feast, and the last 2 h past its end at a year plus 3
    // h. Subtracting the dates gives the right length for leap years too.
    Environment->Clock.Advance(now.AddYears(1) - now - 24h);
    EXPECT_THAT(LoadVillage(stored).GeneralTasks(), IsEmpty()) << "the next feast starts later";
    Environment->Clock.Advance(24h);
    EXPECT_THAT(LoadVillage(Village->Save()).GeneralTasks().Keys(), ElementsAre(1));
    Environment->Clock.Advance(2h);
    // Clock.Advance only moves the time; the running village notices the end when it is advanced
    // itself.
    Village->AdvanceTime(1s);
    EXPECT_THAT(Village->TaskController->GeneralTasks(), IsEmpty());
}

/// Covers players who log in only for the feasts, and players who stay online from one feast to the next.
TEST_F(TaskControllerTest, ProgressOfOneFeastDoesNotCountForTheNext) {
    const auto feast = [&](int32_t id, int32_t repeatDays, base::TimeSpan length) {
        return MakeTask(id, TaskType::TimeLimitedYule, [&](auto& desc) {
            auto& settings = static_cast<TimeLimitedTaskSettings&>(*desc.AdditionalSettings);
            settings.StartTime = Environment->UtcNow().AddHours(-1);
            settings.FinishTime = settings.StartTime + length;
            settings.RepeatDays = repeatDays; // 0: each year
        });
    };
    for (const auto& [days, untilNextFeast] : {std::pair(0, 365 * 24h), {28, 28 * 24h}}) {
        // Task 3 lasts 28 days and repeats after 28, so one feast passes straight into the next. A
        // year later, 365 = 13 * 28 + 1 days, it is in a new round as well.
        SetTasks({feast(1, days, 48h), feast(2, days, 48h), feast(3, 28, 28 * 24h)});
        TaskController& tasks = LoadVillage();
        Complete(tasks, 1);
        tasks.TakeTaskReward(1);
        tasks.GetTaskByID(2)->SetCurrentScore(2);
        // Task 1 is claimed and task 2 stands at 2 of 3. This state serves the player who logs in
        // again at the next feast.
        const VillageSessionDesc stored = Village->Save();
        EXPECT_THAT(LoadVillage(stored).GeneralTasks().Keys(), ElementsAre(2, 3));
        EXPECT_EQ(Village->TaskController->GeneralTasks()[2]->CurrentScore(), 2);

        Complete(*Village->TaskController, 3);
        Village->TaskController->TakeTaskReward(3);
        Village->AdvanceTime(untilNextFeast);
        Village->Tick();
        // Tasks that come again may be listed in another order than before, so just the set of IDs
        // is compared.
        EXPECT_THAT(Village->TaskController->GeneralTasks().Keys(), testing::UnorderedElementsAre(1, 2, 3));
        EXPECT_THAT(LoadVillage(stored).GeneralTasks().Keys(), testing::UnorderedElementsAre(1, 2, 3));
        // The 2 points of the previous feast must be gone, checked here on the village loaded from
        // the old state.
        EXPECT_EQ(Village->TaskController->GeneralTasks()[2]->CurrentScore(), 0);
    }
}

TEST_F(TaskControllerTest, TasksWithoutABalanceEntryAreKept) {
    SetTasks({MakeTask(1, TaskType::GeneralTaskChangeName)});
    Complete(LoadVillage(), 1);
    // The task is complete but unclaimed. Its score of 3 has to survive a load and a save made
    // while the balance doesn't know the task.
    const VillageSessionDesc stored = Village->Save();
    SetTasks({});
    LoadVillage(stored);
    EXPECT_THAT(Village->TaskController->GeneralTasks(), IsEmpty());
    SetTasks({MakeTask(1, TaskType::GeneralTaskChangeName)});
    EXPECT_EQ(LoadVillage(Village->Save()).GeneralTasks()[1]->CurrentScore(), 3);
}

/// Two tasks a day, three from level 2 on, and always one more, whose reward requires the battle pass.
struct DailyTasksTest : TaskControllerTest {
    DailyTasksTest() {
        BXList<BalanceRecord<TaskDesc>> tasks;
        // Eight tasks leave enough choice: with 3 in use, 5 others remain for the next day or for
        // an exchange.
        for (int32_t id = 1; id <= 8; ++id) tasks.Add(MakeTask(id, TaskType::DailyTaskKills));
        SetTasks(tasks);
        Environment->ChangeBalance(&BalanceManager::GeneralSettings, [](auto& settings) {
            using enum DailyTaskQualityType;
            // The key is the player's level, and the length of the list is the number of tasks.
            // Level 1 gives 2 + 1 = 3 with the battle pass task, level 2 gives 3 + 1 = 4.
            settings.DailyTaskQuality = {{1, {Easy, Easy}}, {2, {Easy, Easy, Easy}}};
            settings.PremiumBattlePassTaskQuality = {{1, {Easy}}};
            settings.CountChangeDailyTask = 2;
            settings.DailyTaskTimeToExecute = 120; // minutes after midnight
        });
    }
};

TEST_F(DailyTasksTest, ANewDayBringsOtherTasks) {
    TaskController& tasks = LoadVillage();
    const BXList<int32_t> firstTasks = tasks.DailyTasks().Keys();
    EXPECT_EQ(firstTasks.size(), 3);
    EXPECT_EQ(tasks.CurrentCountChangeDailyTask(), 2);
    EXPECT_EQ(tasks.DailyTasksFinishTime().TimeOfDay(), base::TimeSpan(2h));
    // A full day passes 02:00 once, whatever the time of the start, so the tasks must have
    // changed.
    Village->AdvanceTime(24h);
    EXPECT_EQ(tasks.DailyTasks().size(), 3);
    for (const int32_t id : firstTasks) EXPECT_FALSE(tasks.DailyTasks().ContainsKey(id));
}

TEST_F(DailyTasksTest, AHigherLevelAddsATask) {
    TaskController& tasks = LoadVillage();
    const BXList<int32_t> firstTasks = tasks.DailyTasks().Keys();
    // These points raise the player to level 2. The added task must not disturb the ones already
    // running.
    Village->VillageController->AddBattlePoints(200);
    Village->Tick();
    EXPECT_EQ(tasks.DailyTasks().size(), 4);
    for (const int32_t id : firstTasks) EXPECT_TRUE(tasks.DailyTasks().ContainsKey(id));
}

TEST_F(DailyTasksTest, ATaskCanBeExchanged) {
    TaskController& tasks = LoadVillage();
    const int32_t id = tasks.DailyTasks().Keys()[0];
    ASSERT_TRUE(tasks.CanChangeDailyTask(id));
    // The replacement is chosen first and then swapped in, which uses up one of the 2 changes.
    tasks.ChangeDailyTask(id, tasks.CreateDailyTaskForChange(id));
    EXPECT_FALSE(tasks.DailyTasks().ContainsKey(id));
    EXPECT_EQ(tasks.CurrentCountChangeDailyTask(), 1);
    const int32_t completedTask = tasks.DailyTasks().Keys()[0];
    Complete(tasks, completedTask);
    // One change is left, so the refusal comes from the task being complete.
    EXPECT_FALSE(tasks.CanChangeDailyTask(completedTask));
}

TEST_F(DailyTasksTest, ARewardIsGivenOnce) {
    TaskController& tasks = LoadVillage();
    const int32_t id = tasks.DailyTasks().Keys()[0];
    Complete(tasks, id);
    tasks.TakeTaskReward(id);
    // The claimed task is still listed, so a repeated claim finds it and must pay nothing.
    tasks.TakeTaskReward(id);
    EXPECT_EQ(Village->VillageController->Silver(), 5010); // 10 more, not 20
    EXPECT_TRUE(tasks.DailyTasks().ContainsKey(id));       // until the next day

    Village->BattlePassController().SetPremium(); // finished tasks are now replaced immediately
    const int32_t nextTask = tasks.DailyTasks().Keys()[1];
    Complete(tasks, nextTask);
    tasks.TakeTaskReward(nextTask);
    EXPECT_FALSE(tasks.DailyTasks().ContainsKey(nextTask));
    // The count stays at 3, so another task has taken the place of the claimed one.
    EXPECT_EQ(tasks.DailyTasks().size(), 3);
}

}
