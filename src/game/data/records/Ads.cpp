/*
 * Refreshes a player's advert allowances by comparing stored times with the time that the caller
 * passes in. The TryRestore methods only decide whether a part is due; the Restore methods
 * overwrite its counters or adverts. Daily limits, streak and offer each have their own timestamp,
 * so one can be renewed without the others. Speed-ups between battles have none and are refilled
 * only by an explicit call.
 */
#include "game/data/records/Ads.h"

#include "base/Describe.h"
#include "base/Wire.h"
#include "game/data/util/ZRRandomUtils.h"

namespace ZR_Core {

DESCRIBE(AdDesc, Rewards, Available, Viewed, RewardCollected)
WIRE_JSON(AdDesc)

DESCRIBE(IapAdDesc, Base<AdDesc>, Type)
WIRE_JSON(IapAdDesc)

DESCRIBE(SpeedUpProcessAdBalanceDesc, DailyLimit, InterBattleLimit, EquipmentCraftBonus, GlyphCraftBonus, UpgradeBonus)

DESCRIBE(AdsBalanceDesc, SpeedUpProcess, DailyExtraLeagueRewardsCount, StreakAdsUpdateTime, OfferAdUpdateTime,
         MinBattlesToShowOfferAd)

DESCRIBE(AdsDesc, LastDailyUpdate, DailySpeedUpsCount, InterBattleSpeedUsCount, DailyExtraLeagueRewards,
         LastStreakAdsRewardUpdate, StreakAds, LastOfferAdRewardUpdate, OfferAd, OfferViewed, LastIapAdType, IapAds,
         IapViewed)
WIRE_JSON(AdsDesc)

base::TimeSpan AdsDesc::TimeToRestoreStreak(const AdsBalanceDesc& balance, base::DateTime now) const {
    // Zero already counts as due in TryRestoreStreakAds, which compares with >=.
    return LastStreakAdsRewardUpdate.AddHours(balance.StreakAdsUpdateTime) - now;
}

void AdsDesc::TryRestoreAllAds(const AdsBalanceDesc& balance, const ILeagueSettings& league, base::DateTime now) {
    TryRestoreDailyAds(balance, now);
    TryRestoreStreakAds(balance, league, now);
    TryRestoreOfferAd(balance, league, now);
}

void AdsDesc::TryRestoreDailyAds(const AdsBalanceDesc& balance, base::DateTime now) {
    // The limit is the midnight after the last update, not 24 hours: after an update at 22:15, a
    // call at 00:01 restores. Several missed days still give a single refill.
    if (now > NextDailyRefreshTime()) RestoreDailyAds(balance, now);
}

void AdsDesc::TryRestoreStreakAds(const AdsBalanceDesc& balance, const ILeagueSettings& league, base::DateTime now) {
    if ((now - LastStreakAdsRewardUpdate).TotalHours() >= balance.StreakAdsUpdateTime) RestoreStreakAds(league, now);
}

void AdsDesc::TryRestoreOfferAd(const AdsBalanceDesc& balance, const ILeagueSettings& league, base::DateTime now) {
    if ((now - LastOfferAdRewardUpdate).TotalHours() >= balance.OfferAdUpdateTime) RestoreOfferAdReward(league, now);
}

void AdsDesc::RestoreDailyAds(const AdsBalanceDesc& balance, base::DateTime now) {
    RestoreDailySpeedUps(balance);
    RestoreExtraLeagueRewards(balance);
    LastDailyUpdate = now;
}

void AdsDesc::RestoreStreakAds(const ILeagueSettings& league, base::DateTime now) {
    StreakAds = Utils::ZRRandomUtils::GenerateStreakAds(league);
    // The next wait starts at this call, not when the adverts fell due, so a late call shifts the
    // whole schedule.
    LastStreakAdsRewardUpdate = now;
}

void AdsDesc::RestoreOfferAdReward(const ILeagueSettings& league, base::DateTime now) {
    OfferAd = Utils::ZRRandomUtils::GenerateOfferAd(league);
    // Without this, a new offer would inherit the viewed state of the previous one.
    OfferViewed = false;
    LastOfferAdRewardUpdate = now;
}

void AdsDesc::RestoreDailySpeedUps(const AdsBalanceDesc& balance) {
    // Assigned rather than added, so unused speed-ups don't accumulate.
    DailySpeedUpsCount = balance.SpeedUpProcess.DailyLimit;
}

void AdsDesc::RestoreExtraLeagueRewards(const AdsBalanceDesc& balance) {
    DailyExtraLeagueRewards = balance.DailyExtraLeagueRewardsCount;
}

void AdsDesc::RestoreInterBattleSpeedUps(const AdsBalanceDesc& balance) {
    InterBattleSpeedUsCount = balance.SpeedUpProcess.InterBattleLimit;
}

void AdsDesc::RestoreSpeedUps(const AdsBalanceDesc& balance) {
    // LastDailyUpdate stays unchanged, so this refill doesn't postpone the next daily one.
    RestoreDailySpeedUps(balance);
    RestoreInterBattleSpeedUps(balance);
}

}
