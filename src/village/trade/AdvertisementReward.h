#pragma once

#include "game/data/records/Ads.h"
#include "game/data/records/BattleRecords.h"

// The rewards of adverts, as analytics records them.

namespace ZR_Core::Analytics {

ENUM(AnalyticsAdType, int32_t, Gold, Silver, Pack, Card, Streak, SpeedupUpgrade, SpeedupCraft, Offer, Chest, League)
/// Throws NotImplementedException for an unknown type.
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
    /// Leaves out rewards that analytics doesn't record.
    explicit AdvertisementRewardDetails(const AdDesc& ad);
};

}
