/*
 * Holds the items of the player and the heroes in two maps by DBID: m_inventory for unequipped
 * items, m_equipmentItems for worn items and the heroes' default items. The records of the heroes
 * contain only item IDs, so a change of equipment has two halves: the item moves between the maps,
 * and the ID in the slot is replaced. A default item never moves; it stays in m_equipmentItems
 * while something else is worn. Init copies everything from the session's description and Pack
 * writes it back. Changes made in play end with events, which are raised once the maps and slots
 * agree again.
 */
#include "village/items/InventoryEquip.h"

#include "game/balance/BalanceManager.h"
#include "game/effects/formulas/Metascore.h"
#include "village/session/DeepCopy.h"
#include "village/session/VillageSessionDesc.h"

using ZR_Core::Managers::BalanceManager;

// Gives the copy its own record, so that later changes to an item, such as a new quality, don't
// reach the description it came from or was packed into.
static base::Ref<EquipmentItemDesc> Copy(const base::Ref<EquipmentItemDesc>& item) {
    return base::Make<EquipmentItemDesc>(DeepCopy(*item));
}
static void AddCopies(const BXList<base::Ref<EquipmentItemDesc>>& from, InventoryEquip::Items& to) {
    for (const auto& item : from) to.Add(item->DBID, Copy(item));
}

// The order matters: AddDefaultEquipment looks up IDs in m_equipmentItems, and AddEquipment also
// needs the default records. Only the locket is cleared here; the other collections are emptied by
// DeInit.
void InventoryEquip::Init(const VillageSessionDesc& desc) {
    AddCopies(desc.PlayerEquipmentItems, m_inventory);
    AddCopies(desc.PlayerCharactersEquipmentItems, m_equipmentItems);
    for (const auto& equipment : desc.PlayerCharactersDefaultEquipment) AddDefaultEquipment(equipment);
    for (const auto& equipment : desc.PlayerCharactersEquipment) AddEquipment(equipment);
    const LocketDesc& locket = desc.VillageDesc.LocketDesc;
    m_locketGlyphs.Clear();
    // Adds an entry for an empty slot too, so that the index in the list is the slot in the
    // locket. With a glyph only in the second slot, the list is null, glyph, null.
    for (const CharacterEffectType type : {locket.Slot1Type, locket.Slot2Type, locket.Slot3Type})
        m_locketGlyphs.Add(type == NoEffect ? nullptr : base::Make<VillageGlyph>(type));
}

void InventoryEquip::DeInit() {
    m_reservedSlots = 0;
    RemoveInventoryEquipmentItems();
    RemoveCharactersEquipmentItems();
}

// The default item IDs and the reserved slots aren't written. Init rebuilds the IDs from the
// default records.
void InventoryEquip::Pack(VillageSessionDesc& desc) const {
    desc.VillageDesc.LocketDesc = GetLocketDesc();
    desc.PlayerEquipmentItems = m_inventory.Values().ConvertAll(Copy);
    desc.PlayerCharactersEquipmentItems = m_equipmentItems.Values().ConvertAll(Copy);
    desc.PlayerCharactersEquipment = m_equipment.Values();
    desc.PlayerCharactersDefaultEquipment = m_defaultEquipment.Values();
}

/// A two-handed weapon is in both slots, but the host's record may have it in only one.
void InventoryEquip::AddDefaultEquipment(CharacterDefaultEquipmentDesc equipment) {
    // A known weapon is copied over an unknown one. With left 0 and right 57, where only 57 is in
    // m_equipmentItems, both become 57. If both are known, nothing changes.
    if (!HasEquippedItem(equipment.LeftWeaponID)) equipment.LeftWeaponID = equipment.RightWeaponID;
    if (!HasEquippedItem(equipment.RightWeaponID)) equipment.RightWeaponID = equipment.LeftWeaponID;
    m_defaultEquipment.Add(equipment.CharacterID, equipment);
    m_defaultItemIds.AddRange(std::initializer_list{equipment.ChestID, equipment.HelmetID, equipment.LeftWeaponID});
    // A weapon in both slots is a single item, so its ID goes into the list once.
    if (equipment.RightWeaponID != equipment.LeftWeaponID) m_defaultItemIds.Add(equipment.RightWeaponID);
}

