/*
 * Fills weapon and item records from a live weapon, an equipment description or a bare type. Glyph
 * slots are held by reference, so a plain assignment shares them between records; the copying
 * methods go through CopyOf, which makes a new slot for each old one.
 */
#include "game/battle/combat/CharacterConfiguration.h"

#include "base/DescribeWire.h"
#include "game/battle/combat/Weapon.h"

namespace ZR_Core {

DESCRIBE_WIRE(InventoryItemInfo, GlyphSlots)
DESCRIBE_WIRE(WeaponInfo, Base<InventoryItemInfo>, WeaponType, m_uniqueID, m_isAttached, m_isHiden)
DESCRIBE_WIRE(NPCConfigurationData, MaxPatrolRadius, CountPatrolPoints, MinDistBetweenPatrolPoints, DefenseGroupId,
              DefendersGroupIds, WayPoints, UniqueBehaviourType, OwnerGroupId, OwnerProtector)

namespace {

BXList<base::Ref<GlyphSlot>> CopyOf(const BXList<base::Ref<GlyphSlot>>& slots) {
    // Each slot is dereferenced, so the list must not hold null entries.
    return slots.ConvertAll([](const base::Ref<GlyphSlot>& slot) { return base::Make<GlyphSlot>(*slot); });
}

}

bool InventoryItemInfo::HaveGlyph() const {
    return GlyphSlots.Exists([](const auto& slot) { return slot->GlyphType != NoEffect; });
}

BXList<base::Ref<GlyphSlot>> InventoryItemInfo::CopyGlyphSlots() const { return CopyOf(GlyphSlots); }

void WeaponInfo::CopyFrom(const WeaponInfo& other) {
    *this = other;
    // The assignment copied only the references, so this swaps them for slots of its own.
    GlyphSlots = other.CopyGlyphSlots();
}

void WeaponInfo::Populate(base::Ptr<const Weapon> weapon) {
    WeaponType = weapon ? weapon->WeaponType() : ::WeaponType::Number;
    m_uniqueID = weapon ? weapon->UID() : NoUID;
    // Without a weapon the type becomes Number and the ID NoUID, but the previous slots stay.
    if (weapon) GlyphSlots = weapon->WeaponInfo.CopyGlyphSlots();
}

void WeaponInfo::Populate(::WeaponType type, const EquipmentItemDesc& desc) {
    Populate(type);
    if (type != ::WeaponType::Number) GlyphSlots = CopyOf(desc.GlyphSlots);
}

void WeaponInfo::Populate(::WeaponType type) {
    WeaponType = type;
    if (type != ::WeaponType::Number) m_uniqueID = NoUID; // the weapon gets its ID when it is created
}

}
