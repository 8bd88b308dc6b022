#pragma once

#include "screens/shrine/GlyphView.h"
#include "village/items/Goods.h"

namespace ZR_Client::UI::Village {

/// A slot of the locket.
class ShrineLocketGlyphSlot final : public UIBehaviourBase {
public:
    ActionNative<ShrineLocketGlyphSlot&> EventSelected;

    void OnInit() override;

    const base::Ref<VillageGlyph>& Glyph() const noexcept { return m_glyph; }
    /// Null empties the slot. The host is notified.
    void ChangeGlyph(const base::Ref<VillageGlyph>& glyph);

    // Show that a glyph can be put here: SelectPrimary if it replaces another one, SelectSecondary in an empty slot.
    void SelectPrimary() const { m_view->SetState(ItemState::Chosen); }
    void SelectSecondary() const { m_view->SetState(ItemState::Fits); }
    void ResetSelection() const { m_view->SetState(ItemState::Usual); }
    RECORD(ShrineLocketGlyphSlot)

private:
    void UpdateGlyphInfo();
    void OnGlyphCountChanged(VillageGlyph& glyph);

    int32_t _index = 0; // of the slot
    engine::Handle<GlyphView> m_view;

    base::Ref<VillageGlyph> m_glyph;
};

/// The locket with the active glyphs that the player takes into battle.
class ShrineLocketView final : public UIBehaviourBase {
public:
    ActionNative<ShrineLocketGlyphSlot&> EventSlotSelected;

    void OnInit() override;

    /// Moves the glyph to this slot, if necessary from another one. If the slot already contains it, removes it.
    void SetGlyph(CharacterEffectType glyph, ShrineLocketGlyphSlot& target);
    void RemoveGlyph(CharacterEffectType glyph);
    /// Asks the player to select a slot.
    void HightlightAll();
    void CancelHighlight();
    RECORD(ShrineLocketView)

private:
    BXList<engine::Handle<ShrineLocketGlyphSlot>> _slots;
    engine::Handle<engine::SceneObject> _locketTooltipDummy; // explains how to select a slot
    engine::Handle<engine::SceneObject> m_title;             // replaced by the tooltip
};

}
