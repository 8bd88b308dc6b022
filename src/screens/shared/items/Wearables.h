#pragma once

#include "screens/shared/DoubleClick.h"
#include "screens/shared/prices/Prices.h"
#include "ui/kit/ItemView.h"
#include "ui/lists/ZRScrollList.h"
#include "ui/lists/ZRScrollListItem.h"

/// Something that the player buys once and then equips, such as a ring. In a store, `Buy` is set; in the list of the
/// player's own items, the other actions are.
struct Wearable {
    ItemLook Look;
    std::string Requirement; ///< what the player needs before they can buy it, if anything
    ResourceType Money{};
    int32_t Price = 0;
    bool IsOwned = false, IsEquipped = false;
    std::function<void()> Buy, Equip, Unequip;
};

/// An item in a list. Its buttons are shown when it is selected.
class WearableItem final : public ZRScrollListItemOf<WearableItem> {
public:
    void OnInit() override;
    void Show(const Wearable& wearable);
    void SetSelected(bool isSelected);
    RECORD(WearableItem)

private:
    using Button = engine::Handle<BX::Core::Engine::UILegacy::Control>;
    using ItemAction = std::function<void()> Wearable::*;
    void PerformClick() override;
    void Perform(ItemAction action);
    bool IsRequirementMissing() const { return !m_wearable.IsOwned && !m_wearable.Requirement.empty(); }
    void Refresh();

    engine::Handle<ItemView> m_view;
    engine::Handle<ZRText> m_request;
    engine::Handle<PriceBehaviour> m_cost;
    engine::Handle<engine::SceneObject> m_worn, m_bought;
    Button m_buy, m_putOn, m_takeOff;

    Wearable m_wearable;
    bool m_isSelected = false;
    DoubleClick m_doubleClick;
};

/// A list in one half of the screen, with the items of a store or of the player. A click on an item clears the
/// selection in the other half. Filled when the panel's widgets are initialised, and again whenever something changes.
class WearablesList final : public UIBehaviourBase {
public:
    void OnInit() override;
    void Show(const std::vector<Wearable>& wearables);
    void ResetSelection() { Select(nullptr); }
    RECORD(WearablesList)

private:
    void Select(WearableItem* item);
    void OnItemClick(WearableItem& item);

    engine::Handle<ZRScrollList> m_scrollList;
    base::Ref<engine::SceneObject> m_itemPrototype;
    engine::Handle<engine::SceneObject> m_empty; // shown if the list is empty; optional

    BXList<engine::Handle<WearableItem>> m_items;
    engine::Handle<WearableItem> m_lastSelected; // the selected item, or null
};
