#pragma once

#include "screens/shared/CanvasEffects.h"
#include "screens/shared/items/MaterialBehaviour.h"
#include "ui/texts/ZRText.h"

namespace ZR_Client::UI::Village {

class CraftingMainMaterialSlot;

/// Where something is made of a material whose quality the player chooses.
struct IMainMaterialSuppliesPanel {
    virtual ~IMainMaterialSuppliesPanel() = default;
    /// Any: none is chosen.
    virtual void SetQuality(MaterialQuality quality) = 0;
    virtual void ClickOnMainMaterialSlot(CraftingMainMaterialSlot& slot) = 0;
};

/// A material that an item takes, and whether the player has enough.
class CraftingMaterialSlot : public UIBehaviourBase {
public:
    struct Need {
        int32_t Count = 0, CountWithoutDiscount = 0;
        bool IsFree = false; ///< it was paid, or isn't needed this time
    };
    /// A material of the recipe, and what this player has to give of it.
    virtual void SetRecipe(const ZR_Core::MaterialDesc& material, const Need& need);
    const ZR_Core::MaterialDesc& Material() const noexcept { return m_material; }
    int32_t CountWithoutDiscount() const noexcept { return m_need.CountWithoutDiscount; }
    /// Whether he has enough.
    bool IsSuccess() const noexcept { return m_isSuccess; }
    RECORD(CraftingMaterialSlot)

protected:
    engine::Handle<ItemView> m_view;
    engine::Handle<ZRText> m_countLabel;

private:
    void ShowCount();

    // Colours of the count: too little, enough, enough with a discount, and while nobody has chosen a material.
    engine::Color m_errorColor{1, 0.5f, 0.36f, 1}, m_successColor{0.66f, 0.85f, 0.42f, 1},
        m_discountColor{1, 0.851f, 0.471f, 1}, m_undefinedColor{0.624f, 0.698f, 0.757f, 1};
    bool m_crystalCount = false; // it takes what the recipe says, from everybody

    ZR_Core::MaterialDesc m_material;
    Need m_need;
    bool m_isSuccess = false;
};

/// The one that matters. The player takes it there, or drags it away.
class CraftingMainMaterialSlot final : public Draggable<CraftingMaterialSlot>, public IDragTarget {
public:
    void OnInit() override;
    void SetRecipe(const ZR_Core::MaterialDesc& material, const Need& need) override;
    /// The player has just put it there.
    void PlayInsertEffect();
    /// Whether another material may take its place.
    void SetInteractable(bool isInteractable);

    bool IsFirstSelected() const noexcept { return m_state == ItemState::Chosen; }
    void SetFirstSelection() { SetState(ItemState::Chosen); }
    void SetSecondSelected() { SetState(ItemState::Fits); }
    void ResetSelection() { SetState(ItemState::Usual); }

    void Place(const engine::Handle<IReplaceableObject>&) override {}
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
