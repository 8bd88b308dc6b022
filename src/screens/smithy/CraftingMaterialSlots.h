#pragma once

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
    /// With the count that is needed. `isFree`: it was paid, or isn't needed this time.
    virtual void SetRecipe(const ZR_Core::MaterialDesc& material, bool isFree);
    const ZR_Core::MaterialDesc& Material() const noexcept { return m_material; }
    /// That he has enough.
    bool IsSuccess() const noexcept { return m_isSuccess; }
    RECORD(CraftingMaterialSlot)

protected:
    engine::Handle<ItemView> m_view;
    engine::Handle<ZRText> m_countLabel;
    engine::Color m_errorColor = engine::Color(1, 0.5f, 0.36f, 1),
                  m_successColor = engine::Color(0.66f, 0.85f, 0.42f, 1);

private:
    ZR_Core::MaterialDesc m_material;
    bool m_isSuccess = false;
};

/// The one that matters. The player takes it there, or drags it away.
class CraftingMainMaterialSlot final : public Draggable<CraftingMaterialSlot>, public IDragTarget {
public:
    void OnInit() override;
    void SetRecipe(const ZR_Core::MaterialDesc& material, bool isFree) override;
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
    void ShowState() const { m_view->SetState(m_state); }
    void OnClick();

    engine::Handle<ZRText> m_chooseMaterialLabel;

    engine::Handle<IMainMaterialSuppliesPanel> m_subpanel;
    ItemState m_state{};
    bool m_isInteractable = true;
};

}
