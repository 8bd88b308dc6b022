#pragma once

#include "game/data/balance/EquipmentBalance.h"
#include "game/data/records/EquipmentRecords.h"
#include "ui/items/GlyphSlots.h"
#include "ui/kit/ItemView.h"

/// The appearance of a weapon or a piece of armour. Any ItemView can show the basics, an EquipmentView shows
/// everything.
///
///     view->Show(EquipmentLook::Of(item));
///     slot->Show(EquipmentLook::Of(recipe, MaterialQuality::Brilliant)); // a preview
struct EquipmentLook : ItemLook {
    using Glyph = base::Ref<ZR_Core::GlyphSlot>;

    bool IsPair = false;   ///< for light swords and axes, whose picture is shown twice
    bool IsWeapon = false; ///< Count is its damage; otherwise the health that it adds
    BXList<Glyph> Glyphs;  ///< one for each slot

    static EquipmentLook Of(const ZR_Core::EquipmentItemDesc& item);
    /// With the quality Any, no material has been chosen yet, and Count is a range.
    static EquipmentLook Of(const ZR_Core::RecipeDesc& recipe, MaterialQuality quality);
    /// For an item in production: `reforged` with its new material, or a new item if it is null.
    static EquipmentLook Of(const ZR_Core::RecipeDesc& recipe, const ZR_Core::EquipmentItemDesc* reforged);

    /// Describes the damage or health in words.
    std::string Effect() const;
    /// Calls `show` for each glyph, and locks the widgets of missing slots.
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

/// Shows a complete EquipmentLook. All parts except m_item are optional.
class EquipmentView final : public engine::Component {
public:
    void Show(const EquipmentLook& look) const;
    void SetState(ItemState state) const { m_item->SetState(state); }
    RECORD(EquipmentView)

private:
    engine::Handle<ItemView> m_item;
    engine::Handle<engine::Image> m_secondPicture; // for pairs
    engine::Handle<engine::Image> m_sign;          // the icon of the stat
    BXList<engine::Handle<ZR_Client::UI::Common::GlyphSlotIndicator>> _glyphSlots;
    engine::Handle<engine::SceneObject> _uniqueItemEffect;
};
