#pragma once

#include "base/DateTime.h"
#include "game/data/kinds/VillageTypes.h"
#include "game/data/records/Rewards.h"

// Ads that reward players for watching them. All dates are in UTC.

namespace ZR_Core {

struct ILeagueSettings;

struct AdDesc : SharedRecord {
    BXList<RewardDesc> Rewards;
    bool Available = false;
    bool Viewed = false;
    bool RewardCollected = false;
    WIRE_RECORD(AdDesc)
};

/// An advert in the store. The village host offers one at a time.
struct IapAdDesc : AdDesc {
    IapAdType Type{};
    WIRE_RECORD(IapAdDesc)
};

/// An occasional advert, as offered on screens.
struct AdOffer {
    AdDesc Desc;
    base::DateTime FinishTime;
};

/// Processes that an advert can speed up: how many per day and between two battles, and by how many seconds.
struct SpeedUpProcessAdBalanceDesc {
    int32_t DailyLimit = 0;
    int32_t InterBattleLimit = 0;
    int32_t EquipmentCraftBonus = 0;
    int32_t GlyphCraftBonus = 0;
    int32_t UpgradeBonus = 0;
    RECORD(SpeedUpProcessAdBalanceDesc)
};

struct AdsBalanceDesc : BX::Core::IBalanceDesc {
    static constexpr const char* FileBaseName = "ads";
    SpeedUpProcessAdBalanceDesc SpeedUpProcess;
    int32_t DailyExtraLeagueRewardsCount = 0;
    int32_t StreakAdsUpdateTime = 0; // in hours
    int32_t OfferAdUpdateTime = 0;   // in hours; also the duration of the offer
    int32_t MinBattlesToShowOfferAd = 0;
    RECORD(AdsBalanceDesc)
};

/// How many adverts a player has left, and when new ones become available. Copies of this record share the adverts in
/// StreakAds and IapAds.
struct AdsDesc {
    base::DateTime LastDailyUpdate;
    int32_t DailySpeedUpsCount = 0;
    int32_t InterBattleSpeedUsCount = 0;
    int32_t DailyExtraLeagueRewards = 0;
    base::DateTime LastStreakAdsRewardUpdate;
    BXList<base::Ref<AdDesc>> StreakAds; // watching one unlocks the next
    base::DateTime LastOfferAdRewardUpdate;
    AdDesc OfferAd;
    bool OfferViewed = false;
    IapAdType LastIapAdType{};           // of the current advert in the store; the next one has another type
    BXList<base::Ref<IapAdDesc>> IapAds; // only the current one, which the village host replaces every day
    bool IapViewed = false;
    WIRE_RECORD(AdsDesc)

    base::DateTime NextDailyRefreshTime() const { return LastDailyUpdate.Date() + base::TimeSpan::FromDays(1); }
    /// Negative if the refresh is due. This also applies to the next two functions.
    base::TimeSpan TimeToRestoreDaily(base::DateTime now) const { return NextDailyRefreshTime() - now; }
    base::TimeSpan TimeToRestoreIaps(base::DateTime now) const { return TimeToRestoreDaily(now); }
    base::TimeSpan TimeToRestoreStreak(const AdsBalanceDesc& balance, base::DateTime now) const;

    // Restore what is due: daily limits after midnight, and new adverts some hours after the last ones, with the
    // rewards of the player's league.

    void TryRestoreAllAds(const AdsBalanceDesc& balance, const ILeagueSettings& league, base::DateTime now);
    void TryRestoreDailyAds(const AdsBalanceDesc& balance, base::DateTime now);
    void TryRestoreStreakAds(const AdsBalanceDesc& balance, const ILeagueSettings& league, base::DateTime now);
    void TryRestoreOfferAd(const AdsBalanceDesc& balance, const ILeagueSettings& league, base::DateTime now);

    // Restore immediately.

    void RestoreDailyAds(const AdsBalanceDesc& balance, base::DateTime now);
    void RestoreStreakAds(const ILeagueSettings& league, base::DateTime now);
    void RestoreOfferAdReward(const ILeagueSettings& league, base::DateTime now);
    void RestoreDailySpeedUps(const AdsBalanceDesc& balance);
    void RestoreExtraLeagueRewards(const AdsBalanceDesc& balance);
    /// Called after a battle.
    void RestoreInterBattleSpeedUps(const AdsBalanceDesc& balance);
    void RestoreSpeedUps(const AdsBalanceDesc& balance);
};

}
