#pragma once

#include "game/data/kinds/EffectGroups.h"
#include "screens/shared/CanvasEffects.h"
#include "ui/kit/ItemView.h"

namespace ZR_Client::UI::Village {

/// Returns the number of these glyphs that the player has.
int32_t CountGlyphs(CharacterEffectType glyph);
/// True if the level of the shrine is high enough for the glyph.
bool IsAvailable(CharacterEffectType glyph);

/// A glyph slot. Shows the glyph's picture, its name, and a stone that marks it as an active or a passive glyph.
class GlyphView final : public engine::Component {
public:
    /// `look` contains additional data to display.
    void Show(CharacterEffectType glyph, ItemLook look = {}) const;
    /// Shows an empty slot.
    void ShowEmpty() const;
    void SetState(ItemState state) const { m_view->SetState(state); }
    /// Plays an effect in the colour for this kind of glyph.
    void PlayEffect(CharacterEffectType glyph);
    RECORD(GlyphView)

private:
    engine::Handle<ItemView> m_view;
    engine::Handle<engine::Image> m_stone;
    WidgetEffect m_effect;
};

}
