/*
 * Derives the category, reward and material quality of cards from their numbers and enumerators,
 * throwing for values that have no answer.
 */
#include "game/data/kinds/CardTypes.h"

#include "base/Errors.h"
#include "game/data/kinds/RewardTypes.h"

namespace ZR_Core::Enums {

ENUM_NAMES(RewardType)
// CardTypes.h doesn't know the values of RewardType, so it defines MoneyReward as 0.
static_assert(MoneyReward == RewardType::ChangeResourceCount);

CardCategory GetCategory(CardType type) {
    // Integer division: 112 gives 1 and so Action, while 8 gives 0 and so Item.
    const auto hundreds = static_cast<int32_t>(type) / 100;
    // The first test is needed because 0 and negative numbers down to -99 also divide to 0 and
    // would pass as items.
    if (type <= CardType::None || hundreds > 2)
        throw base::NotImplementedException("Unknown CardType " + base::EnumText(type));
    return static_cast<CardCategory>(hundreds + 1);
}

bool IsActivationFromKnorr(CardType type) { return type == CardType::Material || type == CardType::SomeEquipment; }

RewardType GetRewardType(CardType type) {
    switch (type) {
    case CardType::Material: return RewardType::Materials;
    case CardType::FastExpirience: return RewardType::FastExpirience;
    default: throw base::NotImplementedException("CardType " + base::EnumText(type) + " has not reward!");
    }
}

MaterialQuality GetMaterialQuality(CardQuality quality) {
    switch (quality) {
    case CardQuality::Ordinary: return MaterialQuality::Trash;
    case CardQuality::Special: return MaterialQuality::Ordinary;
    case CardQuality::Legendary: return MaterialQuality::Brilliant;
    }
    // Reached only by a number that is none of the three qualities, for example one cast from
    // stored data.
    throw base::NotImplementedException("Unknown CardQuality " + base::EnumText(quality));
}

}
