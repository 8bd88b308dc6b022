#pragma once

#include "screens/shared/prices/Prices.h"
#include "ui/kit/ItemView.h"
#include "ui/lists/ZRScrollList.h"
#include "ui/lists/ZRScrollListItem.h"

/// Something that a player buys once and then puts on, such as a ring. A store has a way to buy it, a list of his own
/// things the others.
struct Wearable {
    ItemLook Look;
    std::string Request; ///< what he still lacks for it, or nothing
    ResourceType Money{};
    int32_t Price = 0;
    bool IsOwned = false, IsWorn = false;
    std::function<void()> Buy, PutOn, TakeOff;
};

/// One in a list. Its buttons come when it is chosen.
class WearableItem final : public ZRScrollListItemOf<WearableItem> {
public:
    void OnInit() override;
    void Show(const Wearable& thing);
    void SetSelected(bool isSelected);
    RECORD(WearableItem)

private:
    using Button = engine::Handle<BX::Core::Engine::UILegacy::Control>;
    using Deed = std::function<void()> Wearable::*;
    void PerformClick() override;
    void Do(Deed action);
    bool IsMissing() const { return !m_thing.IsOwned && !m_thing.Request.empty(); }
    void Refresh();

    engine::Handle<ItemView> m_view;
    engine::Handle<ZRText> m_request;
    engine::Handle<PriceBehaviour> m_cost;
    engine::Handle<engine::SceneObject> m_worn, m_bought;
    Button m_buy, m_putOn, m_takeOff;

    Wearable m_thing;
    bool m_isSelected = false;
};

/// A store, or what he has, as half of a screen. In both halves together one thing is chosen. It is filled when the
/// panel has its widgets, and again whenever something has changed.
class WearablesList final : public UIBehaviourBase {
public:
    void OnInit() override;
    void Show(const std::vector<Wearable>& things);
    void ResetSelection() { Select(nullptr); }
    RECORD(WearablesList)

private:
    void Select(WearableItem* item);
    void OnItemClick(WearableItem& item);

    engine::Handle<ZRScrollList> m_scrollList;
    base::Ref<engine::SceneObject> m_itemPrototype;
    engine::Handle<engine::SceneObject> m_empty; // says that there is nothing; or none

    BXList<engine::Handle<WearableItem>> m_items;
    engine::Handle<WearableItem> m_lastSelected;
};
