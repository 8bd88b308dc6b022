/*
 * Earns something on the host, moves the clock past its end, and checks through a new login that
 * it is paid once and that a wrong clock takes nothing back. Deeds run directly on a village
 * through In, while Enter opens a client connection whose village lists the waiting bonuses, and
 * Accept claims them. Villages and servers share one clock: Pass lets it run, and the later tests
 * set it wrong with Jump. After a jump, the servers need Realm->Tick to act on the new time before
 * results are read.
 */
#include "game/balance/BalanceManager.h"
#include "game/data/records/RewardContents.h"
#include "protocol/metagame/RewardCommands.h"
#include "protocol/metagame/SeasonCommands.h"
#include "protocol/metagame/SquadCommands.h"
#include "standin/village/Bargains.h"
#include "standin/village/HostClient.h"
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

namespace StandIn::test {
namespace {

using namespace std::chrono_literals;
using namespace ZR_MultiplayerCore;
using ZR_Core::Managers::BalanceManager;

struct EarnedTest : testing::Test, World {
    // The servers belong to the base class World, so they exist before this member registers Ann.
    const Accounts::Login Ann = Join("Ann");

    // Works whether or not she is connected. The result is returned by value, since auto drops
    // references.
    template <class F> auto In(F deed) const { return Servers->Realm->Villages->In(Ann.Info.ID, deed); }
    // Each call is a separate visit. If the result is not kept, its destructor closes the
    // connection at the end of the statement.
    Line Enter() { return Line(*this, Servers->Accounts->Renew(Ann.Info.ID)); }
    // Claims the bonuses by their IDs in one message. A refused request ends the connection, so a
    // line that is still open after Sync means that the host has accepted them.
    static void Accept(Line& line, const BXList<BonusTransmitterDesc>& bonuses) {
        line.Send<CmdAcceptBonusesDesc>([&](auto& wish) {
            for (const auto& bonus : bonuses) wish.Bonuses.Add(bonus.ID);
        });
        line.Sync();
        EXPECT_TRUE(line.IsOpen()) << *line.Goodbye;
    }
};

// ---- Space

TEST_F(EarnedTest, AHeroForWhomThereIsNoRoomCanBeExchanged) {
    In([](HostVillage& village) {
        const auto& owner = *village.VillageController;
        const auto give = [&] { owner.EventAddCharacter.SafeInvoke(CharacterType::Swordsman, 1, false, {}, {}); };
        while (owner.Arsenal().HasEmptySlot()) give();
        // The loop stops when no slot is left, so this hero is one more than there is room for.
        give();
    });
    Line line = Enter();
    line.IgnoreTheRest();
    BXList<int32_t> aboard, ashore;
    for (const auto& hero : line.Village->Characters) (hero.OnDrakkar ? aboard : ashore).Add(hero.DBID);
    const auto move = [&](const BXList<int32_t>& toDrakkar, const BXList<int32_t>& fromDrakkar) {
        line.Send<CmdMoveCharactersDesc>([&](auto& wish) {
            wish.CharactersToDrakkar = toDrakkar;
            wish.CharactersFromDrakkar = fromDrakkar;
        });
        // A refused move ends the connection, so IsOpen tells the outcome once the host has
        // handled the message.
        line.Sync();
        return line.IsOpen();
    };
    // One goes aboard and one comes ashore, so the number ashore stays the same although it is
    // above the limit.
    EXPECT_TRUE(move({ashore.Last()}, {aboard[0]})) << *line.Goodbye;
    // aboard[0] has just left the ship, so the next one is taken. The refusal closes the line, so
    // this check has to come last.
    EXPECT_FALSE(move({}, {aboard[1]})) << "one more where there are too many already";
}

// ---- The end of a season

TEST_F(EarnedTest, TheFirstRewardOfASeasonLeavesThoseOfTheLast) {
    In([](HostVillage& village) {
        village.VillageController->AddPlayerStatistics(StatisticsActionType::TotalBattles, 1000);
        village.LeagueController().SetTrophies(3000);
    });
    // No month has more than 31 days, so a new season has begun.
    Pass(31 * 24h);
    Line line = Enter();
    line.IgnoreTheRest();
    // A copy of the list that came with the login. Its IDs must still be valid after rewards of
    // the new season are taken.
    const BXList<BonusTransmitterDesc> waiting = line.Village->Bonuses;
    EXPECT_GT(waiting.Count(), 5);
    In([&](HostVillage& village) {
        const HostLeague& league = *village.Season->League;
        // The league is asked directly on the host which rewards can be taken now, and the client
        // requests just those. Sync waits for them after the deed has returned.
        for (const auto& one : league.ForClient().LeagueRewards)
            for (int32_t i = 0; i < one.Rewards.Count(); ++i)
                if (league.CanTakeReward(one.LeagueNumber, i) == LeagueError::NoError)
                    line.Send<CmdTakeLeagueRewardDesc>([&](auto& wish) {
                        wish.LeagueNumber = one.LeagueNumber;
                        wish.RewardIndex = i;
                        wish.RewardActivateDesc = RewardActivateDesc(one.Rewards[i].Reward->Type());
                    });
    });
    line.Sync();
    EXPECT_EQ(VillageOf(Ann).Bonuses.Count(), waiting.Count());
    Accept(line, waiting);
}

// ---- Unclaimed rewards

/// Silver and gold.
using Money = std::pair<int32_t, int32_t>;
// Adds up the money and skips other rewards, for which the cast gives null. What is not silver
// counts as gold: 70 silver and 5 premium give {70, 5}.
template <class Reward> Money MoneyOf(const BXList<Reward>& rewards) {
    Money sum;
    for (const Reward& reward : rewards)
        if (const auto* money = dynamic_cast<const ChangeResourceCountRewardDesc*>(reward.BalanceDesc.Get()))
            (money->ResourceType == ResourceType::Silver ? sum.first : sum.second) += money->ResourceCount;
    return sum;
}

// Returns what the chests should pay, read from the village instead of fixed amounts. A chest's
// Gold is listed as Premium, which MoneyOf puts into the second sum.
BXList<RewardDesc> EarnChests(HostVillage& village) {
    Videzevud& offerings = village.VillageController->Videzevud();
    offerings.AddChestOpenPoints(3); // two of three
    BXList<RewardDesc> rewards;
    for (const VidezevudChest& chest : offerings.AllChests())
        if (IsClosed(chest)) {
            rewards.Add(MoneyReward(ResourceType::Silver, chest.Silver));
            rewards.Add(MoneyReward(ResourceType::Premium, chest.Gold));
        }
    return rewards;
}
// Lists the rewards that could be taken now but does not take them, so that they are left for the
// host to pay later.
BXList<RewardDesc> CompleteDailyTasks(HostVillage& village) {
    const TaskController& tasks = *village.TaskController;
    DoneTask(village, tasks.DailyTasks());
    BXList<RewardDesc> rewards;
    std::string error;
    for (const auto& [id, task] : tasks.DailyTasks())
        if (tasks.CanTakeTaskReward(id, error)) rewards.AddRange(task->Rewards());
    return rewards;
}
BXList<RewardDesc> CompleteDailyTasksOnJarlsWay(HostVillage& village) {
    // Premium comes first, so that the tasks are completed and their rewards listed while it is
    // on.
    village.Season->BattlePass->SetPremium();
    return CompleteDailyTasks(village);
}
/// The first event counts for the second one, which ends later.
BXList<RewardDesc> CompleteFeast(HostVillage& village) {
    TaskController& tasks = *village.TaskController;
    Tasks::Task &fights = *tasks.GeneralTasks()[1302], &others = *tasks.GeneralTasks()[1305];
    fights.SetCurrentScore(fights.GoalScore());
    // One point stays open: with a goal of 5, the second event stands at 4. Its rewards are
    // expected too, so the first event has to supply that point after this deed.
    others.SetCurrentScore(others.GoalScore() - 1);
    BXList<RewardDesc> rewards = fights.Rewards();
    rewards.AddRange(others.Rewards());
    return rewards;
}
BXList<RewardDesc> FillStash(HostVillage& village) {
    BattlePassDesc& pass = village.Season->BattlePass->Desc;
    pass.PrevSeasonCache = 70;
    return {MoneyReward(pass.PrevSeasonCacheResourceType, 70)};
}
BXList<RewardDesc> WatchAdvert(HostVillage& village) {
    RenewAdverts(village);
    // The argument 1 belongs to element 0 of StreakAds. The advert is watched here, but its reward
    // is not collected.
    village.AdsController->WatchAdStreak(1);
    return village.AdsController->Desc().StreakAds[0]->Rewards;
}

// One row of the table below. Name has to occur in the Comment of a bonus, which is how the test
// tells these bonuses from others that wait at the same time.
struct Earning {
    const char* Name; ///< of the unclaimed reward
    int32_t Days;     ///< for which the player is away
    BXList<RewardDesc> (*Earn)(HostVillage& village);
};
struct Left : EarnedTest, testing::WithParamInterface<Earning> {};

TEST_P(Left, WaitsForWhoHasEarnedIt) {
    const auto& [name, days, earn] = GetParam();
    // The expected sum is taken before time passes, because tasks and chests may be replaced when
    // their day or season ends.
    const Money earned = MoneyOf(In(earn));
    // Without any money, the comparison would be zero with zero and prove nothing.
    if (earned == Money()) GTEST_SKIP() << "today's tasks pay in kind";
    Pass(days * 24h);
    Line line = Enter();
    line.IgnoreTheRest();
    const auto waiting = line.Village->Bonuses;
    EXPECT_EQ(MoneyOf(waiting.FindAll([&](auto& bonus) { return bonus.Comment.find(name) != std::string::npos; })),
              earned);
    // Accepts the bonuses of other origin too, since the next login is expected to find none at
    // all.
    Accept(line, waiting);
    EXPECT_THAT(Enter().Village->Bonuses, testing::IsEmpty());
}
// The rows with 31 days pass the end of a season on whatever day of the month the test starts.
INSTANTIATE_TEST_SUITE_P(BeyondItsEnd, Left,
                         testing::Values(Earning{"Chest", 2, EarnChests}, Earning{"Advert", 1, WatchAdvert},
                                         Earning{"Task", 1, CompleteDailyTasks}, Earning{"Task", 14, CompleteFeast},
                                         Earning{"Task", 31, CompleteDailyTasksOnJarlsWay},
                                         Earning{"stash", 31, FillStash}));

/// Ann claims it a moment before its end, and the host receives the request a moment later. Bob leaves everything to
/// the host.
TEST_F(EarnedTest, WhatIsTakenAtTheLastMomentPaysOnce) {
    const auto bob = Join("Bob");
    // Stops two seconds before the end of the season. Pass(4s) below then puts the clock two
    // seconds after it.
    Pass(In([](HostVillage& village) { return village.Season->End(); }) - GameTime() - 2s);
    for (const int32_t player : {Ann.Info.ID, bob.Info.ID})
        Servers->Realm->Villages->In(player, [](HostVillage& village) {
            EarnChests(village);
            BattlePassDesc& pass = village.Season->BattlePass->Desc;
            pass.LastOpenLevel = pass.LastUnlockedLevel = 10;
        });
    // Kept from before the end, because the late requests concern the old season, while GameTime()
    // will then be in the next month.
    const int32_t season = GameTime().Month();
    Line line = Enter();
    TestVillage copy(*line.Village, base::Make<CardsControllerBase>());
    const HostClient client(*this, line, copy);
    Pass(4s);
    // The season ends on the host with this Tick, and Sync brings the resulting bonuses to the
    // copy.
    Servers->Realm->Tick();
    line.Sync();
    const int32_t left = copy.ReceivedBonuses.Count();
    const auto takeLevel = [&](int32_t level) {
        return line.Ask<CmdTakeBattlePassRewardDesc>([&](auto& wish) {
            // Months and levels count from one, the lists from zero: month 3 and level 1 give
            // Seasons[2].Levels[0].
            const auto& levels = BalanceManager::Instance().BattlePass->Seasons[season - 1].Levels;
            wish.Level = level;
            wish.RewardActivateDesc = RewardActivateDesc(levels[level - 1].FreeReward.Type());
        });
    };
    EXPECT_TRUE(line.Ask<CmdCollectVidezevudOfferingsDesc>([](auto& wish) { wish.ChestLevel = 0; }));
    EXPECT_TRUE(takeLevel(1));
    // Both late claims must have withdrawn their bonuses: of 12, at most 10 may remain.
    EXPECT_LT(copy.ReceivedBonuses.Count(), left - 1);
    Accept(line, copy.ReceivedBonuses.Values());
    EXPECT_FALSE(takeLevel(2)) << "she has accepted it";

    Line bobs(*this, Servers->Accounts->Renew(bob.Info.ID));
    bobs.IgnoreTheRest();
    Accept(bobs, bobs.Village->Bonuses);
    // Claims and bonuses together must bring her the same silver as bonuses alone bring Bob, who
    // has earned the same.
    EXPECT_EQ(VillageOf(bob).VillageDesc.Silver, VillageOf(Ann).VillageDesc.Silver);
}

/// The client still shows them as Jarl's way tasks until the day ends.
TEST_F(EarnedTest, TheEndOfJarlsWayChangesNoTask) {
    const auto tasks = [](HostVillage& village) {
        return village.TaskController->DailyTasks().Values().ConvertAll(
            [](const auto& task) { return std::pair(task->ID(), task->Progress.Premium); });
    };
    const auto before = In([&](HostVillage& village) {
        CompleteDailyTasksOnJarlsWay(village);
        // The tasks outlive the season by two hours. The checks come one hour after its end, when
        // they still stand, and three hours after it, when they are over.
        village.VillageController->DailyTasksFinishTime = village.Season->End() + 2h;
        return tasks(village);
    });
    Pass(In([](HostVillage& village) { return village.Season->End(); }) - GameTime() + 1h);
    const auto isForTask = [](const auto& bonus) { return bonus.Comment.starts_with("Task"); };
    EXPECT_EQ(In(tasks), before);
    EXPECT_FALSE(VillageOf(Ann).Bonuses.Exists(isForTask));
    Pass(2h);
    EXPECT_TRUE(VillageOf(Ann).Bonuses.Exists(isForTask));
}

// ---- A ship that was upgraded during the battle

TEST_F(EarnedTest, AHeroKeepsWhatHisNewShipAllows) {
    const auto& balance = BalanceManager::Instance();
    // Leaves the hero room for exactly this much valor, then books a battle worth 10 + 100 base
    // and 20 bonus points. The second call finds him at the limit, so AddValor gets 60 - 120, that
    // is -60, if valor is 60 and he has 60 points more than the target.
    const auto book = [&](int32_t valor) {
        return In([&](HostVillage& village) {
            const auto hero = village.VillageController->Arsenal().DrakkarCharacters().begin()->Value;
            const int32_t level = village.VillageController->Drakkar().Level();
            const int32_t most = balance.GetCharacterValorByLevel(balance.GetCharacterMaxLevelByDrakar(level));
            village.VillageController->Arsenal().AddValor(hero->DBID, most - valor - hero->Valor);
            const auto end = base::Make<VillageActionBattleEndData>();
            end->BattleRewardDesc.CharactersValor.Add(hero->DBID, {10, 0}); // as limited by the previous ship
            end->BattleRewardDesc.BurntValor.Add(hero->DBID, {100, 20});
            village.Book({village.AccountID, end});
            EXPECT_EQ(hero->Valor, most);
            // Book changes the description in place, so the final shares are read from it
            // afterwards.
            return std::pair(end->BattleRewardDesc.CharactersValor[hero->DBID],
                             end->BattleRewardDesc.BurntValor[hero->DBID].TotalValor());
        });
    };
    const auto [all, nothing] = book(130);
    EXPECT_EQ(std::tuple(all.BaseValor, all.BonusValor, nothing), std::tuple(110, 20, 0));
    // Base points fill the room first: 60 of 110 are kept, and the other 50 burn with the 20 bonus
    // points, 70 in all.
    const auto [some, lost] = book(60);
    EXPECT_EQ(std::tuple(some.BaseValor, some.BonusValor, lost), std::tuple(60, 0, 70));
}

// ---- A clock that was wrong for one login

TEST_F(EarnedTest, AClockThatWasWrongTakesNothingBack) {
    Contests& contests = *Servers->Realm->Contests;
    contests.Tick();
    for (const auto& known : contests.Of(Ann.Info.ID).Challenges)
        if (known.ChallengeDesc.Status == ChallengeStatus::Active) contests.Join(Ann.Info.ID, known.ChallengeDesc.ID);
    const auto joined = [&] {
        // A contest counts as joined when it has a Result for her.
        return std::ranges::count_if(contests.Of(Ann.Info.ID).Challenges, [](auto& known) { return !!known.Result; });
    };
    const auto all = joined();
    EXPECT_GT(all, 0);
    In([](HostVillage& village) { village.LeagueController().SetTrophies(6500); });
    const auto bank = [this] { return Servers->Clans->All().at(0).Bank.Balance; };
    Enter();
    Servers->Realm->Tick();
    // Taken after a login and a Tick at the right time, so that what was due by then is already in
    // the balance.
    const int32_t balance = bank();
    const auto dayTask = [this] {
        return In([](HostVillage& village) { return village.TaskController->GeneralTasks().ContainsKey(1240); });
    };
    EXPECT_TRUE(dayTask());
    // Eight hours can reach back into the day before, and 40 days always reach an earlier month.
    for (const base::TimeSpan wrong : {8h, 40 * 24h}) {
        SCOPED_TRACE(wrong.ToString());
        m_keepsClock.World->Clock.Jump(-wrong);
        Enter();
        Servers->Realm->Tick();
        m_keepsClock.World->Clock.Jump(wrong);
        Enter();
        Servers->Realm->Tick();
        EXPECT_TRUE(dayTask()) << "she can still come on the second day";
        EXPECT_EQ(VillageOf(Ann).VillageDesc.LeagueDesc.Trophies, 6500);
        EXPECT_EQ(bank(), balance) << "clans were paid for that season";
        EXPECT_EQ(joined(), all) << "her contests go on";
    }
}

/// The player starts something while the servers' clock is ahead, and returns when it is right again.
TEST_F(EarnedTest, SmithsWorkOnWhileTheirTimeComesBack) {
    // The return type is written out because the lambda would otherwise return a copy of the ship.
    const auto ship = [](HostVillage& village) -> Drakkar& { return village.VillageController->Drakkar(); };
    In(Enrich);
    for (const base::TimeSpan ahead : {base::TimeSpan(10h), base::TimeSpan(30h), base::TimeSpan(60 * 24h)}) {
        m_keepsClock.World->Clock.Jump(ahead);
        Enter();
        Servers->Realm->Tick();
        m_keepsClock.World->Clock.Jump(-ahead);
        Enter();
        // Her lines were temporaries and are closed, but the host has to notice that before the
        // next Tick.
        RunUntil([this] { return Servers->Realm->Clients->Present().empty(); });
        Servers->Realm->Tick();
        // With the five hours below this makes 25, more than the day after which the servers
        // accept the corrected clock. Until then they go on with the time that was ahead.
        Pass(20h);
        const double rest = In([&](HostVillage& village) {
            village.VillageController->Smithy().StartProductionProcess(ItemToForge(village), GameTime(), 0);
            // The upgrade may still run from the previous round. The smithy is empty again, as the
            // end of each round checks.
            if (!ship(village).UpgradeProcess()) ship(village).StartUpgrade();
            return ship(village).UpgradeProcess()->TimeRemaining();
        });
        const base::DateTime before = GameTime();
        Pass(5h);
        Servers->Realm->Tick();
        // Five hours have passed and yet the game time is lower, so the servers have returned to
        // the right clock.
        EXPECT_LT(GameTime(), before);
        In([](HostVillage&) {}); // a friend writes to her
        Enter();
        EXPECT_TRUE(In([](HostVillage& village) { return village.VillageController->Smithy().Processes().empty(); }));
        // TimeRemaining is in seconds. The five hours that really passed count as 18000, and the
        // clock's step back must not lengthen the work.
        EXPECT_NEAR(In([&](HostVillage& village) { return ship(village).UpgradeProcess()->TimeRemaining(); }),
                    rest - 5 * 3600, 60);
    }
}

/// Another operating system sets it wrong, and minutes later it is corrected.
TEST_F(EarnedTest, AClockThatIsAheadAtEachStartFinishesNoWork) {
    In(Enrich);
    // The item is begun in the first round, and two more jumps of eight hours follow. These 16
    // hours, which never passed, must not finish it.
    for (int32_t start = 0; start < 3; ++start) {
        m_keepsClock.World->Clock.Jump(8h);
        Enter();
        Servers->Realm->Tick();
        if (start == 0)
            In([](HostVillage& village) {
                village.VillageController->Smithy().StartProductionProcess(ItemToForge(village), GameTime(), 0);
            });
        EXPECT_FALSE(In([](HostVillage& village) { return village.VillageController->Smithy().Processes().empty(); }));
        m_keepsClock.World->Clock.Jump(-8h);
        RunUntil([this] { return Servers->Realm->Clients->Present().empty(); });
        Servers->Realm->Tick();
    }
}

struct EarlySeasonTest : EarnedTest {
    // No calendar month is longer, so adding this leaves the current season.
    static constexpr base::TimeSpan Month = 31 * 24h;

