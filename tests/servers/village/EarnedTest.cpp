/*
 * Checks on running test servers that rewards, work and season progress outlast the end of a day
 * or season and a wrong clock, and that nothing is paid twice. Most tests change Ann's village on
 * the host through ChangeVillage, move the time, and log in again to see what has become of it.
 * Rewards that were left unclaimed come back as bonuses, which the client accepts by their ids.
 * The order of change, time step and login matters, because it decides in which day or season the
 * host handles an event.
 */
#include "game/balance/BalanceManager.h"
#include "game/data/records/RewardContents.h"
#include "protocol/metagame/RewardCommands.h"
#include "protocol/metagame/SeasonCommands.h"
#include "protocol/metagame/SquadCommands.h"
#include "servers/village/HostClient.h"
#include "servers/village/Transactions.h"
#include "village/TestBattle.h"
#include "village/buildings/SmallBuildings.h"
#include "village/buildings/Smithy.h"
#include "village/buildings/UpgradeProcess.h"
#include "village/buildings/Videzevud.h"
#include "village/buildings/VillageController.h"
#include "village/cards/CardsControllerBase.h"
#include "village/heroes/Arsenal.h"
#include "village/session/GameTime.h"
#include "village/tasks/Task.h"
#include "village/tasks/TaskController.h"
#include "village/trade/AdsController.h"

#include <gmock/gmock.h>

// Everything that a player has earned is paid exactly once.

namespace GameServers::test {
namespace {

using namespace std::chrono_literals;
using namespace ZR_MultiplayerCore;
using ZR_Core::Managers::BalanceManager;

struct EarnedTest : testing::Test, TestServers {
    const Accounts::Login Ann = AddPlayer("Ann");

