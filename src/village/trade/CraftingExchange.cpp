/*
 * Exchanges one crafting currency for another at the rates of the balance, and translates between
 * the single currency enumeration and the separate rune and material types of the inventory. The
 * translation is arithmetic on the enumeration's values, so their order and the arrays below have
 * to agree. An exchange passes all its checks before it touches the inventory, so a refused one
 * changes nothing.
 */
#include "village/trade/CraftingExchange.h"

#include "base/Rounding.h"
#include "game/balance/BalanceManager.h"
#include "village/buildings/VillageController.h"
#include "village/items/InventoryJunk.h"
#include "village/session/VillageSessionBase.h"

namespace {

/// The order of the currencies: runes, then the three qualities of each material.
constexpr int32_t QualityCount = 3;
constexpr RuneType Runes[] = {RuneType::Ordinary, RuneType::Special, RuneType::Legendary};
constexpr MaterialType Materials[] = {MaterialType::Wood, MaterialType::Metal, MaterialType::Leather};
constexpr MaterialQuality MaterialQualities[] = {MaterialQuality::Trash, MaterialQuality::Ordinary,
                                                 MaterialQuality::Brilliant};

constexpr bool IsRune(CraftingCurrencyType type) {
    return type >= CraftingCurrencyType::RuneCommon && type <= CraftingCurrencyType::RuneLegendary;
}
constexpr bool IsMaterial(CraftingCurrencyType type) {
    return type >= CraftingCurrencyType::WoodCommon && type <= CraftingCurrencyType::LetherLegendary;
}

/// Returns null if they can't be exchanged.
const ExchangePair* FindExchangeRate(CraftingCurrencyType from, CraftingCurrencyType to) {
    const auto isWanted = [from = ToExchangeResourceType(from), to = ToExchangeResourceType(to)](
                              const ExchangePair& pair) { return pair.From == from && pair.To == to; };
    const auto& rates = Rules().ExchangeRates;
    // Two matching rates throw, because picking the first would hide an ambiguous balance. Rates
    // have a direction: one from A to B doesn't serve B to A.
    if (std::ranges::count_if(rates, isWanted) > 1)
        throw base::InvalidOperationException("The balance has several exchange rates from " + base::EnumText(from) +
                                              " to " + base::EnumText(to) + ".");
    return rates.Find(isWanted);
}

}

std::optional<MaterialType> CraftingCurrencyToMaterialType(CraftingCurrencyType type) {
    if (!IsMaterial(type)) return {};
    // Runes take the values 0 to 2, so materials start at 3 and the first group has to be shifted
    // down by one. Value 7 gives 7 / 3 - 1 = 1, which is Metal, and 7 % 3 = 1, which is Ordinary
    // quality.
    return Materials[static_cast<int32_t>(type) / QualityCount - 1];
}
std::optional<MaterialQuality> CraftingCurrencyToMaterialQuality(CraftingCurrencyType type) {
    if (!IsMaterial(type)) return {};
    return MaterialQualities[static_cast<int32_t>(type) % QualityCount];
}
std::optional<RuneType> CraftingCurrencyToRuneType(CraftingCurrencyType type) {
    if (!IsRune(type)) return {};
    // The value itself is the index, which works only while the runes come first in the
    // enumeration.
    return Runes[static_cast<int32_t>(type)];
}

int32_t VillageSessionBase::GetCraftingCurrency(CraftingCurrencyType type) const {
    const InventoryJunk& junk = *VillageController->InventoryJunk;
    if (const auto rune = CraftingCurrencyToRuneType(type)) {
        const auto owned = junk.TryGetRuneByRef(*rune);
        return owned ? owned->Count() : 0;
    }
    // Has to come before the lookup below, which dereferences both optionals. They are empty for
    // anything but a material.
    if (!IsMaterial(type)) throw base::ArgumentOutOfRangeException("type");
    const auto owned =
        junk.TryGetMaterialByRef(*CraftingCurrencyToMaterialType(type), *CraftingCurrencyToMaterialQuality(type));
    return owned ? owned->Count() : 0;
}

ExchangeResult VillageSessionBase::Exchange(int32_t amount, CraftingCurrencyType from, CraftingCurrencyType to) {
    if (from == to) return ExchangeResult::CannotExchangeSameResources;
    const ExchangePair* rate = FindExchangeRate(from, to);
    if (!rate) return ExchangeResult::RateNotFound;
    // Computed as double, so the product can't overflow int32_t, and rounded down for positive
    // amounts. At 4 for 1, an amount of 10 gives 2.5 and so 2, while all 10 are taken.
    const int32_t result = base::TowardZero(static_cast<double>(amount) * rate->ToCount / rate->FromCount);
    // Catches zero and negative amounts as well as those that round to nothing, such as 3 at 4 for
    // 1.
    if (amount < 1 || result < 1) return ExchangeResult::TooSmallAmount;
    if (GetCraftingCurrency(from) < amount) return ExchangeResult::NotEnoughResource;

    InventoryJunk& junk = *VillageController->InventoryJunk;
    // GetCraftingCurrency has already thrown if the source is neither a rune nor a material, so
    // the optionals in the other branch hold values.
    if (const auto rune = CraftingCurrencyToRuneType(from))
        junk.RemoveRune(*rune, amount);
    else
        junk.RemoveMaterials(*CraftingCurrencyToMaterialType(from), *CraftingCurrencyToMaterialQuality(from), amount);
    if (const auto rune = CraftingCurrencyToRuneType(to))
        junk.AddRunes(*rune, result);
    else
        junk.AddMaterials(*CraftingCurrencyToMaterialType(to), *CraftingCurrencyToMaterialQuality(to), result);
    return ExchangeResult::Ok;
}
