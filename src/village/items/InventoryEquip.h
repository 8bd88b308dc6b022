#pragma once

#include "core/collections/BXDictionary.h"
#include "game/data/records/CharacterRecords.h"
#include "village/items/Goods.h"

/// The items that heroes wear and those that lie in store, and the glyphs of the locket. Each item has the number that
/// the host's database gave it.
///
/// Nothing here asks whether there is room: who brings an item does, with HasAvailableSlot.
class InventoryEquip : public base::Object {
public:
    using Items = BXDictionary<int32_t, base::Ref<EquipmentItemDesc>>; ///< by their DBID

    // A hero, his item, and whether the host has to be told.
    ActionNative<CharacterDesc&, EquipmentItemDesc&, bool> EventItemEquipped;
    ActionNative<CharacterDesc&, EquipmentItemDesc&, bool> EventItemUnequipped;
    ActionNative<EquipmentItemDesc&> EventItemAdded;
    ActionNative<EquipmentItemDesc&> EventItemDestroyed;
    ActionNative<EquipmentItemDesc&> EventItemChanged;
    /// A place in the locket, the glyph that was there and the one that is; none for an empty place.
    ActionNative<int32_t, base::Ref<VillageGlyph>, base::Ref<VillageGlyph>> EventLocketGlyphChanged;

    void Init(const VillageSessionDesc& desc);
    void DeInit();
    void Pack(VillageSessionDesc& desc) const;

    // ---- What there is

    const Items& Inventory() const { return m_inventory; }           ///< what nobody wears
    const Items& EquipmentItems() const { return m_equipmentItems; } ///< what heroes wear, and their default items
    const BXDictionary<int32_t, CharacterEquipmentDesc>& Equipment() const { return m_equipment; }
    const BXDictionary<int32_t, CharacterDefaultEquipmentDesc>& DefaultEquipment() const { return m_defaultEquipment; }
    const BXList<int32_t>& DefaultItemIds() const { return m_defaultItemIds; }

    bool IsDefaultItem(int32_t dbid) const { return m_defaultItemIds.Contains(dbid); }
    bool HasUnequippedItem(int32_t dbid) const { return m_inventory.ContainsKey(dbid); }
    bool HasEquippedItem(int32_t dbid) const { return m_equipmentItems.ContainsKey(dbid); }
    bool HasItem(int32_t dbid) const { return HasUnequippedItem(dbid) || HasEquippedItem(dbid); }
    /// Somebody has it on now.
    bool IsItemEquipped(int32_t dbid) const;

    // Throw an exception for an item or a hero that isn't there.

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
    /// What a hero wears and what he has without it, as battles and the calculators of heroes take it.
    BXDictionary<int32_t, EquipmentItemDesc> ItemsOf(int32_t characterID) const;

    // ---- Room

    /// Whether places are kept for items that the host is about to bring.
    bool EnableSlotReservation = true;
    int32_t ReservedSlots() const { return m_reservedSlots; }
    int32_t UnequippedItemsCount() const { return static_cast<int32_t>(m_inventory.size()) + m_reservedSlots; }
    /// None also while there is one item too many: what was to be forged anew always comes back.
    int32_t AvailableSlots() const;
    bool HasAvailableSlot() const { return AvailableSlots() > 0; }
    void ReserveSlot();

    // ---- What the player may do. The screens, the player's actions and the host all ask these.

    /// Visitors keep their own things.
    bool CanEquipItem(const CharacterDesc& character, const EquipmentItemDesc& item, CharacterSlotType slot) const;
    bool CanSwapItems(const CharacterDesc& first, const CharacterDesc& second, CharacterSlotType firstSlot,
                      CharacterSlotType secondSlot) const;
    /// A hero's own items can't be destroyed.
    bool CanDestroyItem(int32_t itemID) const { return HasItem(itemID) && !IsDefaultItem(itemID); }
    /// Only glyphs for battles go into the locket, one of a kind.
    bool CanPutIntoLocket(const VillageGlyph& glyph) const;

    // ---- Changes

    /// Puts the item on. A hero's default item takes off what he wears.
    void EquipItem(CharacterDesc& character, const EquipmentItemDesc& item, CharacterSlotType slot, bool needSave);
    /// Exchanges two items of one hero or of two. Default items stay with their owners.
    void SwapItems(CharacterDesc& firstCharacter, CharacterDesc& secondCharacter, CharacterSlotType firstSlot,
                   CharacterSlotType secondSlot, bool needSave);
    /// Throws Exception for an item that the host's database doesn't know. With `needUnreserve` it takes the place that
    /// was kept for it.
    void AddUnequippedItemToInventory(const EquipmentItemDesc& item, bool needUnreserve);
    void ChangeEquipmentQuality(EquipmentItemDesc& item, MaterialQuality newQuality);
    void DestroyItem(int32_t itemID);
    /// Brings what a hero has who has just been hired.
    void AddCharacterItems(const CharacterDefaultEquipmentDesc& defaultEquipment,
                           const CharacterEquipmentDesc& equipment, const BXList<base::Ref<EquipmentItemDesc>>& items);
    /// Takes away all that a hero wears who goes.
    void DestroyCharacterEquipment(int32_t characterID);
    void RemoveInventoryEquipmentItems() { m_inventory.Clear(); }
    void RemoveCharactersEquipmentItems();
    /// By the dice of the hero and by what he wears now.
    void UpdateCharacterMetascore(CharacterDesc& character) const;

    // ---- The locket: three places for kinds of glyphs, of which the player has some

    const BXList<base::Ref<VillageGlyph>>& LocketGlyphs() const { return m_locketGlyphs; } ///< none in an empty place
    /// Throws ArgumentOutOfRangeException for a place that there isn't.
    void SetLocketGlyph(int32_t index, const base::Ref<VillageGlyph>& glyph);
    /// Takes those that the player has, so that their counts stay right. The others leave the locket.
    void UpdateLocketGlyphs(const BXList<base::Ref<VillageGlyph>>& glyphs);
    bool IsGlyphInLocket(const VillageGlyph& glyph) const;
    LocketDesc GetLocketDesc() const;

private:
    // Their items are there before.
    void AddDefaultEquipment(CharacterDefaultEquipmentDesc equipment);
    void AddEquipment(CharacterEquipmentDesc equipment);
    void SetSlot(const CharacterDesc& character, CharacterSlotType slot, int32_t itemID);
    void PutOnDefaultItem(int32_t insteadOf);

    Items m_inventory;
    Items m_equipmentItems;
    BXDictionary<int32_t, CharacterEquipmentDesc> m_equipment; // by hero
    BXDictionary<int32_t, CharacterDefaultEquipmentDesc> m_defaultEquipment;
    BXList<int32_t> m_defaultItemIds;
    BXList<base::Ref<VillageGlyph>> m_locketGlyphs;
    int32_t m_reservedSlots = 0;
};
