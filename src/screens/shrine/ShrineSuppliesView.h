#pragma once

#include "engine/ui/Image.h"
#include "ui/panels/UIBehaviour.h"
#include "ui/texts/ZRText.h"
#include "village/items/Goods.h"

namespace ZR_Client::UI::Village {

/// A type of rune, with the number that the player has or that a glyph needs.
class ShrineRuneSlot final : public UIBehaviourBase {
public:
    void OnDeInit() override { ResetRune(); }

    void SetRune(const base::Ref<::Rune>& rune);
    /// Hides the slot.
    void ResetRune();
    void SetCountColor(engine::Color color);

    const base::Ref<::Rune>& Rune() const noexcept { return m_rune; }
    const std::optional<engine::Color>& CountColorOverride() const noexcept { return m_countColor; }
    RECORD(ShrineRuneSlot)

private:
    void ShowCount();

    engine::Handle<ZRText> _name, _count;
    engine::Handle<engine::Image> _stoneIcon;

    base::Ref<::Rune> m_rune;
    std::optional<engine::Color> m_countColor;
    Subscriptions m_countSubscription;
};

/// All runes of the player.
class ShrineSuppliesView final : public UIBehaviourBase {
public:
    /// Called when the panel's widgets are initialised.
    void ShowRunes();
    RECORD(ShrineSuppliesView)

private:
    BXList<engine::Handle<ShrineRuneSlot>> _runeSlots; // one for each type
};

}