    /// The clock is ahead for one login. Afterwards, it is right for more than a day, so that the servers accept it.
    void EnterTooEarly(base::TimeSpan ahead, void (*deed)(HostVillage&)) {
        // Compared at the end, to show that the servers have come back to the season they started
        // in.
        const int32_t season = HostSeason::Now();
        m_keepsClock.World->Clock.Jump(ahead);
        Enter();
        Servers->Realm->Tick();
        // Runs after the Tick, while the servers are still in the later season.
        In(deed);
        m_keepsClock.World->Clock.Jump(-ahead);
        RunUntil([this] { return Servers->Realm->Clients->Present().empty(); });
        Servers->Realm->Tick();
        Pass(25h);
        Servers->Realm->Tick();
        EXPECT_EQ(HostSeason::Now(), season);
    }
};

TEST_F(EarlySeasonTest, TheStashWaitsThere) {
    // She has already seen the next season once. When it really comes, it must still count as new,
    // or the Cache of this season would not become PrevSeasonCache.
    EnterTooEarly(Month, [](HostVillage&) {});
    In([](HostVillage& village) { village.Season->BattlePass->Desc.Cache = 70; });
    Pass(Month);
    EXPECT_EQ(Enter().Village->VillageDesc.BattlePassDesc.PrevSeasonCache, 70);
}

TEST_F(EarlySeasonTest, WhatHeBoughtIsThereWhenItComesAtLast) {
    EnterTooEarly(Month + Month, [](HostVillage& village) { village.Season->BattlePass->SetPremium(); });
    // He bought it in the season two months ahead, so the logins now and one Month later must not
    // show it, and the one after two Months must.
    for (const bool isPremium : {false, false, true}) {
        EXPECT_EQ(Enter().Village->VillageDesc.BattlePassDesc.IsPremium, isPremium);
        Pass(Month);
    }
}

}
}
