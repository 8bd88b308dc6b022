#pragma once

#include "screens/shared/CanvasEffects.h"
#include "screens/shared/items/Dragging.h"
#include "screens/shared/items/EquipButtons.h"
#include "screens/shared/items/EquipmentLook.h"
#include "screens/shared/items/Equipping.h"
#include "screens/shared/prices/Prices.h"
#include "screens/shared/subpanels/VillageSubpanels.h"
#include "ui/context/ContextMenuOpener.h"

namespace ZR_Client::UI::Village {

/// Details of a weapon or a piece of armour from the inventory, a character or the trader. If the other half of the
/// screen shows a character, the item can be equipped and unequipped.
class EquipmentInfoSubpanel final : public VillageBuildingSubpanel, public IEquipmentInfoSubpanel {
public:
    using Equipment = base::Ref<ZR_Core::EquipmentItemDesc>;

    void OnInit() override;
    void Show() override;
    void OnTick() override;
    void Hide() override;

    void SetPreviousSubpanel(engine::Handle<VillageBuildingSubpanel> previous) override {
        m_previousSubpanel = previous;
    }
    void SetEquipment(const ShownEquipment& equipment) override;
    const Equipment& EquipmentItem() const noexcept { return m_item; }
    /// Equips the item on `target`, which is a slot or a character in the other half of the screen.
    void EquipItem(const engine::Handle<IReplaceableTarget>& target) const;

    // Button handlers.
    void OnClickBack();
    void OnUnequipItem();
    void OnBuyButtonClick();
    RECORD(EquipmentInfoSubpanel)

private:
    void OnOtherSubpanelShown(Subpanel& other) override;
    /// Returns null if the other half of the screen shows no character, or one that is for sale.
    engine::Handle<IArsenalCharacterSubpanel> Hero() const;
    bool IsWornBy(const engine::Handle<IArsenalCharacterSubpanel>& hero) const;

    void UpdateEquipmentItem();
    void UpdateButtons();
    void UpdateBuyButton();
    void OnEquipmentChanged(ZR_Core::CharacterDesc&, ZR_Core::EquipmentItemDesc&, bool) { UpdateButtons(); }
    void OnItemChanged(ZR_Core::EquipmentItemDesc& item);
    void OnItemDestroyed(ZR_Core::EquipmentItemDesc& item);

    ContextMenuOpener::Options MenuOptions();
    void OnReforgeItem();
    void OnDestroyItem();
    void StartDestroying();

    engine::Handle<EquipmentView> m_view;
    engine::Handle<ZRText> m_statModifier;
    BXList<engine::Handle<ItemView>> m_materials;
    BXList<engine::Handle<Common::GlyphSlotInfo>> _glyphSlots;
    engine::Handle<EquipButtons> m_equipButtons;
    engine::Handle<engine::SceneObject> m_unequipButton, _buyButtonDummy;
    engine::Handle<engine::SceneObject> m_destroyButton; // opens the menu
    engine::Handle<ContextMenuOpener> m_contextMenuOpener;
    engine::Handle<PriceBehaviour> _priceBehaviour;
    engine::Handle<DestroyEffect> m_destroyEffect;

    Equipment m_item;
    std::optional<ShownEquipment::Offer> m_offer;               // set if the item is for sale
    bool m_isOtherPlayer = false;                               // the item belongs to another player, or is for sale
    engine::Handle<VillageBuildingSubpanel> m_previousSubpanel; // where the back button leads
    Subscriptions m_shownSubscriptions;
};

/// The item's picture, which can be dragged to a character.
class EquipmentInfoDragObject final : public Draggable<UIBehaviourBase, IDraggedEquipment> {
public:
    void OnInit() override;

    const EquipmentInfoSubpanel::Equipment& Item() const override { return m_subpanel->EquipmentItem(); }
    void ReplaceTo(const engine::Handle<IReplaceableTarget>& target) override;
    ReplaceState GetReplaceState(const engine::Handle<IReplaceableTarget>& target) const override;
    RECORD(EquipmentInfoDragObject)

private:
    void OnDown();

    engine::Handle<EquipmentInfoSubpanel> m_subpanel;
};

}
