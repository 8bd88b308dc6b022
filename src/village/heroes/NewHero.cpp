#include "village/heroes/NewHero.h"

#include "game/balance/BalanceManager.h"

/// The four places of a hero lie a quarter of the odds apart, so that each hero has his part of the best.
static MaterialQuality MaterialFor(const BXDictionary<MaterialQuality, int32_t>& odds, CharacterViewType hero,
                                   CharacterSlotType slot) {
    int32_t all = 0;
    for (const auto& [quality, weight] : odds) all += weight;
    int32_t place = (int32_t(hero) * 7 + int32_t(slot) * 25) % 100 * all / 100;
    for (const auto quality : base::EnumValues<MaterialQuality>())
        if (const int32_t* weight = odds.Find(quality); weight && (place -= *weight) < 0) return quality;
    return {};
}

base::Ref<EquipmentItemDesc> ItemForHire(CharacterViewType hero, CharacterSlotType slot, int32_t hallLevel) {
    const auto& odds = Balance().GreatHallCharacterSettings[hallLevel]->MaterialQualityWeights;
    GreatHallCharacterGenerationBalanceDesc chosen;
    chosen.MaterialQualityWeights.Add(MaterialFor(odds, hero, slot), 1);
    return Balance().GenerateDefaultEquipmentItem(hero, slot, chosen);
}

CharacterInfoDesc MakeNewHero(CharacterType type, int32_t hallLevel, const std::function<int32_t()>& newId) {
    CharacterInfoDesc info;
    CharacterDesc& hero = info.Character;
    CharacterDefaultEquipmentDesc& clothes = info.DefaultEquipment;
    hero.DBID = clothes.CharacterID = newId();
    hero.Type = ToCharacterViewType(type);
    for (const auto slot : base::EnumValues<CharacterSlotType>()) {
        if (IsWeapon(slot) && !Balance().IsCharacterHasWeaponSlot(hero.Type, slot)) continue;
        const auto item = ItemForHire(hero.Type, slot, hallLevel);
        item->DBID = newId();
        info.EquipmentsItems.Add(item);
        clothes.SetSlotItemDBID(slot, item->DBID);
    }
    // A weapon for both hands is in both.
    if (clothes.LeftWeaponID == 0) clothes.LeftWeaponID = clothes.RightWeaponID;
    if (clothes.RightWeaponID == 0) clothes.RightWeaponID = clothes.LeftWeaponID;
    static_cast<CharacterEquipmentDesc&>(info.Equipment) = clothes;
    return info;
}