    // Returns what the action returns, so that a test can carry expected values out of the host's
    // village.
    template <class F> auto ChangeVillage(F action) const {
        return Servers->Realm->Villages->Modify(Ann.Info.ID, action);
    }
    // Each call renews Ann's login and opens a new connection. Some tests drop the result, because
    // only the login itself matters to them.
    ServerConnection EnterVillage() { return ServerConnection(*this, Servers->Accounts->Renew(Ann.Info.ID)); }
    static void AcceptBonuses(ServerConnection& connection, const BXList<BonusTransmitterDesc>& bonuses) {
        connection.Send<CmdAcceptBonusesDesc>([&](auto& request) {
            for (const auto& bonus : bonuses) request.Bonuses.Add(bonus.ID);
        });
        // The check has to wait for this, since a refused request shows itself as a closed
        // connection with a reason.
        connection.Sync();
        EXPECT_TRUE(connection.IsOpen()) << *connection.DisconnectReason;
    }
};

// ---- A full arsenal

TEST_F(EarnedTest, AHeroWithoutAFreeSlotCanBeExchanged) {
    ChangeVillage([](HostVillage& village) {
        const auto& owner = *village.VillageController;
        const auto addHero = [&] {
            owner.EventAddCharacter.SafeInvoke(CharacterType::Swordsman, /*level*/ 1, /*hasBestLuck*/ false, {}, {});
        };
        while (owner.Arsenal().HasEmptySlot()) addHero();
        // No slot is free any more, so this hero takes the arsenal over its limit.
        addHero();
    });
    ServerConnection connection = EnterVillage();
    connection.IgnoreOtherMessages();
    BXList<int32_t> aboard, ashore;
    for (const auto& hero : connection.Village->Characters) (hero.OnDrakkar ? aboard : ashore).Add(hero.DBID);
    // Tells whether the host has accepted the move. A refusal closes the connection, so the move
    // that is expected to fail must come last.
    const auto move = [&](const BXList<int32_t>& toDrakkar, const BXList<int32_t>& fromDrakkar) {
        connection.Send<CmdMoveCharactersDesc>([&](auto& request) {
            request.CharactersToDrakkar = toDrakkar;
            request.CharactersFromDrakkar = fromDrakkar;
        });
        connection.Sync();
        return connection.IsOpen();
    };
    // One hero boards while another leaves the ship, so the number ashore stays the same. The next
    // move would only raise it.
    EXPECT_TRUE(move({ashore.Last()}, {aboard[0]})) << *connection.DisconnectReason;
    EXPECT_FALSE(move({}, {aboard[1]})) << "too many heroes are ashore already";
}

// ---- The end of a season

/// Claiming rewards in the new season doesn't delete the unclaimed rewards of the previous one.
TEST_F(EarnedTest, ClaimingARewardKeepsThoseOfThePreviousSeason) {
    ChangeVillage([](HostVillage& village) {
        village.VillageController->AddPlayerStatistics(StatisticsActionType::TotalBattles, 1000);
        village.LeagueController().SetTrophies(3000);
    });
    // No month is longer than 31 days, so a new season has begun whatever the date was.
    AdvanceTime(31 * 24h);
    ServerConnection connection = EnterVillage();
    connection.IgnoreOtherMessages();
    const BXList<BonusTransmitterDesc> unclaimedBonuses = connection.Village->Bonuses;
    EXPECT_GT(unclaimedBonuses.Count(), 5);
    ChangeVillage([&](HostVillage& village) {
        // The host's league only tells which rewards can be taken now. The claims themselves go
        // through the connection, as a player's would.
        const HostLeague& league = *village.Season->League;
        for (const auto& leagueRewards : league.ForClient().LeagueRewards)
            for (int32_t i = 0; i < leagueRewards.Rewards.Count(); ++i)
                if (league.CanTakeReward(leagueRewards.LeagueNumber, i) == LeagueError::NoError)
                    connection.Send<CmdTakeLeagueRewardDesc>([&](auto& request) {
                        request.LeagueNumber = leagueRewards.LeagueNumber;
                        request.RewardIndex = i;
                        request.RewardActivateDesc = RewardActivateDesc(leagueRewards.Rewards[i].Reward->Type());
                    });
    });
    connection.Sync();
    // Claims of the new season must neither remove nor add a bonus. Accepting the list received
    // before them then shows that its ids are still valid.
    EXPECT_EQ(GetVillage(Ann).Bonuses.Count(), unclaimedBonuses.Count());
    AcceptBonuses(connection, unclaimedBonuses);
}

// ---- Unclaimed rewards

using SilverAndGold = std::pair<int32_t, int32_t>;
// Works for rewards and bonuses alike, as both have a BalanceDesc. Rewards other than resources
// are skipped, and each resource that isn't silver is added to the second number: 100 silver and 5
// gold give {100, 5}.
template <class Reward> SilverAndGold SumMoney(const BXList<Reward>& rewards) {
    SilverAndGold sum;
    for (const Reward& reward : rewards)
        if (const auto* money = dynamic_cast<const ChangeResourceCountRewardDesc*>(reward.BalanceDesc.Get()))
            (money->ResourceType == ResourceType::Silver ? sum.first : sum.second) += money->ResourceCount;
    return sum;
}

// Returns the money that the host owes for the chests. Chests that are still locked or already
// opened add nothing.
BXList<RewardDesc> EarnChests(HostVillage& village) {
    Videzevud& offerings = village.VillageController->Videzevud();
    offerings.AddChestOpenPoints(3); // unlocks two of the three chests
    BXList<RewardDesc> rewards;
    for (const VidezevudChest& chest : offerings.AllChests())
        if (IsClosed(chest)) { // unlocked, but not opened yet
            rewards.Add(MoneyReward(ResourceType::Silver, chest.Silver));
            rewards.Add(MoneyReward(ResourceType::Premium, chest.Gold));
        }
    return rewards;
}
BXList<RewardDesc> CompleteDailyTasks(HostVillage& village) {
    const TaskController& tasks = *village.TaskController;
    CompleteTasks(village, tasks.DailyTasks());
    BXList<RewardDesc> rewards;
    std::string error;
    // Tasks whose reward the player can't take are left out, so they don't raise the expected sum.
    // The error text is only there for the call.
    for (const auto& [id, task] : tasks.DailyTasks())
        if (tasks.CanTakeTaskReward(id, error)) rewards.AddRange(task->Rewards());
    return rewards;
}
BXList<RewardDesc> CompletePremiumDailyTasks(HostVillage& village) {
    // This comes first, so that the tasks are completed and their rewards checked for a premium
    // player.
    village.Season->BattlePass->SetPremium();
    return CompleteDailyTasks(village);
}
/// Completing the first event also completes the second one, which ends later.
BXList<RewardDesc> CompleteTimedEvents(HostVillage& village) {
    TaskController& tasks = *village.TaskController;
    Tasks::Task &kills = *tasks.GeneralTasks()[1302], &completeOthers = *tasks.GeneralTasks()[1305];
    // Leaves one point to earn: with a goal of 5, the score is 4 until the other event is
    // completed. This must happen before that completion, or it would overwrite the point gained
    // from it.
    completeOthers.SetCurrentScore(completeOthers.GoalScore() - 1);
    kills.SetCurrentScore(kills.GoalScore());
    BXList<RewardDesc> rewards = kills.Rewards();
    rewards.AddRange(completeOthers.Rewards());
    return rewards;
}
BXList<RewardDesc> FillSeasonCache(HostVillage& village) {
    BattlePassDesc& pass = village.Season->BattlePass->Desc;
    pass.PrevSeasonCache = 70;
    // Takes the resource type from the pass, so the expected reward has the same type as the
    // stash.
    return {MoneyReward(pass.PrevSeasonCacheResourceType, 70)};
}
BXList<RewardDesc> WatchAdvert(HostVillage& village) {
    // Renewed first, so that the streak starts from fresh adverts. The streak of 1 belongs to the
    // first entry, which has index 0.
    RenewAdverts(village);
    village.AdsController->WatchAdStreak(1);
    return village.AdsController->Desc().StreakAds[0]->Rewards;
}

// One case of UnclaimedRewardTest. EarnRewards changes the village and returns the rewards that
// must later arrive as bonuses.
struct EarnedReward {
    const char* Name; ///< part of the bonus's comment
    // Time between earning and the next login, long enough for the chest, task, event or season to
    // end unclaimed.
    int32_t DaysAway;
    BXList<RewardDesc> (*EarnRewards)(HostVillage& village);
};
struct UnclaimedRewardTest : EarnedTest, testing::WithParamInterface<EarnedReward> {};

TEST_P(UnclaimedRewardTest, WaitsForThePlayerWhoHasEarnedIt) {
    const auto& [name, days, earn] = GetParam();
    const SilverAndGold earned = SumMoney(ChangeVillage(earn));
    // SumMoney ignores other rewards, so without money the comparison below would prove nothing.
    if (earned == SilverAndGold()) GTEST_SKIP() << "today's tasks have other rewards than money";
    AdvanceTime(days * 24h);
    ServerConnection connection = EnterVillage();
    connection.IgnoreOtherMessages();
    const auto bonuses = connection.Village->Bonuses;
    // Other bonuses may have arrived in the meantime, so only those of the tested kind are added
    // up.
    EXPECT_EQ(SumMoney(bonuses.FindAll([&](auto& bonus) { return bonus.Comment.find(name) != std::string::npos; })),
              earned);
    AcceptBonuses(connection, bonuses);
    // All bonuses have been accepted, so a second login must not bring any of them back.
    EXPECT_THAT(EnterVillage().Village->Bonuses, testing::IsEmpty());
}
// Premium tasks wait for 31 days instead of 1, because they don't end with the day. The stash
// needs the same time to get past the end of its season.
INSTANTIATE_TEST_SUITE_P(AfterItsEnd, UnclaimedRewardTest,
                         testing::Values(EarnedReward{"Chest", 2, EarnChests}, EarnedReward{"Advert", 1, WatchAdvert},
                                         EarnedReward{"Task", 1, CompleteDailyTasks},
                                         EarnedReward{"Task", 14, CompleteTimedEvents},
                                         EarnedReward{"Task", 31, CompletePremiumDailyTasks},
                                         EarnedReward{"stash", 31, FillSeasonCache}));

/// Ann claims her rewards a moment before the season ends, and the host receives the request a moment later. Bob leaves
/// everything to the host.
TEST_F(EarnedTest, RewardsClaimedAtTheLastMomentArePaidOnce) {
    const auto bob = AddPlayer("Bob");
    // Stops 2 seconds before the season ends. The 4 seconds added after the login then lead to 2
    // seconds after its end.
    AdvanceTime(ChangeVillage([](HostVillage& village) { return village.Season->End(); }) - GameTime() - 2s);
    for (const int32_t player : {Ann.Info.ID, bob.Info.ID})
        Servers->Realm->Villages->Modify(player, [](HostVillage& village) {
            EarnChests(village);
            BattlePassDesc& pass = village.Season->BattlePass->Desc;
            // Gives both players the same ten unlocked levels with no reward claimed, so their
            // silver can be compared at the end.
            pass.LastOpenLevel = pass.LastUnlockedLevel = 10;
        });
    // Must be read before the time moves on, because the claims below belong to the old season.
    // Months count from 1, the list of seasons from 0.
    const int32_t season = GameTime().Month();
    ServerConnection connection = EnterVillage();
    TestVillage copy(*connection.Village, base::Make<CardsControllerBase>());
    const BareClient client(*this, connection, copy);
    AdvanceTime(4s);
    // Lets the host end the season and send its bonuses before the late claims arrive. Their
    // number is the starting point for the comparison below.
    Servers->Realm->Tick();
    connection.Sync();
    const int32_t bonusCount = copy.ReceivedBonuses.Count();
    const auto takeLevel = [&](int32_t level) {
        return connection.SendRequest<CmdTakeBattlePassRewardDesc>([&](auto& request) {
            const auto& levels = BalanceManager::Instance().BattlePass->Seasons[season - 1].Levels;
            request.Level = level;
            request.RewardActivateDesc = RewardActivateDesc(levels[level - 1].FreeReward.Type());
        });
    };
    EXPECT_TRUE(
        connection.SendRequest<CmdCollectVidezevudOfferingsDesc>([](auto& request) { request.ChestLevel = 0; }));
    EXPECT_TRUE(takeLevel(1));
    connection.Sync();
    // With 12 bonuses before the claims, at most 10 may be left: the claimed chest and level must
    // no longer wait as bonuses.
    EXPECT_LT(copy.ReceivedBonuses.Count(), bonusCount - 1); // at least one bonus less for each of the two rewards
    AcceptBonuses(connection, copy.ReceivedBonuses.Values());
    // Ann has already received this level as a bonus, so claiming it as well would pay it twice.
    EXPECT_FALSE(takeLevel(2)) << "the reward has already been claimed";

    ServerConnection bobs(*this, Servers->Accounts->Renew(bob.Info.ID));
    bobs.IgnoreOtherMessages();
    AcceptBonuses(bobs, bobs.Village->Bonuses);
    // Ann got her rewards partly by claims and partly as bonuses, Bob only as bonuses. A reward
    // paid twice or lost on one of the ways would make their silver differ.
    EXPECT_EQ(GetVillage(bob).VillageDesc.Silver, GetVillage(Ann).VillageDesc.Silver);
}

/// Jarl's way, the premium part of the season pass, has tasks of its own. The client shows them until the day ends.
TEST_F(EarnedTest, TheEndOfJarlsWayChangesNoTask) {
    // Pairs each id with its premium flag, so the comparison notices a replaced task as well as
    // one that has lost its premium status.
    const auto getTasks = [](HostVillage& village) {
        return village.TaskController->DailyTasks().Values().ConvertAll(
            [](const auto& task) { return std::pair(task->ID(), task->Progress.Premium); });
    };
    const auto previousTasks = ChangeVillage([&](HostVillage& village) {
        CompletePremiumDailyTasks(village);
        // Puts the end of the day 2 hours after the end of the season. The first look comes 1 hour
        // after the season's end, when the tasks must still be there, and the second at 3 hours,
        // when the day is over too.
        village.VillageController->DailyTasksFinishTime = village.Season->End() + 2h;
        return getTasks(village);
    });
    AdvanceTime(ChangeVillage([](HostVillage& village) { return village.Season->End(); }) - GameTime() + 1h);
    const auto isForTask = [](const auto& bonus) { return bonus.Comment.starts_with("Task"); };
    EXPECT_EQ(ChangeVillage(getTasks), previousTasks);
    EXPECT_FALSE(GetVillage(Ann).Bonuses.Exists(isForTask));
    AdvanceTime(2h);
    EXPECT_TRUE(GetVillage(Ann).Bonuses.Exists(isForTask));
}

/// Ann completes a task with her last battle of the day, and sees the result on the next day.
TEST_F(EarnedTest, ABattleCountsForTheTasksOfItsDay) {
    const int32_t completedTask = ChangeVillage([](HostVillage& village) {
        TaskController& tasks = *village.TaskController;
        // Prepares a task of playing battles, whatever tasks the day has brought. If several
        // descriptions have this type, the last one is used.
        TaskProgressDesc progress;
        for (const auto& [quality, descs] : BalanceManager::Instance().DailyTaskDescs)
            for (const auto& [id, desc] : descs)
                if (desc->TaskType() == ZR_Core::TaskType::DailyTaskPlayBattles) progress.DescID = id;
        progress.SetTaskType(ZR_Core::TaskType::DailyTaskPlayBattles);
        progress.AdditionalSettings = Tasks::Task::GenerateProgressDesc(progress.TaskType(), village);
        tasks.UpdateAllDailyTasks(tasks.DailyTasks().Keys(), {progress}, /*updateChangeCounter*/ false);
        Tasks::Task& task = *tasks.DailyTasks().begin()->Value;
        // Lowers the score from which the task counts, as if all battles but one had been played.
        // With a goal of 5 it drops by 4, so the next battle completes the task. The cast throws
        // if the task has another kind of progress.
        dynamic_cast<DailyTaskProgress&>(*task.Progress.AdditionalSettings).LastStatisticScore -= task.GoalScore() - 1;
        return task.ID();
    });
    // The battle is applied before the day changes and while Ann is offline, so the host alone has
    // to credit it to the old task.
    Servers->Realm->Villages->ApplyAction({Ann.Info.ID, TestBattle(/*isWon*/ true).End});
    AdvanceTime(24h);
    // Both are filled in the callback, as they need the village that arrives with the login. They
    // are declared before the connection and therefore outlive it.
    std::optional<TestVillage> copy;
    std::optional<BareClient> client;
    ServerConnection connection(*this, Servers->Accounts->Renew(Ann.Info.ID), [&](ServerConnection& entered) {
        copy.emplace(*entered.Village, base::Make<CardsControllerBase>());
        client.emplace(*this, entered, *copy);
    });
    connection.Sync();
    const std::string reward = base::Format("Task {0}", completedTask);
    EXPECT_TRUE(copy->ReceivedBonuses.Values().Exists([&](const auto& bonus) { return bonus.Comment == reward; }));
    // The client's copy must have followed the host to the tasks of the new day, not just received
    // the bonus.
    EXPECT_EQ(copy->TaskController->DailyTasks().Keys(),
              ChangeVillage([](HostVillage& village) { return village.TaskController->DailyTasks().Keys(); }));
    EXPECT_GT(copy->TaskController->DailyTasksFinishTime(), GameTime()) << "the tasks of the new day have arrived";
}

// ---- A ship that was upgraded during the battle

TEST_F(EarnedTest, AHeroKeepsTheValorThatTheirNewShipAllows) {
    const auto& balance = BalanceManager::Instance();
    // The hero can still earn `missingValor` when the battle's reward arrives.
    const auto applyBattle = [&](int32_t missingValor) {
        return ChangeVillage([&](HostVillage& village) {
            const auto hero = village.VillageController->Arsenal().DrakkarCharacters().begin()->Value;
            const int32_t level = village.VillageController->Drakkar().Level();
            const int32_t maximum = balance.GetCharacterMaxValorByDrakar(level);
            // The amount can be negative: the previous call has left the hero at the maximum, so a
            // missing valor of 60 takes 60 away.
            village.VillageController->Arsenal().AddValor(hero->DBID, maximum - missingValor - hero->Valor);
            const auto end = base::Make<VillageActionBattleEndData>();
            end->BattleRewardDesc.CharactersValor.Add(hero->DBID, {10, 0}); // as limited by the previous ship
            end->BattleRewardDesc.BurntValor.Add(hero->DBID, {100, 20});
            // The action updates its own reward description to what the hero really gets, which is
            // why the result is read from it afterwards.
            village.ApplyAction({village.AccountID, end});
            EXPECT_EQ(hero->Valor, maximum);
            return std::pair(end->BattleRewardDesc.CharactersValor[hero->DBID],
                             end->BattleRewardDesc.BurntValor[hero->DBID].TotalValor());
        });
    };
    // All the valor fits: 10 + 100 base and 20 bonus make 130, and nothing stays burnt.
    const auto [fullValor, noneBurnt] = applyBattle(130);
    EXPECT_EQ(std::tuple(fullValor.BaseValor, fullValor.BonusValor, noneBurnt), std::tuple(110, 20, 0));
    // Base valor is restored before bonus valor. Of 130, the 60 that fit are all base, and the
    // other 70 are burnt.
    const auto [limitedValor, burnt] = applyBattle(60);
    EXPECT_EQ(std::tuple(limitedValor.BaseValor, limitedValor.BonusValor, burnt), std::tuple(60, 0, 70));
    // Another battle has ended in the meantime.
    const auto [noValor, allBurnt] = applyBattle(0);
    EXPECT_EQ(std::pair(noValor.TotalValor(), allBurnt), std::pair(0, 130));
}

// ---- A wrong clock

TEST_F(EarnedTest, AClockThatWasWrongUndoesNothing) {
    ChallengeService& challenges = *Servers->Realm->Challenges;
    challenges.Tick();
    JoinActiveChallenges(Ann.Info.ID);
    const auto countJoined = [&] {
        return std::ranges::count_if(challenges.GetPlayerChallenges(Ann.Info.ID).Challenges,
                                     [](auto& challenge) { return !!challenge.Result; });
    };
    // Counted before the clock goes wrong, and checked to be above zero, as otherwise the later
    // comparison would hold even without any challenge.
    const auto joinedCount = countJoined();
    EXPECT_GT(joinedCount, 0);
    ChangeVillage([](HostVillage& village) { village.LeagueController().SetTrophies(6500); });
    const auto getClanGold = [this] { return Servers->Clans->All().at(0).Bank.Balance; };
    // This login and tick settle what is due now, so that the clan's gold is read after any
    // payment for the present season.
    EnterVillage();
    Servers->Realm->Tick();
    const int32_t clanGold = getClanGold();
    const auto hasLoginTask = [this] {
        return ChangeVillage(
            [](HostVillage& village) { return village.TaskController->GeneralTasks().ContainsKey(1240); });
    };
    EXPECT_TRUE(hasLoginTask());
    // The clock is behind for one login and tick, then right again. The 40 days lead to an earlier
    // month on any date, so the season seems to start once more when the clock is corrected.
    for (const base::TimeSpan clockError : {8h, 40 * 24h}) {
        SCOPED_TRACE(clockError.ToString());
        m_clockVillage.Environment->Clock.ShiftDate(-clockError);
        EnterVillage();
        Servers->Realm->Tick();
        m_clockVillage.Environment->Clock.ShiftDate(clockError);
        EnterVillage();
        Servers->Realm->Tick();
        EXPECT_TRUE(hasLoginTask()) << "she could no longer complete the task of coming back on the second day";
        EXPECT_EQ(GetVillage(Ann).VillageDesc.LeagueDesc.Trophies, 6500);
        EXPECT_EQ(getClanGold(), clanGold) << "clans mustn't be paid again for the same season";
        EXPECT_EQ(countJoined(), joinedCount) << "she must still take part in her challenges";
    }
}

/// After one login with a clock that is ahead, the servers' time stays ahead for a day. During this day, Ann starts
/// to forge an item and to upgrade her ship. She returns when the servers' time has been corrected.
TEST_F(EarnedTest, WorkContinuesWhenTheServersTimeIsCorrected) {
    // The return type must be written out, or the lambda would return a copy of the ship instead
    // of the ship itself.
    const auto ship = [](HostVillage& village) -> Drakkar& { return village.VillageController->Drakkar(); };
    ChangeVillage(MakeRich);
    for (const base::TimeSpan ahead : {base::TimeSpan(10h), base::TimeSpan(30h), base::TimeSpan(60 * 24h)}) {
        m_clockVillage.Environment->Clock.ShiftDate(ahead);
        EnterVillage();
        Servers->Realm->Tick();
        m_clockVillage.Environment->Clock.ShiftDate(-ahead);
        EnterVillage();
        // Waits until the servers no longer count Ann as online, so that the following steps
        // happen without her.
        RunUntil([this] { return Servers->Realm->OnlinePlayers->GetAccounts().empty(); });
        Servers->Realm->Tick();
        // Less than a day after the correction, the servers' time is still ahead, and the work
        // below starts in this false time.
        AdvanceTime(20h);
        const double remainingTime = ChangeVillage([&](HostVillage& village) {
            village.VillageController->Smithy().StartProductionProcess(ItemToForge(village), GameTime(),
                                                                       /*discount*/ 0);
            // The upgrade from an earlier pass may still be running, so a new one is started only
            // if there is none.
            if (!ship(village).UpgradeProcess()) ship(village).StartUpgrade();
            return ship(village).UpgradeProcess()->TimeRemaining();
        });
        const base::DateTime previousTime = GameTime();
        AdvanceTime(5h); // the clock has been right for more than a day, so the servers accept it
        Servers->Realm->Tick();
        // Although 5 hours have passed, the servers' time is earlier than before: with a clock
        // that was 10 hours ahead, by 5 hours.
        EXPECT_LT(GameTime(), previousTime);
        ChangeVillage([](HostVillage&) {}); // the host loads the village, for example because a friend writes to her
        EnterVillage();
        EXPECT_TRUE(ChangeVillage([](HostVillage& village) {
            return village.VillageController->Smithy().Processes().empty();
        })) << "the item must be finished";
        // The upgrade must have advanced by the 5 hours that really passed, which are 18000
        // seconds. The tolerance is one minute.
        EXPECT_NEAR(
            ChangeVillage([&](HostVillage& village) { return ship(village).UpgradeProcess()->TimeRemaining(); }),
            remainingTime - 5 * 3600, 60);
    }
}

/// Another operating system sets the clock wrong, and it is corrected minutes later.
TEST_F(EarnedTest, AClockThatIsAheadAtEachStartFinishesNoWork) {
    ChangeVillage(MakeRich);
    // Only the first start begins an item. If jumps ahead counted as work, it would gain 8 hours
    // at the second start and 8 more at the third.
    for (int32_t start = 0; start < 3; ++start) {
        m_clockVillage.Environment->Clock.ShiftDate(8h);
        EnterVillage();
        Servers->Realm->Tick();
        if (start == 0)
            ChangeVillage([](HostVillage& village) {
                village.VillageController->Smithy().StartProductionProcess(ItemToForge(village), GameTime(),
                                                                           /*discount*/ 0);
            });
        EXPECT_FALSE(ChangeVillage(
            [](HostVillage& village) { return village.VillageController->Smithy().Processes().empty(); }));
        SetClockBack(8h);
    }
}

struct EarlySeasonTest : EarnedTest {
    // Long enough to leave the current month on any date.
    static constexpr base::TimeSpan Month = 31 * 24h;