/// The hero wears the default item instead of a missing one.
void InventoryEquip::AddEquipment(CharacterEquipmentDesc equipment) {
    // An item counts as missing if it isn't in m_equipmentItems, even if it is in m_inventory.
    // Without a default record for the hero, the equipment is stored as it came.
    if (const auto* defaultEquipment = m_defaultEquipment.Find(equipment.CharacterID))
        for (const auto slot : base::EnumValues<CharacterSlotType>())
            if (!HasEquippedItem(equipment.GetSlotItemDBID(slot)))
                equipment.SetSlotItemDBID(slot, defaultEquipment->GetSlotItemDBID(slot));
    m_equipment.Add(equipment.CharacterID, equipment);
}

// These four refer to each other by ID, so they are cleared together. Otherwise a record could
// name an item that is gone.
void InventoryEquip::RemoveCharactersEquipmentItems() {
    m_equipmentItems.Clear();
    m_equipment.Clear();
    m_defaultEquipment.Clear();
    m_defaultItemIds.Clear();
}

// ---- Content

static bool Wears(const CharacterEquipmentDesc& equipment, int32_t itemID) {
    return equipment.GetEquipmentItemsIDs().Contains(itemID);
}

bool InventoryEquip::IsItemEquipped(int32_t dbid) const {
    return std::ranges::any_of(m_equipment, [dbid](const auto& worn) { return Wears(worn.Value, dbid); });
}

// Returns a reference into the map, which is valid only while the entry exists. Code that removes
// or moves the item has to copy the Ref first, as EquipItem and DestroyItem do.
const base::Ref<EquipmentItemDesc>& InventoryEquip::GetItem(int32_t itemID) const {
    if (const auto* item = m_equipmentItems.Find(itemID)) return *item;
    if (const auto* item = m_inventory.Find(itemID)) return *item;
    throw base::Exception("Item with id : " + base::ToText(itemID) + " not found.");
}
// An item that a hero wears and that isn't a default item is in neither place searched here, so
// the lookup fails. It has to be taken off before it can be equipped elsewhere.
const base::Ref<EquipmentItemDesc>& InventoryEquip::GetUnequippedOrDefaultItem(int32_t itemID) const {
    return IsDefaultItem(itemID) ? m_equipmentItems[itemID] : m_inventory[itemID];
}
const base::Ref<EquipmentItemDesc>& InventoryEquip::GetEquippedItem(int32_t characterID, CharacterSlotType slot) const {
    return m_equipmentItems[m_equipment[characterID].GetSlotItemDBID(slot)];
}
const base::Ref<EquipmentItemDesc>& InventoryEquip::GetDefaultItem(int32_t characterID, CharacterSlotType slot) const {
    return m_equipmentItems[m_defaultEquipment[characterID].GetSlotItemDBID(slot)];
}

const base::Ref<EquipmentItemDesc>& InventoryEquip::GetSwappedItem(const CharacterDesc& to, CharacterSlotType toSlot,
                                                                   const CharacterDesc& from,
                                                                   CharacterSlotType fromSlot) const {
    // If the first hero wears item 50 and the second wears a default item, the second gets 50 and
    // the first gets their own default item. The slot `toSlot` matters only in the default case.
    const base::Ref<EquipmentItemDesc>& item = GetEquippedItem(from.DBID, fromSlot);
    return IsDefaultItem(item->DBID) ? GetDefaultItem(to.DBID, toSlot) : item;
}

BXDictionary<int32_t, EquipmentItemDesc> InventoryEquip::GetCharacterItems(int32_t characterID) const {
    BXDictionary<int32_t, EquipmentItemDesc> items;
    BXList<int32_t> ids = m_equipment[characterID].GetEquipmentItemsIDs();
    ids.AddRange(m_defaultEquipment[characterID].GetEquipmentItemsIDs());
    // A default item that is worn comes up twice, hence Set. IDs without an item are skipped, and
    // the result holds copies of the records.
    for (const int32_t id : ids)
        if (const auto* item = m_equipmentItems.Find(id)) items.Set(id, **item);
    return items;
}

