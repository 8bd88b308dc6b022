#pragma once

#include "game/data/kinds/CharacterKinds.h"
#include "game/data/records/EquipmentRecords.h"
#include "screens/shared/items/ReplaceController.h"

// Interfaces for equipping items. The left half shows the inventory (SmithEquipment), the right half shows
// characters, recipes or the trader's goods. Each half accesses the other one through these interfaces:
//
//     if (const auto list = engine::As<IEquipmentList>(OtherSubpanel())) list->SlotSelected(hero.Type, slot);

/// An object that can be dragged as a piece of equipment, such as a row of the inventory, an equipped item or a
/// picture.
struct IDraggedEquipment : IDragObject {
    /// Null for an empty slot.
    virtual const base::Ref<ZR_Core::EquipmentItemDesc>& Item() const = 0;
};

/// The inventory, which lists all items that aren't equipped.
struct IEquipmentList {
    virtual ~IEquipmentList() = default;
    // These clear the selection, and mark the items that fit the slot or the hero.
    virtual void SlotSelected(CharacterViewType hero, CharacterSlotType slot) = 0;
    virtual void CharacterSelected(const ZR_Core::CharacterDesc* hero) = 0; ///< null: marks no items
    /// If `onlySecond` is true, only clears the marks and keeps the selection.
    virtual void ResetSelection(bool onlySecond) = 0;
};

/// A half that reacts to the selection in the inventory.
struct IEquipmentItemPanel {
    virtual ~IEquipmentItemPanel() = default;
    virtual void OnSelectedItemChanged(const base::Ref<ZR_Core::EquipmentItemDesc>& item) = 0; ///< may be null
    /// Clears the marks on the characters or slots that the selected item fits. Called when the items have changed.
    virtual void ResetSecondSelection() = 0;
};

/// A half with characters on which items can be dropped.
struct ICanEquipPanel {
    virtual ~ICanEquipPanel() = default;
    virtual void EquipItem(const ZR_Core::EquipmentItemDesc& item,
                           const engine::Handle<IReplaceableTarget>& target) = 0;
};
