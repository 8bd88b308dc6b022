#include "screens/shared/items/EquipmentLook.h"

#include "app/assets/AssetPathProvider.h"
#include "app/assets/SpriteLoading.h"
#include "app/texts/StringUtils.h"
#include "app/texts/TextProvider.h"
#include "base/Describe.h"
#include "client/connection/OnlineVillage.h"
#include "client/village/PlayersVillage.h"
#include "game/balance/BalanceManager.h"
#include "screens/shared/rewards/RewardLook.h"

using ZR_Client::Utils::StringUtils;

DESCRIBE(EquipmentView, Base<engine::Component>, m_item, m_secondPicture, m_sign, _glyphSlots, _uniqueItemEffect)

/// Names the heroes who can wear the items of a recipe. If all heroes can, returns the part of the body instead.
static std::string DescribeWearers(const ZR_Core::RecipeDesc& recipe) {
    BXList<std::string> names;
    bool canAllWear = true;
    for (const auto hero : base::EnumValues<CharacterType>()) {
        if (PlayerSession().IsCharacterDisabled(hero)) continue;
        if (HasAnyFlag(recipe.CharacterViewTypes, ToCharacterViewTypeFlag(ToCharacterViewType(hero))))
            names.Add(TextProvider::GetCharacterName(hero));
        else
            canAllWear = false;
    }
    return canAllWear || names.empty() ? StringExt::Translate("equipment_place_" + base::EnumText(recipe.ItemType))
                                       : base::Join(", ", names);
}

/// Returns what all items of the recipe have in common.
static EquipmentLook LookOf(const ZR_Core::RecipeDesc& recipe) {
    constexpr size_t PrefixLength = std::string_view("gui/").size(); // ItemView adds this prefix
    EquipmentLook look;
    look.Picture = AssetPathProvider::EquipmentItemIcon(recipe.ResourceItemType, recipe.ViewType).substr(PrefixLength);
    look.Note = DescribeWearers(recipe);
    look.Rank = recipe.Rank;
    look.IsPair = recipe.ResourceItemType == ResourceItemType::LightSword ||
                  recipe.ResourceItemType == ResourceItemType::LightAxe;
    look.IsWeapon = recipe.BonusType == EquipmentItemBonusType::Damage;
    return look;
}

EquipmentLook EquipmentLook::Of(const ZR_Core::EquipmentItemDesc& item) {
    const auto recipe = Balance().AllRecipes[item.BalanceID];
    EquipmentLook look = LookOf(*recipe);
    look.Name = TextProvider::GetEquipmentItem(item);
    look.Count = StringUtils::FormatNumberByDigitNumber3(item.GetStatModifier());
    look.Quality = Quality::Of(item);
    look.Rank -= item.IsUnique; // a unique item counts as one rank below its recipe
    look.Glyphs = item.GlyphSlots;
    return look;
}

EquipmentLook EquipmentLook::Of(const ZR_Core::RecipeDesc& recipe, MaterialQuality quality) {
    const auto format = [](int32_t value) -> std::string { return StringUtils::FormatNumberByDigitNumber3(value); };
    EquipmentLook look = LookOf(recipe);
    look.Name = TextProvider::GetEquipmentItem(recipe.ID, /*isUnique*/ false);
    const bool isAnyMaterial = quality == MaterialQuality::Any;
    look.Count = isAnyMaterial ? StringExt::SetMessageArgs(StringExt::Translate("lbl_scheme_item_effect"),
                                                           format(recipe.MinStatModifierValue),
                                                           format(recipe.MaxStatModifierValue))
                               : format(recipe.GetStatModifier(quality));
    look.Quality = isAnyMaterial ? ItemQuality::Grey : Quality::Of(quality);
    return look;
}

EquipmentLook EquipmentLook::Of(const ZR_Core::RecipeDesc& recipe, const ZR_Core::EquipmentItemDesc* reforged) {
    const MaterialQuality quality = recipe.MainMaterialQuality();
    if (!reforged || quality == MaterialQuality::Any) return Of(recipe, quality);
    ZR_Core::EquipmentItemDesc item = *reforged;
    item.MainMaterial = quality;
    return Of(item);
}

std::string EquipmentLook::Effect() const {
    return StringExt::SetMessageArgs(StringExt::Translate(IsWeapon ? "lbl_weapon_effect" : "lbl_armor_effect"), Count);
}

void EquipmentView::Show(const EquipmentLook& look) const {
    m_item->Show(look);
    if (m_secondPicture) {
        m_secondPicture->GetObject().SetActive(look.IsPair);
        if (look.IsPair) SpriteLoading::SetSprite(m_secondPicture, "gui/" + look.Picture);
    }
    if (m_sign) {
        m_sign->GetObject().SetActive(!look.Count.empty());
        SpriteLoading::SetSprite(m_sign, look.IsWeapon ? "gui/icons/sword" : "gui/icons/heart");
    }
    look.ShowGlyphs(_glyphSlots, [](auto& slot, const ZR_Core::GlyphSlot& glyph) { slot.SetGlyph(glyph.GlyphType); });
    if (_uniqueItemEffect) _uniqueItemEffect->SetActive(look.Quality == ItemQuality::Violet); // only unique items
}
