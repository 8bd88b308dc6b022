/*
 * Stores and transmits items, their glyph slots and their enchantment, answers questions about
 * glyphs, and translates between a character's slots and item IDs. An enchantment counts as
 * started only while it has a slot index and three glyphs, and the methods that look at those
 * glyphs check this first. The slot lookups in both directions share one table of member pointers.
 */
#include "game/data/records/EquipmentRecords.h"

#include "base/Describe.h"
#include "base/Errors.h"
#include "base/Wire.h"

namespace ZR_Core {

DESCRIBE(GlyphSlot, GlyphType, Level)
WIRE_JSON(GlyphSlot)

DESCRIBE(EnchantInfo, Slots, SlotIndex, NextSlotChance)
WIRE_JSON(EnchantInfo)

CharacterEffectType EnchantInfo::EnchantedPreviousType() const {
    // The check also protects the index, since Slots is empty before an enchantment and after
    // Clear.
    return HasEnchantStarted() ? Slots[0]->GlyphType : NoEffect;
}

CharacterEffectType EnchantInfo::EnchantedNextType() const {
    return HasEnchantStarted() ? Slots[2]->GlyphType : NoEffect;
}

bool EnchantInfo::HasRepeatedEnchant() const {
    // Without the first condition, an item with no enchantment would count as repeated, because
    // both types would be NoEffect.
    return HasEnchantStarted() && EnchantedPreviousType() == EnchantedNextType();
}

// NextSlotChance keeps its value. Copies of an item share this object, so the enchantment ends for
// them too.
void EnchantInfo::Clear() {
    SlotIndex = -1;
    Slots.Clear();
}

DESCRIBE(EquipmentItemDesc, Table("player_data.equipment_items", "MultipleUpsertByKey"),
         Column(DBID, "ei_id Integer key"), Column(BalanceID, "ei_balance_id Integer"),
         Column(MainMaterial, "ei_main_material Integer"), Column(GlyphSlots, "ei_glyph_slots Jsonb"),
         Column(EnchantInfo, "ei_slot_spelling Jsonb"), Column(IsUnique, "ei_is_unique Boolean"))

// The slots and the enchantment are written again after the JSON text that already contains them.
void EquipmentItemDesc::WriteTo(base::BinaryWriter& writer) const {
    base::wire::JsonFormat::Write(writer, *this);
    writer.Write(GlyphSlots);
    writer.Write(EnchantInfo);
}
void EquipmentItemDesc::ReadFrom(base::BinaryReader& reader) {
    base::wire::JsonFormat::Read(reader, *this);
    // These fields have to be read although the JSON has already supplied them. Otherwise the
    // reader would stop in front of them, and whatever follows the item would be read from the
    // wrong position.
    base::wire::ReadFields(reader, this, GlyphSlots, base::wire::New(EnchantInfo));
}

bool EquipmentItemDesc::HasAnyGlyph() const {
    // The number of slots says nothing here, as a new item starts with one empty slot.
    return GlyphSlots.Exists([](const auto& slot) { return slot->GlyphType != NoEffect; });
}

CharacterEffectType EquipmentItemDesc::FindOverlappingEffect(const EquipmentItemDesc& otherItem) const {
    // Empty slots are skipped, or two items without glyphs would overlap. Levels aren't compared.
    // This item's order decides: slots A, B against B, A give A, and the reverse call gives B.
    for (const auto& slot : GlyphSlots)
        if (slot->GlyphType != NoEffect &&
            otherItem.GlyphSlots.Exists([&](const auto& other) { return other->GlyphType == slot->GlyphType; }))
            return slot->GlyphType;
    return NoEffect;
}

DESCRIBE(GlyphSlotResponse, EnchantInfo, Status, SlotAdded)

DESCRIBE(CharacterEquipmentDesc, Table("player_data.character_equipment", "MultipleUpsertByKey"),
         Column(CharacterID, "ce_character_id Integer key"), Column(ChestID, "ce_chest_id Integer"),
         Column(HelmetID, "ce_helmet_id Integer"), Column(RightWeaponID, "ce_right_weapon_id Integer"),
         Column(LeftWeaponID, "ce_left_weapon_id Integer"))
WIRE(CharacterEquipmentDesc, CharacterID, ChestID, HelmetID, RightWeaponID, LeftWeaponID)

DESCRIBE(CharacterDefaultEquipmentDesc, Table("player_data.character_default_equipment", "MultipleUpsertByKey"),
         Column(CharacterID, "cde_character_id Integer key"), Column(ChestID, "cde_chest_id Integer"),
         Column(HelmetID, "cde_helmet_id Integer"), Column(RightWeaponID, "cde_right_weapon_id Integer"),
         Column(LeftWeaponID, "cde_left_weapon_id Integer"))
WIRE(CharacterDefaultEquipmentDesc, CharacterID, ChestID, HelmetID, RightWeaponID, LeftWeaponID)

namespace {
struct SlotMember {
    CharacterSlotType Slot;
    int32_t CharacterEquipmentDesc::*ID;
};
// GetItemSlot searches in this order, so moving an entry can change its result.
constexpr SlotMember SlotMembers[] = {
    {CharacterSlotType::Chest, &CharacterEquipmentDesc::ChestID},
    {CharacterSlotType::Helmet, &CharacterEquipmentDesc::HelmetID},
    {CharacterSlotType::RightWeapon, &CharacterEquipmentDesc::RightWeaponID},
    {CharacterSlotType::LeftWeapon, &CharacterEquipmentDesc::LeftWeaponID},
};

// Returning a member pointer instead of a value lets the getter and the setter use the same
// lookup. A slot type that isn't in the table throws.
int32_t CharacterEquipmentDesc::*MemberOf(CharacterSlotType slot) {
    const auto* found = std::ranges::find(SlotMembers, slot, &SlotMember::Slot);
    if (found == std::end(SlotMembers)) throw base::KeyNotFoundException(base::EnumText(slot));
    return found->ID;
}
}

int32_t CharacterEquipmentDesc::GetSlotItemDBID(CharacterSlotType slot) const { return this->*MemberOf(slot); }

void CharacterEquipmentDesc::SetSlotItemDBID(CharacterSlotType slot, int32_t id) { this->*MemberOf(slot) = id; }

CharacterSlotType CharacterEquipmentDesc::GetItemSlot(int32_t itemID) const {
    // If item 7 is in both weapon slots, the right one is returned. Searching for 0 doesn't throw
    // while a slot still has its initial 0; it returns the first such slot.
    for (const auto& [slot, id] : SlotMembers)
        if (this->*id == itemID) return slot;
    throw base::Exception("ItemID " + std::to_string(itemID) + " is not exist");
}

}
