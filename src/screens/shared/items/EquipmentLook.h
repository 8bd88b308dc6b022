#pragma once

#include "game/data/balance/EquipmentBalance.h"
#include "game/data/records/EquipmentRecords.h"
#include "ui/items/GlyphSlots.h"
#include "ui/kit/ItemView.h"

/// How a weapon or armour looks, wherever it is shown. Any piece of the kit with an ItemView can show it, an
/// EquipmentView the rest.
///
///     view->Show(EquipmentLook::Of(item));
///     slot->Show(EquipmentLook::Of(recipe, MaterialQuality::Brilliant)); // as it would be
struct EquipmentLook : ItemLook {
    using Glyph = base::Ref<ZR_Core::GlyphSlot>;

    bool IsPair = false;   ///< light swords and axes: its picture stands there twice
    bool IsWeapon = false; ///< its count is damage, and not health
    BXList<Glyph> Glyphs;  ///< one for each place

    static EquipmentLook Of(const ZR_Core::EquipmentItemDesc& item);
    /// With the quality Any nobody has chosen a material yet: its count is a range.
    static EquipmentLook Of(const ZR_Core::RecipeDesc& recipe, MaterialQuality quality);
    /// What smiths make: the item that was forged before, with another material, or a new one.
    static EquipmentLook Of(const ZR_Core::RecipeDesc& recipe, const ZR_Core::EquipmentItemDesc* reforged);

    /// Its count, in words.
    std::string Effect() const;
    /// Each widget stands for a place, and is locked where the item has none. `show` puts a glyph there.
    template <class Widget, class F> void ShowGlyphs(const BXList<engine::Handle<Widget>>& widgets, F show) const {
        for (int32_t i = 0; i < widgets.Count(); ++i) {
            if (i >= Glyphs.Count())
                widgets[i]->SetLocked();
            else if (Glyphs[i]->GlyphType == NoEffect)
                widgets[i]->SetEmpty();
            else
                show(*widgets[i], *Glyphs[i]);
        }
    }
};

/// Shows all of it. Each part is there or not.
class EquipmentView final : public engine::Component {
public:
    void Show(const EquipmentLook& look) const;
    void SetState(ItemState state) const { m_item->SetState(state); }
    RECORD(EquipmentView)

private:
    engine::Handle<ItemView> m_item;
    engine::Handle<engine::Image> m_secondPicture; // of a pair
    engine::Handle<engine::Image> m_sign;          // of what it adds
    BXList<engine::Handle<ZR_Client::UI::Common::GlyphSlotIndicator>> _glyphSlots;
    engine::Handle<engine::SceneObject> _uniqueItemEffect;
};
