/*
 * Shows wearables in a list and runs the action that fits the selected one. WearablesList creates
 * or updates the items and keeps at most one selected; each WearableItem holds a copy of its data
 * and derives its labels and buttons from that copy and the selection in Refresh. Clicks go the
 * other way, from a button or a repeated click through Perform to the callbacks in the Wearable.
 */
#include "screens/shared/items/Wearables.h"

#include "base/Describe.h"
#include "screens/shared/subpanels/VillageBuildingSubpanel.h"

DESCRIBE(WearableItem, Base<ZRScrollListItem>, m_view, m_request, m_cost, m_worn, m_bought, m_buy, m_putOn, m_takeOff)
DESCRIBE(WearablesList, Base<UIBehaviourBase>, m_scrollList, m_itemPrototype, m_empty)

// ---- Item

void WearableItem::OnInit() {
    ZRScrollListItemOf::OnInit();
    const auto subscribe = [this](const Button& button, ItemAction action) {
        m_subscriptions.Add(button->EventClick, [this, action] { Perform(action); });
    };
    // The member is named here but read at the click, so a button runs the callback from the
    // latest Show.
    subscribe(m_buy, &Wearable::Buy);
    subscribe(m_putOn, &Wearable::Equip);
    subscribe(m_takeOff, &Wearable::Unequip);
}

/// The buttons to put the item on and take it off are in the same place, so a double click mustn't press both.
void WearableItem::Perform(ItemAction action) {
    if (!m_doubleClick.TryBegin()) return;
    const auto callback = m_wearable.*action; // a copy, because the action changes the item
    callback();
}

/// A second click buys or equips the item. Only the button takes it off.
void WearableItem::PerformClick() {
    // The visible buttons decide what a click does. They appear only on a selected item, so the
    // first click falls through to the base class.
    if (m_buy->GetObject().IsActive()) return Perform(&Wearable::Buy);
    if (m_putOn->GetObject().IsActive()) return Perform(&Wearable::Equip);
    ZRScrollListItemOf::PerformClick();
}

void WearableItem::Show(const Wearable& wearable) {
    m_wearable = wearable;
    // Changed after the copy is made and before it is shown, so the caller's data keeps its own
    // mark.
    if (IsRequirementMissing()) m_wearable.Look.Mark = ItemMark::Locked; // the item stays in colour, as a preview
    m_view->Show(m_wearable.Look);
    m_request->SetText(wearable.Requirement);
    m_cost->SetInfo(wearable.Price, wearable.Money, /*useEnoughResourceColor*/ true);
    Refresh();
}

void WearableItem::SetSelected(bool isSelected) {
    m_isSelected = isSelected;
    Refresh();
}

void WearableItem::Refresh() {
    // An item with `Buy` set shows its price if it is neither owned nor locked. Once owned, it
    // shows the bought mark instead.
    const bool isForSale = m_wearable.Buy && !m_wearable.IsOwned && !IsRequirementMissing();
    m_view->SetState(m_isSelected ? ItemState::Chosen : ItemState::Usual);
    m_request->GetObject().SetActive(IsRequirementMissing());
    m_cost->GetObject().SetActive(isForSale);
    m_bought->SetActive(m_wearable.Buy && m_wearable.IsOwned);
    // The worn mark gives way to the button for taking the item off, which is shown in exactly the
    // case excluded here.
    m_worn->SetActive(!m_wearable.Buy && m_wearable.IsEquipped && !(m_isSelected && m_wearable.Unequip));
    m_buy->GetObject().SetActive(m_isSelected && isForSale);
    m_putOn->GetObject().SetActive(m_isSelected && m_wearable.Equip && !m_wearable.IsEquipped);
    m_takeOff->GetObject().SetActive(m_isSelected && m_wearable.Unequip && m_wearable.IsEquipped);
}

// ---- List

void WearablesList::OnInit() {
    const auto half = engine::As<VillageBuildingSubpanel>(Panel());
    // Clears the selection when the gamepad leaves this half.
    if (const auto start = half ? half->StartGamepad() : nullptr)
        m_subscriptions.Add(start->EventSelectionStateChanged, [this](const Selectable&, SelectionState state) {
            if (state == SelectionState::Idle) ResetSelection();
        });
}

void WearablesList::Show(const std::vector<Wearable>& wearables) {
    if (m_empty) m_empty->SetActive(wearables.empty());
    // With an unchanged number of items, the widgets are updated in place and the selection stays
    // at the same position, even if another wearable is there now.
    if (m_items.size() != wearables.size()) {
        // Must run while the old items still exist, since it deselects the last one.
        ResetSelection();
        m_items.Clear();
        m_scrollList->Clear();
        m_scrollList->AddItems<WearableItem>(*m_itemPrototype, int32_t(wearables.size()),
                                             [this, wearables](WearableItem& item) {
                                                 item.EventOnClick += Method<&WearablesList::OnItemClick>(this);
                                                 // The size of m_items is the index of the item being
                                                 // created: 0 for the first, 1 for the second. It has
                                                 // to be read before the Add below.
                                                 item.Show(wearables[m_items.size()]);
                                                 m_items.Add(item);
                                             });
        return;
    }
    for (size_t i = 0; i < wearables.size(); ++i) m_items[i]->Show(wearables[i]);
}

void WearablesList::Select(WearableItem* item) {
    if (m_lastSelected) m_lastSelected->SetSelected(false);
    m_lastSelected = item;
    // Selecting the same item again turns it off and on, so it ends up selected.
    if (item) item->SetSelected(true);
}

void WearablesList::OnItemClick(WearableItem& item) {
    Select(&item);
    const auto half = engine::As<Subpanel>(Panel());
    // Only the other half is cleared; this half keeps the item selected above.
    if (half && half->OtherSubpanel()) half->OtherSubpanel()->ResetSelection();
}
