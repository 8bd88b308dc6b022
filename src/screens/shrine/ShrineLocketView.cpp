/*
 * Shows the glyphs in the locket and changes them. Each slot reads its glyph from the inventory
 * once and then keeps its own reference, which ChangeGlyph updates along with the player's data.
 * Slot clicks are passed on by the locket, and its owner answers with SetGlyph or RemoveGlyph.
 */
#include "screens/shrine/ShrineLocketView.h"

#include "app/texts/StringExt.h"
#include "base/Describe.h"
#include "client/village/PlayersVillage.h"
#include "client/village/VillageControllerClient.h"
#include "client/village/actions/CraftActions.h"
#include "ui/touch/Control.h"
#include "village/items/InventoryEquip.h"
#include "village/items/InventoryJunk.h"

namespace ZR_Client::UI::Village {

DESCRIBE(ShrineLocketGlyphSlot, Base<UIBehaviourBase>, _index, m_view)
DESCRIBE(ShrineLocketView, Base<UIBehaviourBase>, _slots, _locketTooltipDummy, m_title)

static InventoryJunk& OwnGlyphs() { return *::Village().InventoryJunk; }

// ---- Slot

void ShrineLocketGlyphSlot::OnInit() {
    m_subscriptions.Add(OwnGlyphs().EventGlyphCountChanged, Method<&ShrineLocketGlyphSlot::OnGlyphCountChanged>(this));
    m_subscriptions.Add(Control()->EventClick, [this] { EventSelected.SafeInvoke(*this); });
    m_glyph = ::Village().InventoryEquip->LocketGlyphs()[_index];
    UpdateGlyphInfo();
}

void ShrineLocketGlyphSlot::ChangeGlyph(const base::Ref<VillageGlyph>& glyph) {
    PlayerActions::SetGlyph(_index, glyph);
    m_glyph = glyph;
    UpdateGlyphInfo();
    if (glyph) m_view->PlayEffect(glyph->BalanceID());
}

void ShrineLocketGlyphSlot::UpdateGlyphInfo() {
    // Also removes the slot's highlight, so a changed glyph count ends it for this slot.
    ResetSelection();
    if (!m_glyph) return m_view->ShowEmpty();
    const CharacterEffectType type = m_glyph->BalanceID();
    m_view->Show(type, {.Count = StringExt::SetMessageArgs(StringExt::Translate("lbl_count"), CountGlyphs(type))});
}

void ShrineLocketGlyphSlot::OnGlyphCountChanged(VillageGlyph& glyph) {
    // The event is raised for other glyphs too, and an empty slot has nothing to compare.
    if (m_glyph && m_glyph->BalanceID() == glyph.BalanceID()) UpdateGlyphInfo();
}

// ---- Locket

void ShrineLocketView::OnInit() {
    for (const auto& slot : _slots)
        m_subscriptions.Add(slot->EventSelected, [this](auto& selected) { EventSlotSelected.SafeInvoke(selected); });
    CancelHighlight();
}

void ShrineLocketView::SetGlyph(CharacterEffectType glyph, ShrineLocketGlyphSlot& target) {
    // Must be read before RemoveGlyph, which empties the target if it holds this glyph. If the
    // glyph is in slot 0 and the target is slot 1, slot 0 is emptied and slot 1 filled. If the
    // target is slot 0, it just becomes empty.
    const bool wasInSlot = target.Glyph() && target.Glyph()->BalanceID() == glyph; // then it is only removed
    RemoveGlyph(glyph);
    // A different glyph in the target slot is simply replaced. The lookup is made only for a glyph
    // that the player owns.
    if (!wasInSlot && OwnGlyphs().ContainsGlyph(glyph)) target.ChangeGlyph(OwnGlyphs().Glyphs()[glyph]);
}

void ShrineLocketView::RemoveGlyph(CharacterEffectType glyph) {
    for (const auto& slot : _slots)
        if (slot->Glyph() && slot->Glyph()->BalanceID() == glyph) slot->ChangeGlyph(nullptr);
    // Done even if no slot contained the glyph, so SetGlyph ends the choice of a slot in every
    // case.
    CancelHighlight();
}

void ShrineLocketView::HightlightAll() {
    _locketTooltipDummy->SetActive(true);
    m_title->SetActive(false);
    // The call depends on whether the slot is filled, so the player can see where a glyph would be
    // replaced.
    for (const auto& slot : _slots) slot->Glyph() ? slot->SelectPrimary() : slot->SelectSecondary();
}

void ShrineLocketView::CancelHighlight() {
    _locketTooltipDummy->SetActive(false);
    m_title->SetActive(true);
    for (const auto& slot : _slots) slot->ResetSelection();
}

}
