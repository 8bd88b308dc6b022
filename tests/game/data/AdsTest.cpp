/*
 * Follows one AdsDesc through five moments in time and checks which of its ads TryRestoreAllAds
 * renews at each. The daily count, the streak and the offer have separate clocks, which are kept
 * in the record from one case to the next, so the cases depend on their order.
 */
#include "game/data/records/Ads.h"

#include "game/data/balance/Leagues.h"
#include "game/data/kinds/RewardTypes.h"

#include <gtest/gtest.h>

namespace ZR_Core {
namespace {

TEST(Ads, AreRestoredOverTime) {
    AdsBalanceDesc balance;
    // The second limit isn't 0, so that the last check can tell a count left alone from a refilled
    // one.
    balance.SpeedUpProcess = {.DailyLimit = 5, .InterBattleLimit = 2};
    balance.StreakAdsUpdateTime = 24;
    balance.OfferAdUpdateTime = 48;
    LeagueSettingsDesc league;
    league.StreakAdRewards.resize(2);
    league.StreakAdRewards[0].RunesRewards.resize(1);
    league.StreakAdRewards[0].MaterialRewards = {{MaterialQuality::Brilliant, 7}};
    const base::DateTime evening(2024, 3, 5, 17, 20, 0, base::DateTimeKind::Utc);
    const base::DateTime midnight(2024, 3, 6, 0, 0, 0, base::DateTimeKind::Utc);

    AdsDesc ads;
    // Marks the ads as used but leaves the refresh times, so each case shows only what its own
    // call restores.
    const auto useAll = [&ads] {
        ads.DailySpeedUpsCount = 0;
        ads.StreakAds.Clear();
        ads.OfferAd.Available = false;
        ads.OfferViewed = true;
    };
    struct Case {
        base::DateTime Now;
        bool IsDayNew, IsStreakNew, IsOfferNew;
    };
    // A day is new only after midnight, not at 00:00:00 itself, whereas the intervals of 24 and 48
    // hours are over at their exact end. The fourth case is on the day that began with the third,
    // so only the streak is due.
    for (const Case& c : {Case{evening, true, true, true},
                          {midnight, false, false, false},
                          {midnight.AddSeconds(1), true, false, false},
                          {evening.AddHours(24), false, true, false},
                          {evening.AddHours(48), true, true, true}}) {
        SCOPED_TRACE(c.Now.ToString());
        useAll();
        ads.TryRestoreAllAds(balance, league, c.Now);
        EXPECT_EQ(ads.DailySpeedUpsCount, c.IsDayNew ? 5 : 0);
        EXPECT_EQ(ads.StreakAds.Count(), c.IsStreakNew ? 2 : 0);
        EXPECT_EQ(ads.OfferAd.Available, c.IsOfferNew);
        EXPECT_EQ(ads.OfferViewed, !c.IsOfferNew);
    }
    EXPECT_TRUE(ads.StreakAds[0]->Available);
    EXPECT_FALSE(ads.StreakAds[1]->Available); // until the first has been watched
    ASSERT_EQ(ads.StreakAds[0]->Rewards.size(), 2);
    // Materials come before runes, although the runes were set first.
    EXPECT_EQ(ads.StreakAds[0]->Rewards[0].RewardCount(), 7);
    EXPECT_EQ(ads.StreakAds[0]->Rewards[1].Type(), RewardType::Runes);
    // The last call was on March 7 at 17:20, so the next refresh is at the start of March 8.
    EXPECT_EQ(ads.NextDailyRefreshTime(), midnight.AddDays(2));
    EXPECT_EQ(ads.InterBattleSpeedUsCount, 0); // only a battle refills it
}

}
}
