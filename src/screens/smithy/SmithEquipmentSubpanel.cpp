/*
 * Fills a scroll list with the inventory, one item per row, and refreshes it on inventory events.
 * It has two kinds of selection. The first-selected row, kept in m_selectedRow, decides the
 * buttons and is reported to the neighbouring panel; second-selected rows mark the items that fit
 * a character or slot. Items can move between rows, so ChangeItems remembers selections by item
 * and looks the rows up again. A drag starts in a row and ends in the neighbour's EquipItem. The
 * counter of used slots listens to the inventory separately.
 */
#include "screens/smithy/SmithEquipmentSubpanel.h"

#include "app/texts/TextProvider.h"
#include "base/Describe.h"
#include "client/connection/OnlineVillage.h"
#include "client/village/PlayersVillage.h"
#include "client/village/VillageControllerClient.h"
#include "client/village/actions/CraftActions.h"
#include "game/balance/BalanceManager.h"
#include "ui/boards/UIMessageBoard.h"
#include "ui/devices/CursorController.h"
#include "ui/navigation/GamepadSubpanelBehaviour.h"
#include "village/items/InventoryEquip.h"

namespace ZR_Client::UI::Village {

DESCRIBE(EquipmentScrollItem, Base<ZRScrollListItem>, m_view, m_emptyDummy, m_dragSettings)
DESCRIBE(SmithEquipmentSubpanel, Base<VillageBuildingSubpanel>, m_scrollList, _itemPrototype, m_smithyEquipButton,
         m_arsenalForgeButton, m_wayButtons, m_buttons, m_infoButtonObject, m_destroyButton, m_equipButtons,
         OPERATION(OnInfoClick), OPERATION(OnDestroyItemButtonClick), OPERATION(OnToSmithyClick))
DESCRIBE(EquipmentSlotsInfo, Base<UIBehaviourBase>, m_counter)

static InventoryEquip& Items() { return *::Village().InventoryEquip; }
static bool UsesGamepadOrKeys() { return CursorController::Instance().IsNavigating(); }

// ---- Row

void EquipmentScrollItem::OnInit() {
    EquipmentScrollItemBase::OnInit();
    // Rows call back into the list for dragging and equipping, so they work only inside a
    // SmithEquipmentSubpanel; in another panel this reference cast throws.
    m_list = dynamic_cast<SmithEquipmentSubpanel&>(*Panel());
}

void EquipmentScrollItem::SetDesc(const Equipment& item) {
    EquipmentScrollItemBase::SetDesc(item);
    // A null item stands for a free slot: the row stays in the list and shows its empty picture.
    m_emptyDummy->SetActive(!item);
}

void EquipmentScrollItem::OnDown() {
    EquipmentScrollItemBase::OnDown();
    // Empty rows can't be dragged, nor can any row while the neighbour has no character to receive
    // the item.
    if (m_equipment && m_list->IsCanDrag()) StartDrag();
}

void EquipmentScrollItem::OnDragStarted() {
    // Dragging an unselected row selects it as a click would, so the neighbour learns which item
    // is coming. The test avoids a second click on a row that is selected already.
    if (!IsFirstSelected()) PerformClick();
}

ReplaceState EquipmentScrollItem::GetReplaceState(const engine::Handle<IReplaceableTarget>& target) const {
    return IsVisible(Panel()->State()) ? Draggable::GetReplaceState(target) : ReplaceState::CanNotBePlaced;
}

void EquipmentScrollItem::ReplaceTo(const engine::Handle<IReplaceableTarget>& target) {
    const Equipment item = m_equipment; // a copy, because equipping the item changes this row
    if (target && item) m_list->EquipItem(*item, target);
}

// ---- List

void SmithEquipmentSubpanel::OnInit() { AddRows(Balance().GeneralSettings->EquipmentSlotsCount); }

void SmithEquipmentSubpanel::AddRows(int32_t count) {
    // RefreshScrollList passes the difference between items and rows, which is usually zero or
    // negative. With 30 rows and 12 items it is -18, and nothing is added. Rows are never removed
    // here, only emptied.
    if (count <= 0) return;
    m_scrollList->AddItems<EquipmentScrollItem>(*_itemPrototype, count, [this](EquipmentScrollItem& row) {
        row.SetDesc(nullptr);
        row.EventOnClick += Method<&SmithEquipmentSubpanel::OnItemClicked>(this);
        m_items.Add(row);
    });
}

void SmithEquipmentSubpanel::Show() {
    using Self = SmithEquipmentSubpanel;
    VillageBuildingSubpanel::Show();
    const auto building = Building();
    // Building() may be null, and then both buttons are hidden.
    const auto isIn = [&](VillageBuildingType type) { return building && building->BuildingType() == type; };
    m_smithyEquipButton->SetActive(isIn(VillageBuildingType::Smithy) || isIn(VillageBuildingType::Knorr));
    m_arsenalForgeButton->SetActive(isIn(VillageBuildingType::GreatHall));
    // Must precede RefreshScrollList, which would otherwise select whatever item now lies in the
    // old row.
    m_selectedRow = nullptr;
    m_shownSubscriptions.Add(Items().EventItemEquipped, Method<&Self::OnEquipmentChanged>(this));
    m_shownSubscriptions.Add(Items().EventItemUnequipped, Method<&Self::OnEquipmentChanged>(this));
    m_shownSubscriptions.Add(Items().EventItemAdded, Method<&Self::OnItemAdded>(this));
    m_shownSubscriptions.Add(Items().EventItemDestroyed, Method<&Self::OnItemDestroyed>(this));
    m_shownSubscriptions.Add(Items().EventItemChanged, Method<&Self::OnItemChanged>(this));
    RefreshScrollList();
    ScrollToNewest();
    ShowButtons();
}

void SmithEquipmentSubpanel::ScrollToNewest() const {
    // RefreshScrollList puts the items into the rows in inventory order, so the last item is in
    // row count - 1: with 12 items, row 11. An empty inventory has no such row, and the list isn't
    // scrolled.
    const int32_t count = Items().Inventory().Count();
    if (count > 0)
        m_scrollList->SetScrollItemToTag(count - 1, /*isSmooth*/ false, /*isBorderChecked*/ true, ItemAnchor::Bottom);
}

void SmithEquipmentSubpanel::Hide() {
    m_shownSubscriptions.Clear();
    // Done while the neighbour can still be told that nothing is selected any more.
    ItemUnselected();
    VillageBuildingSubpanel::Hide();
}

/// Adds rows if necessary, because cancelling a reforging returns the item even to a full inventory.
void SmithEquipmentSubpanel::RefreshScrollList() {
    const auto& inventory = Items().Inventory();
    // Has to run before the loop, which indexes m_items without checking the range. With 31 items
    // and 30 rows, one row is added, and the last item goes to index 30.
    AddRows(inventory.Count() - m_items.Count());
    int32_t row = 0;
    for (const auto& [id, item] : inventory) m_items[row++]->SetDesc(item);
    for (; row < m_items.Count(); ++row) m_items[row]->SetDesc(nullptr);
    // Repeats the selection because the selected row may now hold a different item or none, and
    // the buttons and the neighbour depend on that item.
    if (m_selectedRow) SelectItem();
}

void SmithEquipmentSubpanel::OnItemChanged(ZR_Core::EquipmentItemDesc& item) {
    // An item that has no row in this list is ignored.
    if (const Row row = FindRow(base::Ref(&item))) row->UpdateAllInfo();
}

/// Called after an item was added or destroyed. Restores the selection and the marks of MarkFitting, because the items
/// may have moved to other rows.
void SmithEquipmentSubpanel::ChangeItems(bool resetsNeighbour) {
    // Both kinds of selection are saved as items before the rows are refilled; afterwards the same
    // row may hold another item.
    const Equipment chosen = GetChosenItem();
    BXList<Equipment> markedItems;
    for (const Row& row : m_items)
        if (row->IsSecondSelected()) markedItems.Add(row->Item());
    // Also clears m_selectedRow, so RefreshScrollList doesn't select the old row with its new
    // content.
    ResetSelection(/*onlySecond*/ false);
    RefreshScrollList();
    if (const auto neighbour = Neighbour<IEquipmentItemPanel>(); neighbour && resetsNeighbour)
        neighbour->ResetSecondSelection();
    if (chosen) {
        // The click restores everything that belongs to a selection, including the buttons and the
        // neighbour. If the chosen item was the one destroyed, no row is found and nothing stays
        // selected. The marks aren't restored in this branch, since SelectItem resets every row
        // anyway.
        if (const Row row = FindRow(chosen)) row->PerformClick();
        return;
    }
    for (const Equipment& item : markedItems)
        if (const Row row = FindRow(item)) row->SetSecondSelected();
}

SmithEquipmentSubpanel::Row SmithEquipmentSubpanel::FindRow(const Equipment& item) const {
    // Callers pass a real item: null would match the first empty row.
    const Row* const row = m_items.Find([&](const Row& one) { return one->Item() == item; });
    return row ? *row : nullptr;
}

// ---- Selection

void SmithEquipmentSubpanel::OnItemClicked(EquipmentScrollItem& row) {
    // Runs even if the same row is clicked again, so the old selection is fully undone before the
    // new one is set.
    ItemUnselected();
    m_selectedRow = row;
    SelectItem();
    if (const auto& other = OtherSubpanel()) other->ResetSelection();
    MoveGamepadTo(*m_buttons); // so that the player needn't go through the long list
}

void SmithEquipmentSubpanel::MoveGamepadTo(const engine::SceneObject& part) const {
    if (IsGamepadSelected()) GetObject().Get<GamepadSubpanelBehaviour>()->SelectIn(part);
}

void SmithEquipmentSubpanel::ItemUnselected() {
    // The field is cleared before the neighbour is notified, so ShowButtons already sees that no
    // row is selected. If nothing was selected, the neighbour isn't bothered.
    const Row previousRow = std::exchange(m_selectedRow, nullptr);
    if (!previousRow) return;
    previousRow->ResetSelection();
    NotifyNeighbour();
    ReplaceController::Instance().SetObject(nullptr);
}

void SmithEquipmentSubpanel::SelectItem() {
    // An empty row can be selected too, but it isn't offered as an object to place.
    if (GetChosenItem()) ReplaceController::Instance().SetObject(m_selectedRow);
    // Resets all rows, which also removes the marks of MarkFitting: a selected row and marked rows
    // don't appear together.
    for (const Row& row : m_items) row->ResetSelection();
    m_selectedRow->SetFirstSelected();
    NotifyNeighbour();
}

void SmithEquipmentSubpanel::NotifyNeighbour() {
    ShowButtons();
    if (const auto neighbour = Neighbour<IEquipmentItemPanel>()) neighbour->OnSelectedItemChanged(GetChosenItem());
}

void SmithEquipmentSubpanel::ShowButtons() {
    const Equipment item = GetChosenItem();
    if (!item && m_selectedRow) MoveGamepadTo(m_selectedRow->GetObject()); // the item's buttons are hidden
    m_infoButtonObject->SetActive(bool(item));
    m_destroyButton->SetActive(bool(item));
    // With the mouse, null is passed in place of the item, so the equip buttons are meant for the
    // gamepad and keys; mouse users drag the row.
    const bool canWear =
        m_equipButtons->Show(UsesGamepadOrKeys() ? item : nullptr, Neighbour<IArsenalCharacterSubpanel>());
    m_wayButtons->SetActive(!canWear); // there isn't enough space for all buttons
}

// With onlySecond, just the marks disappear, while the selected row, the buttons and the neighbour
// stay as they are. Otherwise everything is cleared and the neighbour is told.
void SmithEquipmentSubpanel::ResetSelection(bool onlySecond) {
    for (const Row& row : m_items)
        if (!onlySecond || row->IsSecondSelected()) row->ResetSelection();
    if (onlySecond) return;
    // Needs m_selectedRow, so it comes before the field is cleared.
    if (m_selectedRow) MoveGamepadTo(m_selectedRow->GetObject()); // the item's buttons are hidden
    m_selectedRow = nullptr;
    ReplaceController::Instance().SetObject(nullptr);
    NotifyNeighbour();
}

// ---- Characters in the other half of the screen

void SmithEquipmentSubpanel::OnOtherSubpanelShown(Subpanel& other) {
    VillageBuildingSubpanel::OnOtherSubpanelShown(other);
    // The marks referred to the previous neighbour. The player's own selection is kept and
    // reported to the new one, which hasn't heard of it yet.
    ResetSelection(/*onlySecond*/ true);
    if (m_selectedRow) NotifyNeighbour();
}

void SmithEquipmentSubpanel::MarkFitting(const std::function<bool(const ZR_Core::EquipmentItemDesc&)>& fits) {
    if (!Neighbour<IEquipmentItemPanel>()) return;
    // Clears the field directly and not through ItemUnselected, so the neighbour gets no
    // OnSelectedItemChanged.
    m_selectedRow = nullptr;
    ShowButtons();
    for (const Row& row : m_items) {
        row->ResetSelection();
        if (row->Item() && fits(*row->Item())) row->SetSecondSelected();
    }
}

void SmithEquipmentSubpanel::SlotSelected(CharacterViewType hero, CharacterSlotType slot) {
    MarkFitting([=](const ZR_Core::EquipmentItemDesc& item) {
        // Both conditions are needed: the character must be able to use the item, and the slot
        // must take its type, which is looked up in the item's recipe.
        return Balance().CanEquipItem(item, ToCharacterType(hero)) &&
               CanContainItem(slot, Balance().AllRecipes[item.BalanceID]->ItemType);
    });
}

/// Opens the smithy with the recipes for the character in the other half of the screen.
void SmithEquipmentSubpanel::OnToSmithyClick() {
    const auto hero = Neighbour<IArsenalCharacterSubpanel>();
    // Read now and captured by value, so the callback doesn't depend on this panel or its
    // neighbour. Without a character the type stays empty, and the smithy opens without a change
    // of character type.
    const auto type = hero ? std::optional(ToCharacterViewType(hero->CharacterInfo().CharacterType())) : std::nullopt;
    VillageSubpanels::OpenIn(VillageBuildingType::Smithy, [type](VillageSubpanels& subpanels) {
        if (type)
            subpanels.GetPanel<ISmithSchemesSubpanel>(SubpanelType::SmithSchemes, PanelSide::Right)
                .SetCharacterType(*type);
        subpanels.ShowStartSmith();
    });
}

void SmithEquipmentSubpanel::CharacterSelected(const ZR_Core::CharacterDesc* hero) {
    MarkFitting([=](const ZR_Core::EquipmentItemDesc& item) {
        // A null hero fits no item, so the call removes all marks.
        return hero && Balance().CanEquipItem(item, ToCharacterType(hero->Type));
    });
}

bool SmithEquipmentSubpanel::IsCanDrag() const {
    if (const auto hero = Neighbour<IArsenalCharacterSubpanel>())
        return HasAnyFlag(hero->OpenSource(), OpenSourceType::Arsenal);
    return bool(Neighbour<IArsenalCharactersSubpanel>());
}

void SmithEquipmentSubpanel::EquipItem(const ZR_Core::EquipmentItemDesc& item,
                                       const engine::Handle<IReplaceableTarget>& target) {
    // The neighbour does the equipping; if it can't equip, the drop has no effect.
    if (const auto heroes = Neighbour<ICanEquipPanel>()) heroes->EquipItem(item, target);
}

// ---- Buttons

void SmithEquipmentSubpanel::OnInfoClick() {
    if (const Equipment item = GetChosenItem()) Container()->ShowEquipmentInfo({.Item = item}, PanelSide());
}

void SmithEquipmentSubpanel::OnDestroyItemButtonClick() {
    const Equipment item = GetChosenItem();
    if (!item) return;
    // Captures the ID and not the row, which may hold another item by the time the player answers.
    // The list itself is updated by EventItemDestroyed.
    const auto destroy = [id = item->DBID] {
        UIMessageBoard::Instance().HidePanel();
        PlayerActions::DestroyItem(id);
    };
    UIMessageBoard::Instance().ShowMessage(
        UIMessageBoardType::DestroyEquipmentItem,
        {.FirstButtonCallback = destroy, .Args = {TextProvider::GetEquipmentItem(*item)}});
}

// ---- Used slots

void EquipmentSlotsInfo::OnAppearStart() {
    using Self = EquipmentSlotsInfo;
    // Equipping and unequipping count as well, because the counter shows unequipped items only.
    m_shownSubscriptions.Add(Items().EventItemEquipped, Method<&Self::OnEquipmentChanged>(this));
    m_shownSubscriptions.Add(Items().EventItemUnequipped, Method<&Self::OnEquipmentChanged>(this));
    m_shownSubscriptions.Add(Items().EventItemAdded, Method<&Self::OnItemsChanged>(this));
    m_shownSubscriptions.Add(Items().EventItemDestroyed, Method<&Self::OnItemsChanged>(this));
    Refresh();
}

void EquipmentSlotsInfo::Refresh() {
    // The first argument is the number of unequipped items, the second the regular number of
    // slots: 12 and 30, for example. The first isn't capped here, so it can exceed the second.
    m_counter->SetText(StringExt::SetMessageArgs(StringExt::Translate("lbl_slots_count"),
                                                 Items().UnequippedItemsCount(),
                                                 Balance().GeneralSettings->EquipmentSlotsCount));
}

}
