#pragma once

#include "screens/shared/DoubleClick.h"
#include "screens/shared/items/EquipmentLook.h"
#include "screens/shrine/GlyphView.h"
#include "screens/shrine/ShrineEnchantConfirmationView.h"
#include "ui/lists/ZRScrollList.h"
#include "ui/lists/ZRScrollListItem.h"

namespace ZR_Client::UI::Village {

/// A weapon or a piece of armour, and the character that uses it.
class ShrineEnchantEquipmentScrollItem final : public ZRScrollListItemOf<ShrineEnchantEquipmentScrollItem> {
public:
    using Item = base::Ref<ZR_Core::EquipmentItemDesc>;

    void SetData(const Item& item);
    const Item& Data() const noexcept { return m_item; }
    RECORD(ShrineEnchantEquipmentScrollItem)

private:
    engine::Handle<EquipmentView> m_view;
    engine::Handle<engine::Image> _characterIcon;

    Item m_item;
};

/// All items that can be enchanted. Those that aren't equipped come first.
class ShrineEnchantEquipmentSelectionView final : public UIBehaviourBase {
public:
    using Item = base::Ref<ZR_Core::EquipmentItemDesc>;

    ActionNative<const Item&> EventItemSelected; ///< the item may be null

    void OnInit() override;

    void UpdateScrollRect();
    void SelectItem(const Item& item);
    const Item& SelectedItem() const noexcept { return m_selectedItem; }
    static BXList<Item> Items();
    RECORD(ShrineEnchantEquipmentSelectionView)

private:
    engine::Handle<ZRScrollList> m_list;
    engine::Handle<engine::SceneObject> m_emptyDummy; // shown if the list is empty
    base::Ref<engine::SceneObject> _scrollItemPrototype;

    Item m_selectedItem;
};

/// A glyph slot of the selected item.
class ShrineEnchantEquipmentSlot final : public UIBehaviourBase {
public:
    using Item = base::Ref<ZR_Core::EquipmentItemDesc>;

    ActionNative<ShrineEnchantEquipmentSlot&> EventSelected;

    void OnInit() override;

    void SetItem(const Item& item);
    const Item& ItemDesc() const noexcept { return m_item; }
    int32_t Index() const noexcept { return _index; }
    /// True if the item has this slot.
    bool IsSlotActive() const { return m_item && _index < m_item->GlyphSlots.Count(); }
    bool IsSlotEnchanted() const { return IsSlotActive() && m_item->GlyphSlots[_index]->GlyphType != NoEffect; }
    void Highlight() const; ///< marks filled slots differently from empty ones
    void CancelHighlight() const { m_view->SetState(ItemState::Usual); }
    RECORD(ShrineEnchantEquipmentSlot)

private:
    int32_t _index = 0;
    engine::Handle<GlyphView> m_view;

    Item m_item;
};

/// Shows the selected item.
class ShrineEnchantEquipmentInfoView final : public UIBehaviourBase {
public:
    using Item = base::Ref<ZR_Core::EquipmentItemDesc>;

    ActionNative<ShrineEnchantEquipmentSlot&> EventEnchantmentSlotSelected;

    void OnInit() override;

    void SetItem(const Item& item);
    const Item& SelectedItem() const noexcept { return _equipmentItem->Data(); }
    RECORD(ShrineEnchantEquipmentInfoView)

private:
    engine::Handle<ShrineEnchantEquipmentScrollItem> _equipmentItem;
    BXList<engine::Handle<ShrineEnchantEquipmentSlot>> _enchantSlots;
};

/// Puts a glyph into an item: the player selects the item, one of its slots and then one of several glyphs.
class ShrineGlyphEnchantView final : public UIBehaviourBase {
public:
    using Item = base::Ref<ZR_Core::EquipmentItemDesc>;

    ActionNative<ShrineEnchantEquipmentSlot&> EventEnchantmentSlotSelected;
    ActionNative<const Item&> EventResumeEnchantment; ///< the enchantment has been started but not completed

    void OnInit() override;

    /// Shows the item, or the list if the item no longer exists.
    void Refresh();
    /// Updates the glyphs of the item without changing the selection.
    void ShowGlyphs() const;
    ShrineEnchantConfirmationView& ConfirmationView() const { return *_enchantConfirmationView; }

    // Button handler.
    void OnEquipmentInfoBackButtonClicked() { _enchantEquipmentSelectionView->SelectItem(nullptr); }
    RECORD(ShrineGlyphEnchantView)

private:
    void OnItemSelected(const Item& item);

    engine::Handle<ShrineEnchantEquipmentSelectionView> _enchantEquipmentSelectionView;
    engine::Handle<ShrineEnchantEquipmentInfoView> _enchantEquipmentInfoView;
    engine::Handle<ShrineEnchantConfirmationView> _enchantConfirmationView;

    DoubleClick m_doubleClick;
};

}