// Reads the slots and m_equipmentItems, so it gives the new value only after both have been
// changed.
void InventoryEquip::UpdateCharacterMetascore(CharacterDesc& character) const {
    character.Metascore =
        CharacterMetascoreCalculator(character, m_equipment[character.DBID], m_defaultEquipment[character.DBID],
                                     GetCharacterItems(character.DBID))
            .Metascore();
}

// ---- Space

int32_t InventoryEquip::AvailableSlots() const {
    // UnequippedItemsCount includes the reserved slots. With 50 slots, 49 items and 3 reserved
    // slots, 50 - 52 = -2 becomes 0.
    return std::max(0, Rules().EquipmentSlotsCount - UnequippedItemsCount());
}
void InventoryEquip::ReserveSlot() {
    // AddUnequippedItemToInventory lowers the counter under the same flag, so with reservation
    // switched off neither side touches it.
    if (EnableSlotReservation) m_reservedSlots++;
}

// ---- Checks

static bool CanWear(const CharacterDesc& character, const EquipmentItemDesc& item, CharacterSlotType slot) {
    const auto& balance = BalanceManager::Instance();
    return !character.IsTrial() && CanContainItem(slot, balance.AllRecipes[item.BalanceID]->ItemType) &&
           balance.CanEquipItem(item, character.CharacterType()) &&
           (!IsWeapon(slot) || balance.IsCharacterHasWeaponSlot(character.Type, slot));
}

bool InventoryEquip::CanEquipItem(const CharacterDesc& character, const EquipmentItemDesc& item,
                                  CharacterSlotType slot) const {
    // Own items are in m_equipmentItems, so HasUnequippedItem alone would refuse them. An item
    // that another hero wears, or another hero's default item, passes neither test.
    const bool isOwn = m_defaultEquipment[character.DBID].GetEquipmentItemsIDs().Contains(item.DBID) ||
                       m_equipment[character.DBID].GetEquipmentItemsIDs().Contains(item.DBID);
    return (isOwn || HasUnequippedItem(item.DBID)) && CanWear(character, item, slot);
}

bool InventoryEquip::CanSwapItems(const CharacterDesc& first, const CharacterDesc& second, CharacterSlotType firstSlot,
                                  CharacterSlotType secondSlot) const {
    // Tests one direction of the swap, and both have to pass. As each direction refuses a trial
    // hero as the receiver, a swap that involves one is refused whichever side they are on.
    const auto canGive = [this](const CharacterDesc& from, CharacterSlotType fromSlot, const CharacterDesc& to,
                                CharacterSlotType toSlot) {
        const EquipmentItemDesc& item = *GetEquippedItem(from.DBID, fromSlot);
        // Mirrors GetSwappedItem: a default item isn't handed over, so there is no need to ask
        // whether the other hero could wear it. What counts is that the receiver's own default
        // item exists.
        if (!IsDefaultItem(item.DBID)) return CanWear(to, item, toSlot);
        // The other hero gets their own default item.
        return !to.IsTrial() && HasEquippedItem(m_defaultEquipment[to.DBID].GetSlotItemDBID(toSlot));
    };
    return canGive(first, firstSlot, second, secondSlot) && canGive(second, secondSlot, first, firstSlot);
}

bool InventoryEquip::CanPutIntoLocket(const VillageGlyph& glyph) const {
    return glyph.ActivityType() == GlyphActivity::Active && !IsGlyphInLocket(glyph);
}

// ---- Changes

static void Move(const base::Ref<EquipmentItemDesc> item, InventoryEquip::Items& from, InventoryEquip::Items& to) {
    from.Remove(item->DBID);
    to.Add(item->DBID, item);
}

/// Heroes with only one weapon hold it with both hands, so it is in both slots.
void InventoryEquip::SetSlot(const CharacterDesc& character, CharacterSlotType slot, int32_t itemID) {
    CharacterEquipmentDesc& equipment = m_equipment[character.DBID];
    equipment.SetSlotItemDBID(slot, itemID);
    if (!IsWeapon(slot)) return;
    if (BalanceManager::Instance().GetCharacterBalance(character.Type)->WeaponsCount != WeaponCountType::One) return;
    // Setting the left slot to 57 also sets the right one to 57, so that a lookup by either slot
    // finds the same weapon.
    equipment.LeftWeaponID = equipment.RightWeaponID = itemID;
}

