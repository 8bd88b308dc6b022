#pragma once

#include "game/data/kinds/CharacterKinds.h"
#include "game/data/records/SharedRecord.h"
#include "game/data/records/Stacks.h"

namespace ZR_Core {

/// A place for a glyph on an item. Copies of an item share their slots.
struct GlyphSlot : SharedRecord {
    static constexpr int32_t DefaultLevel = 1;

    GlyphSlot() = default;
    GlyphSlot(CharacterEffectType glyphType, int32_t level) : GlyphType(glyphType), Level(level) {}

    CharacterEffectType GlyphType = NoEffect; // an empty slot
    int32_t Level = DefaultLevel;
    WIRE_RECORD(GlyphSlot)
};

/// The slots that somebody who enchants an item chooses from: the previous one, the present one and the next one.
struct EnchantInfo : SharedRecord {
    static constexpr int32_t MaxSlots = 3;

    BXList<base::Ref<GlyphSlot>> Slots;
    int32_t SlotIndex = -1;
    float NextSlotChance = 0;
    WIRE_RECORD(EnchantInfo)

    bool HasEnchantStarted() const { return SlotIndex != -1 && Slots.Count() == MaxSlots; }
    /// None unless the enchantment has started.
    CharacterEffectType EnchantedPreviousType() const;
    CharacterEffectType EnchantedNextType() const;
    bool HasRepeatedEnchant() const;
    void Clear();
};

/// An item that a character can wear. Copies share glyph slots and enchantment.
struct EquipmentItemDesc : SharedRecord {
    int32_t DBID = -1;
    int32_t BalanceID = 0; // its recipe
    MaterialQuality MainMaterial = MaterialQuality::Trash;
    BXList<base::Ref<GlyphSlot>> GlyphSlots{base::Make<GlyphSlot>()};
    base::Ref<ZR_Core::EnchantInfo> EnchantInfo = base::Make<ZR_Core::EnchantInfo>();
    bool IsUnique = false;
    WIRE_RECORD(EquipmentItemDesc)

    /// What it adds to damage or health. Throws KeyNotFoundException when the balance lacks its recipe.
    int32_t GetStatModifier() const;
    bool HasAnyGlyph() const;
    /// The first glyph that both items have, or None.
    CharacterEffectType FindOverlappingEffect(const EquipmentItemDesc& otherItem) const;
};

ENUM(EnchantResponseStatus, int32_t, None, Ok, MissingItem, MissingGlyph, InvalidEnchantGlyphSlot,
     InvalidEnchantOptionSlot, EnchantAlreadyStarted, EnchantNotStarted)

/// The answer of the metagame service to who enchants an item.
struct GlyphSlotResponse {
    base::Ref<ZR_Core::EnchantInfo> EnchantInfo;
    EnchantResponseStatus Status = EnchantResponseStatus::None;
    bool SlotAdded = false;
    RECORD(GlyphSlotResponse)
};

/// What a character wears: ids of items.
struct CharacterEquipmentDesc {
    int32_t CharacterID = 0;
    int32_t ChestID = 0;
    int32_t HelmetID = 0;
    int32_t RightWeaponID = 0;
    int32_t LeftWeaponID = 0;
    WIRE_RECORD(CharacterEquipmentDesc)

    int32_t GetSlotItemDBID(CharacterSlotType slot) const;
    void SetSlotItemDBID(CharacterSlotType slot, int32_t id);
    /// The first of chest, helmet, right and left weapon that has the item. Throws Exception when none does.
    CharacterSlotType GetItemSlot(int32_t itemID) const;
    /// All four, those without an item too.
    BXList<int32_t> GetEquipmentItemsIDs() const { return {ChestID, HelmetID, RightWeaponID, LeftWeaponID}; }
};

/// What a character wears in empty slots.
struct CharacterDefaultEquipmentDesc : CharacterEquipmentDesc {
    WIRE_RECORD(CharacterDefaultEquipmentDesc)
};

}
