#pragma once

#include "game/data/kinds/CharacterKinds.h"
#include "game/data/records/SharedRecord.h"
#include "game/data/records/Stacks.h"

namespace ZR_Core {

/// A slot for a glyph on an item. Copies of an item share their slots.
struct GlyphSlot : SharedRecord {
    static constexpr int32_t DefaultLevel = 1;

    GlyphSlot() = default;
    GlyphSlot(CharacterEffectType glyphType, int32_t level) : GlyphType(glyphType), Level(level) {}

    CharacterEffectType GlyphType = NoEffect; // NoEffect for an empty slot
    int32_t Level = DefaultLevel;
    WIRE_RECORD(GlyphSlot)
};

/// The enchantment of an item. First, the player gives a glyph for one of the item's slots. Then they choose which of
/// three glyphs the slot gets: its current one, a random one, or the given one. For an empty slot, the first one is
/// random, too.
struct EnchantInfo : SharedRecord {
    static constexpr int32_t MaxSlots = 3;

    BXList<base::Ref<GlyphSlot>> Slots; // the three glyphs
    int32_t SlotIndex = -1;             // index of the item's slot that gets the chosen glyph
    float NextSlotChance = 0;           // for an additional slot, in percent
    WIRE_RECORD(EnchantInfo)

    bool HasEnchantStarted() const { return SlotIndex != -1 && Slots.Count() == MaxSlots; }
    // The first and the last of the three glyphs, or NoEffect unless the enchantment has started.
    CharacterEffectType EnchantedPreviousType() const;
    CharacterEffectType EnchantedNextType() const;
    bool HasRepeatedEnchant() const; ///< true if these two are the same glyph
    void Clear();
};

/// An item that a character can wear. Copies share glyph slots and enchantment.
struct EquipmentItemDesc : SharedRecord {
    int32_t DBID = -1;
    int32_t BalanceID = 0; // the recipe
    MaterialQuality MainMaterial = MaterialQuality::Trash;
    BXList<base::Ref<GlyphSlot>> GlyphSlots{base::Make<GlyphSlot>()};
    base::Ref<ZR_Core::EnchantInfo> EnchantInfo = base::Make<ZR_Core::EnchantInfo>();
    bool IsUnique = false;
    WIRE_RECORD(EquipmentItemDesc)

    /// The damage or health that the item adds. Throws KeyNotFoundException if its recipe isn't in the balance.
    int32_t GetStatModifier() const;
    bool HasAnyGlyph() const;
    /// The first glyph that both items have, or NoEffect.
    CharacterEffectType FindOverlappingEffect(const EquipmentItemDesc& otherItem) const;
};

ENUM(EnchantResponseStatus, int32_t, None, Ok, MissingItem, MissingGlyph, InvalidEnchantGlyphSlot,
     InvalidEnchantOptionSlot, EnchantAlreadyStarted, EnchantNotStarted)

/// The metagame service's response to an enchantment request.
struct GlyphSlotResponse {
    base::Ref<ZR_Core::EnchantInfo> EnchantInfo;
    EnchantResponseStatus Status = EnchantResponseStatus::None;
    bool SlotAdded = false;
    RECORD(GlyphSlotResponse)
};

/// The equipment of a character, as item IDs.
struct CharacterEquipmentDesc {
    int32_t CharacterID = 0;
    int32_t ChestID = 0;
    int32_t HelmetID = 0;
    int32_t RightWeaponID = 0;
    int32_t LeftWeaponID = 0;
    WIRE_RECORD(CharacterEquipmentDesc)

    int32_t GetSlotItemDBID(CharacterSlotType slot) const;
    void SetSlotItemDBID(CharacterSlotType slot, int32_t id);
    /// The first slot that contains the item, in the order chest, helmet, right and left weapon. Throws Exception if
    /// none does.
    CharacterSlotType GetItemSlot(int32_t itemID) const;
    /// Always returns four IDs, even for empty slots.
    BXList<int32_t> GetEquipmentItemsIDs() const { return {ChestID, HelmetID, RightWeaponID, LeftWeaponID}; }
};

/// The items for a character's empty slots.
struct CharacterDefaultEquipmentDesc : CharacterEquipmentDesc {
    WIRE_RECORD(CharacterDefaultEquipmentDesc)
};

}
