#pragma once

#include "game/data/balance/EquipmentBalance.h"
#include "game/data/kinds/CardTypes.h"

// The trader's goods and exchange offers.

namespace ZR_Core {

// A price range, and the step to which prices in it are rounded.
struct CostRoundingDesc {
    int32_t Min = 0;
    int32_t Max = 0;
    int32_t Accuracy = 0;
    RECORD(CostRoundingDesc)
};

struct WeightedDiscount {
    int32_t Weight = 0;
    int32_t DiscountPercent = 0;
    RECORD(WeightedDiscount)
};

struct WeightedEquipmentType {
    int32_t Weight = 0;
    ::EquipmentItemType EquipmentItemType{};
    RECORD(WeightedEquipmentType)
};

struct WeightedMaterialQuality {
    int32_t Weight = 0;
    ::MaterialQuality MaterialQuality{};
    RECORD(WeightedMaterialQuality)
};

/// The items that a store slot can be filled with.
struct EquipmentSlotBalanceDesc {
    BXList<WeightedDiscount> DiscountWeight;
    ::ResourceType ResourceType = ::ResourceType::Silver;
    BXList<WeightedEquipmentType> EquipmentTypeWeight;
    BXList<int32_t> RecipeNumberWeight; // for the recipe with the highest rank, the next one and so on
    BXList<WeightedMaterialQuality> MaterialQualityWeight;
    int32_t CharactersCount = 0;       // N: the item is for one of the player's N strongest characters
    int32_t UniqueItemProbability = 0; // in percent
    RECORD(EquipmentSlotBalanceDesc)
};

/// A store slot for glyphs. Currently, no trader sells them.
struct GlyphSlotBalanceDesc {
    BXList<WeightedDiscount> DiscountWeight;
    ::ResourceType ResourceType = ::ResourceType::Silver;
    MinMaxCount Count;
    ::GlyphActivity GlyphActivity = ::GlyphActivity::Active;
    BXList<CharacterEffectType> CharacterEffectTypes;
    RECORD(GlyphSlotBalanceDesc)
};

struct KnorrEquipmentBalanceDesc {
    BXList<EquipmentSlotBalanceDesc> EquipmentSlotDescs;
    BXDictionary<MaterialQuality, int32_t> MaterialQualityCostInGold; // of ten materials
    int32_t CraftTimeCostInGold = 0;                                  // per hour
    int32_t GoldCostInSilver = 0;
    BXDictionary<int32_t, int32_t> RankDiscount; // in percent, by the item's rank
    BXList<ZR_Core::CostRoundingDesc> CostRoundingDesc;
    ResourceType RefreshResourceType = ResourceType::Silver;
    int32_t StartRefreshCost = 0;
    int32_t DeltaRefreshCost = 0;            // increase with each refresh
    int32_t MaxAssortmentsWithoutUnique = 0; // then the next one has a unique item
    RECORD(KnorrEquipmentBalanceDesc)
};

struct KnorrCardsBalanceDesc {
    ResourceType RefreshResourceType = ResourceType::Silver;
    int32_t StartRefreshCost = 0;
    int32_t DeltaRefreshCost = 0;
    BXDictionary<CardQuality, int32_t> CardMaxBoughtCountByQuality;
    BXDictionary<CardQuality, float> CardCostMultiplierSettings; // 0.5: each purchase adds half the first price
    RECORD(KnorrCardsBalanceDesc)
};

struct KnorrStoreBalanceDesc : BX::Core::IBalanceDesc {
    static constexpr const char* FileBaseName = "knorr_store";
    int32_t StoreRefreshMinutesAfterMidnight = 0;
    KnorrEquipmentBalanceDesc EquipmentBalanceDesc;
    KnorrCardsBalanceDesc CardsBalanceDesc;
    RECORD(KnorrStoreBalanceDesc)
};

// Sacks of materials and runes.

ENUM(SackStoreType, int32_t, Small, Medium, Large)

struct SackStoreDesc {
    ::ResourceType ResourceType = ::ResourceType::Silver;
    SackStoreType Type = SackStoreType::Small;
    int32_t Count = 0;
    int32_t Cost = 0;
    RECORD(SackStoreDesc)
};

/// The prices and contents of sacks. The ranges are the numbers of better materials and runes in a sack; all others are
/// of the lowest quality.
struct StoreSettingsDesc {
    BXList<SackStoreDesc> MaterialSacks;
    BXList<SackStoreDesc> RuneSacks;
    int32_t MaterialsInSack = 0;
    MinMaxCount OrdinaryMaterialsCount;
    MinMaxCount BrilliantMaterialsCount;
    int32_t RunesInSack = 0;
    MinMaxCount SpecialRunesCount;
    MinMaxCount LegendaryRunesCount;
    RECORD(StoreSettingsDesc)
};

// Exchange.

ENUM(ExchangeResourceType, int32_t, MaterialCommon, MaterialRare, MaterialLegendary, RuneCommon, RuneRare,
     RuneLegendary)

ENUM(CraftingCurrencyType, int32_t, RuneCommon, RuneRare, RuneLegendary, WoodCommon, WoodRare, WoodLegendary,
     MetalCommon, MetalRare, MetalLegendary, LetherCommon, LetherRare, LetherLegendary)

/// Throws NotSupportedException for an unknown value.
ExchangeResourceType ToExchangeResourceType(CraftingCurrencyType type);

struct ExchangePair {
    ExchangeResourceType From{};
    ExchangeResourceType To{};
    int32_t FromCount = 0;
    int32_t ToCount = 0;
    RECORD(ExchangePair)
};

}
