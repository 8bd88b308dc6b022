#pragma once

#include "game/data/records/Stacks.h"
#include "screens/shared/items/Dragging.h"
#include "ui/kit/ItemView.h"
#include "village/items/Goods.h"

class MaterialBehaviour;

/// A half with the player's materials, used in the smithy and at the trader.
struct IMaterialSuppliesPanel {
    virtual ~IMaterialSuppliesPanel() = default;
    virtual void OnMaterialClick(MaterialBehaviour& material) = 0;
    /// Called when the other half of the screen should use the material.
    virtual void OnMaterialApplied(MaterialBehaviour& material) = 0;
    /// True if there is another half that the material can be dragged to.
    virtual bool IsNeighbourExists() const = 0;
};

/// Shows a material and how much of it the player has. Needs an ItemView.
class MaterialBehaviour final : public Draggable<UIBehaviourBase> {
public:
    void OnInit() override;

    ZR_Core::MaterialType Type() const noexcept { return m_type; }
    MaterialQuality Quality() const noexcept { return m_quality; }
    int32_t Count() const { return m_material->Count(); }
    /// Switches to another material of the same quality.
    void SetType(ZR_Core::MaterialType type);

    // First: the player has selected this material. Second: it fits the slot that the player has selected in the other
    // half of the screen.
    bool IsFirstSelected() const noexcept { return m_isChosen; }
    bool IsSecondSelected() const noexcept { return m_isMarked; }
    /// `canApply`: the material fits the recipe in the other half of the screen.
    void SetFirstSelected(bool canApply);
    void SetSecondSelected();
    void ResetSelected();
    /// Sets whether the material can be the main material of the recipe in the other half of the screen.
    void SetSelectableAsMainMaterial(bool isSelectable);
    /// Greys out materials that the recipe doesn't need.
    void SetDesaturation(bool isGrey);

    void OnDragStarted() override;
    void ReplaceTo(const engine::Handle<IReplaceableTarget>& target) override;
    RECORD(MaterialBehaviour)

private:
    void OnDown();
    void Bind();
    void Refresh();
    void ShowState();
    void OnCountChanged(Material&) { Refresh(); }

    ZR_Core::MaterialType m_type = ZR_Core::MaterialType::Wood;
    MaterialQuality m_quality{};
    engine::Handle<ItemView> m_view;
    engine::Handle<BX::Core::Engine::UILegacy::Control> m_applyButton; // for gamepads; optional

    base::Ref<Material> m_material;
    engine::Handle<IMaterialSuppliesPanel> m_subpanel;
    Subscriptions m_countSubscription;
    bool m_isChosen = false, m_isMarked = false, m_isSelectable = false, m_isGrey = false;
};
