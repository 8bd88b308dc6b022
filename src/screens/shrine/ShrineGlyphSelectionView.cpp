/*
 * Lists the glyphs of the selected tab and keeps one of them selected. A tab change rebuilds the
 * rows and selects the first one. Clicks, rebuilds and ForceSelect all end in OnGlyphSelected,
 * which moves the mark and tells listeners.
 */
#include "screens/shrine/ShrineGlyphSelectionView.h"

#include "app/texts/StringExt.h"
#include "base/Describe.h"
#include "client/village/PlayersVillage.h"
#include "client/village/VillageControllerClient.h"
#include "game/balance/BalanceManager.h"
#include "village/buildings/Shrine.h"
#include "village/items/InventoryJunk.h"

namespace ZR_Client::UI::Village {

DESCRIBE(ShrineGlyphScrollItem, Base<ZRScrollListItem>, m_view, _name)
DESCRIBE(ShrineGlyphSelectionView, Base<UIBehaviourBase>, m_list, _scrollItemPrototype, m_tabs)

// ---- Glyph

void ShrineGlyphScrollItem::OnInit() {
    ZRScrollListItemOf::OnInit();
    // An upgrade can unlock the glyph, so the row updates itself without a rebuild of the list.
    m_subscriptions.Add(::Village().Shrine().EventUpgradeFinished, [this](auto&&...) { UpdateInfo(); });
    m_subscriptions.Add(::Village().InventoryJunk->EventGlyphCountChanged, [this](VillageGlyph& glyph) {
        if (glyph.BalanceID() == m_glyph) UpdateInfo();
    });
}

void ShrineGlyphScrollItem::SetData(CharacterEffectType glyph) {
    m_glyph = glyph;
    UpdateInfo();
}

void ShrineGlyphScrollItem::UpdateInfo() {
    // Must come before the text below: it fills the same label with the glyph's name, which the
    // level requirement then replaces. After an upgrade, this call brings the name back.
    m_view->Show(m_glyph, {.Count = Numbers::FormatGrouped(CountGlyphs(m_glyph))});
    if (!IsAvailable())
        _name->SetText(StringExt::SetMessageArgs(StringExt::Translate("shrine_lvl_req_format"),
                                                 Balance().GetGlyphType(m_glyph)->ShrineLevelNeeded));
    SetChosen(m_isChosen);
}

void ShrineGlyphScrollItem::SetChosen(bool isChosen) {
    m_isChosen = isChosen;
    // Without a glyph there is nothing to mark yet. The flag is kept, and UpdateInfo applies it
    // once SetData has been called.
    if (m_glyph == NoEffect) return;
    // Being chosen takes precedence over being locked, as the first row is selected even if its
    // level is too high.
    m_view->SetState(isChosen ? ItemState::Chosen : IsAvailable() ? ItemState::Usual : ItemState::Off);
}

void ShrineGlyphScrollItem::PerformClick() {
    if (IsAvailable()) ZRScrollListItemOf::PerformClick();
}

// ---- List

void ShrineGlyphSelectionView::ShowGlyphs() {
    // Each call adds another subscription, so this should run once.
    m_subscriptions.Add(m_tabs->EventSelectedItemChange, [this](int32_t) { UpdateScrollRect(); });
    UpdateScrollRect();
}

/// Glyphs for a low shrine level come first.
void ShrineGlyphSelectionView::UpdateScrollRect() {
    BXList<CharacterEffectType> glyphs = Balance().GlyphTypes[SelectedActivity()];
    std::ranges::stable_sort(glyphs, {}, [](auto glyph) { return Balance().GetGlyphType(glyph)->ShrineLevelNeeded; });
    // Cleared with the rows, so that OnGlyphSelected doesn't reset a row of the old list.
    m_selected = nullptr;
    m_items.Clear();
    m_list->Clear();
    m_list->AddItems<ShrineGlyphScrollItem>(
        *_scrollItemPrototype, glyphs.Count(), [=, this](ShrineGlyphScrollItem& item) {
            // The number of rows so far is the index of this one, as the row is added only
            // afterwards: the third row sees a count of 2 and gets glyphs[2].
            item.SetData(glyphs[m_items.Count()]);
            item.EventOnClick += Method<&ShrineGlyphSelectionView::OnGlyphSelected>(this);
            m_items.Add(item);
        });
    if (!m_items.empty()) OnGlyphSelected(*m_items[0]);
}

void ShrineGlyphSelectionView::OnGlyphSelected(ShrineGlyphScrollItem& item) {
    // The old row is reset first. In the other order, selecting the same row twice would leave it
    // unmarked.
    if (m_selected) m_selected->ResetSelection();
    m_selected = item;
    item.SetFirstSelected();
    EventGlyphSelected.SafeInvoke(item.Data());
}

void ShrineGlyphSelectionView::ShowTab(GlyphActivity activity) {
    if (SelectedActivity() != activity) m_tabs->SetSelectedIndex(int32_t(activity));
}

bool ShrineGlyphSelectionView::ForceSelect(CharacterEffectType glyph) {
    // A change of tab has to rebuild m_items before the loop below searches them.
    ShowTab(ToGlyphActivity(glyph));
    for (const auto& item : m_items)
        if (item->Data() == glyph && item->IsAvailable()) return OnGlyphSelected(*item), true;
    return false;
}

}
