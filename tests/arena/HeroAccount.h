/*
 * Builds the account that a player brings into a battle, with heroes taken from the loaded
 * balance. Each hero gets the default equipment of their type, stored under the hero's ID in
 * several dictionaries that have to agree. The metascore is computed at the end from these same
 * collections. The balance must be loaded before the call.
 */
#pragma once

#include "game/balance/BalanceManager.h"
#include "game/battle/session/AccountGameplayInfo.h"
#include "game/effects/formulas/Metascore.h"

/// An account with a swordsman and a spearman, or with heroes of the given types. The IDs of heroes and items follow
/// `id`. With enough `totalBattles`, the player may use several heroes at once.
inline base::Ref<AccountGameplayInfo> MakeHeroAccount(int32_t id, int32_t totalBattles,
                                                      std::initializer_list<CharacterViewType> types = {
                                                          CharacterViewType::Swordsman, CharacterViewType::Spearman}) {
    const auto& balance = ZR_Core::Managers::BalanceManager::Instance();
    const auto gameplay = base::Make<AccountGameplayInfo>();
    for (const auto type : types) {
        auto hero = balance.GenerateNPCCharacter(type);
        // IDs are counted up before use and shared by heroes and items. With `id` 10 and a hero
        // who has a helmet, a chest and one weapon, the hero is 11, the items are 12 to 14 and the
        // next hero is 15.
        hero.DBID = ++id;
        gameplay->Characters.Add(hero);
        BXDictionary<int32_t, ZR_Core::EquipmentItemDesc> items;
        const auto addItem = [&](EquipmentItemType slot) {
            const auto* recipe = balance.DefaultEquipmentID[type].Find(slot);
            // 0 stands for an empty slot and uses up no ID.
            if (!recipe) return 0;
            ZR_Core::EquipmentItemDesc item;
            item.DBID = ++id;
            item.BalanceID = *recipe;
            items.Add(id, item);
            return id;
        };
        ZR_Core::CharacterEquipmentDesc equipment;
        equipment.CharacterID = hero.DBID;
        equipment.HelmetID = addItem(EquipmentItemType::Helmet);
        equipment.ChestID = addItem(EquipmentItemType::Chest);
        equipment.RightWeaponID = addItem(EquipmentItemType::RightWeapon);
        equipment.LeftWeaponID = addItem(EquipmentItemType::LeftWeapon);
        // A two-handed weapon is in both slots.
        if (!equipment.LeftWeaponID) equipment.LeftWeaponID = equipment.RightWeaponID;
        // If neither slot has a weapon, both stay 0.
        if (!equipment.RightWeaponID) equipment.RightWeaponID = equipment.LeftWeaponID;
        gameplay->CharactersEquipment.Add(hero.DBID, equipment);
        gameplay->CharactersDefaultEquipment.Add(hero.DBID, {equipment});
        gameplay->CharactersEquippedItems.Add(hero.DBID, items);
    }
    gameplay->DrakarLevel = gameplay->GlyphsLevel = gameplay->AccountLevel = 1;
    gameplay->PlayerTotalBattles = totalBattles;
    gameplay->PlayerTrophies = gameplay->PlayerVIPPoints = 0;
    // Has to come after the loop, since it reads the heroes, equipment and items collected there.
    gameplay->Metascore =
        PartyMetascoreCalculator(gameplay->Characters, gameplay->CharactersEquipment,
                                 gameplay->CharactersDefaultEquipment, gameplay->CharactersEquippedItems)
            .Metascore();
    return gameplay;
}
