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
    /// Shows or hides an icon that marks the rune as required. Always hidden at the moment.
    void SetRequiredRuneIcon(bool isShown);

    // First selected: chosen by the player. Second selected: fits what is selected elsewhere on the screen.
    bool IsFirstSelected() const noexcept { return m_isChosen; }
    bool IsSecondSelected() const noexcept { return m_isMarked; }
    void SetFirstSelected() override;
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
    engine::Handle<RuneScrollItem> GetSelected() const; ///< the rune that the player has chosen, or null
    void ResetSelected() const;
    // Both reset the selection, and then call SetSecondSelected for all runes or for those of one type.
    void SetSelected() const;
    void SetSelected(RuneType type) const;
    /// Greys out all runes whose type isn't in this bit mask. RuneType::Legendary allows all types, because it contains
    /// the bits of the others.
    void SetDesaturated(int32_t allowedRunes) const;
    void OnShopButtonClick();
    RECORD(KnorrRunesBehaviour)

private:
    engine::Handle<ZRScrollList> m_scrollList;
    base::Ref<engine::SceneObject> m_itemPrototype;

    BXList<engine::Handle<RuneScrollItem>> m_items;
};