    /// The clock is ahead for one login. Afterwards, it is right for more than a day, so that the servers accept it.
    void EnterWithClockAhead(base::TimeSpan ahead, void (*action)(HostVillage&)) {
        const int32_t season = HostSeason::CurrentNumber();
        m_clockVillage.Environment->Clock.ShiftDate(ahead);
        EnterVillage();
        Servers->Realm->Tick();
        // Runs while the servers' time is still ahead, so the action changes the village in a
        // season that hasn't really begun.
        ChangeVillage(action);
        SetClockBack(ahead);
        AdvanceTime(25h);
        Servers->Realm->Tick();
        // Makes sure that the servers are back in the season noted at the start, as the tests
        // count the following months from there.
        EXPECT_EQ(HostSeason::CurrentNumber(), season);
    }
};

TEST_F(EarlySeasonTest, TheStashIsStillPassedToTheNextSeason) {
    // No action is needed: the early login alone has already opened the next season for this
    // village.
    EnterWithClockAhead(Month, [](HostVillage&) {});
    ChangeVillage([](HostVillage& village) { village.Season->BattlePass->Desc.Cache = 70; });
    AdvanceTime(Month);
    EXPECT_EQ(EnterVillage().Village->VillageDesc.BattlePassDesc.PrevSeasonCache, 70);
}

TEST_F(EarlySeasonTest, PurchasesCountWhenTheirSeasonStarts) {
    // The purchase is made two months ahead. The loop then visits the present season, the next one
    // and the one it was made in, and only the last may be premium.
    EnterWithClockAhead(Month + Month, [](HostVillage& village) { village.Season->BattlePass->SetPremium(); });
    for (const bool isPremium : {false, false, true}) {
        EXPECT_EQ(EnterVillage().Village->VillageDesc.BattlePassDesc.IsPremium, isPremium);
        AdvanceTime(Month);
    }
}

}
}
