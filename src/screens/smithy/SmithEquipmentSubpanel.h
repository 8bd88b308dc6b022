#pragma once

#include "screens/shared/items/Dragging.h"
#include "screens/shared/items/EquipButtons.h"
#include "screens/shared/items/EquipmentScrollItem.h"
#include "screens/shared/items/Equipping.h"
#include "screens/shared/subpanels/VillageSubpanels.h"
#include "ui/lists/ZRScrollList.h"

namespace ZR_Client::UI::Village {

class SmithEquipmentSubpanel;

/// A row of the inventory. Its item can be dragged.
class EquipmentScrollItem final : public Draggable<EquipmentScrollItemBase<EquipmentScrollItem>, IDraggedEquipment> {
public:
    void OnInit() override;
    void OnDown() override;

    void SetDesc(const Equipment& item) override;
    const Equipment& Item() const override { return m_equipment; }
    void ReplaceTo(const engine::Handle<IReplaceableTarget>& target) override;
    ReplaceState GetReplaceState(const engine::Handle<IReplaceableTarget>& target) const override;
    /// Selects the dragged row.
    void OnDragStarted() override;
    RECORD(EquipmentScrollItem)

private:
    engine::Handle<engine::SceneObject> m_emptyDummy; // shown if the slot is empty

    engine::Handle<SmithEquipmentSubpanel> m_list;
};

/// The inventory, which lists all items that aren't equipped. Shown next to characters, recipes or the trader's goods.
/// The player selects an item and an action, or drags the item to a character.
class SmithEquipmentSubpanel final : public VillageBuildingSubpanel, public IEquipmentList {
public:
    using Equipment = base::Ref<ZR_Core::EquipmentItemDesc>;
    using Row = engine::Handle<EquipmentScrollItem>;

    void OnInit() override;
    void Show() override;
    void Hide() override;

    void SlotSelected(CharacterViewType hero, CharacterSlotType slot) override;
    void CharacterSelected(const ZR_Core::CharacterDesc* hero) override;
    void ResetSelection(bool onlySecond) override; ///< the second selection marks items that fit a hero or slot
    void ResetSelection() override { ResetSelection(/*onlySecond*/ false); }

    /// Returns the selected row, or null.
    const Row& GetSelected() const noexcept { return m_selectedRow; }
    /// True if the other half of the screen shows characters that can be equipped.
    bool IsCanDrag() const;
    void EquipItem(const ZR_Core::EquipmentItemDesc& item, const engine::Handle<IReplaceableTarget>& target);

    // Handlers for the selected item's buttons.
    void OnInfoClick();
    void OnDestroyItemButtonClick();
    void OnToSmithyClick();
    RECORD(SmithEquipmentSubpanel)

private:
    template <class T> engine::Handle<T> Neighbour() const { return engine::As<T>(OtherSubpanel()); }
    void OnOtherSubpanelShown(Subpanel& other) override;

    void AddRows(int32_t count);
    void RefreshScrollList();
    void ScrollToNewest() const;
    void OnEquipmentChanged(ZR_Core::CharacterDesc&, ZR_Core::EquipmentItemDesc&, bool) { RefreshScrollList(); }
    void OnItemAdded(ZR_Core::EquipmentItemDesc&) { ChangeItems(/*resetsNeighbour*/ false); }
    void OnItemDestroyed(ZR_Core::EquipmentItemDesc&) { ChangeItems(/*resetsNeighbour*/ true); }
    void OnItemChanged(ZR_Core::EquipmentItemDesc& item);
    void ChangeItems(bool resetsNeighbour);

    void OnItemClicked(EquipmentScrollItem& row);
    void ItemUnselected(); // unselects the selected row
    void SelectItem();
    void NotifyNeighbour();
    void ShowButtons();
    /// If the gamepad's selection is in this half of the screen, moves it to `part`.
    void MoveGamepadTo(const engine::SceneObject& part) const;
    /// Returns null if no item is selected.
    Equipment GetChosenItem() const { return m_selectedRow ? m_selectedRow->Item() : nullptr; }
    Row FindRow(const Equipment& item) const;
    void MarkFitting(const std::function<bool(const ZR_Core::EquipmentItemDesc&)>& fits);

    engine::Handle<ZRScrollList> m_scrollList;
    base::Ref<engine::SceneObject> _itemPrototype;
    engine::Handle<engine::SceneObject> m_smithyEquipButton;  // opens the character list
    engine::Handle<engine::SceneObject> m_arsenalForgeButton; // opens the smithy
    engine::Handle<engine::SceneObject> m_wayButtons;         // the parent of both
    engine::Handle<engine::SceneObject> m_buttons;            // actions for the selected item
    engine::Handle<engine::SceneObject> m_infoButtonObject, m_destroyButton;
    engine::Handle<EquipButtons> m_equipButtons; // for gamepads and keyboards, which can't drag

    BXList<Row> m_items;
    Row m_selectedRow;
    Subscriptions m_shownSubscriptions;
};

/// Shows how many slots of the inventory are used.
class EquipmentSlotsInfo final : public UIBehaviourBase {
public:
    void OnInit() override { SubscribeToPanel(); }
    RECORD(EquipmentSlotsInfo)

private:
    void OnAppearStart() override;
    void Refresh();
    void OnEquipmentChanged(ZR_Core::CharacterDesc&, ZR_Core::EquipmentItemDesc&, bool) { Refresh(); }
    void OnItemsChanged(ZR_Core::EquipmentItemDesc&) { Refresh(); }

    engine::Handle<ZRText> m_counter;
};

}
