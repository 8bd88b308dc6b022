/*
 * Checks how many trophies a battle is worth, from the factors L and M to the stakes that
 * SetStakes writes into the account infos. Each test first loads a small balance with a TrophiesK
 * of 60, on which all expected numbers depend.
 */
#include "game/battle/session/TrophiesCalculator.h"

#include "game/balance/TestBalance.h"
#include "game/battle/session/AccountGameplayInfo.h"

#include <gtest/gtest.h>

namespace ZR_Core {
namespace {

TEST(TrophiesCalculator, StrongerEnemiesAreWorthMore) {
    Managers::TestBalance balance;
    balance.Load({{"league", R"([{"TrophiesK":60,"LeaguesSettings":[{}]}])"}, {"general_settings", "[{}]"}});

    // Both factors are 1 from 500 to 4500 and change evenly outside: 250 lies halfway between 0
    // and 500, so it gives 1.25 and 0.5. The ends 0 and 7000 are still valid.
    struct {
        float Trophies, Win, Defeat;
    } const factors[] = {{0, 1.5f, 0}, {250, 1.25f, 0.5f}, {500, 1, 1}, {4499, 1, 1}, {4500, 1, 1}, {7000, 0, 1.5f}};
    for (const auto& [trophies, win, defeat] : factors) {
        EXPECT_FLOAT_EQ(TrophiesCalculator::L(trophies), win) << trophies;
        EXPECT_NEAR(TrophiesCalculator::M(trophies), defeat, 1e-5) << trophies;
    }
    EXPECT_THROW(TrophiesCalculator::L(7001), base::Exception);
    EXPECT_THROW(TrophiesCalculator::M(-1), base::Exception);

    // Only the strongest enemy counts. With 4000 fewer trophies, a player is expected to win one of eleven battles.
    EXPECT_EQ(TrophiesCalculator::CalcDeltaTrophiesWin(500, {100, 500}), 30);
    // Winning brings 60 * 10/11, about 54.5 and expected as 54. Losing costs 60 * 1/11, about 5.45
    // and expected as 5. Both factors are 1 at 500 trophies.
    EXPECT_EQ(TrophiesCalculator::CalcDeltaTrophiesWin(500, {100, 4500}), 54);
    EXPECT_EQ(TrophiesCalculator::CalcDeltaTrophiesDefeat(500, {100, 500}), -30);
    EXPECT_EQ(TrophiesCalculator::CalcDeltaTrophiesDefeat(500, {100, 4500}), -5);
    EXPECT_EQ(TrophiesCalculator::CalcWinChance({500, 500}, {1000}), 50) << "the teams' sums are equal";
    EXPECT_THROW(TrophiesCalculator::CalcDeltaTrophiesWin(500, {}), base::InvalidOperationException);
}

TEST(TrophiesCalculator, OnlyRatedBattlesHaveStakes) {
    Managers::TestBalance balance;
    balance.Load({{"league", R"([{"TrophiesK":60,"LeaguesSettings":[{}]}])"}, {"general_settings", "[{}]"}});
    AccountGameplayInfo ann, bob, eve;
    // The same numbers as in the test above, 500 against 100 and 4500, so a rated battle must give
    // 54 and -5 again.
    ann.PlayerTrophies = 500;
    bob.PlayerTrophies = 100;
    eve.PlayerTrophies = 4500;
    for (const auto& [mode, stakes] :
         {std::pair(BattleMode::Rating, std::pair(54, -5)), {BattleMode::RealtimeMultiplayer, {0, 0}}}) {
        // All three are bots, because the stakes of real players also depend on their leagues.
        TrophiesCalculator::SetStakes(
            mode, {{TeamType::Team1, ann, true}, {TeamType::Team2, bob, true}, {TeamType::Team2, eve, true}});
        EXPECT_EQ(std::pair(ann.DeltaTrophiesWin, ann.DeltaTrophiesDefeat), stakes) << base::EnumText(mode);
    }
}
}
}
