#pragma once

#include "core/events/Event.h"
#include "game/data/kinds/Metagame.h"
#include "game/data/records/Ads.h"
#include "game/data/records/BattleRecords.h"
#include "village/Forward.h"

/// Adverts that pay who watches them. The village host makes them and says how many there are a day; here they are
/// watched, and paid once. Who calls a deed has asked whether it is allowed.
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
    /// Takes what the host has sent, and tells of it.
    void SetDesc(const AdsDesc& desc);
    static const AdsBalanceDesc& BalanceDesc();
    /// Tells of all adverts, whether or not they have changed.
    void ForceUpdate();

    // ---- An advert of any kind

    static WatchAdError ValidateAdToWatch(const AdDesc& ad);
    static CollectAdRewardError ValidateAdToCollectReward(const AdDesc& ad);
    static void WatchAd(AdDesc& ad) { ad.Viewed = true; }
    void CollectAdReward(AdDesc& ad, ResourceChangeReason reason);

    // ---- A streak, one after the other. They count from 1; ArgumentOutOfRangeException is thrown for any other.

    void WatchAdStreak(int32_t index);
    void CollectAdStreakReward(int32_t index);

    // ---- A single one, for some hours

    void ViewOffer();
    /// None for a beginner, or when it has been paid.
    std::optional<AdOffer> GetAdOffer() const;
    void WatchAdOffer();
    void CollectAdOfferReward();

    // ---- Those of the store. Nothing happens to a type that it hasn't.

    void ViewIap();
    const IapAdDesc* GetAdIapReward(IapAdType type) const { return GetIapOfType(type); } ///< or null
    const IapAdDesc* GetIapOfType(IapAdType type) const;                                 ///< or null
    const IapAdDesc* GetNotCollectedIapOfType(IapAdType type) const;                     ///< or null
    bool HasIapOfType(IapAdType type) const;
    bool HasNotViewIapOfType(IapAdType type) const { return HasIapOfType(type) && !Desc().IapViewed; }
    void WatchAdIap(IapAdType type);
    void CollectAdIapReward(IapAdType type);

    // ---- More of a league's reward, or less time for a work

    bool CanTakeExtraLeagueReward() const { return Desc().DailyExtraLeagueRewards > 0; }
    void TakeExtraLeagueReward(const LeagueRewardDesc& reward);
    SpeedUpError ValidateSpeedUp() const;
    /// Shortens a work of the smithy. Throws ArgumentOutOfRangeException for any other building.
    void ApplyProcessSpeedUp(VillageBuildingType buildingType, int32_t processId);
    /// An upgrade that has just ended needs none; the advert counts all the same.
    void ApplyUpgradeSpeedUp(VillageBuildingType buildingType);

private:
    AdsDesc& Ads() const;
    AdDesc& StreakAd(int32_t index) const;
    void CountSpeedUp();

    base::Ptr<VillageSessionBase> m_session;
};
