/*
 * Follows challenges from their announcement through joining to the payment of rewards and
 * removal. A challenge must be added first; joining stores a personal result, from which the
 * rewards are later taken. Most tests begin with the two helpers, which build a running challenge
 * and a result whose rewards are ready. The last tests reload a saved village and check that
 * events are raised only for known challenges.
 */
#include "village/challenges/ChallengeController.h"

#include "village/TestVillage.h"
#include "village/buildings/VillageController.h"
#include "village/heroes/Arsenal.h"

namespace {

using namespace std::chrono_literals;
using testing::ElementsAre;
using testing::IsEmpty;
using ZR_Core::Managers::BalanceManager;

/// A challenge in the balance. Players can join it for 20 gold, from level 2 on, until 30 minutes before its end.
constexpr int32_t Yule = 3;

/// Returns a challenge that ends in an hour.
ChallengeDesc MakeChallenge(int32_t id, int32_t balanceID = Yule) {
    const base::DateTime now = TestVillage().Environment->UtcNow(); // all villages share a clock
    auto challenge = ChallengeDesc::Create(*BalanceManager::Instance().Challenges[balanceID], ChallengeStatus::Active,
                                           now, now.AddHours(1));
    challenge.ID = id;
    return challenge;
}
/// Returns a result with silver for the score and gold for the rank.
PersonalChallengeResultDesc MakeResult(int32_t id) {
    PersonalChallengeResultDesc result;
    result.ChallengeID = id;
    // The numbers are IDs of rewards in the balance, not amounts. Reward 1 brings 500 silver.
    result.GuaranteedReward = {1};
    result.ChampionReward = {23};
    return result;
}

struct ChallengeControllerTest : testing::Test {
    TestVillage Village;
    VillageController& Owner = *Village.VillageController;
    ChallengeController& Challenges = *Village.ChallengeController;
    /// Returns the sum of silver and gold.
    int32_t GetTotalMoney() const { return Owner.Silver() + Owner.Gold(); }
};

TEST_F(ChallengeControllerTest, ReportsWhyThePlayerCannotJoin) {
    using enum ChallengeJoiningResult;
    // The following steps remove one obstacle after another, so they also show which reason comes
    // first. With 19 gold at level 1, for example, the missing gold is reported and not the level.
    EXPECT_EQ(Challenges.CanJoin(7), NoSuchChallenge);
    Challenges.AddChallenge(MakeChallenge(7));
    Challenges.ChangeChallengeStatus(7, ChallengeStatus::Planned, {});
    EXPECT_EQ(Challenges.CanJoin(7), InvalidStatus);
    Challenges.ChangeChallengeStatus(7, ChallengeStatus::Active, {});
    // Leaves the player one gold short of the cost.
    Owner.ChangeResourceCount(ResourceType::Premium, 19 - Owner.Gold(), {});
    EXPECT_EQ(Challenges.CanJoin(7), NotEnoughResources);
    Owner.ChangeResourceCount(ResourceType::Premium, 1, {});
    EXPECT_EQ(Challenges.CanJoin(7), NotEnoughLevel);
    // 200 points bring level 2.
    Owner.AddBattlePoints(200);
    EXPECT_EQ(Challenges.CanJoin(7), Success);
    Village.AdvanceTime(30min);
    // With exactly 30 minutes left, joining is still possible. One second later it isn't.
    EXPECT_EQ(Challenges.CanJoin(7), Success);
    Village.AdvanceTime(1s);
    EXPECT_EQ(Challenges.CanJoin(7), TooLeastTime);

    // Paying and joining are separate steps, and neither repeats the checks of CanJoin, which has
    // just refused. Callers must ask it first.
    Challenges.PayJoiningCost(7);
    Challenges.JoinChallenge(MakeResult(7));
    EXPECT_EQ(Owner.Gold(), 0);
    // This reason comes before the lack of time and gold, which both apply here too.
    EXPECT_EQ(Challenges.CanJoin(7), AlreadyJoined);
}

TEST_F(ChallengeControllerTest, EachRewardIsPaidOnce) {
    const int32_t moneyBefore = GetTotalMoney();
    Challenges.AddChallenge(MakeChallenge(7));
    Challenges.JoinChallenge(MakeResult(7));
    Challenges.TakeChallengeReward(7);
    const int32_t moneyAfter = GetTotalMoney();
    EXPECT_GT(moneyAfter, moneyBefore);
    // The result is marked as taken, so neither a second call nor the removal of the challenge
    // pays again.
    Challenges.TakeChallengeReward(7);
    Challenges.ChangeChallengeStatus(7, ChallengeStatus::Removed, {});
    EXPECT_EQ(GetTotalMoney(), moneyAfter);
    EXPECT_THAT(Challenges.Challenges(), IsEmpty());
    EXPECT_THAT(Challenges.ChallengesResults(), IsEmpty());
}

TEST_F(ChallengeControllerTest, AnInvalidRewardDoesNotBlockOthers) {
    // Without heroes, the valor of reward 8 has no receiver.
    Owner.Arsenal().SyncCharacters({});
    auto result = MakeResult(7);
    // The silver stands last, so it would be lost if one of the two invalid rewards ended the
    // loop.
    result.GuaranteedReward = {8, 999, 1}; // valor for a missing swordsman, a reward that the balance lacks, and silver
    Challenges.AddChallenge(MakeChallenge(7));
    Challenges.JoinChallenge(result);
    const int32_t silver = Owner.Silver();
    Challenges.TakeChallengeReward(7);
    EXPECT_EQ(Owner.Silver(), silver + 500);
}

/// The contest returns each year.
TEST_F(ChallengeControllerTest, ARingThatThePlayerHasIsReplacedByMoney) {
    auto result = MakeResult(7);
    result.GuaranteedReward = {14}; // the ring
    result.ChampionReward = {};
    Challenges.AddChallenge(MakeChallenge(7));
    Challenges.JoinChallenge(result);
    const int32_t silver = Owner.Silver();
    Challenges.TakeChallengeReward(7);
    // The first time, the player gets the ring itself and no silver.
    EXPECT_EQ(Owner.Silver(), silver);
    // The original result isn't marked as taken, so the same reward can be taken again. Now the
    // player has the ring and gets 5000 silver.
    Challenges.UpdateChallengeResult(result);
    Challenges.TakeChallengeReward(7);
    EXPECT_EQ(Owner.Silver(), silver + 5000);
}

TEST(ChallengeResult, GivesItsRemainingRewards) {
    PersonalChallengeResultDesc result;
    result.GuaranteedReward = {5, 6};
    result.ChampionReward = {9};
    auto partlyTaken = result;
    // Both parts have their own mark, and the result counts as taken only when nothing remains.
    partlyTaken.GuaranteedRewardTaken = true;
    EXPECT_FALSE(partlyTaken.RewardTaken());
    EXPECT_THAT(partlyTaken.TakeReward(), ElementsAre(9));
    // Guaranteed rewards come before those for the rank. The call also marks both parts as taken.
    EXPECT_THAT(result.TakeReward(), ElementsAre(5, 6, 9));
    EXPECT_TRUE(result.RewardTaken());
}

TEST_F(ChallengeControllerTest, ContinuesFromItsSavedState) {
    Challenges.AddChallenge(MakeChallenge(7));
    Challenges.JoinChallenge(MakeResult(7));
    Challenges.AddChallenge(MakeChallenge(8));
    VillageSessionDesc stored = Village.Save();
    // Challenge 6 isn't among the stored challenges; only its unpaid result is left, which is paid
    // on loading.
    stored.ChallengesInitDesc.ChallengesToTakeReward = {{6, MakeResult(6)}};
    stored.ChallengesInitDesc.Challenges.Add({.ChallengeDesc = {.ID = 9, .BalanceID = 999}}); // not in the balance
    const TestVillage nextSession(stored);
    EXPECT_GT(nextSession.VillageController->Silver() + nextSession.VillageController->Gold(), GetTotalMoney())
        << "the reward of a removed challenge is paid";
    // The unknown challenge 9 is hidden from the player but kept for saving.
    EXPECT_THAT(nextSession.ChallengeController->Challenges().Keys(), ElementsAre(7, 8));
    EXPECT_TRUE(nextSession.ChallengeController->IsJoined(7));
    const ChallengesInitDesc savedAgain = nextSession.Save().ChallengesInitDesc;
    EXPECT_EQ(savedAgain.Challenges.Count(), 3) << "a later balance may contain the unknown challenge again";
    // Once paid, the reward must not be stored, or the next session would pay it again.
    EXPECT_THAT(savedAgain.ChallengesToTakeReward, IsEmpty());
}

TEST_F(ChallengeControllerTest, OnlyReportsChallengesThatThePlayerKnows) {
    BXList<std::string> received;
    Challenges.EventFriendLead += [&](int32_t id, const auto& leader) { received.Add(leader.Name + base::ToText(id)); };
    Challenges.EventLeadershipLoss +=
        [&](int32_t id, const auto& leader) { received.Add(leader.Name + base::ToText(id)); };
    Challenges.AddChallenge(MakeChallenge(7));
    // The player doesn't know challenge 6, so its two messages raise no event.
    for (const int32_t id : {6, 7}) {
        Challenges.OnReceiveChallengeAdvancingFriend(id, {1, "Ann"});
        Challenges.OnReceiveChallengeLeadershipLoss(id, {2, "Bo"});
    }
    EXPECT_THAT(received, ElementsAre("Ann7", "Bo7"));
}

}
