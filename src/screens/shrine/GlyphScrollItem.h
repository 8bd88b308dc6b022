#pragma once

#include "client/village/PlayersVillage.h"
#include "client/village/VillageControllerClient.h"
#include "screens/shrine/GlyphView.h"
#include "ui/lists/ZRScrollListItem.h"
#include "village/buildings/Shrine.h"

namespace ZR_Client::UI::Village {

/// Glyphs that the player has, in any list of them:
///
///     class GlyphForSale final : public GlyphScrollItem<GlyphForSale> { ... };
template <class T> class GlyphScrollItem : public ZRScrollListItemOf<T> {
public:
    void SetDesc(const ZR_Core::GlyphDesc& glyphs) {
        m_desc = glyphs;
        ChangeGlyphsCount(glyphs.Count);
        ResetSelection();
    }
    const ZR_Core::GlyphDesc& Desc() const noexcept { return m_desc; }
    void ChangeGlyphsCount(int32_t count) {
        m_view->Show(m_desc.CharacterEffectType(),
                     {.Count = base::ToText(count), .Rank = ::Village().Shrine().Level()});
    }

    bool IsFirstSelected() const noexcept { return m_state == ItemState::Chosen; }
    bool IsSecondSelected() const noexcept { return m_state == ItemState::Fits; }
    void SetFirstSelected() override { SetState(ItemState::Chosen); }
    void SetSecondSelected() { SetState(ItemState::Fits); }
    void ResetSelection() override { SetState(ItemState::Usual); }

protected:
    engine::Handle<GlyphView> m_view;

private:
    void SetState(ItemState state) {
        m_state = state;
        m_view->SetState(state);
    }

    ZR_Core::GlyphDesc m_desc;
    ItemState m_state{};
};

}
