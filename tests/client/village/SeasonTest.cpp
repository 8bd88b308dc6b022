/*
 * Tests how the client keeps its season, battle pass, league and leaderboards in step with the
 * host. The fixture plays the host: a test starts a request, sends the answer itself and then
 * awaits the task or runs the pending work, so the order of these steps decides what the client
 * knows at each check. Time comes from a clock that the tests advance by hand. Messages to the
 * host pile up until they are popped, which is why tests discard old ones before checking new
 * ones.
 */
#include "app/profile/Profile.h"
#include "client/connection/OnlineVillage.h"
#include "client/village/PlayersVillage.h"
#include "client/village/SeasonControllerClient.h"
#include "client/village/VillageSessionTest.h"
#include "game/balance/BalanceManager.h"
#include "game/data/records/RewardContents.h"
#include "protocol/metagame/LeaderboardCommands.h"

using namespace ZR_MultiplayerCore;
using Duskel::Async::Task;
using testing::ElementsAre;
using testing::IsEmpty;
using testing::StartsWith;

namespace {

/// A season with three levels. The first two are unlocked, and the player has opened the first.
struct SeasonTest : VillageSessionTest {
    // The members with default initialisers below are ready before this body runs, so Load can
    // already use Number, TimeLeft and Season.
    SeasonTest() { Await(Load()); }
    // Not a coroutine: it starts the request, lets the host answer, and returns the task for the
    // caller to await. Awaiting the request before SendSeason would leave it without an answer.
    Task<> Load() {
        const auto loaded = Season.Get({});
        SendSeason();
        return loaded;
    }
    // Builds the answer from the present values of Number and TimeLeft. A test moves to another
    // season by changing them and calling this again, without a request of its own.
    void SendSeason() {
        RunPendingWork(); // so that the client has sent its request
        Host->SendToClient<CmdGetSeasonAnswerDesc>([&](auto& answer) {
            answer.SeasonNumber = Number;
            answer.FinishSeasonTime = Environment->UtcNow() + TimeLeft;
            // The next unlock is 30 days away, beyond the ten days of the season, so level 3 stays
            // locked even when a test advances to the season's end.
            answer.BattlePassCommandDesc = {.SeasonID = Number,
                                            .LastUnlockedLevel = 2,
                                            .NextLevelUnlockTime = Environment->UtcNow().AddDays(30),
                                            .LastOpenLevel = 1,
                                            .PrevSeasonCache = 40};
            for (int level = 1; level <= 3; ++level)
                answer.BattlePassCommandDesc.Levels.Add(
                    {.Level = level, .FreeReward = RewardDesc(), .PremiumReward = MakeChoiceReward()});
            // The present trophies are below the maximum on purpose: DefeatsTakeNoRewardAway needs
            // a reward that lies between the two numbers.
            answer.LeagueCommandDesc = {.Trophies = 1200, .MaxTrophies = 1300};
            // 0 is the league of novices, and 1 the highest.
            for (const int league : {0, 10, 5, 1})
                answer.LeagueCommandDesc.LeagueRewards.Add(
                    {league, {{.Value = 1, .Reward = RewardDesc(), .Taken = league == 0}}});
        });
        RunPendingWork();
    }
    static RewardDesc MakeChoiceReward() {
        RewardDesc reward(0, RewardType::Choice);
        // The cast relies on RewardType::Choice in the line above, which gives BalanceDesc its
        // concrete type. The order of the two rewards matters, since a choice is made by index: 0
        // is Trophies and 1 is Medal.
        static_cast<ZR_Core::ChoiceRewardDesc&>(*reward.BalanceDesc).ChoiceRewards = {
            RewardDesc(0, RewardType::Trophies), RewardDesc(0, RewardType::Medal)};
        return reward;
    }
    // A template because the answers for the battle pass and for the league are different types
    // that share a RewardApplyDesc member. SetType has to come first, as the cast depends on the
    // type it sets.
    template <class T> static void AddSilver(T& answer, int32_t silver) {
        answer.RewardApplyDesc.SetType(RewardType::ChangeResourceCount);
        static_cast<ZR_Core::ResourceRewardApplyDesc&>(*answer.RewardApplyDesc.ApplyDesc).ResourceCount = silver;
    }
    // Advancing the clock only makes waits due. Their continuations run in RunPendingWork, and one
    // test advances the clock directly to act between the two steps.
    void AdvanceTime(base::TimeSpan time) {
        Environment->Clock.Advance(time);
        RunPendingWork();
    }

