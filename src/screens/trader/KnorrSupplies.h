#pragma once

#include "screens/shared/Timers.h"
#include "screens/shared/items/CardItem.h"
#include "screens/shared/items/MaterialBehaviour.h"
#include "screens/shared/items/Wearables.h"
#include "screens/shared/subpanels/Subpanels.h"
#include "screens/trader/Runes.h"
#include "ui/toggles/UITabBehaviour.h"

/// A list of the kinds of cards that the player has, or of all kinds in the game.
class KnorrCardsBehaviour final : public UIBehaviourBase {
public:
    void OnInit() override;
    /// First called by the panel, after all of its widgets have been initialised.
    void FillScrollLists();
    RECORD(KnorrCardsBehaviour)

private:
    engine::Handle<UITabGroupBehaviour> m_filter; // the first tab shows the player's cards
    engine::Handle<ZRScrollList> m_scrollList;
    base::Ref<engine::SceneObject> m_itemPrototype;
    engine::Handle<engine::SceneObject> m_empty; // shown if the player has no cards
};

/// The player's goods of the kind sold in the other half of the screen.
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
    /// If runes are shown, marks all of them as matching the selection in the other half of the screen.
    void SetSecondSelected();
    void SetDesaturated(int32_t allowedRunes) const { m_runes->SetDesaturated(allowedRunes); }
    /// Marks the materials of this type.
    void SetMaterialsTab(ZR_Core::MaterialType type);
    /// Returns the quality of the selected material and clears the selection. A material must be selected.
    MaterialQuality GetSelectedMaterialQuality();

    // The goods can't be dropped on the other half of the screen.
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

    // Tabs.
    engine::Handle<engine::SceneObject> m_materialsDummy;
    engine::Handle<KnorrRunesBehaviour> m_runes;
    engine::Handle<WearablesList> m_rings;
    engine::Handle<KnorrCardsBehaviour> m_cards;

    BXList<engine::Handle<MaterialBehaviour>> m_materials;
    KnorrPanelState m_currentTabState{};
};
