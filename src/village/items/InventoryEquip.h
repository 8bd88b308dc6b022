#pragma once

#include "core/collections/BXDictionary.h"
#include "game/data/records/CharacterRecords.h"
#include "village/items/Goods.h"

/// The equipped and unequipped items, and the glyphs in the locket. Items have the IDs of the host's database.
///
/// Nothing here checks for space: callers check HasAvailableSlot before they add an item.
class InventoryEquip : public base::Object {
public:
    using Items = BXDictionary<int32_t, base::Ref<EquipmentItemDesc>>; ///< by DBID

    // Hero, item, and whether the host has to be notified.
    ActionNative<CharacterDesc&, EquipmentItemDesc&, bool> EventItemEquipped;
    ActionNative<CharacterDesc&, EquipmentItemDesc&, bool> EventItemUnequipped;
    ActionNative<EquipmentItemDesc&> EventItemAdded;
    ActionNative<EquipmentItemDesc&> EventItemDestroyed;
    ActionNative<EquipmentItemDesc&> EventItemChanged;
    /// Slot in the locket, previous glyph, new glyph. Null stands for an empty slot.
    ActionNative<int32_t, base::Ref<VillageGlyph>, base::Ref<VillageGlyph>> EventLocketGlyphChanged;

    void Init(const VillageSessionDesc& desc);
    void DeInit();
    void Pack(VillageSessionDesc& desc) const;

    // ---- Content

    const Items& Inventory() const { return m_inventory; }           ///< unequipped items
    const Items& EquipmentItems() const { return m_equipmentItems; } ///< equipped items and default items of heroes
    const BXDictionary<int32_t, CharacterEquipmentDesc>& Equipment() const { return m_equipment; }
    const BXDictionary<int32_t, CharacterDefaultEquipmentDesc>& DefaultEquipment() const { return m_defaultEquipment; }
    const BXList<int32_t>& DefaultItemIds() const { return m_defaultItemIds; }

    bool IsDefaultItem(int32_t dbid) const { return m_defaultItemIds.Contains(dbid); }
    bool HasUnequippedItem(int32_t dbid) const { return m_inventory.ContainsKey(dbid); }
    bool HasEquippedItem(int32_t dbid) const { return m_equipmentItems.ContainsKey(dbid); }
    bool HasItem(int32_t dbid) const { return HasUnequippedItem(dbid) || HasEquippedItem(dbid); }
    /// True if a hero wears the item now. HasEquippedItem is also true for default items that aren't worn.
    bool IsItemEquipped(int32_t dbid) const;

    // These functions throw an exception for an unknown item or hero.

    const base::Ref<EquipmentItemDesc>& GetItem(int32_t itemID) const;
    const base::Ref<EquipmentItemDesc>& GetUnequippedItem(int32_t itemID) const { return m_inventory[itemID]; }
    const base::Ref<EquipmentItemDesc>& GetUnequippedOrDefaultItem(int32_t itemID) const;
    const base::Ref<EquipmentItemDesc>& GetEquippedItem(int32_t characterID, CharacterSlotType slot) const;
    const base::Ref<EquipmentItemDesc>& GetDefaultItem(int32_t characterID, CharacterSlotType slot) const;
    const base::Ref<EquipmentItemDesc>& GetDefaultItem(int32_t dbid) const { return m_equipmentItems[dbid]; }
    const CharacterEquipmentDesc& GetCharacterEquipment(int32_t characterId) const { return m_equipment[characterId]; }
    const CharacterDefaultEquipmentDesc& GetCharacterDefaultEquipment(int32_t characterId) const {
        return m_defaultEquipment[characterId];
    }
    /// The item that a hero gets in a swap: the other hero's item or, if that is a default item, the hero's own default
    /// item.
    const base::Ref<EquipmentItemDesc>& GetSwappedItem(const CharacterDesc& to, CharacterSlotType toSlot,
                                                       const CharacterDesc& from, CharacterSlotType fromSlot) const;
    /// The hero's equipped and default items, as battles and metascore calculators need them.
    BXDictionary<int32_t, EquipmentItemDesc> GetCharacterItems(int32_t characterID) const;

    // ---- Space

