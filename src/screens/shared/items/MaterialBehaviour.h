#pragma once

#include "game/data/records/Stacks.h"
#include "screens/shared/items/Dragging.h"
#include "ui/kit/ItemView.h"
#include "village/items/Goods.h"

class MaterialBehaviour;

/// The half that shows what the player has of all materials: in the smithy, and at the trader.
struct IMaterialSuppliesPanel {
    virtual ~IMaterialSuppliesPanel() = default;
    virtual void OnMaterialClick(MaterialBehaviour& material) = 0;
    /// Called when the half beside it shall use the material.
    virtual void OnMaterialApplied(MaterialBehaviour& material) = 0;
    /// There is such a half, so that it can be dragged there.
    virtual bool IsNeighbourExists() const = 0;
};

/// A material, and how much of it the player has. Stands on an item slot of the kit.
class MaterialBehaviour final : public Draggable<UIBehaviourBase> {
public:
    void OnInit() override;

    ZR_Core::MaterialType Type() const noexcept { return m_type; }
    MaterialQuality Quality() const noexcept { return m_quality; }
    int32_t Count() const { return m_material->Count(); }
    /// Another one in its place, of the same quality.
    void SetType(ZR_Core::MaterialType type);

    bool IsFirstSelected() const noexcept { return m_isChosen; }
    bool IsSecondSelected() const noexcept { return m_isMarked; }
    /// `canApply`: it can be used for what is made beside it.
    void SetFirstSelected(bool canApply);
    void SetSecondSelected();
    void ResetSelected();
    /// What is made beside it can be made of this.
    void SetSelectableAsMainMaterial(bool isSelectable);
    /// Grey stands for a material of which nothing is taken.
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
    engine::Handle<BX::Core::Engine::UILegacy::Control> m_applyButton; // for gamepads, or none

    base::Ref<Material> m_material;
    engine::Handle<IMaterialSuppliesPanel> m_subpanel;
    Subscriptions m_countSubscription;
    bool m_isChosen = false, m_isMarked = false, m_isSelectable = false, m_isGrey = false;
};
