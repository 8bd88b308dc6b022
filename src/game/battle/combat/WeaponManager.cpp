/*
 * Owns the weapons of a battle from creation to removal. CreateWeapon fills in a weapon and hands
 * it to Register, which lists, initialises and announces it; Tick then updates it. Deregister
 * takes it out again, on request, at DeInit or when a throwable is dropped outside of flight.
 * ToRespawnData and SyncThrowedWeapons are the two ends of the transfer that rebuilds flying
 * weapons for a joining player.
 */
#include "game/battle/combat/WeaponManager.h"

#include "base/DescribeWire.h"
#include "base/Format.h"
#include "core/diagnostics/Assert.h"
#include "core/events/Collecting.h"
#include "game/balance/BalanceManager.h"
#include "game/battle/session/BattleController.h"
#include "game/battle/session/TryTo.h"

namespace ZR_Core::SyncData {

DESCRIBE_WIRE(ThrowedWeaponInfo, As<uint8_t>(WeaponType), WeaponUID, CharacterViewType, Hand, ThrowingInfo)

}

namespace ZR_Core::Managers {

// Deregister shrinks the list, so taking index 0 until it is empty reaches each weapon, where a
// counting loop would skip some.
void WeaponManager::DeInit() {
    while (!m_weapons.empty()) Deregister(*m_weapons[0]);
}

void WeaponManager::Tick() {
    // A torch that has landed leaves the list during its own tick, and the next weapon moves to its index.
    for (int32_t i = 0; i < m_weapons.Count();) {
        // This reference keeps the weapon alive even if its own tick takes it out of the list.
        const base::Ref<Weapon> weapon = m_weapons[i];
        TryTo(*weapon, [&] { weapon->Tick(); });
        if (i < m_weapons.Count() && m_weapons[i] == weapon) i++;
    }
}

base::Ptr<Weapon> WeaponManager::CreateWeapon(EquipmentItemType hand, const WeaponInfo& weaponInfo,
                                              CharacterViewType forCharacterViewType) {
    const WeaponType type = weaponInfo.WeaponType;
    if (type == WeaponType::Number || base::EnumName(type).empty()) {
        BX::Core::Assert::Throw("Unknown Equipment type " + base::EnumText(type));
        return nullptr;
    }
    const auto weapon = base::Make<Weapon>(type);
    if (weapon->IsThrowable()) { // torches and javelins look the same for all characters, so these two are fixed
        hand = EquipmentItemType::RightWeapon;
        forCharacterViewType = weapon->IsTorch() ? CharacterViewType::Swordsman : CharacterViewType::Strider;
    }
    weapon->WeaponInfo = weaponInfo;
    // A UID that comes with the info is kept, so both sides can refer to the same weapon.
    // Otherwise the counter is raised first: after Init sets it to 1, the first generated UID is
    // 2.
    weapon->SetUID(weaponInfo.m_uniqueID != NoUID ? weaponInfo.m_uniqueID : ++LastWeaponUID);
    weapon->Name = base::EnumText(type) + "_" + base::ToText(weapon->UID());
    weapon->CharacterViewType = forCharacterViewType;
    weapon->Hand = hand;
    const auto& settings = Rules();
    weapon->SetSectorAngle(weapon->IsThrowable() ? settings.TorchSectorAngle : settings.WeaponSectorAngle);
    weapon->SetSectorRange(weapon->IsThrowable() ? settings.TorchSectorRange : settings.WeaponSectorRange);
    Register(weapon);
    return weapon;
}

// The weapon is listed before the event, so handlers can already find it with TryGetWeapon. Drops
// are handled only once Init and the handlers have run.
void WeaponManager::Register(base::Ref<Weapon> weapon) {
    m_weapons.Add(weapon);
    weapon->Init();
    EventWeaponRegistered.SafeInvoke(*weapon);
    weapon->EventWeaponDropped += Method<&WeaponManager::OnWeaponDropped>(this);
}

void WeaponManager::Deregister(Weapon& weapon) {
    // The caller's reference may point into the list, as in DeInit, so this one keeps the weapon
    // alive through the removal and the calls below.
    const base::Ref<Weapon> weaponRef(&weapon);
    if (m_weapons.Remove(weaponRef)) m_removedWeapons.Add(weaponRef);
    weapon.DeInit();
    weapon.EventWeaponDropped -= Method<&WeaponManager::OnWeaponDropped>(this);
    EventWeaponDeregistered.SafeInvoke(weapon);
}

void WeaponManager::OnWeaponDropped(Weapon& weapon) {
    // A weapon still in flight stays listed, since it needs further ticks to land. Swords and the
    // like stay listed when dropped.
    if (weapon.IsThrowable() && !weapon.Throwing()) Deregister(weapon);
}

base::Ptr<Weapon> WeaponManager::TryGetWeapon(uint32_t weaponUid) const {
    const auto* weapon = m_weapons.Find([=](const auto& weapon) { return weapon->UID() == weaponUid; });
    return weapon ? base::Ptr<Weapon>(*weapon) : nullptr;
}

void WeaponManager::StartObjectCollection(const Handler<Weapon&>& add, const Handler<Weapon&>& remove) {
    StartCollecting(m_weapons, EventWeaponRegistered, EventWeaponDeregistered, add, remove);
}

void WeaponManager::StopObjectCollection(const Handler<Weapon&>& add, const Handler<Weapon&>& remove) {
    StopCollecting(m_weapons, EventWeaponRegistered, EventWeaponDeregistered, add, remove);
}

void WeaponManager::SyncThrowedWeapons(const BXList<ThrowedWeaponInfo>& throwedWeaponsInfos) {
    for (const ThrowedWeaponInfo& info : throwedWeaponsInfos) {
        const auto weapon =
            CreateWeapon(info.Hand, WeaponInfo(info.WeaponUID, info.WeaponType), info.CharacterViewType);
        if (!weapon) continue;
        // CreateWeapon ignores these two for torches and javelins, but the host's values always apply.
        weapon->CharacterViewType = info.CharacterViewType;
        weapon->Hand = info.Hand;
        weapon->ThrowingInfo = base::Make<ThrowingInfo>();
        weapon->ThrowingInfo->ApplyRespawnData(info.ThrowingInfo);
        weapon->ThrowingInfo->ThrowingThing = weapon.Get();
        weapon->ThrowingInfo->Init();
        // Comes last, when the flight data is complete.
        weapon->SetThrowing(true); // it continues its flight and lands
    }
}

BXList<ThrowedWeaponInfo> WeaponManager::ToRespawnData() const {
    BXList<ThrowedWeaponInfo> infos;
    // Both conditions matter, because the flight data is dereferenced for each entry.
    for (const auto& weapon : m_weapons)
        if (weapon->Throwing() && weapon->ThrowingInfo)
            infos.Add({weapon->WeaponType(), weapon->UID(), weapon->CharacterViewType, weapon->Hand,
                       weapon->ThrowingInfo->ToRespawnData()});
    return infos;
}

}
