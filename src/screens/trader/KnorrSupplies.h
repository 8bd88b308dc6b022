#pragma once

#include "screens/shared/Timers.h"
#include "screens/shared/halves/Halves.h"
#include "screens/shared/items/CardItem.h"
#include "screens/shared/items/Wearables.h"
#include "ui/toggles/UITabBehaviour.h"

/// The player's cards, each kind once, or all that there are.
class KnorrCardsBehaviour final : public UIBehaviourBase {
public:
    void OnInit() override;
    /// Once the panel has its widgets.
    void FillScrollLists();
    RECORD(KnorrCardsBehaviour)

private:
    engine::Handle<UITabGroupBehaviour> m_filter; // his own first
    engine::Handle<ZRScrollList> m_scrollList;
    base::Ref<engine::SceneObject> m_itemPrototype;
};

/// What the player has of the goods whose store is in the other half.
class KnorrSuppliesSubpanel final : public VillageBuildingSubpanel, public IKnorrSuppliesSubpanel, public ICardPanel {
public:
    void OnInit() override;
    void ResetSelection() override { m_rings->ResetSelection(); }
    void SetCurrentState(KnorrPanelState state) override;
    KnorrPanelState CurrentTabState() const noexcept { return m_currentTabState; }
    void OnCardClick(const ShownCard& card) override;
    RECORD(KnorrSuppliesSubpanel)

private:
    void ShowGoods() const;
    void ShowRings() const;

    engine::Handle<engine::SceneObject> m_materialsDummy, m_runesDummy, m_ringsDummy, m_cardsDummy; // the tabs
    BXList<engine::Handle<ItemView>> m_materials, m_runes; // as in the inventory
    engine::Handle<WearablesList> m_rings;
    engine::Handle<KnorrCardsBehaviour> m_cards;

    KnorrPanelState m_currentTabState{};
};
