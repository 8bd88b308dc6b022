/*
 * Flattens the rewards of an advert or a league into plain totals and lists for analytics, and
 * maps store advert types to analytics types. It only reads the rewards and gives nothing to the
 * player.
 */
#include "village/trade/AdvertisementReward.h"

#include "base/Describe.h"
#include "base/Errors.h"
#include "game/data/records/RewardContents.h"

namespace ZR_Core::Analytics {

DESCRIBE(AdvertisementCardInfo, Quality, Count)
DESCRIBE(AdvertisementRewardDetails, Silver, Gold, RuneSacks, MaterialSacks, Materials, Runes, Cards)

AnalyticsAdType ToAnalyticsAdType(IapAdType type) {
    // The cast keeps the number, so a type added between Gold and Card needs the same position in
    // AnalyticsAdType.
    if (type < IapAdType::Gold || type > IapAdType::Card)
        throw base::NotImplementedException("IAP type is not implemented " + base::EnumText(type));
    return static_cast<AnalyticsAdType>(type); // both enumerations begin with these types
}

AdvertisementRewardDetails::AdvertisementRewardDetails(const LeagueRewardDesc& reward) : Silver(reward.ExtraSilver) {
    // Entries with an extra count of 0 are recorded too, although TakeExtraLeagueReward skips
    // them.
    for (const MaterialDesc& material : reward.Materials)
        Materials.Add({material.Type, material.Quality, material.ExtraCount});
    for (const RuneDesc& rune : reward.Runes) Runes.Add({rune.Type, rune.ExtraCount.value_or(0)});
}

AdvertisementRewardDetails::AdvertisementRewardDetails(const AdDesc& ad) {
    for (const RewardDesc& reward : ad.Rewards) {
        const RewardBalanceDesc& desc = *reward.BalanceDesc;
        // The class of the balance record tells most rewards apart, while sacks are recognised by
        // their reward type. Premium counts as Gold and any other resource as Silver.
        if (const auto* resource = dynamic_cast<const ChangeResourceCountRewardDesc*>(&desc))
            (resource->ResourceType == ResourceType::Premium ? Gold : Silver) = resource->ResourceCount;
        else if (const auto* materials = dynamic_cast<const MaterialsRewardDesc*>(&desc))
            Materials.Add(materials->MaterialDesc);
        else if (const auto* runes = dynamic_cast<const RunesRewardDesc*>(&desc))
            Runes.Add(runes->RuneDesc);
        else if (const auto* cards = dynamic_cast<const RandomCardsRewardDesc*>(&desc))
            Cards = {cards->Quality, cards->Count};
        else if (reward.Type() == RewardType::MaterialsSacks)
            MaterialSacks = reward.RewardCount();
        else if (reward.Type() == RewardType::RunesSacks)
            RuneSacks = reward.RewardCount();
    }
}

}