void InventoryEquip::EquipItem(CharacterDesc& character, const EquipmentItemDesc& item, CharacterSlotType slot,
                               bool needSave) {
    // Both Refs are copies and are resolved before anything moves, so they stay valid for the
    // events at the end.
    const base::Ref<EquipmentItemDesc> previous = GetEquippedItem(character.DBID, slot);
    // An item that is already worn isn't in m_inventory, so GetUnequippedOrDefaultItem would fail
    // for it unless it is a default item.
    const base::Ref<EquipmentItemDesc> next =
        item.DBID == previous->DBID ? previous : GetUnequippedOrDefaultItem(item.DBID);
    const bool isTakenOff = !IsDefaultItem(previous->DBID);
    // The old item has to leave first. If item 50 is equipped over itself, it goes to m_inventory
    // and comes back; in the reverse order it would end up in m_inventory while still in the slot.
    if (isTakenOff) Move(previous, m_equipmentItems, m_inventory);
    if (!IsDefaultItem(next->DBID)) Move(next, m_inventory, m_equipmentItems);
    SetSlot(character, slot, next->DBID);
    UpdateCharacterMetascore(character);
    EventItemEquipped.SafeInvoke(character, *next, needSave);
    if (isTakenOff) EventItemUnequipped.SafeInvoke(character, *previous, needSave);
}

void InventoryEquip::SwapItems(CharacterDesc& firstCharacter, CharacterDesc& secondCharacter,
                               CharacterSlotType firstSlot, CharacterSlotType secondSlot, bool needSave) {
    // Both items are found before either slot changes. With 50 and 60 worn, setting the first slot
    // to 60 too early would make the second lookup return 60 again, and 50 would be lost from both
    // heroes. Nothing moves between the maps, as both items were and remain in m_equipmentItems.
    const auto forFirst = GetSwappedItem(firstCharacter, firstSlot, secondCharacter, secondSlot);
    const auto forSecond = GetSwappedItem(secondCharacter, secondSlot, firstCharacter, firstSlot);
    SetSlot(firstCharacter, firstSlot, forFirst->DBID);
    SetSlot(secondCharacter, secondSlot, forSecond->DBID);
    // Both slots are already set when the first event is raised, but the second hero's metascore
    // is updated only before the second event.
    UpdateCharacterMetascore(firstCharacter);
    EventItemEquipped.SafeInvoke(firstCharacter, *forFirst, needSave);
    UpdateCharacterMetascore(secondCharacter);
    EventItemEquipped.SafeInvoke(secondCharacter, *forSecond, needSave);
}

void InventoryEquip::AddUnequippedItemToInventory(const EquipmentItemDesc& item, bool usesReservedSlot) {
    if (item.DBID < 1) throw base::Exception("New item must be serialized to Database first!");
    // Listeners get the stored copy, not the caller's object.
    const base::Ref<EquipmentItemDesc> added =
        m_inventory.Add(item.DBID, base::Make<EquipmentItemDesc>(DeepCopy(item)));
    // The item takes over the place that was held for it: 9 items and 1 reserved slot count as 10,
    // and so do 10 items and none reserved.
    if (EnableSlotReservation && usesReservedSlot) m_reservedSlots--;
    EventItemAdded.SafeInvoke(*added);
}

// Writes to the object it is given without looking it up, so it needs the stored item. A copy, for
// example from GetCharacterItems, would leave the inventory as it was.
void InventoryEquip::ChangeEquipmentQuality(EquipmentItemDesc& item, MaterialQuality newQuality) {
    item.MainMaterial = newQuality;
    EventItemChanged.SafeInvoke(item);
}

