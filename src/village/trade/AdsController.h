#pragma once

#include "core/events/Event.h"
#include "game/data/kinds/Metagame.h"
#include "game/data/records/Ads.h"
#include "game/data/records/BattleRecords.h"
#include "village/Forward.h"

/// Adverts with rewards. The village host creates them and sets the daily limits. This class marks them as watched and
/// gives the rewards. Callers have to check first whether an operation is allowed.
class AdsController : public base::Object {
public:
    INNER_ENUM(WatchAdError, int32_t, None, NotAvailable, AlreadyViewed, AlreadyCollected)
    INNER_ENUM(CollectAdRewardError, int32_t, None, NotAvailable, NotViewed, AlreadyCollected)
    INNER_ENUM(SpeedUpError, int32_t, None, OutOfDailyAds, OutOfInterBattleAds)

    ActionNative<> EventOnAdStreakUpdated;
    ActionNative<const AdDesc&> EventOnAdOfferUpdated;
    ActionNative<> EventOnAdIapUpdated;

    void Init(VillageSessionBase& session);
    void Pack(AdsDesc& desc) const;
    const AdsDesc& Desc() const;
    /// Replaces the adverts with those that the host has sent, and raises the events.
    void SetDesc(const AdsDesc& desc);
    static const AdsBalanceDesc& BalanceDesc();
    /// Raises the events of all adverts, whether or not they have changed.
    void ForceUpdate();

    // ---- Adverts of any type

    static WatchAdError ValidateAdToWatch(const AdDesc& ad);
    static CollectAdRewardError ValidateAdToCollectReward(const AdDesc& ad);
    static void WatchAd(AdDesc& ad) { ad.Viewed = true; }
    void CollectAdReward(AdDesc& ad, ResourceChangeReason reason);

    // ---- The streak: adverts in a row. They are numbered from 1; other numbers throw ArgumentOutOfRangeException.

    void WatchAdStreak(int32_t index);
    void CollectAdStreakReward(int32_t index);

    // ---- The offered advert, which is available for some hours

    /// Called when the player has seen the offer, even if they don't watch the advert.
    void ViewOffer();
    /// Empty for beginners, and when the reward was claimed.
    std::optional<AdOffer> GetAdOffer() const;
    void WatchAdOffer();
    void CollectAdOfferReward();

    // ---- Adverts of the store. Types that it doesn't have are ignored.

    /// Called when the player has seen which adverts there are, even if they don't watch one.
    void ViewIap();
    const IapAdDesc* GetAdIapReward(IapAdType type) const { return GetIapOfType(type); } ///< or null
    const IapAdDesc* GetIapOfType(IapAdType type) const;                                 ///< or null
    const IapAdDesc* GetNotCollectedIapOfType(IapAdType type) const;                     ///< or null
    /// True for an advert whose reward hasn't been collected.
    bool HasIapOfType(IapAdType type) const;
    bool HasNotViewIapOfType(IapAdType type) const { return HasIapOfType(type) && !Desc().IapViewed; }
    void WatchAdIap(IapAdType type);
    void CollectAdIapReward(IapAdType type);

    // ---- Additional league rewards, and speed-ups

    bool CanTakeExtraLeagueReward() const { return Desc().DailyExtraLeagueRewards > 0; }
    void TakeExtraLeagueReward(const LeagueRewardDesc& reward);
    SpeedUpError ValidateSpeedUp() const;
    /// Speeds up a process of the smithy. Throws ArgumentOutOfRangeException for any other building.
    void ApplyProcessSpeedUp(VillageBuildingType buildingType, int32_t processId);
    /// If the upgrade has just ended, only counts the advert.
    void ApplyUpgradeSpeedUp(VillageBuildingType buildingType);

private:
    AdsDesc& Ads() const;
    AdDesc& StreakAd(int32_t index) const;
    void CountSpeedUp();

    base::Ptr<VillageSessionBase> m_session;
};
