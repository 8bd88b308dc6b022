#pragma once

#include "async/Task.h"
#include "screens/shared/BuildingPanel.h"
#include "screens/shrine/ShrineGlyphCraftView.h"
#include "screens/shrine/ShrineGlyphEnchantView.h"
#include "screens/shrine/ShrineGlyphSelectionView.h"
#include "screens/shrine/ShrineLocketView.h"

namespace ZR_Client::UI::Village {

/// What can be done with the glyph that was chosen: it is made, or put into an item.
class ShrineGlyphInfoView final : public UIBehaviourBase {
public:
    void OnInit() override;

    void SelectGlyph(CharacterEffectType glyph);
    void Refresh() { _glyphCraftView->Refresh(); }
    ShrineGlyphCraftView& CraftView() const { return *_glyphCraftView; }
    ShrineGlyphEnchantView& EnchantView() const { return *_glyphEnchantView; }
    RECORD(ShrineGlyphInfoView)

private:
    void UpdateTabs();

    engine::Handle<ShrineGlyphCraftView> _glyphCraftView;
    engine::Handle<ShrineGlyphEnchantView> _glyphEnchantView;
    engine::Handle<UITabGroupBehaviour> _togglesDummy; // to make it, and to put it into an item
    engine::Handle<engine::SceneObject> m_locketHint;  // in their place for glyphs that the locket takes
    engine::Handle<engine::SceneObject> m_itemHint;    // in the place of the locket for the others
};

/// The shrine: the player makes glyphs of runes, takes some into battle, and puts others into weapons and armour.
class ShrinePanel final : public BuildingPanel {
public:
    using Item = base::Ref<ZR_Core::EquipmentItemDesc>;
    template <class T = void> using Task = Duskel::Async::Task<T>;

    void OnInit() override;
    bool IsUpgradeHeaderAvailable() const override { return true; }

    /// The glyphs for items.
    void ShowEnchantView() { _glyphSelectionView->ForceSelectPassiveTab(); }
    /// One that the shrine is high enough for.
    void ShowGlyph(CharacterEffectType glyph) { _glyphSelectionView->ForceSelect(glyph); }
    /// The player has still to choose a place in the locket for it.
    CharacterEffectType PendingGlyphToEquip = NoEffect;

    /// A glyph for a place of the item, and the player's choice. In the automatic mode others follow, until he stops it
    /// or has none left.
    void StartEnchantment(const Item& item, int32_t slot, CharacterEffectType glyph, bool isAuto);
    /// The choice alone, for an enchantment that has begun.
    void StartEnchantmentOptionSelectionAsync(const Item& item, bool isAuto);
    RECORD(ShrinePanel)

private:
    void UpdateGlyphSelection(CharacterEffectType glyph);

    void OnEquipClicked(CharacterEffectType glyph);
    void OnUnequipClicked(CharacterEffectType glyph);
    void OnLocketSlotSelected(ShrineLocketGlyphSlot& slot);

    void OnCraftClicked(CharacterEffectType glyph);
    void Craft(CharacterEffectType glyph);
    void TellWhyNot(CharacterEffectType glyph, ZR_Core::NotAllowedToStartRunespellReason reason);
    void TellOfRunes();
    void TellOfMoney(CharacterEffectType glyph);

    struct Enchantment {
        ShrinePanel::Item Item;
        int32_t Slot = -1;
        CharacterEffectType Glyph = NoEffect; // it has been given already
    };
    void OnEnchantmentClicked(ShrineEnchantEquipmentSlot& slot);
    Task<> Enchant(Enchantment next, bool isAuto);
    Task<bool> Begin(Enchantment next);
    template <class T> Task<T> Do(std::function<Task<T>()> deed);

    engine::Handle<ShrineGlyphInfoView> _glyphInfoView;
    engine::Handle<ShrineGlyphSelectionView> _glyphSelectionView;
    engine::Handle<ShrineSuppliesView> _suppliesView;
    engine::Handle<ShrineLocketView> _locketView;
};

}
