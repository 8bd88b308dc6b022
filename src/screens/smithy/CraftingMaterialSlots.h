#pragma once

#include "screens/shared/CanvasEffects.h"
#include "screens/shared/items/MaterialBehaviour.h"
#include "ui/texts/ZRText.h"

namespace ZR_Client::UI::Village {

class CraftingMainMaterialSlot;

/// A panel for a recipe where the player chooses the quality of the main material.
struct IMainMaterialSuppliesPanel {
    virtual ~IMainMaterialSuppliesPanel() = default;
    /// Any means that no quality is chosen.
    virtual void SetQuality(MaterialQuality quality) = 0;
    virtual void ClickOnMainMaterialSlot(CraftingMainMaterialSlot& slot) = 0;
};

/// A material for a recipe. Shows whether the player has enough of it.
class CraftingMaterialSlot : public UIBehaviourBase {
public:
    struct Requirement {
        int32_t Count = 0, CountWithoutDiscount = 0;
        bool IsFree = false; ///< already paid for, or not needed this time
    };
    /// Sets a material of the recipe and the amount that this player needs.
    virtual void SetRecipe(const ZR_Core::MaterialDesc& material, const Requirement& need);
    const ZR_Core::MaterialDesc& Material() const noexcept { return m_material; }
    int32_t CountWithoutDiscount() const noexcept { return m_requirement.CountWithoutDiscount; }
    /// True if the player has enough.
    bool IsSuccess() const noexcept { return m_isSuccess; }
    RECORD(CraftingMaterialSlot)

protected:
    engine::Handle<ItemView> m_view;
    engine::Handle<ZRText> m_countLabel;

private:
    void ShowCount();

    // Colours of the count: too little, enough, enough with a discount, and no material chosen yet.
    engine::Color m_errorColor{1, 0.5f, 0.36f, 1}, m_successColor{0.66f, 0.85f, 0.42f, 1},
        m_discountColor{1, 0.851f, 0.471f, 1}, m_undefinedColor{0.624f, 0.698f, 0.757f, 1};
    bool m_crystalCount = false; // if true, discounts don't apply

    ZR_Core::MaterialDesc m_material;
    Requirement m_requirement;
    bool m_isSuccess = false;
};

/// The main material. The player can drag it here or away from here.
class CraftingMainMaterialSlot final : public Draggable<CraftingMaterialSlot>, public IDragTarget {
public:
    void OnInit() override;
    void SetRecipe(const ZR_Core::MaterialDesc& material, const Requirement& need) override;
    /// Played when the player has put the material here.
    void PlayInsertEffect();
    /// Sets whether the material can be replaced.
    void SetInteractable(bool isInteractable);

    // First: selected. Second: marked because the material that is selected in the other half of the screen fits.
    bool IsFirstSelected() const noexcept { return m_state == ItemState::Chosen; }
    void SetFirstSelection() { SetState(ItemState::Chosen); }
    void SetSecondSelected() { SetState(ItemState::Fits); }
    void ResetSelection() { SetState(ItemState::Usual); }

    void Place(const engine::Handle<IReplaceableObject>&) override {} // ReplaceTo of the dropped material chooses it
    ReplaceState GetReplaceState(const engine::Handle<IReplaceableObject>& object) const override;
    void OnDragStarted() override;
    void ReplaceTo(const engine::Handle<IReplaceableTarget>& target) override;
    ReplaceState GetReplaceState(const engine::Handle<IReplaceableTarget>& target) const override;
    RECORD(CraftingMainMaterialSlot)

private:
    bool IsChosen() const { return Material().Quality != MaterialQuality::Any; }
    void SetState(ItemState state);
    void ShowState() const;
    void OnClick();

    engine::Handle<ZRText> m_chooseMaterialLabel;
    WidgetEffect m_materialInsertEffect;

    engine::Handle<IMainMaterialSuppliesPanel> m_subpanel;
    ItemState m_state{};
    bool m_isInteractable = true;
};

}
