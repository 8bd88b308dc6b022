/*
 * Checks that a player who is away when her contests end still gets the reward at her next login,
 * and gets it once. The test lets one round of contests end, joins the next, books a single battle
 * and lets that round end too. It then logs in twice and compares the gold on the host with that
 * in the client's copy.
 */
#include "game/balance/BalanceManager.h"
#include "standin/village/HostClient.h"
#include "village/cards/CardsControllerBase.h"

#include <gmock/gmock.h>

namespace StandIn::test {
namespace {

using namespace std::chrono_literals;
using testing::IsEmpty;
using ZR_Core::Managers::BalanceManager;

struct ContestsTest : testing::Test, World {
    /// All that run now come to their end.
    void EndAll() {
        Pass(24h * 60);
        Servers->Realm->Contests->Tick();
    }
};

TEST_F(ContestsTest, RewardWhoWasAwayAtTheEnd) {
    const auto player = Join("Ann");
    const int32_t ann = player.Info.ID;
    Contests& contests = *Servers->Realm->Contests;
    contests.Tick();
    EndAll(); // the next ones have other numbers than their kinds
    for (const auto& known : contests.Of(ann).Challenges) contests.Join(ann, known.ChallengeDesc.ID);
    ZR_Core::PlayerBattleRewardDesc battle;
    battle.BattleStatistics.Kills = battle.BattleStatistics.BuildingsByOneCharacters = 1'000;
    battle.BattleReward.Valor = battle.BattleReward.Silver = 100'000;
    const auto results = contests.AddBattle(ann, battle);
    EndAll();

    // Read before the login, so that the difference from now is what the login has paid.
    const int32_t before = VillageOf(player).VillageDesc.Gold;
    Line line(*this, Servers->Accounts->Renew(ann));
    TestVillage copy(*line.Village, base::Make<CardsControllerBase>());
    const HostClient client(*this, line, copy);
    line.Sync();
    const auto& removed = line.Village->ChallengesInitDesc.ChallengesToTakeReward;
    // An empty list would let the count and the loop below pass without checking anything.
    ASSERT_FALSE(results.empty());
    EXPECT_EQ(removed.Count(), results.Count());
    for (const auto& challenge : removed) {
        EXPECT_TRUE(BalanceManager::Instance().Challenges.ContainsKey(challenge.ChallengeID));
        // ChallengeID is the kind, a key of the balance, while Result has the running number.
        EXPECT_NE(challenge.ChallengeID, challenge.Result.ChallengeID);
    }
    const int32_t now = VillageOf(player).VillageDesc.Gold;
    EXPECT_GT(now, before);
    EXPECT_EQ(copy.Packed().VillageDesc.Gold, now);
    const Line again(*this, Servers->Accounts->Renew(ann));
    EXPECT_THAT(again.Village->ChallengesInitDesc.ChallengesToTakeReward, IsEmpty());
    EXPECT_EQ(again.Village->VillageDesc.Gold, now);
}

}
}
