#pragma once

#include "screens/shared/items/Choosable.h"
#include "screens/shared/items/Dragging.h"
#include "screens/shared/items/EquipmentLook.h"
#include "screens/shared/items/Equipping.h"
#include "ui/feedback/AnimatedParameterChangeBehaviour.h"

class ArsenalCharacterSubpanel;

/// An equipment slot of a character. Items can be dropped on it, or dragged to another slot, another character or the
/// inventory.
class ArsenalEquipmentSlot final : public Choosable<Draggable<UIBehaviourBase, IDraggedEquipment>, EquipmentView>,
                                   public IDragTarget {
public:
    using Equipment = base::Ref<ZR_Core::EquipmentItemDesc>;

    void OnInit() override;
    CharacterSlotType Slot() const noexcept { return m_slotType; }
    const engine::Handle<ArsenalCharacterSubpanel>& Subpanel() const noexcept { return m_subpanel; }
    /// Null if the character can't equip anything here.
    const Equipment& Item() const override { return m_item; }

    void Refresh();
    /// Shows how much damage or health the character gains or loses with the item. Must be called before the item is
    /// equipped.
    void ShowChange(const ZR_Core::EquipmentItemDesc& item) const;
    void HideChange() const { m_change->GetObject().SetActive(false); }

    // Dragging this item, and dropping other items on this slot.

    void ReplaceTo(const engine::Handle<IReplaceableTarget>& target) override;
    ReplaceState GetReplaceState(const engine::Handle<IReplaceableTarget>& target) const override;
    void OnDragStarted() override;
    void Place(const engine::Handle<IReplaceableObject>&) override {} // ReplaceTo of the dropped item equips it
    ReplaceState GetReplaceState(const engine::Handle<IReplaceableObject>& object) const override;

    // Button handlers.
    void OnShowInfoClick();
    void OnUnequipClick();
    RECORD(ArsenalEquipmentSlot)

private:
    void SetState(ItemState state) override;
    void UpdateButtons() const;
    /// True for the basic item that the character came with.
    bool IsDefaultItem() const;
    void OnDown();
    void OnItemChanged(ZR_Core::EquipmentItemDesc& item);

    CharacterSlotType m_slotType = CharacterSlotType::RightWeapon;
    engine::Handle<engine::SceneObject> m_activeDummy, m_inactiveDummy; // whether the slot can be used
    engine::Handle<engine::SceneObject> m_infoButton;
    engine::Handle<engine::SceneObject> m_unequipButton; // for gamepads and keyboards, which can't drag
    engine::Handle<ZR_Client::UI::Common::AnimatedParameterChangeBehaviour> m_change;

    engine::Handle<ArsenalCharacterSubpanel> m_subpanel;
    Equipment m_item;
};
