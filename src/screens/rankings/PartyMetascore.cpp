#include "screens/rankings/PartyMetascore.h"

#include "client/village/VillageControllerClient.h"
#include "client/village/VillageSessionClient.h"
#include "game/effects/formulas/Metascore.h"
#include "village/heroes/Arsenal.h"
#include "village/items/InventoryEquip.h"

int32_t PartyMetascore() {
    const VillageControllerClient& village = *VillageSessionClient::Current()->VillageController;
    const InventoryEquip& items = *village.InventoryEquip;
    int32_t sum = 0;
    for (const auto& [id, hero] : village.Arsenal().DrakkarCharacters())
        sum += CharacterMetascoreCalculator(*hero, items.GetCharacterEquipment(id),
                                            items.GetCharacterDefaultEquipment(id), items.ItemsOf(id))
                   .Metascore();
    return sum;
}
