#pragma once

#include "screens/shared/items/Choosable.h"
#include "screens/shared/items/Dragging.h"
#include "screens/shared/items/EquipmentLook.h"
#include "screens/shared/items/Equipping.h"
#include "ui/feedback/AnimatedParameterChangeBehaviour.h"

class ArsenalCharacterSubpanel;

/// A place where a hero wears something. Items are dropped there, and dragged away: to another place, to another hero,
/// or back into the store.
class ArsenalEquipmentSlot final : public Choosable<Draggable<UIBehaviourBase, IDraggedEquipment>, EquipmentView>,
                                   public IDragTarget {
public:
    using Equipment = base::Ref<ZR_Core::EquipmentItemDesc>;

    void OnInit() override;
    CharacterSlotType Slot() const noexcept { return m_slotType; }
    const engine::Handle<ArsenalCharacterSubpanel>& Hero() const noexcept { return m_hero; }
    /// None where the hero can't wear anything.
    const Equipment& Item() const override { return m_item; }

    void Refresh();
    /// Called before the hero puts the item on.
    void ShowChange(const ZR_Core::EquipmentItemDesc& item) const;
    void HideChange() const { m_change->GetObject().SetActive(false); }

    // As something that is dragged, and as a place for it.

    void ReplaceTo(const engine::Handle<IReplaceableTarget>& target) override;
    ReplaceState GetReplaceState(const engine::Handle<IReplaceableTarget>& target) const override;
    void OnDragStarted() override;
    void Place(const engine::Handle<IReplaceableObject>&) override {}
    ReplaceState GetReplaceState(const engine::Handle<IReplaceableObject>& object) const override;

    // What its buttons do.
    void OnShowInfoClick();
    void OnUnequipClick();
    RECORD(ArsenalEquipmentSlot)

private:
    void SetState(ItemState state) override;
    void UpdateButtons() const;
    /// The bare thing that the hero came with.
    bool IsDefaultItem() const;
    void OnDown();
    void OnItemChanged(ZR_Core::EquipmentItemDesc& item);

    CharacterSlotType m_slotType = CharacterSlotType::RightWeapon;
    engine::Handle<engine::SceneObject> m_activeDummy, m_inactiveDummy; // the second where he can wear nothing
    engine::Handle<engine::SceneObject> m_infoButton, m_unequipButton;  // the second for gamepads, which drag nothing
    engine::Handle<ZR_Client::UI::Common::AnimatedParameterChangeBehaviour> m_change;

    engine::Handle<ArsenalCharacterSubpanel> m_hero;
    Equipment m_item;
};
