#pragma once

#include "screens/shared/items/Dragging.h"
#include "ui/kit/ItemView.h"
#include "ui/lists/ZRScrollList.h"
#include "ui/lists/ZRScrollListItem.h"
#include "ui/texts/ZRText.h"
#include "village/items/Goods.h"

class RuneScrollItem;

/// A half with runes. Those that it hasn't can be looked at only.
struct IRuneSuppliesPanel {
    virtual ~IRuneSuppliesPanel() = default;
    virtual void OnRuneClick(RuneScrollItem& rune) = 0;
    /// Called when the rune has been dropped there.
    virtual void OnRuneApply(RuneScrollItem& rune, const engine::Handle<IReplaceableTarget>& target) = 0;
};

/// A kind of runes, and how many the player has.
class RuneScrollItem final : public Draggable<ZRScrollListItem> {
public:
    void OnInit() override;
    void SetRune(const base::Ref<::Rune>& rune);
    const base::Ref<::Rune>& Rune() const noexcept { return m_rune; }
    /// Something that was chosen elsewhere needs it.
    void SetRequiredRuneIcon(bool isShown);

    bool IsFirstSelected() const noexcept { return m_isChosen; }
    bool IsSecondSelected() const noexcept { return m_isMarked; }
    void SetFirstSelected() override;
    /// Marks it as one that fits what was chosen elsewhere.
    void SetSecondSelected();
    void ResetSelection() override;
    /// A grey one can't be dragged.
    void SetDesaturated(bool isGrey);

    void OnDragStarted() override;
    void ReplaceTo(const engine::Handle<IReplaceableTarget>& target) override;
    void OnDivineInfoClick();
    RECORD(RuneScrollItem)

private:
    void OnDown() override;
    void Refresh();
    void ShowState() const;

    engine::Handle<ItemView> m_view;
    engine::Handle<engine::Image> m_requiredRuneIcon;
    engine::Handle<engine::SceneObject> m_divineInfoButton;

    base::Ref<::Rune> m_rune;
    engine::Handle<IRuneSuppliesPanel> m_subpanel; // or none
    Subscriptions m_countSubscription;
    bool m_isChosen = false, m_isMarked = false, m_isDesaturated = false;
};

/// All kinds of runes.
class KnorrRunesBehaviour final : public UIBehaviourBase {
public:
    /// Once the panel has its widgets.
    void FillScrollList();
    engine::Handle<RuneScrollItem> GetSelected() const; ///< or none
    void ResetSelected() const;
    // Marks all, and those of a type.
    void SetSelected() const;
    void SetSelected(RuneType type) const;
    /// Runes that aren't among the allowed ones, which are bits here, turn grey.
    void SetDesaturated(int32_t allowedRunes) const;
    void OnShopButtonClick();
    RECORD(KnorrRunesBehaviour)

private:
    engine::Handle<ZRScrollList> m_scrollList;
    base::Ref<engine::SceneObject> m_itemPrototype;

    BXList<engine::Handle<RuneScrollItem>> m_items;
};
