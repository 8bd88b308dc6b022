/*
 * Lists the members of the store, sack and exchange records for serialization, and maps each
 * crafting currency to the resource type under which it is exchanged. The mapping is arithmetic on
 * the enumerators' numbers, so it depends on the order of both enumerations.
 */
#include "game/data/balance/StoreBalance.h"

#include "base/Describe.h"
#include "base/Errors.h"

namespace ZR_Core {

DESCRIBE(CostRoundingDesc, Min, Max, Accuracy)
DESCRIBE(WeightedDiscount, Weight, DiscountPercent)
DESCRIBE(WeightedEquipmentType, Weight, EquipmentItemType)
DESCRIBE(WeightedMaterialQuality, Weight, MaterialQuality)
DESCRIBE(EquipmentSlotBalanceDesc, DiscountWeight, ResourceType, EquipmentTypeWeight, RecipeNumberWeight,
         MaterialQualityWeight, CharactersCount, UniqueItemProbability)
DESCRIBE(GlyphSlotBalanceDesc, DiscountWeight, ResourceType, Count, GlyphActivity, CharacterEffectTypes)

DESCRIBE(KnorrEquipmentBalanceDesc, EquipmentSlotDescs, MaterialQualityCostInGold, CraftTimeCostInGold,
         GoldCostInSilver, RankDiscount, CostRoundingDesc, RefreshResourceType, StartRefreshCost, DeltaRefreshCost,
         MaxAssortmentsWithoutUnique)
DESCRIBE(KnorrCardsBalanceDesc, RefreshResourceType, StartRefreshCost, DeltaRefreshCost, CardMaxBoughtCountByQuality,
         CardCostMultiplierSettings)
DESCRIBE(KnorrStoreBalanceDesc, StoreRefreshMinutesAfterMidnight, EquipmentBalanceDesc, CardsBalanceDesc)

DESCRIBE(SackStoreDesc, ResourceType, Type, Count, Cost)
DESCRIBE(StoreSettingsDesc, MaterialSacks, RuneSacks, MaterialsInSack, OrdinaryMaterialsCount, BrilliantMaterialsCount,
         RunesInSack, SpecialRunesCount, LegendaryRunesCount)

// CraftingCurrencyType lists runes, wood, metal and leather, each in three qualities.
ExchangeResourceType ToExchangeResourceType(CraftingCurrencyType type) {
    const auto number = static_cast<int32_t>(type);
    // LetherLegendary has to remain the last enumerator, since it serves as the upper limit here.
    if (number < 0 || number > static_cast<int32_t>(CraftingCurrencyType::LetherLegendary))
        throw base::NotSupportedException();
    // The first three numbers are the runes. Wood, metal and leather all merge into the material
    // types.
    const auto common = number < 3 ? ExchangeResourceType::RuneCommon : ExchangeResourceType::MaterialCommon;
    // The remainder is the quality, as both enumerations order it common, rare, legendary. For
    // example, MetalLegendary is 8, and 8 % 3 = 2 leads from MaterialCommon to MaterialLegendary;
    // RuneRare is 1 and leads from RuneCommon to RuneRare.
    return static_cast<ExchangeResourceType>(static_cast<int32_t>(common) + number % 3);
}

DESCRIBE(ExchangePair, From, To, FromCount, ToCount)

}
