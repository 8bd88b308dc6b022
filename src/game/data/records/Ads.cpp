#include "game/data/records/Ads.h"

#include "base/Describe.h"
#include "base/Wire.h"
#include "game/data/util/ZRRandomUtils.h"

namespace ZR_Core {

DESCRIBE(AdDesc, Rewards, Available, Viewed, RewardCollected)
WIRE_JSON(AdDesc)

DESCRIBE(SpeedUpProcessAdBalanceDesc, DailyLimit, InterBattleLimit, EquipmentCraftBonus, GlyphCraftBonus, UpgradeBonus)

DESCRIBE(AdsBalanceDesc, SpeedUpProcess, DailyExtraLeagueRewardsCount, StreakAdsUpdateTime, OfferAdUpdateTime,
         MinBattlesToShowOfferAd)

DESCRIBE(AdsDesc, LastDailyUpdate, DailySpeedUpsCount, InterBattleSpeedUsCount, DailyExtraLeagueRewards,
         LastStreakAdsRewardUpdate, StreakAds, LastOfferAdRewardUpdate, OfferAd, OfferViewed)
WIRE_JSON(AdsDesc)

base::TimeSpan AdsDesc::TimeToRestoreStreak(const AdsBalanceDesc& balance, base::DateTime now) const {
    return LastStreakAdsRewardUpdate.AddHours(balance.StreakAdsUpdateTime) - now;
}

void AdsDesc::TryRestoreAllAds(const AdsBalanceDesc& balance, const ILeagueSettings& league, base::DateTime now) {
    if (now > NextDailyRefreshTime()) {
        DailySpeedUpsCount = balance.SpeedUpProcess.DailyLimit;
        DailyExtraLeagueRewards = balance.DailyExtraLeagueRewardsCount;
        LastDailyUpdate = now;
    }
    if ((now - LastStreakAdsRewardUpdate).TotalHours() >= balance.StreakAdsUpdateTime) {
        StreakAds = Utils::ZRRandomUtils::GenerateStreakAds(league);
        LastStreakAdsRewardUpdate = now;
    }
    if ((now - LastOfferAdRewardUpdate).TotalHours() >= balance.OfferAdUpdateTime) {
        OfferAd = Utils::ZRRandomUtils::GenerateOfferAd(league);
        OfferViewed = false;
        LastOfferAdRewardUpdate = now;
    }
}

void AdsDesc::RestoreInterBattleSpeedUps(const AdsBalanceDesc& balance) {
    InterBattleSpeedUsCount = balance.SpeedUpProcess.InterBattleLimit;
}

void AdsDesc::RestoreSpeedUps(const AdsBalanceDesc& balance) {
    DailySpeedUpsCount = balance.SpeedUpProcess.DailyLimit;
    RestoreInterBattleSpeedUps(balance);
}

}
