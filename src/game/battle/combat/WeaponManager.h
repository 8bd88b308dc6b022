#pragma once

#include "game/battle/combat/Weapon.h"

namespace ZR_Core::SyncData {

/// A weapon in flight, for players who join.
struct ThrowedWeaponInfo {
    ::WeaponType WeaponType{};
    uint32_t WeaponUID = 0;
    ::CharacterViewType CharacterViewType{};
    EquipmentItemType Hand{};
    Weapons::ThrowingInfo::SyncData ThrowingInfo;
    WIRE_RECORD(ThrowedWeaponInfo)
};

}

namespace ZR_Core::Managers {

/// Creates, updates and destroys the weapons of a battle.
class WeaponManager : public base::Object {
public:
    explicit WeaponManager(BattleController& battleController) : m_battleController(&battleController) {}

    ActionNative<Weapon&> EventWeaponRegistered;
    ActionNative<Weapon&> EventWeaponDeregistered;
    uint32_t LastWeaponUID = 0;

    void Init() { LastWeaponUID = 1; }
    void DeInit();
    void Tick();
    /// Returns null and logs an assertion if the weapon type in `weaponInfo` is invalid.
    base::Ptr<Weapon> CreateWeapon(EquipmentItemType hand, const WeaponInfo& weaponInfo,
                                   CharacterViewType forCharacterViewType);
    void DestroyWeapon(Weapon& weapon) { Deregister(weapon); }
    const BXList<base::Ref<Weapon>>& GetWeapons() const { return m_weapons; }
    base::Ptr<Weapon> TryGetWeapon(uint32_t weaponUid) const;
    /// Calls `add` for all weapons and for each new one, and `remove` for each one that is removed.
    void StartObjectCollection(const Handler<Weapon&>& add, const Handler<Weapon&>& remove);
    void StopObjectCollection(const Handler<Weapon&>& add, const Handler<Weapon&>& remove);
    /// Adds the weapons that are in flight in the battle that the player joins.
    void SyncThrowedWeapons(const BXList<SyncData::ThrowedWeaponInfo>& throwedWeaponsInfos);
    /// Returns the weapons in flight, for SyncThrowedWeapons.
    BXList<SyncData::ThrowedWeaponInfo> ToRespawnData() const;

private:
    void Register(base::Ref<Weapon> weapon);
    void Deregister(Weapon& weapon);
    void OnWeaponDropped(Weapon& weapon);

    const base::Ptr<BattleController> m_battleController;
    BXList<base::Ref<Weapon>> m_weapons;
    BXList<base::Ref<Weapon>> m_removedWeapons; // hits still refer to them
};

}

using ZR_Core::SyncData::ThrowedWeaponInfo;
