#pragma once

#include "base/Record.h"
#include "core/collections/BXList.h"
#include "game/battle/session/ITarget.h"
#include "game/data/kinds/CharacterKinds.h"
#include "game/data/records/EquipmentRecords.h"

// Small records that make up a character.

/// The input of a character. MoveX, MoveY, Block, ThrowingManual and Strafe are held; all others last one tick.
/// FunnyRunToEnemy and FunnyStand play rare variants of running and standing.
ENUM(CharacterAction, uint8_t, MoveX, MoveY, Attack1, Attack2, SuperAbility, Ability, Block, ThrowingManual,
     ThrowingAutomatic, Interact, RobbingStart, DropFire, Fatality, RobbingEnd, SuperAbilityEnd, AbilityEnd,
     FunnyRunToEnemy, FunnyStand, Strafe, Number) // Number means none

/// The positions in which a character carries weapons.
ENUM(WeaponHandType, int32_t, Right, Left, HiddenMain, HiddenSecondary, Number)

namespace ZR_Core {

/// The battle's view of a piece of equipment.
struct InventoryItemInfo {
    BXList<base::Ref<GlyphSlot>> GlyphSlots;
    WIRE_RECORD(InventoryItemInfo)

    bool HaveGlyph() const;
    BXList<base::Ref<GlyphSlot>> CopyGlyphSlots() const;
    /// The copy gets its own slots.
    void CopyFrom(const InventoryItemInfo& other) { GlyphSlots = other.CopyGlyphSlots(); }
};

struct WeaponInfo : InventoryItemInfo {
    WeaponInfo() = default;
    WeaponInfo(uint32_t uid, ::WeaponType type) : WeaponType(type), m_uniqueID(uid) {}

    ::WeaponType WeaponType = ::WeaponType::Sword;
    uint32_t m_uniqueID = NoUID;
    // Sent, but not used at the moment.
    bool m_isAttached = false;
    bool m_isHiden = false;
    WIRE_RECORD(WeaponInfo)

    void CopyFrom(const WeaponInfo& other);
    void Populate(base::Ptr<const Weapon> weapon);
    void Populate(::WeaponType type, const EquipmentItemDesc& desc);
    /// A plain weapon, as NPCs have.
    void Populate(::WeaponType type);
};

/// How an NPC behaves: where it patrols and what it defends.
struct NPCConfigurationData {
    float MaxPatrolRadius = 0;
    int32_t CountPatrolPoints = 0;
    float MinDistBetweenPatrolPoints = 0;
    int32_t DefenseGroupId = 0;        // the NPC's own group; 0 if it has none
    BXList<int32_t> DefendersGroupIds; // the groups that defend this NPC
    BXList<Vector3f> WayPoints;
    ::UniqueBehaviourType UniqueBehaviourType = ::UniqueBehaviourType::None;
    int32_t OwnerGroupId = 0;    // shared by an NPC and its bodyguards; 0 for all others
    bool OwnerProtector = false; // true for the bodyguards
    WIRE_RECORD(NPCConfigurationData)

    void CopyFrom(const NPCConfigurationData& other) { *this = other; }
};

}

using ZR_Core::NPCConfigurationData;
