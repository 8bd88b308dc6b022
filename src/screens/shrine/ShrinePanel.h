#pragma once

#include "async/Task.h"
#include "screens/shared/BuildingPanel.h"
#include "screens/shrine/ShrineGlyphCraftView.h"
#include "screens/shrine/ShrineGlyphEnchantView.h"
#include "screens/shrine/ShrineGlyphSelectionView.h"
#include "screens/shrine/ShrineLocketView.h"

namespace ZR_Client::UI::Village {

/// The actions for the selected glyph: crafting it, or putting it into an item.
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
    engine::Handle<UITabGroupBehaviour> _togglesDummy; // craft; enchant an item
    engine::Handle<engine::SceneObject> m_locketHint;  // replaces the tabs for glyphs that belong in the locket
    engine::Handle<engine::SceneObject> m_itemHint;    // replaces the locket for glyphs that belong in items
};

/// The shrine, where the player crafts glyphs from runes, chooses some for battles and puts others into weapons and
/// armour.
class ShrinePanel final : public BuildingPanel {
public:
    using Item = base::Ref<ZR_Core::EquipmentItemDesc>;
    template <class T = void> using Task = Duskel::Async::Task<T>;

    void OnInit() override;
    bool IsUpgradeHeaderAvailable() const override { return true; }

    /// Opens the tab with glyphs for items.
    void ShowEnchantView() { _glyphSelectionView->ForceSelectPassiveTab(); }
    /// Selects the glyph if the level of the shrine is high enough for it.
    void ShowGlyph(CharacterEffectType glyph) { _glyphSelectionView->ForceSelect(glyph); }
    /// The player has to select a slot in the locket for this glyph.
    CharacterEffectType PendingGlyphToEquip = NoEffect;

    /// Puts a glyph into a slot of the item and lets the player choose the result. The automatic mode chooses the
    /// best one and then repeats this, for example until the glyphs run out.
    void StartEnchantment(const Item& item, int32_t slot, CharacterEffectType glyph, bool isAuto);
    /// Continues an enchantment that has already been started.
    void StartEnchantmentOptionSelectionAsync(const Item& item, bool isAuto);
    RECORD(ShrinePanel)

private:
    void UpdateGlyphSelection(CharacterEffectType glyph);

    void OnEquipClicked(CharacterEffectType glyph);
    void OnUnequipClicked(CharacterEffectType glyph);
    void OnLocketSlotSelected(ShrineLocketGlyphSlot& slot);

    void OnCraftClicked(CharacterEffectType glyph);
    void Craft(CharacterEffectType glyph);
    void ShowCraftProblem(CharacterEffectType glyph, ZR_Core::NotAllowedToStartRunespellReason reason);
    void ShowMissingRunes();
    void ShowMissingMoney(CharacterEffectType glyph);

    struct Enchantment {
        ShrinePanel::Item Item;
        int32_t Slot = -1;
        CharacterEffectType Glyph = NoEffect; // NoEffect if the glyph has already been used
    };
    void OnEnchantmentClicked(ShrineEnchantEquipmentSlot& slot);
    Task<> Enchant(Enchantment next, bool isAuto);
    Task<bool> Begin(Enchantment next);
    template <class T> Task<T> SendRequest(std::function<Task<T>()> action);

    engine::Handle<ShrineGlyphInfoView> _glyphInfoView;
    engine::Handle<ShrineGlyphSelectionView> _glyphSelectionView;
    engine::Handle<ShrineSuppliesView> _suppliesView;
    engine::Handle<ShrineLocketView> _locketView;
};

}
