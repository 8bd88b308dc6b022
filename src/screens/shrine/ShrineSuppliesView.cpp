/*
 * Fills the slots that show a rune's name, stone icon and count. ShowRunes gives each slot the
 * inventory's rune of one type, and from then on the slot follows that rune through its count
 * event, without further calls from the list. ResetRune ends this and hides the slot.
 */
#include "screens/shrine/ShrineSuppliesView.h"

#include "app/assets/AssetPathProvider.h"
#include "app/texts/ColorSettings.h"
#include "app/texts/Numbers.h"
#include "app/texts/TextProvider.h"
#include "base/Describe.h"
#include "client/village/PlayersVillage.h"
#include "client/village/VillageControllerClient.h"
#include "ui/manager/UIManager.h"
#include "village/items/InventoryJunk.h"

namespace ZR_Client::UI::Village {

DESCRIBE(ShrineRuneSlot, Base<UIBehaviourBase>, _name, _count, _stoneIcon)
DESCRIBE(ShrineSuppliesView, Base<UIBehaviourBase>, _runeSlots)

/// 9 999, 10k, 15.5k. Rounds half to even, but the division is in single precision: 10150 becomes 10.1k, not 10.2k.
static std::string Shorten(int32_t count) {
    if (count < 10000) return Numbers::FormatGrouped(count);
    // Rounds to whole tenths of a thousand: 15549 gives 155.49, then 155, and is shown as 15.5k.
    const auto tenths = int32_t(std::nearbyint(double(float(count) / 1000) * 10));
    return Numbers::LocalizeDecimalPoint(base::ToText(double(tenths) / 10)) + "k";
}

// ---- Rune

void ShrineRuneSlot::SetRune(const base::Ref<::Rune>& rune) {
    // Drops the subscription to the previous rune, whose changes would otherwise still redraw this
    // slot. It also clears the colour, so SetCountColor has to come after SetRune.
    ResetRune();
    m_rune = rune;
    GetObject().SetActive(true);
    m_countSubscription.Add(rune->EventCountChanged, [this](::Rune&) { ShowCount(); });
    _name->SetText(TextProvider::Get(rune->Type()));
    _name->SetStyleColor(UIManager::Instance().ColorSettings().GetRuneNameColor(rune->Type()));
    SetSprite(_stoneIcon, AssetPathProvider::RuneStone(rune->Type()));
    ShowCount();
}

void ShrineRuneSlot::ResetRune() {
    GetObject().SetActive(false);
    m_countSubscription.Clear();
    m_rune = nullptr;
    m_countColor.reset();
}

// Needs a rune in the slot, because ShowCount reads the count from it.
void ShrineRuneSlot::SetCountColor(engine::Color color) {
    m_countColor = color;
    ShowCount();
}

void ShrineRuneSlot::ShowCount() {
    _count->SetText(StringExt::SetMessageArgs(StringExt::Translate("lbl_count"), Shorten(m_rune->Count())));
    _count->SetStyleColor(m_countColor.value_or(engine::Color{1, 1, 1, 1}));
}

// ---- List

void ShrineSuppliesView::ShowRunes() {
    const auto types = base::EnumValues<RuneType>();
    // The slots are matched to the rune types by position, so the list needs at least as many
    // slots as there are types.
    for (size_t i = 0; i < types.size(); ++i)
        _runeSlots[i]->SetRune(::Village().InventoryJunk->TryGetRuneByRef(types[i]));
}

}