    /// Whether to reserve slots for items that the host is about to send.
    bool EnableSlotReservation = true;
    int32_t ReservedSlots() const { return m_reservedSlots; }
    int32_t UnequippedItemsCount() const { return static_cast<int32_t>(m_inventory.size()) + m_reservedSlots; }
    /// Also 0 if there are too many items: if reforging is cancelled, the item returns even without a free slot.
    int32_t AvailableSlots() const;
    bool HasAvailableSlot() const { return AvailableSlots() > 0; }
    void ReserveSlot();

    // ---- Checks. Used by the screens, the player's actions and the host.

    /// False for trial heroes, which keep their own items.
    bool CanEquipItem(const CharacterDesc& character, const EquipmentItemDesc& item, CharacterSlotType slot) const;
    bool CanSwapItems(const CharacterDesc& first, const CharacterDesc& second, CharacterSlotType firstSlot,
                      CharacterSlotType secondSlot) const;
    /// The default items of heroes can't be destroyed.
    bool CanDestroyItem(int32_t itemID) const { return HasItem(itemID) && !IsDefaultItem(itemID); }
    /// The locket takes only active glyphs, and one of each type.
    bool CanPutIntoLocket(const VillageGlyph& glyph) const;

    // ---- Changes

    /// Equips the item. To take off an item, equip the hero's default item. With `needSave`, the host is notified.
    void EquipItem(CharacterDesc& character, const EquipmentItemDesc& item, CharacterSlotType slot, bool needSave);
    /// Swaps two items of one or two heroes. Default items stay with their heroes.
    void SwapItems(CharacterDesc& firstCharacter, CharacterDesc& secondCharacter, CharacterSlotType firstSlot,
                   CharacterSlotType secondSlot, bool needSave);
    /// Throws Exception for an item without an ID of the host's database. With `usesReservedSlot`, the item uses a
    /// reserved slot.
    void AddUnequippedItemToInventory(const EquipmentItemDesc& item, bool usesReservedSlot);
    void ChangeEquipmentQuality(EquipmentItemDesc& item, MaterialQuality newQuality);
    void DestroyItem(int32_t itemID);
    /// Adds the items of a new hero.
    void AddCharacterItems(const CharacterDefaultEquipmentDesc& defaultEquipment,
                           const CharacterEquipmentDesc& equipment, const BXList<base::Ref<EquipmentItemDesc>>& items);
    /// Removes the items of a hero that leaves.
    void DestroyCharacterEquipment(int32_t characterID);
    void RemoveInventoryEquipmentItems() { m_inventory.Clear(); }
    void RemoveCharactersEquipmentItems();
    /// Calculates the metascore from the hero's dice and current equipment.
    void UpdateCharacterMetascore(CharacterDesc& character) const;

    // ---- The locket: three slots for types of glyphs that the player has

    const BXList<base::Ref<VillageGlyph>>& LocketGlyphs() const { return m_locketGlyphs; } ///< null for an empty slot
    /// Throws ArgumentOutOfRangeException for an invalid slot.
    void SetLocketGlyph(int32_t index, const base::Ref<VillageGlyph>& glyph);
    /// Replaces each glyph in the locket with the one of the same type in `glyphs`, which has the current count. If
    /// there is none, the slot becomes empty.
    void UpdateLocketGlyphs(const BXList<base::Ref<VillageGlyph>>& glyphs);
    bool IsGlyphInLocket(const VillageGlyph& glyph) const;
    LocketDesc GetLocketDesc() const;

private:
    // These two can only be called after the hero's items have been added.
    void AddDefaultEquipment(CharacterDefaultEquipmentDesc equipment);
    void AddEquipment(CharacterEquipmentDesc equipment);
    void SetSlot(const CharacterDesc& character, CharacterSlotType slot, int32_t itemID);
    void EquipDefaultItem(int32_t insteadOf);

    Items m_inventory;
    Items m_equipmentItems;
    BXDictionary<int32_t, CharacterEquipmentDesc> m_equipment; // by hero
    BXDictionary<int32_t, CharacterDefaultEquipmentDesc> m_defaultEquipment;
    BXList<int32_t> m_defaultItemIds;
    BXList<base::Ref<VillageGlyph>> m_locketGlyphs;
    int32_t m_reservedSlots = 0;
};
