#pragma once

#include "screens/shrine/GlyphView.h"
#include "village/items/Goods.h"

namespace ZR_Client::UI::Village {

/// A place of the locket.
class ShrineLocketGlyphSlot final : public UIBehaviourBase {
public:
    ActionNative<ShrineLocketGlyphSlot&> EventSelected;

    void OnInit() override;

    const base::Ref<VillageGlyph>& Glyph() const noexcept { return m_glyph; }
    /// None empties it. The host is told.
    void ChangeGlyph(const base::Ref<VillageGlyph>& glyph);

    // A glyph can go there: in place of another one, or into an empty place.
    void SelectPrimary() const { m_view->SetState(ItemState::Chosen); }
    void SelectSecondary() const { m_view->SetState(ItemState::Fits); }
    void ResetSelection() const { m_view->SetState(ItemState::Usual); }
    RECORD(ShrineLocketGlyphSlot)

private:
    void UpdateGlyphInfo();
    void OnGlyphCountChanged(VillageGlyph& glyph);

    int32_t _index = 0; // in the locket
    engine::Handle<GlyphView> m_view;

    base::Ref<VillageGlyph> m_glyph;
};

/// The active glyphs that the player takes into battle.
class ShrineLocketView final : public UIBehaviourBase {
public:
    ActionNative<ShrineLocketGlyphSlot&> EventSlotSelected;

    void OnInit() override;

    /// From another place, if it lies there. A place that has it already gives it back.
    void SetGlyph(CharacterEffectType glyph, ShrineLocketGlyphSlot& target);
    void RemoveGlyph(CharacterEffectType glyph);
    /// The player shall choose a place.
    void HightlightAll();
    void CancelHighlight();
    RECORD(ShrineLocketView)

private:
    BXList<engine::Handle<ShrineLocketGlyphSlot>> _slots;
    engine::Handle<engine::SceneObject> _locketTooltipDummy; // says so
    engine::Handle<engine::SceneObject> m_title;             // in its place otherwise
};

}
