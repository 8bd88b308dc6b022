#pragma once

#include "game/data/kinds/EffectGroups.h"
#include "screens/shared/CanvasEffects.h"
#include "ui/kit/ItemView.h"

namespace ZR_Client::UI::Village {

/// How many the player has.
int32_t CountOf(CharacterEffectType glyph);
/// The shrine is high enough for it.
bool IsAvailable(CharacterEffectType glyph);

/// A place where a glyph may lie: its picture, the stone that tells what it is for, and what it does.
class GlyphView final : public engine::Component {
public:
    /// `look` has what else is to be told of it.
    void Show(CharacterEffectType glyph, ItemLook look = {}) const;
    /// Nobody has put one there.
    void ShowEmpty() const;
    void SetState(ItemState state) const { m_view->SetState(state); }
    /// Shows that the glyph has just been put there.
    void PlayEffect(CharacterEffectType glyph);
    RECORD(GlyphView)

private:
    engine::Handle<ItemView> m_view;
    engine::Handle<engine::Image> m_stone;
    WidgetEffect m_effect;
};

}
