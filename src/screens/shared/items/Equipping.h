#pragma once

#include "game/data/kinds/CharacterKinds.h"
#include "game/data/records/EquipmentRecords.h"
#include "screens/shared/items/ReplaceController.h"

// Items go from the player's store to his heroes and back. The store is a list on the left, the half SmithEquipment.
// Beside it stand heroes, what the smiths can forge, or the trader's goods. Each half knows the other one by what it
// can do with it:
//
//     if (const auto list = engine::As<IEquipmentList>(OtherSubpanel())) list->SlotSelected(hero.Type, slot);

/// Something that is an item of the player while it is dragged: a row of that list, what a hero wears, a picture.
struct IDraggedEquipment : IDragObject {
    /// None in an empty place.
    virtual const base::Ref<ZR_Core::EquipmentItemDesc>& Item() const = 0;
};

/// The list of what nobody wears.
struct IEquipmentList {
    virtual ~IEquipmentList() = default;
    // Nothing is chosen then, and what fits is marked.
    virtual void SlotSelected(CharacterViewType hero, CharacterSlotType slot) = 0;
    virtual void CharacterSelected(const ZR_Core::CharacterDesc* hero) = 0; ///< none: nothing fits
    /// `onlySecond`: what is chosen stays so.
    virtual void ResetSelection(bool onlySecond) = 0;
};

/// A half that follows what the player chooses in that list.
struct IEquipmentItemPanel {
    virtual ~IEquipmentItemPanel() = default;
    virtual void OnSelectedItemChanged(const base::Ref<ZR_Core::EquipmentItemDesc>& item) = 0; ///< or none
    /// The items have changed, so nothing is known to fit.
    virtual void ResetSecondSelection() = 0;
};

/// A half with heroes, on whom items can be dropped.
struct ICanEquipPanel {
    virtual ~ICanEquipPanel() = default;
    virtual void EquipItem(const ZR_Core::EquipmentItemDesc& item,
                           const engine::Handle<IReplaceableTarget>& target) = 0;
};
