/*
 * Turns a glyph type into what a slot displays, and looks up how many the player owns and whether
 * the shrine's level allows it. Picture and name depend on the glyph itself, but the stone and the
 * effect's colour only on its activity. ShowEmpty hides the stone and Show activates it again, so
 * one view can switch between both.
 */
#include "screens/shrine/GlyphView.h"

#include "app/assets/AssetPathProvider.h"
#include "app/assets/SpriteLoading.h"
#include "app/texts/ColorSettings.h"
#include "app/texts/TextProvider.h"
#include "base/Describe.h"
#include "client/village/PlayersVillage.h"
#include "client/village/VillageControllerClient.h"
#include "game/balance/BalanceManager.h"
#include "ui/manager/UIManager.h"
#include "village/buildings/Shrine.h"
#include "village/items/InventoryJunk.h"

namespace ZR_Client::UI::Village {

DESCRIBE(GlyphView, Base<engine::Component>, m_view, m_stone, m_effect)

int32_t CountGlyphs(CharacterEffectType glyph) {
    const auto& inventory = *::Village().InventoryJunk;
    // A glyph that the inventory doesn't contain counts as 0, without a call to GetGlyph.
    return inventory.ContainsGlyph(glyph) ? inventory.GetGlyph(int32_t(glyph)).Count() : 0;
}

bool IsAvailable(CharacterEffectType glyph) {
    const int32_t level = ::Village().Shrine().Level();
    return ZR_Core::Managers::BalanceManager::IsGlyphAvailable(*Balance().GetGlyphType(glyph), level);
}

// Replaces the caller's Picture, Quality and Name. Other fields, such as Note, Rank and Count, are
// passed on unchanged.
void GlyphView::Show(CharacterEffectType glyph, ItemLook look) const {
    constexpr size_t PrefixLength = std::string_view("gui/").size(); // ItemView adds this prefix
    look.Picture = AssetPathProvider::GlyphIcon(int32_t(glyph)).substr(PrefixLength);
    look.Quality = ItemQuality::Blue; // glyphs have no quality, so all are blue
    look.Name = TextProvider::Get(ProductType::Glyph, glyph);
    m_view->Show(look);
    m_stone->GetObject().SetActive(true);
    SpriteLoading::SetSprite(m_stone, AssetPathProvider::GlyphStone(ToGlyphActivity(glyph)));
}

void GlyphView::ShowEmpty() const {
    m_view->Show({.Name = StringExt::Translate("lbl_empty_slot")});
    m_stone->GetObject().SetActive(false);
}

void GlyphView::PlayEffect(CharacterEffectType glyph) {
    m_effect.Play(m_view->GetObject(),
                  UIManager::Instance().ColorSettings().GetGlyphActivityColor(ToGlyphActivity(glyph)));
}

}
