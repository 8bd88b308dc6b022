/*
 * Shows the player's runes as a list whose rows can be clicked, dragged and marked. A row reports
 * clicks and drops to the panel around it, and the panel answers by setting the row's state. Three
 * independent flags hold that state, and ShowState turns them into one look. The list creates a
 * row for each rune and passes selection, marks and greying on to them.
 */
#include "screens/trader/Runes.h"

#include "app/assets/AssetPathProvider.h"
#include "app/texts/StringExt.h"
#include "base/Describe.h"
#include "client/village/PlayersVillage.h"
#include "client/village/VillageControllerClient.h"
#include "screens/shared/rewards/RewardLook.h"
#include "screens/shared/subpanels/VillageSubpanels.h"
#include "ui/boards/UIMessageBoard.h"
#include "village/items/InventoryJunk.h"

DESCRIBE(RuneScrollItem, Base<ZRScrollListItem>, m_view, m_requiredRuneIcon, m_divineInfoButton, m_dragSettings,
         OPERATION(OnDivineInfoClick))
DESCRIBE(KnorrRunesBehaviour, Base<UIBehaviourBase>, m_scrollList, m_itemPrototype, OPERATION(OnShopButtonClick))

// ---- Rune

void RuneScrollItem::OnInit() {
    ZRScrollListItem::OnInit();
    // The result is null if the surrounding panel doesn't implement the interface; the row then
    // ignores clicks and can't be dragged.
    m_subpanel = engine::As<IRuneSuppliesPanel>(Panel());
    m_subscriptions.Add(Control()->EventClick, [this] {
        if (m_subpanel) m_subpanel->OnRuneClick(*this);
    });
    m_divineInfoButton->SetActive(false);
    SetRequiredRuneIcon(false);
}

void RuneScrollItem::SetRune(const base::Ref<::Rune>& rune) {
    m_rune = rune;
    // Drops the subscription to the previous rune, so a row given another rune doesn't react to
    // the old one.
    m_countSubscription.Clear();
    m_countSubscription.Add(rune->EventCountChanged, [this](::Rune&) { Refresh(); });
    Refresh();
}

void RuneScrollItem::Refresh() {
    m_view->Show(
        RewardLook::Of(m_rune->Desc(), StringExt::SetMessageArgs(StringExt::Translate("lbl_count"), m_rune->Count())));
    // The look is applied again after the new content, so a change of count keeps the choice or
    // mark visible.
    ShowState();
}

// Hiding works before a rune is set, which OnInit relies on. Showing needs one, because the
// picture depends on its type.
void RuneScrollItem::SetRequiredRuneIcon(bool isShown) {
    m_requiredRuneIcon->GetObject().SetActive(isShown);
    if (isShown) SetSprite(m_requiredRuneIcon, AssetPathProvider::RequiredRuneIcon(m_rune->Type()));
}

void RuneScrollItem::OnDivineInfoClick() {
    if (m_divineInfoButton->IsActive()) UIMessageBoard::Instance().ShowMessage(UIMessageBoardType::DivineRuneInfo);
}

// ---- State

void RuneScrollItem::ShowState() const {
    // Chosen beats greyed out, which beats marked. A rune that is both greyed and marked looks
    // off, and looks fitting again once the greying ends, because its mark was kept.
    m_view->SetState(m_isChosen        ? ItemState::Chosen
                     : m_isDesaturated ? ItemState::Off
                     : m_isMarked      ? ItemState::Fits
                                       : ItemState::Usual);
}
void RuneScrollItem::SetFirstSelected() {
    m_isChosen = true;
    ShowState();
}
void RuneScrollItem::SetSecondSelected() {
    m_isMarked = true;
    ShowState();
}
// Greying isn't part of the selection and survives this reset.
void RuneScrollItem::ResetSelection() {
    m_isChosen = m_isMarked = false;
    ShowState();
}
void RuneScrollItem::SetDesaturated(bool isGrey) {
    m_isDesaturated = isGrey;
    ShowState();
}

// ---- Dragging

void RuneScrollItem::OnDown() {
    ZRScrollListItem::OnDown();
    // OnDragStarted uses m_subpanel without a test of its own, so it depends on this one.
    if (!m_isDesaturated && m_subpanel) StartDrag();
}
void RuneScrollItem::OnDragStarted() {
    // Dragging chooses the rune just as a click does, unless it is chosen already.
    if (!m_isChosen) m_subpanel->OnRuneClick(*this);
}
void RuneScrollItem::ReplaceTo(const engine::Handle<IReplaceableTarget>& target) {
    if (target && m_subpanel) m_subpanel->OnRuneApply(*this, target);
}

// ---- List

void KnorrRunesBehaviour::FillScrollList() {
    const auto& runes = Village().InventoryJunk->Runes();
    m_scrollList->AddItems<RuneScrollItem>(*m_itemPrototype, runes.Count(), [this](RuneScrollItem& item) {
        // The number of rows made so far is the index of the next rune: the first row takes rune
        // 0, the second rune 1. This needs m_items to be empty at the start, so the list can be
        // filled once; a second call would begin past the earlier runes.
        item.SetRune(Village().InventoryJunk->Runes()[m_items.Count()]);
        m_items.Add(item);
    });
}

engine::Handle<RuneScrollItem> KnorrRunesBehaviour::GetSelected() const {
    const auto* const chosen = m_items.Find([](const auto& item) { return item->IsFirstSelected(); });
    return chosen ? *chosen : nullptr;
}
void KnorrRunesBehaviour::ResetSelected() const {
    for (const auto& item : m_items) item->ResetSelection();
}
// SetSelected doesn't choose a rune: it marks runes as fitting. GetSelected returns the chosen one.
void KnorrRunesBehaviour::SetSelected() const {
    // This also drops the chosen rune, so GetSelected returns null afterwards.
    ResetSelected();
    for (const auto& item : m_items) item->SetSecondSelected();
}
void KnorrRunesBehaviour::SetSelected(RuneType type) const {
    ResetSelected();
    for (const auto& item : m_items)
        if (item->Rune()->Type() == type) item->SetSecondSelected();
}
void KnorrRunesBehaviour::SetDesaturated(int32_t allowedRunes) const {
    for (const auto& item : m_items) {
        const int32_t type = int32_t(item->Rune()->Type());
        // The types are used as bits, and each bit of a type must be allowed. With 6 allowed, type
        // 2 gives 6 & 2 = 2 and stays usable, while type 1 gives 0 and turns grey.
        item->SetDesaturated((allowedRunes & type) != type);
    }
}

void KnorrRunesBehaviour::OnShopButtonClick() { VillageSubpanels::OpenTrader(KnorrPanelState::Runes); }
