#pragma once

#include "screens/shared/items/Dragging.h"
#include "ui/kit/ItemView.h"
#include "ui/lists/ZRScrollList.h"
#include "ui/lists/ZRScrollListItem.h"
#include "ui/texts/ZRText.h"
#include "village/items/Goods.h"

class RuneScrollItem;

/// A half with runes that can be selected and dragged. On other panels, runes can only be viewed.
struct IRuneSuppliesPanel {
    virtual ~IRuneSuppliesPanel() = default;
    virtual void OnRuneClick(RuneScrollItem& rune) = 0;
    /// Called when the rune has been dropped on `target`.
    virtual void OnRuneApply(RuneScrollItem& rune, const engine::Handle<IReplaceableTarget>& target) = 0;
};

/// A kind of rune, and how many the player has.
class RuneScrollItem final : public Draggable<ZRScrollListItem> {
public:
    void OnInit() override;
    void SetRune(const base::Ref<::Rune>& rune);
    const base::Ref<::Rune>& Rune() const noexcept { return m_rune; }
    /// Marks the rune as required by what is selected elsewhere on the screen.
    void SetRequiredRuneIcon(bool isShown);

    bool IsFirstSelected() const noexcept { return m_isChosen; }
    bool IsSecondSelected() const noexcept { return m_isMarked; }
    void SetFirstSelected() override;
    /// Marks the rune as matching what is selected elsewhere on the screen.
    void SetSecondSelected();
    void ResetSelection() override;
    /// Grey runes can't be dragged.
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
    engine::Handle<engine::SceneObject> m_divineInfoButton; // always hidden at the moment

    base::Ref<::Rune> m_rune;
    engine::Handle<IRuneSuppliesPanel> m_subpanel; // optional
    Subscriptions m_countSubscription;
    bool m_isChosen = false, m_isMarked = false, m_isDesaturated = false;
};

/// A list of all kinds of runes.
class KnorrRunesBehaviour final : public UIBehaviourBase {
public:
    /// Called when the panel's widgets are initialised.
    void FillScrollList();
    engine::Handle<RuneScrollItem> GetSelected() const; ///< the player's choice, not a marked rune; may be null
    void ResetSelected() const;
    // Marks all runes, or those of one type.
    void SetSelected() const;
    void SetSelected(RuneType type) const;
    /// Greys out all runes that aren't in this bit mask. RuneType::Legendary includes the bits of the others.
    void SetDesaturated(int32_t allowedRunes) const;
    void OnShopButtonClick();
    RECORD(KnorrRunesBehaviour)

private:
    engine::Handle<ZRScrollList> m_scrollList;
    base::Ref<engine::SceneObject> m_itemPrototype;

    BXList<engine::Handle<RuneScrollItem>> m_items;
};
