#pragma once

#include "screens/shared/prices/Prices.h"
#include "screens/shrine/GlyphView.h"
#include "screens/shrine/ShrineGlyphPopups.h"
#include "screens/shrine/ShrineSuppliesView.h"
#include "ui/touch/Control.h"

namespace ZR_Client::UI::Village {

/// Sets how many glyphs are crafted at once. Each click selects the next number that the player can afford.
class ShrineGlyphCraftMultiplierBehaviour final : public UIBehaviourBase {
public:
    ActionNative<int32_t> EventMultiplierChanged; ///< changed by the player

    void OnInit() override;

    /// Sets which glyph is crafted, and selects a lower number if the player can't afford the current one.
    void Refresh(CharacterEffectType glyph);
    int32_t Multiplier() const { return _craftingMultipliers[m_index]; }
    int32_t MultiplierIndex() const noexcept { return m_index; }

    /// The button's background for players with this title.
    struct VipBackground {
        VIPStatus Status{};
        std::string Background; // the path of a sprite
        RECORD(VipBackground)
    };
    RECORD(ShrineGlyphCraftMultiplierBehaviour)

private:
    bool IsMultiplierValid(int32_t index) const;
    void OnClick();
    void UpdateLabel();

    engine::Handle<engine::Image> _background;
    engine::Handle<ZRText> _multiplierLabel;
    int32_t _minimumCraftsToAllowMultiplier = 1; // if 2, crafting 10 at once requires enough runes and money for 20
    BXList<int32_t> _craftingMultipliers{1};     // the first one is always available
    BXList<VipBackground> _customBackgrounds;

    int32_t m_index = 0;
    CharacterEffectType m_glyph = NoEffect;
};

/// The effect and cost of a glyph, with buttons to craft it and put it into the locket.
class ShrineGlyphCraftView final : public UIBehaviourBase {
public:
    ActionNative<CharacterEffectType> EventCraftClicked, EventEquipClicked, EventUnequipClicked;

    void OnInit() override;

    void SelectGlyph(CharacterEffectType glyph);
    CharacterEffectType Glyph() const noexcept { return m_glyph; }
    void Refresh();
    int32_t Multiplier() const { return _multiplierBehaviour->Multiplier(); }
    void ShowPopup(CharacterEffectType glyph, int32_t count) { _popupQueue->Show(glyph, count); }

    // Button handlers.
    void OnCraftClick() { EventCraftClicked.SafeInvoke(m_glyph); }
    void OnEquipClick() { EventEquipClicked.SafeInvoke(m_glyph); }
    void OnUnequipClick() { EventUnequipClicked.SafeInvoke(m_glyph); }
    RECORD(ShrineGlyphCraftView)

private:
    void RefreshRuneCost();
    void RefreshButtons();

    engine::Handle<GlyphView> m_view;
    engine::Handle<PriceBehaviour> _craftCost;
    engine::Handle<engine::SceneObject> _craftButton, _equipButton, _unEquipButton;
    engine::Handle<ShrineGlyphPopupQueue> _popupQueue;
    engine::Handle<ShrineGlyphCraftMultiplierBehaviour> _multiplierBehaviour;
    BXList<engine::Handle<ShrineRuneSlot>> _runeCostSlots;

    CharacterEffectType m_glyph = NoEffect;
};

}
