#include "village/heroes/NewHero.h"

#include "game/balance/BalanceManager.h"

CharacterInfoDesc MakeNewHero(CharacterType type, int32_t hallLevel, const std::function<int32_t()>& newId) {
    const auto& hall = *Balance().GreatHallCharacterSettings[hallLevel];
    CharacterInfoDesc info;
    CharacterDesc& hero = info.Character;
    CharacterDefaultEquipmentDesc& clothes = info.DefaultEquipment;
    hero.DBID = clothes.CharacterID = newId();
    hero.Type = ToCharacterViewType(type);
    for (const auto slot : base::EnumValues<CharacterSlotType>()) {
        if (IsWeapon(slot) && !Balance().IsCharacterHasWeaponSlot(hero.Type, slot)) continue;
        const auto item = Balance().GenerateDefaultEquipmentItem(hero.Type, slot, hall);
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
