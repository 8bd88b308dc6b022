#pragma once

#include "game/data/records/Ads.h"
#include "game/data/records/BattleRecords.h"

// What adverts have paid, as the analytics tell it.

namespace ZR_Core::Analytics {

ENUM(AnalyticsAdType, int32_t, Gold, Silver, Pack, Card, Streak, SpeedupUpgrade, SpeedupCraft, Offer, Chest, League)
/// Throws NotImplementedException for an advert that there isn't.
AnalyticsAdType ToAnalyticsAdType(IapAdType type);

struct AdvertisementCardInfo {
    CardQuality Quality = CardQuality::Ordinary;
    int32_t Count = 0;
    RECORD(AdvertisementCardInfo)
};

struct AdvertisementRewardDetails {
    int32_t Silver = 0;
    int32_t Gold = 0;
    int32_t RuneSacks = 0;
    int32_t MaterialSacks = 0;
    BXList<MaterialDesc> Materials;
    BXList<RuneDesc> Runes;
    std::optional<AdvertisementCardInfo> Cards;
    RECORD(AdvertisementRewardDetails)

    AdvertisementRewardDetails() = default;
    /// The part of a league's reward that an advert adds.
    explicit AdvertisementRewardDetails(const LeagueRewardDesc& reward);
    /// Leaves out rewards of which the analytics know nothing.
    explicit AdvertisementRewardDetails(const AdDesc& ad);
};

}
