/*
 * Builds a hero for hire together with its equipment. MakeNewHero goes through the slots and gets
 * an item for each from MakeHireItem, which fixes the material by the slot's position among the
 * hall's weights instead of drawing it at random. IDs come from the caller and tie the hero, its
 * items and its slots together.
 */
#include "village/heroes/NewHero.h"

#include "game/balance/BalanceManager.h"

/// Distributes the qualities over weapons, armour and helmet, in this order. If the weights are 2 for Trash and 1 for
/// Ordinary, only the helmet is Ordinary.
static MaterialQuality MaterialFor(const BXDictionary<MaterialQuality, int32_t>& weights, CharacterSlotType slot) {
    int32_t total = 0;
    for (const auto& [quality, weight] : weights) total += weight;
    const int32_t third = IsWeapon(slot) ? 0 : slot == CharacterSlotType::Chest ? 1 : 2;
    // Picks a point at 0, one third or two thirds of the total weight. With weights of 1 and 1,
    // the integer division gives 0, 0 and 1, so again only the helmet gets the second quality.
    int32_t position = third * total / 3;
    // Walks through the qualities in the order of the enum, so the result doesn't depend on how
    // the dictionary is ordered. Qualities without a weight are skipped.
    for (const auto quality : base::EnumValues<MaterialQuality>())
        if (const int32_t* weight = weights.Find(quality); weight && (position -= *weight) < 0) return quality;
    // Reached if there are no weights.
    return {};
}

base::Ref<EquipmentItemDesc> MakeHireItem(CharacterViewType hero, CharacterSlotType slot, int32_t hallLevel) {
    const auto hall = Balance().GreatHallCharacterSettings[hallLevel];
    GreatHallCharacterGenerationBalanceDesc chosen;
    // A single entry leaves the generator no other quality to choose.
    chosen.MaterialQualityWeights.Add(MaterialFor(hall->MaterialQualityWeights, slot), 1);
    const auto item = Balance().GenerateDefaultEquipmentItem(hero, slot, chosen);
    // Only BalanceID is replaced, and the item type is looked up from the old one first. For ranks
    // 2 to 5, the call gets 5 and a span of 3.
    if (hall->MinItemRank > 1) // a better item, like those from the smithy
        item->BalanceID = Balance().GenerateEqupmentItemType(hero, Balance().AllRecipes[item->BalanceID]->ItemType,
                                                             hall->MaxItemRank, hall->MaxItemRank - hall->MinItemRank);
    return item;
}

CharacterInfoDesc MakeNewHero(CharacterType type, int32_t hallLevel, const std::function<int32_t()>& newId) {
    CharacterInfoDesc info;
    CharacterDesc& hero = info.Character;
    CharacterDefaultEquipmentDesc& equipment = info.DefaultEquipment;
    // The hero takes the first ID and the items follow in slot order. `newId` must not return 0,
    // which marks an empty slot below.
    hero.DBID = equipment.CharacterID = newId();
    hero.Type = ToCharacterViewType(type);
    for (const auto slot : base::EnumValues<CharacterSlotType>()) {
        // The skipped slot keeps the ID 0, which the lines after the loop rely on.
        if (IsWeapon(slot) && !Balance().IsCharacterHasWeaponSlot(hero.Type, slot)) continue;
        const auto item = MakeHireItem(hero.Type, slot, hallLevel);
        item->DBID = newId();
        info.EquipmentsItems.Add(item);
        equipment.SetSlotItemDBID(slot, item->DBID);
    }
    // A two-handed weapon is in both slots.
    if (equipment.LeftWeaponID == 0) equipment.LeftWeaponID = equipment.RightWeaponID;
    if (equipment.RightWeaponID == 0) equipment.RightWeaponID = equipment.LeftWeaponID;
    // Copies only the part that both kinds of equipment share, so the hero starts out wearing its
    // default items. It has to follow the two lines above, or a two-handed weapon would be in one
    // slot only.
    static_cast<CharacterEquipmentDesc&>(info.Equipment) = equipment;
    return info;
}
