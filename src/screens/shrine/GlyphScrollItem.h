#pragma once

#include "app/texts/Numbers.h"
#include "client/village/PlayersVillage.h"
#include "client/village/VillageControllerClient.h"
#include "screens/shared/items/Choosable.h"
#include "screens/shrine/GlyphView.h"
#include "ui/lists/ZRScrollListItem.h"
#include "village/buildings/Shrine.h"

namespace ZR_Client::UI::Village {

/// Base class of rows that show glyphs of one kind:
///
///     class GlyphForSale final : public GlyphScrollItem<GlyphForSale> { ... };
///
/// No list uses it yet.
template <class T> class GlyphScrollItem : public Choosable<ZRScrollListItemOf<T>, GlyphView> {
public:
    void SetDesc(const ZR_Core::GlyphDesc& glyphs) {
        m_desc = glyphs;
        ChangeGlyphsCount(glyphs.Count);
        this->ResetSelection();
    }
    const ZR_Core::GlyphDesc& Desc() const noexcept { return m_desc; }
    void ChangeGlyphsCount(int32_t count) {
        this->m_view->Show(m_desc.CharacterEffectType(),
                           {.Count = Numbers::FormatGrouped(count), .Rank = ::Village().Shrine().Level()});
    }

private:
    ZR_Core::GlyphDesc m_desc;
};

}
