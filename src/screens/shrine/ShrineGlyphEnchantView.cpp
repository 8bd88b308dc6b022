/*
 * Lets the player pick an item of equipment and then one of its glyph slots. The selection view
 * owns the selected item: SelectItem stores it and raises an event, and the tab's Refresh then
 * shows either the item's slots or the list. Slot clicks travel from the slot through the info
 * view and the tab to outside listeners. Inventory events rebuild the list and drop a selection
 * whose item is no longer in it.
 */
#include "screens/shrine/ShrineGlyphEnchantView.h"

#include "app/assets/AssetPathProvider.h"
#include "app/texts/TextProvider.h"
#include "base/Describe.h"
#include "client/village/PlayersVillage.h"
#include "client/village/VillageControllerClient.h"
#include "screens/shared/ListRows.h"
#include "screens/shared/items/CharacterComparer.h"
#include "ui/touch/Control.h"
#include "village/heroes/Arsenal.h"
#include "village/items/InventoryEquip.h"

namespace ZR_Client::UI::Village {

DESCRIBE(ShrineEnchantEquipmentScrollItem, Base<ZRScrollListItem>, m_view, _characterIcon)
DESCRIBE(ShrineEnchantEquipmentSelectionView, Base<UIBehaviourBase>, m_list, m_emptyDummy, _scrollItemPrototype)
DESCRIBE(ShrineEnchantEquipmentSlot, Base<UIBehaviourBase>, _index, m_view)
DESCRIBE(ShrineEnchantEquipmentInfoView, Base<UIBehaviourBase>, _equipmentItem, _enchantSlots)
DESCRIBE(ShrineGlyphEnchantView, Base<UIBehaviourBase>, _enchantEquipmentSelectionView, _enchantEquipmentInfoView,
         _enchantConfirmationView, OPERATION(OnEquipmentInfoBackButtonClicked))

static InventoryEquip& AllItems() { return *::Village().InventoryEquip; }

// ---- Item

static const ZR_Core::CharacterDesc* FindWearer(int32_t itemID) {
    // Searches the equipment of one character after another and stops at the first that holds the
    // item. An item nobody wears gives null, which callers must expect.
    for (const auto& [id, equipment] : AllItems().Equipment())
        if (equipment.GetEquipmentItemsIDs().Contains(itemID)) return ::Village().Arsenal().Characters()[id].Get();
    return nullptr;
}

void ShrineEnchantEquipmentScrollItem::SetData(const Item& item) {
    m_item = item;
    // The item is dereferenced here, so it must not be null.
    EquipmentLook look = EquipmentLook::Of(*item);
    const auto* const wearer = FindWearer(item->DBID);
    // Switched both ways, because the info view reuses a single instance for one selected item
    // after another, and the icon of an earlier wearer must not remain.
    _characterIcon->GetObject().SetActive(wearer != nullptr);
    if (wearer) {
        look.Note = TextProvider::GetCharacterName(*wearer);
        SetSprite(_characterIcon, AssetPathProvider::CharacterIcon(wearer->CharacterType()));
    }
    m_view->Show(look);
}

// ---- Inventory

void ShrineEnchantEquipmentSelectionView::OnInit() {
    // Accepts whatever arguments an event passes, so that one handler serves all four inventory
    // events.
    const auto update = [this](auto&&...) { UpdateScrollRect(); };
    m_subscriptions.Add(AllItems().EventItemEquipped, update);
    m_subscriptions.Add(AllItems().EventItemUnequipped, update);
    m_subscriptions.Add(AllItems().EventItemAdded, update);
    m_subscriptions.Add(AllItems().EventItemDestroyed, update);
    // Rows get their click handler when the list adds them. The handler reads Data() at the time
    // of the click, so it selects the item that the row shows then, even if SetData has been
    // called again.
    m_subscriptions.Add(m_list->EventItemAdded, [this](ZRScrollList&, UIScrollListItem& row) {
        dynamic_cast<ShrineEnchantEquipmentScrollItem&>(row).EventOnClick +=
            [this](auto& item) { SelectItem(item.Data()); };
    });
}

BXList<ShrineEnchantEquipmentSelectionView::Item> ShrineEnchantEquipmentSelectionView::Items() {
    BXList<Item> items = AllItems().Inventory().Values();
    // Sorts the heroes within one group only. The two calls below therefore list the items of all
    // Drakkar characters before those of the raid characters, and heroes that compare equal keep
    // their order.
    const auto addEquipment = [&](const Arsenal::Heroes& heroes) {
        auto sorted = heroes.Values();
        std::ranges::stable_sort(sorted, CharacterComparer());
        for (const auto& hero : sorted) {
            const auto& equipment = AllItems().GetCharacterEquipment(hero->DBID);
            // The IDs are checked with HasEquippedItem before GetItem is called, and default items
            // are left out. For example, the IDs 11, 12, 40 and 40 add three items: the second 40
            // is already in the list.
            for (const int32_t id :
                 {equipment.ChestID, equipment.HelmetID, equipment.LeftWeaponID, equipment.RightWeaponID})
                if (AllItems().HasEquippedItem(id) && !AllItems().IsDefaultItem(id) &&
                    !items.Contains(AllItems().GetItem(id))) // a two-handed weapon is in both slots
                    items.Add(AllItems().GetItem(id));
        }
    };
    addEquipment(::Village().Arsenal().DrakkarCharacters());
    addEquipment(::Village().Arsenal().RaidCharacters());
    return items;
}

void ShrineEnchantEquipmentSelectionView::UpdateScrollRect() {
    const BXList<Item> items = Items();
    ShowRows<ShrineEnchantEquipmentScrollItem>(*m_list, *_scrollItemPrototype, items.Count(),
                                               [=](auto& row, int32_t i) { row.SetData(items[i]); });
    m_emptyDummy->SetActive(items.empty());
    // Compares IDs and dereferences the selection, so it may only run while something is selected.
    // The condition below tests that first.
    const auto isSelected = [this](const Item& item) { return item->DBID == m_selectedItem->DBID; };
    // Clearing the selection makes the tab call Refresh, which calls this method again. By then
    // m_selectedItem is null, so the nested call doesn't get here and the recursion ends.
    if (m_selectedItem && !items.Exists(isSelected)) SelectItem(nullptr);
}

void ShrineEnchantEquipmentSelectionView::SelectItem(const Item& item) {
    // Must be stored before the event is raised, since the tab's handler reads SelectedItem()
    // instead of relying on its argument alone. Null clears the selection and brings back the
    // list.
    m_selectedItem = item;
    EventItemSelected.SafeInvoke(m_selectedItem);
}

// ---- Glyph slot

void ShrineEnchantEquipmentSlot::OnInit() {
    m_subscriptions.Add(Control()->EventClick, [this] { EventSelected.SafeInvoke(*this); });
}

void ShrineEnchantEquipmentSlot::SetItem(const Item& item) {
    // Has to come first: IsSlotActive and IsSlotEnchanted read m_item. With _index 2 and an item
    // with two glyph slots, 2 < 2 is false and the slot is hidden. A null item hides it too.
    m_item = item;
    GetObject().SetActive(IsSlotActive());
    if (!IsSlotActive()) return;
    // Removes a highlight that was set for the previous item.
    CancelHighlight();
    if (!IsSlotEnchanted()) return m_view->ShowEmpty();
    // The index is valid here, because IsSlotEnchanted is only true if the item has this slot.
    const ZR_Core::GlyphSlot& glyph = *item->GlyphSlots[_index];
    m_view->Show(glyph.GlyphType,
                 {.Note = TextProvider::GetGlyphLevelDescription(glyph.GlyphType, glyph.Level), .Rank = glyph.Level});
    // Requested on every SetItem, so an update after an enchantment does it for all filled slots,
    // not just the changed one.
    m_view->PlayEffect(glyph.GlyphType);
}

void ShrineEnchantEquipmentSlot::Highlight() const {
    m_view->SetState(!IsSlotActive() ? ItemState::Usual : IsSlotEnchanted() ? ItemState::Fits : ItemState::Chosen);
}

// ---- Selected item

void ShrineEnchantEquipmentInfoView::OnInit() {
    for (const auto& slot : _enchantSlots)
        m_subscriptions.Add(slot->EventSelected,
                            [this](auto& selected) { EventEnchantmentSlotSelected.SafeInvoke(selected); });
}

// Needs an item, unlike the slots, which accept null: the scroll item dereferences it. Refresh
// calls this only for an item that exists.
void ShrineEnchantEquipmentInfoView::SetItem(const Item& item) {
    _equipmentItem->SetData(item);
    for (const auto& slot : _enchantSlots) slot->SetItem(item);
}

// ---- Tab

void ShrineGlyphEnchantView::OnInit() {
    m_subscriptions.Add(_enchantEquipmentSelectionView->EventItemSelected,
                        Method<&ShrineGlyphEnchantView::OnItemSelected>(this));
    m_subscriptions.Add(_enchantEquipmentInfoView->EventEnchantmentSlotSelected, [this](auto& slot) {
        if (!m_doubleClick.IsExpected()) EventEnchantmentSlotSelected.SafeInvoke(slot);
    });
}

void ShrineGlyphEnchantView::Refresh() {
    const Item& item = _enchantEquipmentSelectionView->SelectedItem();
    // A selected item may have been destroyed in the meantime, so its ID is looked up again. If it
    // is gone, the list is shown, and UpdateScrollRect clears the selection.
    const bool isShown = item && AllItems().HasItem(item->DBID);
    _enchantConfirmationView->Hide();
    _enchantEquipmentInfoView->GetObject().SetActive(isShown);
    _enchantEquipmentSelectionView->GetObject().SetActive(!isShown);
    // Fills only the part that has just been made visible.
    isShown ? ShowGlyphs() : _enchantEquipmentSelectionView->UpdateScrollRect();
}

void ShrineGlyphEnchantView::ShowGlyphs() const {
    _enchantEquipmentInfoView->SetItem(_enchantEquipmentSelectionView->SelectedItem());
}

/// The item's slots replace the list. Clicks on them are ignored for a moment, since the second click of a double click
/// would use up a glyph.
void ShrineGlyphEnchantView::OnItemSelected(const Item& item) {
    // Started before Refresh makes the slots clickable, so that there is no gap in which the
    // second click could get through.
    m_doubleClick.Begin();
    Refresh();
    // An item whose enchantment was begun earlier goes straight on to the choice of an option.
    // Item is null after the back button, hence the first check.
    if (item && item->EnchantInfo->HasEnchantStarted()) EventResumeEnchantment.SafeInvoke(item);
}

}
