#pragma once

#include "screens/shared/Timers.h"
#include "screens/shared/halves/Halves.h"
#include "screens/shared/items/CardItem.h"
#include "screens/shared/items/MaterialBehaviour.h"
#include "screens/shared/items/Wearables.h"
#include "screens/trader/Runes.h"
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
    engine::Handle<engine::SceneObject> m_empty; // says that he has none
};

/// What the player has of the goods whose store is in the other half.
class KnorrSuppliesSubpanel final : public VillageBuildingSubpanel,
                                    public IKnorrSuppliesSubpanel,
                                    public IMaterialSuppliesPanel,
                                    public IRuneSuppliesPanel,
                                    public ICardPanel {
public:
    void OnInit() override;
    void SetCurrentState(KnorrPanelState state) override;
    KnorrPanelState CurrentTabState() const noexcept { return m_currentTabState; }
    void ResetSelection() override;
    /// The runes fit what was chosen in the other half.
    void SetSecondSelected();
    void SetDesaturated(int32_t allowedRunes) const { m_runes->SetDesaturated(allowedRunes); }
    /// Materials of that type fit it.
    void SetMaterialsTab(ZR_Core::MaterialType type);
    /// Takes the quality of the material that is chosen, which then no longer is. There must be one.
    MaterialQuality GetSelectedMaterialQuality();

    // Nothing here can be used in the other half.
    void OnMaterialClick(MaterialBehaviour& material) override;
    void OnMaterialApplied(MaterialBehaviour&) override {}
    bool IsNeighbourExists() const override { return false; }
    void OnRuneClick(RuneScrollItem& rune) override;
    void OnRuneApply(RuneScrollItem& rune, const engine::Handle<IReplaceableTarget>&) override {
        rune.SetFirstSelected();
    }
    void OnCardClick(const ShownCard& card) override;
    RECORD(KnorrSuppliesSubpanel)

private:
    void ShowRings() const;

    // The tabs.
    engine::Handle<engine::SceneObject> m_materialsDummy;
    engine::Handle<KnorrRunesBehaviour> m_runes;
    engine::Handle<WearablesList> m_rings;
    engine::Handle<KnorrCardsBehaviour> m_cards;

    BXList<engine::Handle<MaterialBehaviour>> m_materials;
    KnorrPanelState m_currentTabState{};
};
