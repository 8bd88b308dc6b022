/*
 * Works out what a hero's total damage or health would gain or lose if the item went into the
 * slot. One calculator is refreshed from the current equipment and asked for two totals, with the
 * item swapped in and as things are, and the result is their difference.
 */
#include "screens/arsenal/StatChange.h"

#include "client/village/PlayersVillage.h"
#include "client/village/VillageControllerClient.h"
#include "game/balance/BalanceManager.h"
#include "game/effects/formulas/CharacterDescCalculators.h"
#include "village/buildings/SmallBuildings.h"
#include "village/items/InventoryEquip.h"

StatChange StatChange::Of(const ZR_Core::CharacterDesc& hero, const ZR_Core::EquipmentItemDesc& item,
                          CharacterSlotType slot) {
    const InventoryEquip& inventory = *Village().InventoryEquip;
    const auto items = inventory.GetCharacterItems(hero.DBID);
    const auto refreshed = [&](auto calculator) {
        calculator.Refresh(hero, inventory.GetCharacterEquipment(hero.DBID), items, Village().Drakkar().CurrentHead());
        return calculator;
    };
    // The item's recipe decides which stat is compared; an item with any other bonus type counts
    // as a health item.
    if (Balance().AllRecipes[item.BalanceID]->BonusType == EquipmentItemBonusType::Damage) {
        const auto damage = refreshed(CharacterDescDamageCalculator());
        // Each total loses its fraction before the subtraction: 10.6 and 12.4 give 12 - 10 = 2,
        // though the exact difference is 1.8.
        return {int32_t(damage.TotalDamageWithReplacedItem(item, slot)) - int32_t(damage.TotalDamage()),
                /*IsDamage*/ true};
    }
    const auto health = refreshed(CharacterDescHealthCalculator());
    return {int32_t(health.TotalHealthWithReplacedItem(item, slot)) - int32_t(health.TotalHealth()),
            /*IsDamage*/ false};
}
