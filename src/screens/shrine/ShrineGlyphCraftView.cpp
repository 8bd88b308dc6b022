/*
 * Shows the effect and cost of the selected glyph, and lets the player choose how many to craft at
 * once. SelectGlyph passes the glyph to the multiplier first and then redraws the view, because
 * the prices are calculated from Multiplier(). Changes to runes, title or shrine level take the
 * same path again, while a click on the multiplier only redraws the view. Crafting and equipping
 * are left to the subscribers of the view's events. NoEffect means that no glyph is selected.
 */
#include "screens/shrine/ShrineGlyphCraftView.h"

#include "app/texts/TextProvider.h"
#include "base/Describe.h"
#include "client/village/PlayersVillage.h"
#include "client/village/VillageControllerClient.h"
#include "game/balance/BalanceManager.h"
#include "ui/touch/Locks.h"
#include "village/buildings/Shrine.h"
#include "village/items/InventoryEquip.h"
#include "village/items/InventoryJunk.h"

namespace ZR_Client::UI::Village {

DESCRIBE(ShrineGlyphCraftMultiplierBehaviour::VipBackground, Status, Background)
DESCRIBE(ShrineGlyphCraftMultiplierBehaviour, Base<UIBehaviourBase>, _background, _multiplierLabel,
         _minimumCraftsToAllowMultiplier, _craftingMultipliers, _customBackgrounds)
DESCRIBE(ShrineGlyphCraftView, Base<UIBehaviourBase>, m_view, _craftCost, _craftButton, _equipButton, _unEquipButton,
         _popupQueue, _multiplierBehaviour, _runeCostSlots, OPERATION(OnCraftClick), OPERATION(OnEquipClick),
         OPERATION(OnUnequipClick))

/// Returns the runes needed for one glyph.
static const BXDictionary<RuneType, int32_t>& RunesFor(CharacterEffectType glyph) {
    return Balance().GetRunesCountDesc(ToGlyphActivity(glyph))->Counts;
}

static bool HasRunes(RuneType type, int32_t count) {
    // A rune type without an entry in the inventory counts as missing.
    const auto owned = ::Village().InventoryJunk->TryGetRuneByRef(type);
    return owned && owned->Count() >= count;
}

// ---- Multiplier

void ShrineGlyphCraftMultiplierBehaviour::OnInit() {
    m_subscriptions.Add(Control()->EventClick, Method<&ShrineGlyphCraftMultiplierBehaviour::OnClick>(this));
}

void ShrineGlyphCraftMultiplierBehaviour::Refresh(CharacterEffectType glyph) {
    // Set before the loop, because IsMultiplierValid reads the cost of m_glyph. The loop stops at
    // index 0 at the latest, which is always valid. EventMultiplierChanged isn't raised here, so
    // the caller has to update the prices itself.
    m_glyph = glyph;
    while (!IsMultiplierValid(m_index)) --m_index;
    UpdateLabel();
}

bool ShrineGlyphCraftMultiplierBehaviour::IsMultiplierValid(int32_t index) const {
    if (index == 0) return true;
    const GlyphActivity activity = ToGlyphActivity(m_glyph);
    const int32_t craftCount = _craftingMultipliers[index] * _minimumCraftsToAllowMultiplier;
    // Both the resource and each kind of rune must suffice. If a glyph takes 3 runes of a kind, a
    // multiplier of 10 with a minimum of 1 requires 3 * 10 = 30 of them.
    return ::Village().HasResourceCount(Balance().GetGlyphCraftResourceType(activity),
                                        Balance().GetGlyphCraftCost(activity) * craftCount) &&
           std::ranges::all_of(RunesFor(m_glyph),
                               [&](const auto& runes) { return HasRunes(runes.Key, runes.Value * craftCount); });
}

void ShrineGlyphCraftMultiplierBehaviour::OnClick() {
    if (m_glyph == NoEffect) return;
    // Wraps around at the end: with three multipliers, index 2 is followed by (2 + 1) % 3 = 0. If
    // the next one is too expensive, the first is chosen without trying the others.
    const int32_t next = (m_index + 1) % _craftingMultipliers.Count();
    const int32_t chosen = IsMultiplierValid(next) ? next : 0;
    // Happens at index 0 if the next multiplier is too expensive. Nothing has changed then, so no
    // event is raised.
    if (chosen == m_index) return;
    m_index = chosen;
    UpdateLabel();
    EventMultiplierChanged.SafeInvoke(Multiplier());
}

/// With a high title, the player receives several glyphs for each one that they pay for.
void ShrineGlyphCraftMultiplierBehaviour::UpdateLabel() {
    const int32_t points = ::Village().VIPPoints();
    // The title's factor only affects the label. With a multiplier of 10 and a factor of 2 it
    // reads "x20", but Multiplier() still returns 10 and the player pays for 10.
    const int32_t count = Multiplier() * Balance().GetVIPStatusDescByVIPPoints(points)->GlyphMultiplier;
    _multiplierLabel->SetText("x" + base::ToText(count));
    const auto findBackground = [&](VIPStatus status) {
        return _customBackgrounds.Find([=](const VipBackground& background) { return background.Status == status; });
    };
    const auto* background = findBackground(Balance().GetVIPStatusByVIPPoints(points));
    // Titles without a background of their own use the one for Karl. If that is missing too, the
    // current sprite stays.
    if (!background) background = findBackground(VIPStatus::Karl);
    if (background) SetSprite(_background, background->Background);
}

// ---- Glyph

void ShrineGlyphCraftView::OnInit() {
    // Selects the glyph again instead of only calling Refresh, because these events can make the
    // multiplier too expensive or change its label.
    const auto refresh = [this](auto&&...) { SelectGlyph(m_glyph); };
    auto& inventory = *::Village().InventoryJunk;
    m_subscriptions.Add(_multiplierBehaviour->EventMultiplierChanged, [this](int32_t) { Refresh(); });
    m_subscriptions.Add(::Village().Shrine().EventUpgradeFinished, refresh);
    m_subscriptions.Add(::Village().EventVIPPointsChanged, refresh);
    m_subscriptions.Add(inventory.EventRuneCountChanged, refresh);
    // The number of glyphs owned plays no part in IsMultiplierValid, so the multiplier needn't be
    // checked again.
    m_subscriptions.Add(inventory.EventGlyphCountChanged, [this](VillageGlyph& glyph) {
        if (glyph.BalanceID() == m_glyph) Refresh();
    });
}

void ShrineGlyphCraftView::SelectGlyph(CharacterEffectType glyph) {
    m_glyph = glyph;
    if (glyph != NoEffect) _multiplierBehaviour->Refresh(glyph);
    Refresh();
}

void ShrineGlyphCraftView::Refresh() {
    // Runs even without a glyph, to hide the buttons. It must come before RefreshRuneCost, which
    // may turn the craft button grey after its lock has been set here.
    RefreshButtons();
    if (m_glyph == NoEffect) return;
    const GlyphActivity activity = ToGlyphActivity(m_glyph);
    m_view->Show(m_glyph, {.Note = TextProvider::GetGlyphTotalDescription(m_glyph, ::Village().Shrine().Level())});
    _craftCost->SetInfo(Balance().GetGlyphCraftCost(activity) * Multiplier(),
                        Balance().GetGlyphCraftResourceType(activity), /*useEnoughResourceColor*/ true);
    RefreshRuneCost();
}

void ShrineGlyphCraftView::RefreshRuneCost() {
    static constexpr engine::Color Missing{1, 0.36f, 0.28f, 1};
    // Sorted by rune type, so that the order of the slots doesn't depend on the dictionary. Counts
    // are for the whole craft: 2 runes per glyph at a multiplier of 10 are shown as 20.
    const std::map<RuneType, int32_t> cost = [&] {
        std::map<RuneType, int32_t> sorted;
        for (const auto& [type, count] : RunesFor(m_glyph)) sorted[type] = count * Multiplier();
        return sorted;
    }();
    // Slots are filled from the front and the rest are reset: with two kinds of runes and three
    // slots, the third is emptied. There must be at least as many slots as kinds.
    size_t i = 0;
    for (const auto& [type, count] : cost) {
        auto& slot = *_runeCostSlots[i++];
        slot.SetRune(base::Make<Rune>(ZR_Core::RuneDesc{.Type = type, .Count = count}));
        if (HasRunes(type, count)) continue;
        slot.SetCountColor(Missing);
        SetGrey(*_craftButton, true); // not SetLocked, because a click shows where to get runes
    }
    while (i < _runeCostSlots.size()) _runeCostSlots[i++]->ResetRune();
}

void ShrineGlyphCraftView::RefreshButtons() {
    const bool hasGlyph = m_glyph != NoEffect;
    const bool isAvailable = hasGlyph && IsAvailable(m_glyph);
    // Only active glyphs that the player owns can go into the locket. For others, both the equip
    // and the unequip button stay hidden.
    const bool isForLocket = hasGlyph && IsActiveGlyph(m_glyph) && ::Village().InventoryJunk->ContainsGlyph(m_glyph);
    // Entries of the locket can be null, so each is checked before its ID is read.
    const bool isInLocket = ::Village().InventoryEquip->LocketGlyphs().Exists(
        [&](const auto& glyph) { return glyph && glyph->BalanceID() == m_glyph; });
    _craftButton->SetActive(hasGlyph);
    // A glyph above the shrine's level keeps its craft button, but locked, while the multiplier
    // disappears.
    SetLocked(*_craftButton, *_craftButton, !isAvailable);
    _multiplierBehaviour->GetObject().SetActive(isAvailable);
    _equipButton->SetActive(isForLocket && !isInLocket);
    _unEquipButton->SetActive(isForLocket && isInLocket);
}

}
