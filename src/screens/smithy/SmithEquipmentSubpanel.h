#pragma once

#include "screens/shared/halves/VillageSubpanels.h"
#include "screens/shared/items/Dragging.h"
#include "screens/shared/items/EquipButtons.h"
#include "screens/shared/items/EquipmentScrollItem.h"
#include "screens/shared/items/Equipping.h"
#include "ui/lists/ZRScrollList.h"

namespace ZR_Client::UI::Village {

class SmithEquipmentSubpanel;

/// A row of that list. Its item can be dragged away.
class EquipmentScrollItem final : public Draggable<EquipmentScrollItemBase<EquipmentScrollItem>, IDraggedEquipment> {
public:
    void OnInit() override;
    void OnDown() override;

    void SetDesc(const Equipment& item) override;
    const Equipment& Item() const override { return m_equipment; }
    void ReplaceTo(const engine::Handle<IReplaceableTarget>& target) override;
    ReplaceState GetReplaceState(const engine::Handle<IReplaceableTarget>& target) const override;
    /// The dragged row is the chosen one.
    void OnDragStarted() override;
    RECORD(EquipmentScrollItem)

private:
    engine::Handle<engine::SceneObject> m_emptyDummy; // says that the place is free

    engine::Handle<SmithEquipmentSubpanel> m_list;
};

/// What nobody wears: a list beside heroes, recipes or the trader's goods. The player chooses an item, and then what
/// shall happen with it, or drags it to a hero.
class SmithEquipmentSubpanel final : public VillageBuildingSubpanel, public IEquipmentList {
public:
    using Equipment = base::Ref<ZR_Core::EquipmentItemDesc>;
    using Row = engine::Handle<EquipmentScrollItem>;

    void OnInit() override;
    void Show() override;
    void Hide() override;

    void SlotSelected(CharacterViewType hero, CharacterSlotType slot) override;
    void CharacterSelected(const ZR_Core::CharacterDesc* hero) override;
    void ResetSelection(bool onlySecond) override;
    void ResetSelection() override;

    /// The chosen row, or none.
    const Row& GetSelected() const noexcept { return m_lastSelectedItem; }
    /// There are heroes beside it, who can get something.
    bool IsCanDrag() const;
    void EquipItem(const ZR_Core::EquipmentItemDesc& item, const engine::Handle<IReplaceableTarget>& target);

    // What its buttons do with the chosen item.
    void OnInfoClick();
    void OnDestroyItemButtonClick();
    void OnToSmithyClick();
    RECORD(SmithEquipmentSubpanel)

private:
    template <class T> engine::Handle<T> Neighbour() const { return engine::As<T>(OtherSubpanel()); }
    void OnOtherSubpanelShown(Subpanel& other) override;
    void OnGamepadLeft() override { ResetSelection(false); }

    void AddRows(int32_t count);
    void RefreshScrollList();
    void ShowNewest() const;
    void OnItemEquipped(ZR_Core::CharacterDesc&, ZR_Core::EquipmentItemDesc&, bool) { RefreshScrollList(); }
    void OnItemAdded(ZR_Core::EquipmentItemDesc&) { ChangeItems(false); }
    void OnItemDestroyed(ZR_Core::EquipmentItemDesc&) { ChangeItems(true); }
    void OnItemChanged(ZR_Core::EquipmentItemDesc& item);
    void ChangeItems(bool resetsNeighbour);

    void OnItemClicked(EquipmentScrollItem& row);
    void ItemUnselected();
    void SelectItem();
    void TellNeighbour();
    void ShowButtons();
    /// To the first that can be chosen there, if he is in this half.
    void LeadGamepadTo(const engine::SceneObject& part) const;
    /// None when no item is chosen.
    Equipment Chosen() const { return m_lastSelectedItem ? m_lastSelectedItem->Item() : nullptr; }
    Row RowOf(const Equipment& item) const;
    void MarkFitting(const std::function<bool(const ZR_Core::EquipmentItemDesc&)>& fits);

    engine::Handle<ZRScrollList> m_scrollList;
    base::Ref<engine::SceneObject> _itemPrototype;
    engine::Handle<engine::SceneObject> m_smithyEquipButton, m_arsenalForgeButton; // to the heroes, to the smithy
    engine::Handle<engine::SceneObject> m_wayButtons;                              // both
    engine::Handle<engine::SceneObject> m_buttons;                                 // what can be done with an item
    engine::Handle<engine::SceneObject> m_infoButtonObject, m_destroyButton;
    engine::Handle<EquipButtons> m_equipButtons; // for gamepads, which drag nothing

    BXList<Row> m_items;
    Row m_lastSelectedItem;
    Subscriptions m_whileShown;
};

/// How many places of the store are taken.
class EquipmentSlotsInfo final : public UIBehaviourBase {
public:
    void OnInit() override { FollowPanel(); }
    RECORD(EquipmentSlotsInfo)

private:
    void OnAppearStart() override;
    void Refresh();
    void OnItemEquipped(ZR_Core::CharacterDesc&, ZR_Core::EquipmentItemDesc&, bool) { Refresh(); }
    void OnItemsChanged(ZR_Core::EquipmentItemDesc&) { Refresh(); }

    engine::Handle<ZRText> m_counter;
};

}