    int32_t Number = 4;
    base::TimeSpan TimeLeft = std::chrono::hours(24 * 10);
    SeasonControllerClient& Season = PlayerSeason();
    BattlePassControllerClient& BattlePass = PlayerBattlePass();
    LeagueControllerClient& League = PlayerLeague();
};

TEST_F(SeasonTest, TheClientRequestsTheNextSeasonWhenTheCurrentOneEnds) {
    // A reference into the profile, so later checks see what the client writes there. Loading the
    // same season again keeps the value, while a new season number resets it to 0.
    auto& viewedLevel = Profile::Instance().MiscSettings.BattlePassLastViewedAvailableLevel;
    viewedLevel = 2;
    Await(Load());
    EXPECT_EQ(viewedLevel, 2);
    Host->PopMessages();
    // Stops five seconds before the end to show that the client doesn't ask early. The next step
    // adds ClockTolerance to the remaining five seconds, because the client waits a little beyond
    // the end.
    AdvanceTime(TimeLeft - std::chrono::seconds(5));
    EXPECT_THAT(Host->PopMessages(), IsEmpty());
    AdvanceTime(std::chrono::seconds(5) + WaiterBehaviour::ClockTolerance);
    EXPECT_THAT(Host->PopMessages(), ElementsAre(StartsWith("CmdGetSeasonDesc")));

    int32_t refreshCount = 0;
    BattlePass.EventOnSeasonRefresh += [&] { ++refreshCount; };
    Number = 5;
    TimeLeft = {}; // so the client soon asks for another season
    SendSeason();
    EXPECT_EQ(Season.SeasonNumber(), 5);
    EXPECT_EQ(refreshCount, 1);
    EXPECT_EQ(viewedLevel, 0);
    // Even with no time left the client waits a second before it asks, the minimum that the next
    // test measures.
    AdvanceTime(std::chrono::seconds(1));
    EXPECT_THAT(Host->PopMessages(), ElementsAre(StartsWith("CmdGetSeasonDesc")));
}

TEST_F(SeasonTest, RequestsWithoutAnAnswerAreRetried) {
    int32_t tries = 0;
    TokenBehaviour lifetime;
    WaiterBehaviour::BeginWait({}, lifetime.Token(), [&] {
        // The first two tries fail and the third succeeds, since tries is raised before it is
        // compared with 3.
        return ++tries < 3 ? Duskel::Async::FaultedValTask<>(std::make_exception_ptr(
                                 BX::Network::CommandRequestException("The host is disconnected.")))
                           : Task<>();
    });
    AdvanceTime(std::chrono::milliseconds(999));
    EXPECT_EQ(tries, 0) << "the request waits for at least a second";
    AdvanceTime(std::chrono::milliseconds(1));
    EXPECT_EQ(tries, 1);
    // Two retries are enough to reach three tries. The other two periods show that a success ends
    // the retrying.
    for (int i = 0; i < 4; ++i) AdvanceTime(WaiterBehaviour::RetryTime);
    EXPECT_EQ(tries, 3);

    WaiterBehaviour::BeginWait({}, lifetime.Token(), [&] { return ++tries, Task<>(); });
    lifetime.RefreshToken(); // cancels the request
    AdvanceTime(std::chrono::hours(1));
    EXPECT_EQ(tries, 3);

    using Clock = BX::Core::SingletonManual<ITimeController>;
    WaiterBehaviour::BeginWait({}, lifetime.Token(), [&] { return ++tries, Task<>(); });
    // Makes the wait due without running its continuation, which AdvanceTime would do at once.
    Environment->Clock.Advance(std::chrono::seconds(1));
    lifetime.RefreshToken(); // the village ends after the time is up, but before the task continues
    const auto clock = Clock::Instance();
    // Without a clock instance, a continuation that still used the clock after its cancellation
    // would be noticed here. The instance is put back afterwards because the rest of the fixture
    // needs it.
    Clock::SetInstance(nullptr);
    RunPendingWork();
    Clock::SetInstance(clock.Get());
    EXPECT_EQ(tries, 3);
}

TEST_F(SeasonTest, LevelsHaveRewards) {
    using enum BattlePassError;
    // Level 3 is locked as well, but the lack of premium is what gets reported. Level 2 is
    // unlocked but not opened, hence LevelClosed, which leaves the free reward of level 1 as the
    // only one to collect.
    EXPECT_EQ(BattlePass.CanTakePremiumReward(3), NoPremium);
    EXPECT_EQ(BattlePass.CanTakeFreeReward(2), LevelClosed);
    EXPECT_EQ(BattlePass.CanTakeFreeReward(1), NoError);
    EXPECT_EQ(BattlePass.UncollectedRewardsCount(), 1);
    const int32_t silver = Village().Silver();
    Host->PopMessages();

    // The reward counts as taken only once the host's answer has been handled, so the check right
    // after the request still expects NoError.
    const auto request = BattlePass.TakeFreeReward(1, /*applyInstantly*/ true, {});
    EXPECT_EQ(BattlePass.CanTakeFreeReward(1), NoError);
    Host->SendToClient<CmdTakeBattlePassRewardAnswerDesc>([](auto& answer) { AddSilver(answer, 70); });
    Await(request);
    EXPECT_EQ(BattlePass.CanTakeFreeReward(1), AlreadyRewardTaken);
    EXPECT_EQ(Village().Silver(), silver + 70);

    BattlePass.SetPremium();
    // The premium reward is one of two that the player chooses, which this function doesn't support.
    EXPECT_THROW(Duskel::Async::Ignore(BattlePass.TakePremiumReward(1, /*applyInstantly*/ true, {})),
                 base::NotImplementedException);
    Host->PopMessages();
    // The 1 after applyInstantly is the index of the choice, so the message must name Medal, the
    // second reward of MakeChoiceReward. As applyInstantly is false, the 70 silver of this answer
    // isn't added, and the total stays at silver + 70.
    const auto chosen = BattlePass.TakePremiumRewardWithChoice(1, /*applyInstantly*/ false, 1, {});
    EXPECT_THAT(Host->PopMessages(),
                ElementsAre(testing::HasSubstr(R"("RewardIndex":1,"RewardActivateDesc":{"Type":"Medal")")));
    Host->SendToClient<CmdTakeBattlePassRewardAnswerDesc>([](auto& answer) { AddSilver(answer, 70); });
    Await(chosen);
    EXPECT_EQ(Village().Silver(), silver + 70) << "the caller adds the reward";
    EXPECT_EQ(BattlePass.UncollectedRewardsCount(), 0);
}

TEST_F(SeasonTest, ALateRewardIsPaidButNotMarkedAsTakenInTheNextSeason) {
    Village().AddPlayerStatistics(StatisticsActionType::TotalBattles, 60); // no novice any more
    const int32_t silver = Village().Silver();
    // Both requests belong to season 4. Their answers are sent before the refresh but awaited
    // after it, so the client has moved on to season 5 when the tasks finish.
    const auto level = BattlePass.TakeFreeReward(1, /*applyInstantly*/ true, {});
    const auto league = League.TakeReward(10, 0, {});
    Host->SendToClient<CmdTakeBattlePassRewardAnswerDesc>([](auto& answer) { AddSilver(answer, 70); });
    Host->SendToClient<CmdTakeLeagueRewardAnswerDesc>([](auto& answer) { AddSilver(answer, 5); });
    Season.Refresh(*[] {
        const auto nextSeason = BX::Network::CmdDesc::Get<CmdGetSeasonAnswerDesc>();
        nextSeason->SeasonNumber = nextSeason->BattlePassCommandDesc.SeasonID = 5;
        nextSeason->BattlePassCommandDesc.Levels.Add({.Level = 1, .FreeReward = RewardDesc()});
        return nextSeason;
    }());
    Await(level);
    Await(league);
    // 70 from the battle pass and 5 from the league: the silver is paid although the season has
    // changed.
    EXPECT_EQ(Village().Silver(), silver + 75);
    // Levels[0] is now level 1 of season 5. It has the same number as the level claimed before, so
    // marking by number alone would wrongly use up the new reward.
    EXPECT_FALSE(BattlePass.Levels[0].FreeRewardTaken);
}

TEST_F(SeasonTest, LevelsAreOpenedForMoney) {
    const int32_t price = BattlePass.OpenLevelCost();
    // Grants the price of one level on top of what the player owns, so the first purchase is
    // affordable whatever the starting amount.
    Village().ChangeResourceCount(BattlePass.OpenLevelResourceType(), price, ResourceChangeReason::Tutorial);
    const int32_t money = Village().GetResourceCount(BattlePass.OpenLevelResourceType());
    EXPECT_EQ(BattlePass.CanOpenNextLevelByResources(), BattlePassError::NoError);
    const auto request = BattlePass.OpenNextLevelByResources({});
    // Level 2 is the last unlocked level, so opening it leaves nothing more to open for now and
    // the progress counts as locked.
    Host->SendToClient<CmdBattlePassOpenNextLevelAnswerDesc>([](auto& answer) { answer.LastOpenLevel = 2; });
    Await(request);
    EXPECT_EQ(Village().GetResourceCount(BattlePass.OpenLevelResourceType()), money - price);
    EXPECT_TRUE(BattlePass.IsProgressLocked());
    // The next level is locked, but the price is checked first.
    EXPECT_EQ(BattlePass.CanOpenNextLevelByResources(),
              money >= 2 * price ? BattlePassError::LevelLocked : BattlePassError::NotEnoughResources);
}

TEST_F(SeasonTest, TrophiesChangeAtOnceAndTheHostIsAsked) {
    int32_t notificationCount = 0;
    League.EventTrophiesChanged += [&] { ++notificationCount; };
    Host->PopMessages();
    // Unlike AddTrophies, this raises the event at once: 1200 - 200 gives 1000 and one
    // notification.
    League.HackAddTrophies(-200);
    EXPECT_EQ(League.Trophies(), 1000);
    EXPECT_EQ(notificationCount, 1);
    League.AddTrophies(300);
    // 1000 + 300 - 9999 would be negative, so the count stops at 0.
    League.AddTrophies(-9999);
    EXPECT_EQ(League.Trophies(), 0);
    EXPECT_EQ(notificationCount, 1); // AddTrophies only raises the event after the host's answer
    EXPECT_THAT(Host->PopMessages(), ElementsAre(StartsWith("CmdGetLeagueDesc"))) << "one for both AddTrophies calls";
    RunPendingWork();
    // The host's number replaces the client's own reckoning: 7 instead of 0, with the second
    // notification.
    Host->SendToClient<CmdGetLeagueAnswerDesc>([](auto& answer) { answer.Desc.Trophies = 7; });
    RunPendingWork();
    EXPECT_EQ(League.Trophies(), 7);
    EXPECT_EQ(notificationCount, 2);
}

TEST_F(SeasonTest, TheNextRewardIsOfALeagueThatThePlayerHasReached) {
    EXPECT_EQ(League.LeagueNumber(), 0);
    EXPECT_FALSE(League.GetFirstUntakenReward()) << "the reward of the novice league has been claimed";
    Village().AddPlayerStatistics(StatisticsActionType::TotalBattles, 60); // no novice any more
    const auto* nextReward = League.GetFirstUntakenReward();
    ASSERT_TRUE(nextReward);
    // Compares addresses, so the result must point into LeagueRewards itself and not to a copy.
    EXPECT_EQ(nextReward, &League.LeagueRewards[10][0]);
    const auto request = League.TakeReward(10, 0, {});
    Host->SendToClient<CmdTakeLeagueRewardAnswerDesc>([](auto& answer) { AddSilver(answer, 5); });
    Await(request);
    EXPECT_EQ(League.CanTakeReward(10, 0), LeagueError::AlreadyRewardTaken);
    EXPECT_NE(League.GetFirstUntakenReward(), nextReward);
}

/// The player had 1300 trophies, and has 1200 now.
TEST_F(SeasonTest, DefeatsTakeNoRewardAway) {
    auto& rewards = League.LeagueRewards[5];
    // With the reward of value 1 from the fixture at index 0, these two get the indices 1 and 2.
    // The one for 1250 can be taken because the maximum of 1300 counts, not the present 1200,
    // while 1350 is above both.
    for (const int32_t value : {1250, 1350}) rewards.Add({.Value = value, .Reward = RewardDesc()});
    EXPECT_EQ(League.CanTakeReward(5, 1), LeagueError::NoError);
    EXPECT_EQ(League.CanTakeReward(5, 2), LeagueError::NoTrophiesNeeded); // too few trophies
    const auto league = ZR_Core::Managers::BalanceManager::Instance().GetLeagueSettingsByNumber(5);
    // The next reward is the one for 1350 even though 1250 is also above the present trophies,
    // since 1250 has been reached before.
    EXPECT_EQ(League.GetNextReward(*league, League.Trophies()), &rewards[2]);
}

TEST_F(SeasonTest, LeaderboardsAreKeptForAMinute) {
    auto& boards = *Season.LeaderboardController;
    // Reports whether the call sent a message, and answers only in that case. Without a message
    // the task has to finish from the kept board, so the rank passed in is never delivered.
    const auto isHostAsked = [&](bool isTrophy, int32_t rank) {
        Host->PopMessages();
        const auto players = boards.GetLeaderboardsAsync(/*isGlobal*/ true, isTrophy, {});
        const bool isAsked = !Host->PopMessages().empty();
        if (isAsked)
            Host->SendToClient<CmdGetLeaderboardAnswerDesc>([&](auto& answer) {
                answer.Leaderboard.Add({.BaseInfo = {.AccountId = PlayerSession().AccountID}, .CurrentPosition = rank});
            });
        Await(players);
        EXPECT_EQ(players.GetResult().Count(), 1);
        return isAsked;
    };
    EXPECT_TRUE(isHostAsked(/*isTrophy*/ false, 5));
    EXPECT_FALSE(isHostAsked(/*isTrophy*/ false, 6));
    // The boards for trophies and for the other ranking are kept separately, so this one is
    // requested although the other is still fresh.
    EXPECT_TRUE(isHostAsked(/*isTrophy*/ true, 9));
    AdvanceTime(std::chrono::seconds(61));
    EXPECT_TRUE(isHostAsked(/*isTrophy*/ false, 7));
    // Rank 5 came first and would be the better one, but the later 7 has replaced it.
    EXPECT_EQ(Village().PlayerVillageStatisticDesc.TotalBestGeneralRank, 7); // the latest rank, despite its name
}

}
