/*
 * Runs the challenge service on servers inside the test process and moves their clock to check how
 * challenges start, score, end, pay and notify. The usual path is a tick, then a player joining,
 * then a battle whose statistics AddBattle turns into results, and finally a jump in time or a
 * login that shows what became of them. Depending on the test, the outcome is read from the
 * service, from the village sent on login or from a client's copy that messages keep up to date.
 */
#include "game/balance/BalanceManager.h"
#include "protocol/metagame/ChallengeCommands.h"
#include "protocol/metagame/ContainerCommands.h"
#include "servers/village/HostClient.h"
#include "village/cards/CardsControllerBase.h"
#include "village/challenges/ChallengeController.h"
#include "village/session/GameTime.h"

#include <random>

#include <gmock/gmock.h>

namespace GameServers::test {
namespace {

using namespace std::chrono_literals;
using testing::ElementsAre;
using testing::IsEmpty;
using testing::UnorderedElementsAreArray;
using ZR_Core::Managers::BalanceManager;

// Googletest creates a new fixture for each test, so the servers and the clock start afresh.
// EndChallenges shifts the ends by 60 days while the clock stays: a challenge that would end in 3
// days then ended 57 days ago.
struct HostChallengesTest : testing::Test, TestServers {
    /// Moves the end of all running challenges into the past.
    void EndChallenges() const { Servers->Realm->Challenges->ShiftEndTimes(-24h * 60); }
};

// Ann isn't connected when her challenges end, so her rewards have to wait for the next login.
// That login must list them as unclaimed and raise her gold once: the host, the client's copy and
// a second login have to agree on the amount.
TEST_F(HostChallengesTest, RewardPlayersWhoWereAwayAtTheEnd) {
    const auto player = AddPlayer("Ann");
    const int32_t ann = player.Info.ID;
    ChallengeService& challenges = *Servers->Realm->Challenges;
    challenges.Tick();
    EndChallenges(); // the IDs of the first challenges can equal their types, so the next ones are used here
    for (const auto& challenge : challenges.GetPlayerChallenges(ann).Challenges)
        challenges.Join(ann, challenge.ChallengeDesc.ID);
    ZR_Core::VillageActionBattleEndData battle;
    battle.BattleRewardDesc.BattleStatistics.Kills = 1'000;
    battle.BattleRewardDesc.BattleReward.Valor = battle.BattleRewardDesc.BattleReward.Silver = 100'000;
    battle.DeltaStatistics.Set(StatisticsActionType::TotalRobbedBuildings, 1'000);
    const auto results = challenges.AddBattle(ann, battle);
    EndChallenges();

    // Must be read before the login, which already pays the rewards. Read later, both amounts
    // would be equal, and the check for a gain would fail.
    const int32_t previousGold = GetVillage(player).VillageDesc.Gold;
    ServerConnection connection(*this, player);
    TestVillage copy(*connection.Village, base::Make<CardsControllerBase>());
    const BareClient client(*this, connection, copy);
    connection.Sync();
    const auto& unclaimed = connection.Village->ChallengesInitDesc.ChallengesToTakeReward;
    // Without a result, 0 unclaimed rewards would equal 0 results, and the loop below would check
    // nothing.
    ASSERT_FALSE(results.empty());
    EXPECT_EQ(unclaimed.Count(), results.Count());
    for (const auto& challenge : unclaimed) {
        // Here, ChallengeID is the type of the challenge.
        EXPECT_TRUE(BalanceManager::Instance().Challenges.ContainsKey(challenge.ChallengeID));
        EXPECT_NE(challenge.ChallengeID, challenge.Result.ChallengeID);
    }
    const int32_t currentGold = GetVillage(player).VillageDesc.Gold;
    EXPECT_GT(currentGold, previousGold);
    EXPECT_EQ(copy.Save().VillageDesc.Gold, currentGold);
    const ServerConnection nextLogin(*this, player);
    EXPECT_THAT(nextLogin.Village->ChallengesInitDesc.ChallengesToTakeReward, IsEmpty());
    EXPECT_EQ(nextLogin.Village->VillageDesc.Gold, currentGold);
}

/// An average player, who joins all challenges and fights four battles a day.
TEST_F(HostChallengesTest, AYearHasChallengesOfEachTypeAndSomeVictories) {
    const int32_t ann = AddPlayer("Ann").Info.ID;
    ChallengeService& challenges = *Servers->Realm->Challenges;
    std::map<int32_t, std::set<ChallengeStatus>> seenStatuses; // by type of challenge
    std::map<int32_t, int> rewardCounts;
    int ended = 0, victories = 0;
    // Ann joins as soon as a challenge becomes active. The status is recorded before the early
    // returns, since the check at the end needs all four, while the counters only look at closed
    // challenges in which Ann has a row.
    challenges.EventChanged += [&](const ChallengeDesc& challenge, bool) {
        seenStatuses[challenge.BalanceID].insert(challenge.Status);
        if (challenge.Status == ChallengeStatus::Active) challenges.Join(ann, challenge.ID);
        if (challenge.Status != ChallengeStatus::Closed) return;
        const auto rows = challenges.Leaderboard(challenge.ID, ann);
        const auto* ownRow = rows.Find([&](const auto& row) { return row.AccountID == ann; });
        if (!ownRow) return;
        EXPECT_GT(rows.Count(), 5);
        ++ended;
        victories += !ownRow->ChampionReward.empty();
        rewardCounts[challenge.BalanceID] += !ownRow->GetReward().empty();
    };
    // The seed is fixed, and the remainder replaces std::uniform_int_distribution, whose results
    // can differ between standard libraries. The range includes the maximum: randomUpTo(5) gives 0
    // to 5.
    std::mt19937 random(5);
    const auto randomUpTo = [&](uint32_t maximum) { return int32_t(random() % (maximum + 1)); };
    for (int hour = 0; hour < 366 * 24; hour += 6, AdvanceTime(6h)) {
        challenges.Tick();
        ZR_Core::VillageActionBattleEndData battle;
        // Houses are robbed in 3 of 8 battles on average: the first factor is above 0 in 3 of 4
        // cases, and the second is 1 in half of them.
        const int32_t kills = battle.BattleRewardDesc.BattleStatistics.Kills = randomUpTo(5),
                      houses = randomUpTo(3) * randomUpTo(1);
        battle.DeltaStatistics.Set(StatisticsActionType::TotalRobbedBuildings, houses);
        battle.BattleRewardDesc.BattleReward.Valor = kills * 100 + randomUpTo(1) * 60;
        battle.BattleRewardDesc.BattleReward.Silver = randomUpTo(360);
        challenges.AddBattle(ann, battle);
    }
    const auto champions = challenges.LastChampions();
    for (const auto& [id, kind] : BalanceManager::Instance().Challenges) {
        if (kind->IsDisabled) continue;
        // Reading a type that never appeared adds an empty set, so its size of 0 fails here
        // instead of the type being passed over.
        EXPECT_EQ(seenStatuses[id].size(), 4u) << id << " must be announced, run, end and be removed";
        EXPECT_GT(rewardCounts[id], 0) << id << " never had a reward for the player";
        const auto isOfKind = [id](const auto& champion) { return champion.ChallengeBalanceID == id; };
        if (kind->RegularityType() == ChallengeRegularityType::Regular)
            EXPECT_TRUE(champions.Exists(isOfKind)) << id << " has no champion";
    }
    // Integer division sets the limits: of 100 ended challenges, 6 to 49 victories pass. With no
    // ended challenge, 0 > 0 fails, so the test can't pass without having counted something.
    EXPECT_GT(victories, ended / 20);
    EXPECT_LT(victories, ended / 2);
    EXPECT_GT(challenges.SeasonRank(ChallengeSeasonType::Spring, GameTime().Year(), ann), 0);
}

/// The clock was ahead by 99 days. It is corrected, and the servers accept the new time a day later.
TEST_F(HostChallengesTest, ContinueForPlayersWhoHavePaidWhenTheClockWasAhead) {
    const int32_t ann = AddPlayer("Ann").Info.ID;
    Realm& realm = *Servers->Realm;
    AdvanceTime(100 * 24h);
    realm.Tick();
    JoinActiveChallenges(ann);
    // Counted from the start, the clock goes from day 100 to day 1, and the next 24 hours bring it
    // to day 2. Ann joined her challenges on day 100, which now lies in the future.
    m_clockVillage.Environment->Clock.ShiftDate(-99 * 24h);
    realm.Tick();
    // Taken after the clock was set back, to show that the servers don't follow at once. Had they
    // done so, this would be day 1, and day 2 wouldn't be less.
    const base::DateTime wrongTime = GameTime();
    AdvanceTime(24h);
    realm.Tick();
    EXPECT_LT(GameTime(), wrongTime);
    int32_t joinedCount = 0;
    for (const auto& [challenge, result] : realm.Challenges->GetPlayerChallenges(ann).Challenges) {
        // Challenges still planned around day 100 would start about 98 days ahead and exceed this
        // limit.
        EXPECT_LE(challenge.StartDate, GameTime() + 24h * 30);
        joinedCount += result && challenge.Status == ChallengeStatus::Active;
    }
    EXPECT_GT(joinedCount, 0);
}

/// The clock was ahead for one login, which has ended the challenges. They must be resumed, since players have paid to
/// join them.
TEST_F(HostChallengesTest, ContinueWhenTheyHadEndedTooEarly) {
    const auto player = AddPlayer("Ann");
    const int32_t ann = player.Info.ID;
    ChallengeService& challenges = *Servers->Realm->Challenges;
    challenges.Tick();
    JoinActiveChallenges(ann);
    ZR_Core::VillageActionBattleEndData battle;
    battle.BattleRewardDesc.BattleStatistics.Kills = 1'000;
    battle.BattleRewardDesc.BattleReward.Valor = 100'000;
    const auto results = challenges.AddBattle(ann, battle);
    // Maps the ID of each joined, active challenge to its score. Comparing two of these maps thus
    // notices a challenge that has ended as well as a lost score.
    const auto getRunningScores = [&] {
        std::map<int32_t, int32_t> all;
        for (const auto& [challenge, result] : challenges.GetPlayerChallenges(ann).Challenges)
            if (result && challenge.Status == ChallengeStatus::Active) all[challenge.ID] = result->TotalScore;
        return all;
    };
    AdvanceTime(28h); // the short challenges have ended
    challenges.Tick();
    const auto previousScores = getRunningScores();
    EXPECT_GT(previousScores.size(), 1u);
    // The year is captured now, because the jump by 60 days can cross into another year, and both
    // counts have to refer to the same seasons.
    const auto countTokens = [&, year = GameTime().Year()] {
        int32_t all = 0;
        for (const auto season : base::EnumValues<ChallengeSeasonType>())
            for (const auto& row : challenges.SeasonLeaderboard(season, year))
                if (row.AccountID == ann) all += row.TotalScore;
        return all;
    };
    const int32_t wonTokens = countTokens();
    // A challenge that the battle scored in but that no longer runs must have ended within the 28
    // hours. Two of them, for example, make 2 * 11 = 22 tokens.
    const auto endedResults =
        results.FindAll([&](const auto& result) { return !previousScores.contains(result.ChallengeID); });
    ASSERT_FALSE(endedResults.empty());
    EXPECT_EQ(wonTokens, endedResults.Count() * (1 + 10)) << "each player gets one token, and the winner ten more";

    m_clockVillage.Environment->Clock.ShiftDate(60 * 24h);
    // The connection is a temporary and ends with this statement. Ann must not stay logged in,
    // because SetClockBack waits until nobody is online.
    ServerConnection(*this, Servers->Accounts->Renew(ann));
    Servers->Realm->Tick();
    // Shows that the jump has changed the running challenges; otherwise the equality after the
    // correction would say nothing.
    EXPECT_NE(getRunningScores(), previousScores);
    SetClockBack(60 * 24h);
    AdvanceTime(25h); // the servers accept the corrected clock after a day
    Servers->Realm->Tick();
    // Both the IDs and the scores must be back. On the corrected clock, 28 + 25 = 53 hours have
    // passed since joining, so these challenges have to run longer than that.
    EXPECT_EQ(getRunningScores(), previousScores);
    EXPECT_EQ(countTokens(), wonTokens);
    const int32_t gold = GetVillage(player).VillageDesc.Gold;
    EndChallenges(); // she already got the rewards while the clock was ahead
    EXPECT_EQ(ServerConnection(*this, Servers->Accounts->Renew(ann)).Village->VillageDesc.Gold, gold);
}

// Ann collects a reward while the date is wrong and then improves her score in the resumed
// challenge. The reward must change and be open for collection again, and a later weak battle must
// leave it as it is.
TEST_F(HostChallengesTest, PayTheHigherRewardWhenTheyHadEndedTooEarly) {
    const auto player = AddPlayer("Ann");
    const int32_t ann = player.Info.ID;
    ChallengeService& challenges = *Servers->Realm->Challenges;
    challenges.Tick();
    JoinActiveChallenges(ann);
    const auto fight = [&](int32_t kills) {
        ZR_Core::VillageActionBattleEndData battle;
        battle.BattleRewardDesc.BattleStatistics.Kills = kills;
        return challenges.AddBattle(ann, battle);
    };
    const auto firstResults = fight(10);
    ASSERT_FALSE(firstResults.empty());
    m_clockVillage.Environment->Clock.ShiftDate(60 * 24h);
    ServerConnection(*this, Servers->Accounts->Renew(ann)); // the challenge has ended, and she gets its reward
    Servers->Realm->Tick();
    SetClockBack(60 * 24h);
    AdvanceTime(25h); // the servers accept the corrected clock after a day
    Servers->Realm->Tick();
    const auto improvedResults = fight(1000);
    ASSERT_FALSE(improvedResults.empty()) << "the challenge must go on";
    // Compares the first entries, so it relies on the same challenge leading both lists.
    EXPECT_NE(improvedResults[0].GuaranteedReward, firstResults[0].GuaranteedReward);
    EXPECT_FALSE(improvedResults[0].GuaranteedRewardTaken);
    EXPECT_TRUE(fight(1)[0].GuaranteedReward == improvedResults[0].GuaranteedReward)
        << "a weaker battle doesn't lower the reward";
}

// If the best bot has 40 points, Ann gets 40 and Bob 41. Ann ends up first only if a tie counts
// for the player and Bob's row goes away with his account.
TEST_F(HostChallengesTest, PlayersWinAgainstBotsWithAsManyPointsAndAgainstDeletedAccounts) {
    const int32_t ann = AddPlayer("Ann").Info.ID, bob = AddPlayer("Bob").Info.ID;
    ChallengeService& challenges = *Servers->Realm->Challenges;
    const auto findChallenge = [&] { // of type Efficiency, in which each kill is a point
        challenges.Tick();
        for (const auto& [challenge, result] : challenges.GetPlayerChallenges(ann).Challenges)
            if (challenge.Status == ChallengeStatus::Active &&
                challenge.RegularChallengeType() == RegularChallengeType::Efficiency)
                return challenge.ID;
        return 0;
    };
    for (int32_t hour = 0; !findChallenge() && hour < 30 * 24; ++hour) AdvanceTime(1h);
    const int32_t challenge = findChallenge();
    ASSERT_GT(challenge, 0);
    while (challenges.Leaderboard(challenge, ann).empty()) AdvanceTime(1h);
    // Neither player has joined yet, so the leading row and its score are a bot's.
    const int32_t bestScore = challenges.Leaderboard(challenge, ann)[0].CurrentScore;
    for (const auto& [account, kills] : {std::pair(ann, bestScore), {bob, bestScore + 1}}) {
        challenges.Join(account, challenge);
        ZR_Core::VillageActionBattleEndData battle;
        battle.BattleRewardDesc.BattleStatistics.Kills = kills;
        challenges.AddBattle(account, battle);
    }
    Servers->Accounts->Delete(bob);
    EXPECT_EQ(challenges.Leaderboard(challenge, ann)[0].AccountID, ann);
}

/// The village still contains the results from before the battle. The new ones follow in a message, so that the client
/// can show the improvement. But if the challenge has ended, the client immediately shows who has won.
TEST_F(HostChallengesTest, PlayersReceiveTheirNewResultsAfterABattle) {
    const auto ann = AddPlayer("Ann");
    ChallengeService& challenges = *Servers->Realm->Challenges;
    challenges.Tick();
    for (const auto& challenge : challenges.GetPlayerChallenges(ann.Info.ID).Challenges)
        challenges.Join(ann.Info.ID, challenge.ChallengeDesc.ID);
    const auto battle = base::Make<ZR_Core::VillageActionBattleEndData>();
    battle->BattleRewardDesc.BattleReward.Valor = battle->BattleRewardDesc.BattleReward.Silver = 1'000;
    battle->BattleRewardDesc.BattleStatistics.Kills = 10;
    battle->DeltaStatistics.Set(StatisticsActionType::TotalRobbedBuildings, 10);
    Servers->Realm->Villages->ApplyAction({ann.Info.ID, battle});
    const auto endOf = [](const auto& known) { return known.ChallengeDesc.FinishDate; };
    const auto known = challenges.GetPlayerChallenges(ann.Info.ID).Challenges;
    // Jumps to a minute after the earliest end. With ends in 20 hours and in 3 days, that is 20
    // hours and 1 minute, so the first challenge is over and the other still runs.
    AdvanceTime(std::ranges::min(known, {}, endOf).ChallengeDesc.FinishDate - GameTime() + 1min);
    const auto totalScore = std::make_shared<int32_t>(0);
    // The handler is added while entering, because the results can arrive before the constructor
    // returns. It holds its own copy of the shared pointer, so the counter lives as long as the
    // handler.
    ServerConnection connection(*this, Servers->Accounts->Renew(ann.Info.ID), [&](ServerConnection& entered) {
        entered.HandleMessages<BX::Challenges::Core::CmdUpdateChallengesResultsDesc>([=](auto& message) {
            for (const auto& result : message.ChallengesResultsDescs) *totalScore += result.TotalScore;
        });
    });
    connection.Sync();
    EXPECT_GT(*totalScore, 0);
    std::set<ChallengeStatus> statuses;
    for (const auto& [challenge, result] : connection.Village->ChallengesInitDesc.Challenges) {
        if (!result) continue;
        statuses.insert(challenge.Status);
        EXPECT_EQ(result->TotalScore > 0, challenge.Status == ChallengeStatus::Closed) << challenge.ID;
    }
    // Both cases must have occurred, or the loop would have checked only one side of its
    // condition. The set sorts by enum value, which puts Closed before Active.
    EXPECT_THAT(statuses, ElementsAre(ChallengeStatus::Closed, ChallengeStatus::Active));
}

TEST_F(HostChallengesTest, PlayersWithoutPointsHaveNoRank) {
    const int32_t ann = AddPlayer("Ann").Info.ID;
    ChallengeService& challenges = *Servers->Realm->Challenges;
    challenges.Tick();
    const int32_t challenge = challenges.GetPlayerChallenges(ann).Challenges[0].ChallengeDesc.ID;
    challenges.Join(ann, challenge);
    const auto rows = challenges.Leaderboard(challenge, ann);
    ASSERT_EQ(rows.Count(), 1) << "bots without points aren't listed";
    EXPECT_EQ(rows[0].Place, 0);
}

/// Players are notified once a minute, and when they log in.
TEST_F(HostChallengesTest, ReportWhoHasTakenTheLead) {
    using namespace ZR::MetagameService;
    const auto ann = AddPlayer("Ann"), bob = AddPlayer("Bob"), cay = AddPlayer("Cay");
    Realm& realm = *Servers->Realm;
    // Ann and Cay are friends, but Bob has none. Hence his victories must bring Cay no message,
    // which the exact lists below confirm.
    realm.Friends->Invite(ann.Info.ID, cay.Info.ID);
    realm.Friends->Accept(cay.Info.ID, ann.Info.ID);
    realm.Challenges->Tick();
    for (const auto& player : {ann, bob, cay}) JoinActiveChallenges(player.Info.ID);

    // One battle can take the lead in several challenges. The set keeps equal texts once and sorts
    // them, so the expected lists depend neither on the number of challenges nor on the order of
    // messages.
    std::set<std::string> received;
    const auto listen = [&](ServerConnection& connection, const std::string& name) {
        connection.IgnoreOtherMessages();
        connection.HandleMessages<ZR_MultiplayerCore::CmdReceiveContainerDesc>([&received, name](auto& message) {
            if (const auto* lost = dynamic_cast<const ChallengeLeadershipLossContainer*>(message.Container.Get()))
                received.insert(name + " has lost to " + lost->LeadPlayer.Name);
            if (const auto* leads = dynamic_cast<const ChallengeFriendLeadContainer*>(message.Container.Get()))
                received.insert(name + "'s friend leads: " + leads->Friend.Name);
        });
    };
    // Each battle is larger than the ones before it: 10'000, 20'000, 30'000 and 40'000. Its winner
    // therefore leads whether battles are added up or the best one counts.
    const auto win = [&](const Accounts::Login& player, int32_t multiple) {
        ZR_Core::VillageActionBattleEndData battle;
        battle.BattleRewardDesc.BattleStatistics.Kills = multiple;
        battle.BattleRewardDesc.BattleReward.Valor = battle.BattleRewardDesc.BattleReward.Silver = 100 * multiple;
        battle.DeltaStatistics.Set(StatisticsActionType::TotalRobbedBuildings, multiple);
        realm.Challenges->AddBattle(player.Info.ID, battle);
    };
    ServerConnection caysConnection(*this, cay);
    listen(caysConnection, "Cay");
    std::optional<ServerConnection> annsConnection;
    const auto connectAnn = [&] {
        annsConnection.emplace(*this, ann, [&](ServerConnection& entered) { listen(entered, "Ann"); });
    };
    const auto getNotifications = [&] {
        AdvanceTime(61s);
        for (int i = 0; i < 3; ++i) realm.Tick(); // on a slow machine, each tick updates a single village
        annsConnection->Sync();
        caysConnection.Sync();
        return std::exchange(received, {});
    };
    connectAnn();
    getNotifications();
    win(ann, 10'000);
    EXPECT_THAT(getNotifications(), ElementsAre("Cay's friend leads: Ann"));
    win(bob, 20'000);
    EXPECT_THAT(getNotifications(), ElementsAre("Ann has lost to Bob"));
    win(ann, 30'000);
    EXPECT_THAT(getNotifications(), ElementsAre("Cay's friend leads: Ann"));
    annsConnection.reset();
    win(bob, 40'000);
    // Bob has overtaken Ann while she is offline. This entry marks her as a player in battle, so
    // the login must stay silent and leave the message for her next normal one.
    realm.Accounts->PlayersInBattle[ann.Info.ID] = {};
    connectAnn();
    EXPECT_THAT(getNotifications(), testing::IsEmpty()) << "Ann only logs in to return to her battle";
    annsConnection.reset();
    realm.Accounts->PlayersInBattle.clear();
    connectAnn();
    EXPECT_THAT(getNotifications(), ElementsAre("Ann has lost to Bob"));
}

TEST_F(HostChallengesTest, AreTheSameOnClientAndHost) {
    const auto ann = AddPlayer("Ann");
    ServerConnection connection(*this, ann);
    TestVillage copy(*connection.Village, base::Make<CardsControllerBase>());
    const BareClient client(*this, connection, copy);
    const auto getChallengeIds = [&] { return copy.ChallengeController->Challenges().Keys(); };
    // Each round makes the host load the village again, lets the challenges end and compares the
    // IDs on both sides. The client's copy is built once, so it has to follow all three rounds by
    // messages alone.
    for (int i = 0; i < 3; ++i) {
        {
            // A transaction without a commit. After it, the host has to load the village again.
            const Store::StoreTransaction transaction(*Servers->Store);
            Servers->Realm->Villages->Modify(ann.Info.ID, [](HostVillage&) {});
        }
        EndChallenges();
        connection.Sync();
        EXPECT_FALSE(getChallengeIds().empty());
        EXPECT_THAT(getChallengeIds(),
                    UnorderedElementsAreArray(Servers->Realm->Villages->Modify(ann.Info.ID, [](HostVillage& village) {
                        return village.ChallengeController->Challenges().Keys();
                    })));
    }
    EXPECT_TRUE(connection.IsOpen()) << *connection.DisconnectReason;
}

}
}
