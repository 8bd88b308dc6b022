/*
 * Rates heroes by combining each one's own values with the equipment that the village's inventory
 * holds under its DBID. Nothing is stored, so a result is out of date once either changes.
 */
#include "village/heroes/VillageMetascore.h"

#include "game/effects/formulas/Metascore.h"
#include "village/buildings/VillageController.h"
#include "village/items/InventoryEquip.h"

int32_t MetascoreOf(const VillageController& village, const CharacterDesc& hero) {
    const InventoryEquip& equipment = *village.InventoryEquip;
    return CharacterMetascoreCalculator(hero, equipment.GetCharacterEquipment(hero.DBID),
                                        equipment.GetCharacterDefaultEquipment(hero.DBID),
                                        equipment.GetCharacterItems(hero.DBID))
        .Metascore();
}

int32_t MetascoreOf(const VillageController& village, const BXList<base::Ref<CharacterDesc>>& heroes) {
    // An empty list gives 0.
    int32_t sum = 0;
    for (const auto& hero : heroes) sum += MetascoreOf(village, *hero);
    return sum;
}
