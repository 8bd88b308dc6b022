#include "base/Rounding.h"
#include "core/utils/RandomUtils.h"
#include "game/balance/BalanceManager.h"
#include "game/data/balance/AbilityCalculator.h"

// Recipes, equipment, glyphs, prices and cards.

namespace ZR_Core::Managers {

using BX::Core::RandomUtils;

namespace {
bool IsFor(const RecipeDesc& recipe, CharacterViewTypeFlag character) {
    return HasAnyFlag(recipe.CharacterViewTypes, character);
}

int32_t ApplyModifier(int32_t value, float modifier, bool reforging) {
    return reforging ? base::TowardZero(modifier * static_cast<float>(value)) : value;
}
}

// ---- Recipes and equipment

BalanceRecord<RecipeDesc> BalanceManager::GetCraftingRecipe(int32_t id) const {
    const auto* recipe = CraftingRecipes.Find(id);
    if (!recipe) throw base::Exception("Not found recipe for id " + std::to_string(id));
    return *recipe;
}

int32_t BalanceManager::GetCraftingTime(const RecipeDesc& recipe, MaterialQuality quality, bool reforging) const {
    return ApplyModifier(CraftingTimes[recipe.CraftingType][quality][recipe.Rank],
                         GeneralSettings->ReforgingCraftingTimeModifier, reforging);
}

int32_t BalanceManager::GetCraftingCost(const RecipeDesc& recipe, bool reforging) const {
    return ApplyModifier(CraftingCosts[recipe.CraftingType][recipe.Rank],
                         GeneralSettings->ReforgingCraftingCostModifier, reforging);
}

BalanceList<RecipeDesc> BalanceManager::GetCraftingRecipesLowerOrEqualRank(int32_t rank) const {
    BalanceList<RecipeDesc> recipes;
    for (const auto& [id, recipe] : CraftingRecipes)
        if (recipe->Rank <= rank) recipes.Add(recipe);
    return recipes;
}

BalanceList<RecipeDesc> BalanceManager::GetBestEquipPrevRanks(const RecipeDesc& recipe) const {
    std::map<int32_t, BalanceRecord<RecipeDesc>> bestByRank;
    for (const auto& [id, other] : AllRecipes) {
        if (other->ItemType != recipe.ItemType || other->CharacterViewTypes != recipe.CharacterViewTypes ||
            other->Rank > recipe.Rank)
            continue;
        BalanceRecord<RecipeDesc>& best = bestByRank[other->Rank];
        if (!best || other->MaxStatModifierValue > best->MaxStatModifierValue) best = other;
    }
    BalanceList<RecipeDesc> recipes;
    for (const auto& [rank, best] : bestByRank) recipes.Add(best);
    return recipes;
}

int32_t BalanceManager::GenerateEqupmentItemType(CharacterViewType viewType, EquipmentItemType type,
                                                 int32_t characterRank, int32_t maxItemRankOdds) const {
    const CharacterViewTypeFlag character = ToCharacterViewTypeFlag(viewType);
    BXList<int32_t> candidates;
    for (const auto& [id, recipe] : AllRecipes) {
        const bool isType =
            recipe->ItemType == type || (recipe->ItemType == EquipmentItemType::AnyHandWeapon && IsWeapon(type));
        if (isType && IsFor(*recipe, character) && characterRank - maxItemRankOdds <= recipe->Rank &&
            recipe->Rank <= characterRank)
            candidates.Add(id);
    }
    return candidates.empty() ? 0 : RandomUtils::GetRandomElement(candidates);
}

base::Ref<EquipmentItemDesc>
BalanceManager::GenerateDefaultEquipmentItem(CharacterViewType characterViewType, CharacterSlotType slotType,
                                             const GreatHallCharacterGenerationBalanceDesc& generationDesc) const {
    const CharacterViewTypeFlag character = ToCharacterViewTypeFlag(characterViewType);
    const MaterialQuality quality = RandomUtils::GetRandomElementWeighted(generationDesc.MaterialQualityWeights);
    const RecipeDesc* weakest = nullptr;
    for (const auto* recipes : {&DefaultRecipes, &AllRecipes}) { // without a default item, use a crafted one
        if (weakest) break;
        for (const auto& [id, recipe] : *recipes)
            if (CanContainItem(slotType, recipe->ItemType) && IsFor(*recipe, character) &&
                (!weakest || recipe->MinStatModifierValue < weakest->MinStatModifierValue))
                weakest = recipe.Get();
    }
    if (!weakest)
        throw base::Exception("Default recipe for " + base::EnumText(slotType) + " of " + base::EnumText(character) +
                              " not found!");
    auto item = base::Make<EquipmentItemDesc>();
    item->BalanceID = weakest->ID;
    item->MainMaterial = quality;
    return item;
}

int32_t BalanceManager::GetBonus(const EquipmentItemDesc& item, EquipmentItemBonusType bonusType) const {
    if (item.BalanceID == 0) return 0; // a bot's item for which no recipe was found
    const RecipeDesc& recipe = *AllRecipes[item.BalanceID];
    return recipe.BonusType == bonusType ? recipe.GetStatModifier(item.MainMaterial) : 0;
}

int32_t BalanceManager::GetBonus(const EquipmentItemDesc& leftWeapon, const EquipmentItemDesc& rightWeapon,
                                 WeaponCountType weaponCount, EquipmentItemBonusType bonusType) const {
    const bool isTwoHanded = &leftWeapon == &rightWeapon && weaponCount == WeaponCountType::One;
    return GetBonus(leftWeapon, bonusType) + (isTwoHanded ? 0 : GetBonus(rightWeapon, bonusType));
}

int32_t BalanceManager::GetBonus(const EquipmentItemDesc& leftWeapon, const EquipmentItemDesc& rightWeapon,
                                 const EquipmentItemDesc& helmet, const EquipmentItemDesc& chest,
                                 WeaponCountType weaponCount, EquipmentItemBonusType bonusType) const {
    return GetBonus(chest, bonusType) + GetBonus(helmet, bonusType) +
           GetBonus(leftWeapon, rightWeapon, weaponCount, bonusType);
}

bool BalanceManager::CanEquipItem(const EquipmentItemDesc& equipmentItemDesc, CharacterType characterType) const {
    return IsFor(*AllRecipes[equipmentItemDesc.BalanceID], ToCharacterViewTypeFlag(ToCharacterViewType(characterType)));
}

BXList<MaterialDesc> BalanceManager::GetReturnedMaterialsFromEquipmentItem(const RecipeDesc& recipe,
                                                                           MaterialQuality mainMaterialQuality,
                                                                           int32_t returnPercentage) {
    BXList<MaterialDesc> returned;
    for (MaterialDesc material : recipe.Materials) {
        if (material.Quality == MaterialQuality::Any) material.Quality = mainMaterialQuality;
        material.Count = GetPercentageCount(material.Count, returnPercentage);
        if (material.Count != 0) returned.Add(material);
    }
    return returned;
}

int32_t BalanceManager::GetPercentageCount(int32_t count, int32_t percentage) {
    return base::RoundedUp(static_cast<double>(int64_t{count} * percentage) / 100);
}

// ---- Glyphs

BalanceRecord<RunescriptRunesCountDesc> BalanceManager::GetRunesCountDesc(GlyphActivity activity) const {
    return FindRecord(RunescriptRunesCount,
                      [activity](const RunescriptRunesCountDesc& runes) { return runes.Activity == activity; });
}

BXList<RuneDesc> BalanceManager::GetReturnedRunesFromGlyph(GlyphActivity activityType) const {
    BXList<RuneDesc> returned;
    for (const auto& [type, count] : GetRunesCountDesc(activityType)->Counts)
        returned.Add({type, GetPercentageCount(count, GeneralSettings->ReturningRunePercent)});
    return returned;
}

BalanceRecord<GlyphTypeDesc> BalanceManager::GetGlyphType(CharacterEffectType effectType) const {
    const auto& glyphs = Glyphs->GlyphsActivityBalanceDesc[ToGlyphActivity(effectType)].Glyphs;
    const GlyphTypeDesc* glyph = glyphs.Find([=](const GlyphTypeDesc& type) { return type.ID() == effectType; });
    if (!glyph)
        throw base::ArgumentOutOfRangeException("No Runescript with effectType = " + base::EnumText(effectType));
    return PartOf(Glyphs, glyph);
}

BalanceRecord<EffectBalanceDesc> BalanceManager::GetGlyphEffect(CharacterEffectType effectType, int32_t level) const {
    return m_glyphEffects.Get(effectType, level, [&] {
        const auto glyph = GetGlyphType(effectType);
        const auto effect = CreateEffectBalanceDesc(effectType);
        AbilityCalculator::CopyEffect(*glyph->BasicEffect, *effect, *glyph->LevelStepEffect, std::max(level, 1) - 1);
        return effect;
    });
}

float BalanceManager::GetGlyphCooldown(CharacterEffectType effectType) const {
    return GetGlyphType(effectType)->Cooldown;
}

bool BalanceManager::IsGlyphAvailable(const GlyphTypeDesc& glyphType, int32_t shrineLevel) {
    return shrineLevel >= glyphType.ShrineLevelNeeded;
}

ResourceType BalanceManager::GetGlyphCraftResourceType(GlyphActivity glyphActivity) const {
    return Glyphs->GlyphsActivityBalanceDesc[glyphActivity].CraftCostResourceType;
}

int32_t BalanceManager::GetGlyphCraftCost(GlyphActivity glyphActivity) const {
    return Glyphs->GlyphsActivityBalanceDesc[glyphActivity].CraftCost;
}

// ---- Prices and cards

int32_t BalanceManager::GetAccelerateCost(int32_t time, TimeCostType timeCostType) const {
    const auto* steps = TimeCosts.Find(timeCostType);
    if (!steps)
        throw base::NotImplementedException("TimeCostType " + base::EnumText(timeCostType) + " is not implemented");
    const auto* next = std::ranges::find_if(*steps, [time](const auto& step) { return time <= step->EndTime; });
    if (next == steps->end()) return steps->Last()->Cost;
    if (next == steps->begin()) return (*next)->Cost;
    const TimeCostDesc &from = **(next - 1), &to = **next;
    return IntPiecewiseLinearDesc::InterpolateBetween({from.EndTime, from.Cost}, {to.EndTime, to.Cost}, time);
}

int32_t BalanceManager::GetConvertedSourceResourceCount(ResourceConversionPair conversionPair,
                                                        int32_t targetResourceCount) const {
    return ResourceConversionRates[conversionPair]->PiecewiseLinearDesc.Evaluate(targetResourceCount);
}

BalanceRecord<DiscreteConversionDesc> BalanceManager::GetDiscreteConversionDesc(ResourceConversionPair conversionPair,
                                                                                int32_t targetResourceCount) const {
    const auto& rate = ResourceConversionRates[conversionPair];
    return PartOf(rate, rate->DiscreteConversionDesc.Find([=](const ZR_Core::DiscreteConversionDesc& offer) {
        return offer.Target == targetResourceCount;
    }));
}

int32_t BalanceManager::GetThrowDicesCost(int32_t attemptsLeft, CharacterViewType type, int32_t cost,
                                          int32_t vipPoints) const {
    // Negative if free attempts are left. The factor is then truncated to 0.
    const int32_t alreadyPaid =
        GetRethrowDicesByVIPPoints(vipPoints) + GetMaxThrowDicesAttemptsPaidCount(type) - attemptsLeft;
    const double factor = std::trunc(std::pow(GeneralSettings->ThrowDicesCostMultiplier, alreadyPaid));
    return base::TowardZero(cost * factor);
}

int32_t BalanceManager::GetMaxThrowDicesAttemptsCount(CharacterViewType type) const {
    return GetMaxThrowDicesAttemptsPaidCount(type) + (IsPremiumCharacter(type)
                                                          ? GeneralSettings->MaxThrowDicesAttemptsCountFreePremium
                                                          : GeneralSettings->MaxThrowDicesAttemptsCountFreeOrdinary);
}

int32_t BalanceManager::GetMaxThrowDicesAttemptsPaidCount(CharacterViewType type) const {
    return IsPremiumCharacter(type) ? GeneralSettings->MaxThrowDicesAttemptsCountPaidPremium
                                    : GeneralSettings->MaxThrowDicesAttemptsCountPaidOrdinary;
}

BalanceRecord<CardSettingsDesc> BalanceManager::GetCardSettings(int32_t settingsID) const {
    return FindRecord(CardsSettings, [=](const CardSettingsDesc& card) { return card.ID == settingsID; });
}

int32_t BalanceManager::GetCardMaxBoughtCount(CardQuality quality) const {
    return KnorrStoreBalanceDesc->CardsBalanceDesc.CardMaxBoughtCountByQuality[quality];
}

float BalanceManager::GetCardCostMultiplier(CardQuality quality) const {
    return KnorrStoreBalanceDesc->CardsBalanceDesc.CardCostMultiplierSettings[quality];
}

int32_t BalanceManager::GetRandomCardSettings(CardQuality quality, std::optional<CardType> cardType) const {
    const auto cards = CardsSettingsByQuality[quality].FindAll(
        [=](const auto& card) { return !cardType || card->Type() == *cardType; });
    if (cards.empty())
        throw base::Exception("Can't find setting for card quality = " + base::EnumText(quality) +
                              (cardType ? " type = " + base::EnumText(*cardType) : ""));
    return RandomUtils::GetRandomElement(cards)->ID;
}

bool BalanceManager::HasCard(CardQuality quality, int32_t id) const {
    return CardsSettingsByQuality[quality].Exists([id](const auto& card) { return card->ID == id; });
}

}
