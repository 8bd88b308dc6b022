#include "ui/items/GlyphSlots.h"

#include "app/assets/AssetPathProvider.h"
#include "app/texts/TextProvider.h"
#include "base/Describe.h"

namespace ZR_Client::UI::Common {

DESCRIBE(GlyphSlotIndicator, Base<UIBehaviour>, _lockedDummy, _glyphDummy, _emptyDummy, _glyphIcon)
DESCRIBE(GlyphSlotInfo, Base<GlyphSlotIndicator>, _glyphDesc)

void GlyphSlotIndicator::Show(const engine::Handle<engine::SceneObject>& activeDummy) {
    for (const auto& dummy : {_lockedDummy, _glyphDummy, _emptyDummy}) dummy->SetActive(dummy == activeDummy);
}

void GlyphSlotIndicator::SetGlyph(CharacterEffectType glyph) {
    Show(_glyphDummy);
    SetSprite(_glyphIcon, AssetPathProvider::GlyphIcon(int32_t(glyph)));
}

void GlyphSlotInfo::SetGlyph(CharacterEffectType glyph, int32_t level) {
    GlyphSlotIndicator::SetGlyph(glyph);
    _glyphDesc->SetText(TextProvider::Get(ProductType::Glyph, glyph) + ":" +
                        TextProvider::GetGlyphLevelMinimizedDescription(glyph, level));
}

}