// CanDestroyItem has to hold, since a default item has no replacement. The copied Ref keeps the
// item alive for the event after its removal.
void InventoryEquip::DestroyItem(int32_t itemID) {
    const base::Ref<EquipmentItemDesc> item = GetItem(itemID);
    if (!m_inventory.Remove(itemID)) {
        // Remove found nothing, so the item is worn. The slot gets the default item first, so that
        // no record names an item that has been removed.
        EquipDefaultItem(itemID);
        m_equipmentItems.Remove(itemID);
    }
    EventItemDestroyed.SafeInvoke(*item);
}

void InventoryEquip::EquipDefaultItem(int32_t insteadOf) {
    for (auto& [character, equipment] : m_equipment) {
        if (!Wears(equipment, insteadOf)) continue;
        const CharacterSlotType slot = equipment.GetItemSlot(insteadOf);
        // Has to be worked out before the next line overwrites one hand. With 57 in both hands and
        // default weapon 12, the right hand becomes 12, and the left then follows.
        const bool isInBothHands = IsWeapon(slot) && equipment.RightWeaponID == equipment.LeftWeaponID;
        equipment.SetSlotItemDBID(slot, GetDefaultItem(character, slot)->DBID);
        if (isInBothHands) equipment.LeftWeaponID = equipment.RightWeaponID; // GetItemSlot prefers the right hand
        return;
    }
    throw base::InvalidOperationException("No hero wears the item " + base::ToText(insteadOf) + ".");
}

// Keeps the order of Init: items, then default equipment, then equipment. The list has to include
// the default items, or their IDs count as missing.
void InventoryEquip::AddCharacterItems(const CharacterDefaultEquipmentDesc& defaultEquipment,
                                       const CharacterEquipmentDesc& equipment,
                                       const BXList<base::Ref<EquipmentItemDesc>>& items) {
    AddCopies(items, m_equipmentItems);
    AddDefaultEquipment(defaultEquipment);
    AddEquipment(equipment);
}

// Worn items are removed for good and without events; an item that should be kept has to be taken
// off before. A default item that is worn is in both records, so its second removal finds nothing.
void InventoryEquip::DestroyCharacterEquipment(int32_t characterID) {
    const CharacterDefaultEquipmentDesc& defaultEquipment = m_defaultEquipment[characterID];
    for (const int32_t id : m_equipment[characterID].GetEquipmentItemsIDs()) m_equipmentItems.Remove(id);
    for (const int32_t id : defaultEquipment.GetEquipmentItemsIDs()) {
        m_equipmentItems.Remove(id);
        m_defaultItemIds.Remove(id);
    }
    m_equipment.Remove(characterID);
    // The reference defaultEquipment points into this map, so its entry goes last, after the loop
    // that reads it.
    m_defaultEquipment.Remove(characterID);
}

// ---- The locket

void InventoryEquip::SetLocketGlyph(int32_t index, const base::Ref<VillageGlyph>& glyph) {
    const auto previous = std::exchange(m_locketGlyphs[index], glyph);
    EventLocketGlyphChanged.SafeInvoke(index, previous, glyph);
}

// InventoryJunk makes a new object when a type returns after its last glyph was removed, so a
// reference kept from before would no longer follow the count. Slots are replaced in place and
// keep their positions; no event is raised.
void InventoryEquip::UpdateLocketGlyphs(const BXList<base::Ref<VillageGlyph>>& glyphs) {
    for (auto& slot : m_locketGlyphs) {
        if (!slot) continue;
        const auto* owned = glyphs.Find([&](const auto& glyph) { return glyph->BalanceID() == slot->BalanceID(); });
        slot = owned ? *owned : nullptr;
    }
}

bool InventoryEquip::IsGlyphInLocket(const VillageGlyph& glyph) const {
    return m_locketGlyphs.Exists([&](const auto& slot) { return slot && slot->BalanceID() == glyph.BalanceID(); });
}

// Needs the three entries that Init adds, since the list is empty before that.
LocketDesc InventoryEquip::GetLocketDesc() const {
    const auto typeIn = [this](size_t index) {
        const auto& slot = m_locketGlyphs[index];
        return slot ? slot->BalanceID() : NoEffect;
    };
    return {typeIn(0), typeIn(1), typeIn(2)};
}
