/*
 * Connects the glyph list, the craft and enchant views and the locket, and sends the player's
 * requests. A selection in the list updates the details and decides whether the locket is visible.
 * Equipping takes two steps, with PendingGlyphToEquip carrying the glyph from the button to the
 * slot click. Enchanting is a coroutine that begins an enchantment, waits for the player's option,
 * applies it and may repeat this automatically. Its requests go through SendRequest, which waits
 * for one to finish before the next.
 */
#include "screens/shrine/ShrinePanel.h"

#include "app/singletons/EngineAsync.h"
#include "async/TaskCompletionSource.h"
#include "base/Describe.h"
#include "client/connection/WebRequestControllerBase.h"
#include "client/village/MissingMoney.h"
#include "client/village/PlayersVillage.h"
#include "client/village/VillageControllerClient.h"
#include "client/village/actions/CraftActions.h"
#include "game/balance/BalanceManager.h"
#include "logging/AotLog.h"
#include "screens/shared/subpanels/VillageSubpanels.h"
#include "ui/boards/UIMessageBoard.h"
#include "ui/manager/UIManager.h"
#include "ui/panels/PanelExtentions.h"
#include "village/buildings/Shrine.h"
#include "village/items/InventoryJunk.h"

namespace ZR_Client::UI::Village {

using Reason = ZR_Core::NotAllowedToStartRunespellReason; // Undefined if crafting is allowed
using ZR_Core::EnchantResponseStatus;

DESCRIBE(ShrineGlyphInfoView, Base<UIBehaviourBase>, _glyphCraftView, _glyphEnchantView, _togglesDummy, m_locketHint,
         m_itemHint)
DESCRIBE(ShrinePanel, Base<BuildingPanel>, _glyphInfoView, _glyphSelectionView, _suppliesView, _locketView)

// ---- Selected glyph

void ShrineGlyphInfoView::OnInit() {
    m_subscriptions.Add(_togglesDummy->EventSelectedItemChange, [this](int32_t) { UpdateTabs(); });
}

void ShrineGlyphInfoView::SelectGlyph(CharacterEffectType glyph) {
    // The craft view holds the current glyph, and UpdateTabs reads it from there, so it has to be
    // set first.
    _glyphCraftView->SelectGlyph(glyph);
    UpdateTabs();
}

void ShrineGlyphInfoView::UpdateTabs() {
    constexpr int32_t Craft = 0;
    const bool isForItems = IsPassiveGlyph(_glyphCraftView->Glyph());
    // A glyph for the locket shows the craft view whatever toggle is selected. A passive glyph
    // with toggle 1 shows the enchant view, and with toggle 0 the craft view and the hint about
    // items.
    const bool isCraft = !isForItems || _togglesDummy->SelectedIndex() == Craft;
    _togglesDummy->GetObject().SetActive(isForItems);
    m_locketHint->SetActive(!isForItems);
    m_itemHint->SetActive(isForItems && isCraft);
    _glyphCraftView->GetObject().SetActive(isCraft);
    _glyphEnchantView->GetObject().SetActive(!isCraft);
}

void ShrinePanel::OnInit() {
    auto& craft = _glyphInfoView->CraftView();
    auto& enchant = _glyphInfoView->EnchantView();
    m_subscriptions.Add(_locketView->EventSlotSelected, Method<&ShrinePanel::OnLocketSlotSelected>(this));
    m_subscriptions.Add(craft.EventCraftClicked, Method<&ShrinePanel::OnCraftClicked>(this));
    m_subscriptions.Add(craft.EventEquipClicked, Method<&ShrinePanel::OnEquipClicked>(this));
    m_subscriptions.Add(craft.EventUnequipClicked, Method<&ShrinePanel::OnUnequipClicked>(this));
    m_subscriptions.Add(enchant.EventEnchantmentSlotSelected, Method<&ShrinePanel::OnEnchantmentClicked>(this));
    m_subscriptions.Add(enchant.EventResumeEnchantment,
                        [this](const Item& item) { StartEnchantmentOptionSelectionAsync(item, /*isAuto*/ false); });
    m_subscriptions.Add(_glyphSelectionView->EventGlyphSelected, Method<&ShrinePanel::UpdateGlyphSelection>(this));
    _suppliesView->ShowRunes();
    enchant.Refresh();
    // Comes after the subscriptions, because it selects the first glyph at once, and that event
    // fills the details and sets up the locket.
    _glyphSelectionView->ShowGlyphs();
}

void ShrinePanel::UpdateGlyphSelection(CharacterEffectType glyph) {
    _glyphInfoView->SelectGlyph(glyph);
    _locketView->GetObject().SetActive(IsActiveGlyph(glyph));
    _locketView->CancelHighlight();
    // Cleared together with the highlight. Otherwise a later click on a slot would equip the glyph
    // that was selected before.
    PendingGlyphToEquip = NoEffect;
}

// ---- Locket

void ShrinePanel::OnEquipClicked(CharacterEffectType glyph) {
    // Nothing is sent yet: OnLocketSlotSelected completes the action when the player clicks a
    // slot.
    PendingGlyphToEquip = glyph;
    _locketView->HightlightAll();
}

void ShrinePanel::OnUnequipClicked(CharacterEffectType glyph) {
    _locketView->RemoveGlyph(glyph);
    _glyphInfoView->Refresh();
}

void ShrinePanel::OnLocketSlotSelected(ShrineLocketGlyphSlot& slot) {
    if (PendingGlyphToEquip != NoEffect) {
        // The pending glyph is taken out as it is used, so the next click on a slot selects that
        // slot's glyph in the list instead of equipping again.
        _locketView->SetGlyph(std::exchange(PendingGlyphToEquip, NoEffect), slot);
        _glyphInfoView->Refresh();
    } else if (slot.Glyph()) {
        const CharacterEffectType glyph = slot.Glyph()->BalanceID();
        // If the shrine's level is too low for the glyph, the list can't select it. The details are shown anyway.
        if (!_glyphSelectionView->ForceSelect(glyph)) UpdateGlyphSelection(glyph);
    }
}

// ---- Crafting

void ShrinePanel::OnCraftClicked(CharacterEffectType glyph) {
    // Filled in by the check below. This only spares a request that is bound to fail, as the
    // answer to the request carries a reason of its own.
    Reason reason{};
    ::Village().Shrine().IsProductionAllowed(ToGlyphActivity(glyph), _glyphInfoView->CraftView().Multiplier(), reason);
    reason == Reason::Undefined ? Craft(glyph) : ShowCraftProblem(glyph, reason);
}

void ShrinePanel::Craft(CharacterEffectType glyph) {
    // Both numbers are read before the request and copied, so the popup matches the order even if
    // the multiplier changes meanwhile. A count of 5 with 2 glyphs per craft shows 10.
    const int32_t count = _glyphInfoView->CraftView().Multiplier();
    const int32_t glyphsPerCraft = Balance().GetVIPStatusDescByVIPPoints(::Village().VIPPoints())->GlyphMultiplier;
    PanelExtentions::DoOnceAsync<Reason>(
        *this, [=] { return PlayerActions::StartRunespellProcess(glyph, count); },
        [=, this](Reason reason) {
            // Refreshed after a refusal as well as after a success.
            _glyphInfoView->Refresh();
            if (reason != Reason::Undefined) return ShowCraftProblem(glyph, reason);
            _glyphInfoView->CraftView().ShowPopup(glyph, count * glyphsPerCraft);
        });
}

void ShrinePanel::ShowCraftProblem(CharacterEffectType glyph, Reason reason) {
    // Several reasons can be set at once. Missing runes are reported first, and money only if
    // there are enough runes. Other reasons show no message.
    if (HasAnyFlag(reason, Reason::RunesNotAvailable))
        ShowMissingRunes();
    else if (HasAnyFlag(reason, Reason::NotEnoughMoney))
        ShowMissingMoney(glyph);
}

void ShrinePanel::ShowMissingRunes() {
    const auto goToTrader = [] {
        // The message is closed before the trader opens.
        UIMessageBoard::Instance().HidePanel();
        VillageSubpanels::OpenTrader(KnorrPanelState::Runes);
    };
    UIMessageBoard::Instance().ShowMessage(UIMessageBoardType::NotEnoughRunes, {.FirstButtonCallback = goToTrader});
}

/// Offers to exchange gold for the missing money, then continues. If the player sees enough money, but the host has
/// reported too little, offers the whole cost.
void ShrinePanel::ShowMissingMoney(CharacterEffectType glyph) {
    const GlyphActivity activity = ToGlyphActivity(glyph);
    const ResourceType money = Balance().GetGlyphCraftResourceType(activity);
    const int32_t cost = Balance().GetGlyphCraftCost(activity) * _glyphInfoView->CraftView().Multiplier();
    // If one craft costs 50 and the multiplier is 3, the cost is 150. With 120 in stock, 30 are
    // missing and offered. With 200, the result is -50, and the whole 150 are offered.
    const int32_t missing = cost - ::Village().GetResourceCount(money);
    // The message can outlive the panel, so the callback holds a handle and does nothing if the
    // panel has been destroyed or is no longer visible. It calls Craft directly, without the check
    // in OnCraftClicked, and the answer to the request reports any remaining problem.
    const auto proceed = [self = engine::Handle(*this), glyph] {
        if (self && IsVisible(self->State())) self->Craft(glyph);
    };
    ShowNotEnoughResourceMessage(money, missing > 0 ? missing : cost, base::EnumText(glyph), proceed);
}

// ---- Enchanting items

void ShrinePanel::OnEnchantmentClicked(ShrineEnchantEquipmentSlot& slot) {
    const CharacterEffectType glyph = _glyphSelectionView->SelectedGlyph();
    // The click is ignored unless the item has the slot, the selected glyph is for items and the
    // player owns at least one.
    if (slot.IsSlotActive() && IsPassiveGlyph(glyph) && ::Village().InventoryJunk->ContainsGlyph(glyph))
        StartEnchantment(slot.ItemDesc(), slot.Index(), glyph, /*isAuto*/ false);
}

void ShrinePanel::StartEnchantment(const Item& item, int32_t slot, CharacterEffectType glyph, bool isAuto) {
    PanelExtentions::RunQuietly([=, this] { return Enchant({item, slot, glyph}, isAuto); });
}

void ShrinePanel::StartEnchantmentOptionSelectionAsync(const Item& item, bool isAuto) {
    // Used for an enchantment that was begun earlier. No glyph is passed, and Enchant skips Begin
    // for NoEffect.
    PanelExtentions::RunQuietly([=, this] { return Enchant({.Item = item}, isAuto); });
}

/// Returns a default value if the web service rejects the request.
template <class T> static Duskel::Async::Task<T> DefaultOnFailure(std::function<Duskel::Async::Task<T>()> action) {
    // Only a rejection by the service is turned into a value. Other exceptions, cancellation among
    // them, reach the caller.
    try {
        co_return co_await action();
    } catch (const ResponseCodeException&) {
        co_return T{};
    }
}

/// If the panel gets no answer, `answer` is destroyed, which cancels the returned task.
template <class T>
static Duskel::Async::Task<T> RequestOnce(Panel& panel, std::function<Duskel::Async::Task<T>()> action) {
    // The callback gets its own copy, which keeps the source alive after this function has
    // returned.
    const Duskel::Async::TaskCompletionSource<T> answer;
    PanelExtentions::DoOnceAsync<T>(
        panel, [action] { return DefaultOnFailure<T>(action); },
        [answer](T result) { answer.TrySetResult(std::move(result)); });
    return answer.Task();
}

/// Completes the request even if the player closes the panel before the answer. In that case, throws
/// OperationCanceledException afterwards.
template <class T> ShrinePanel::Task<T> ShrinePanel::SendRequest(std::function<Task<T>()> action) {
    // Fetched before the first wait, so that it can still be checked if the panel closes in the
    // meantime.
    const base::CancellationToken token = Token();
    T result{};
    try {
        // A cancelled answer leaves the default value in result. Whether the caller may continue
        // is decided by the token further down.
        result = co_await RequestOnce<T>(*this, std::move(action));
    } catch (const base::OperationCanceledException&) {
    }
    // Input is blocked until the request has ended. The next request can't start before that.
    while (UIManager::IsUIBlock() && !token.IsCancellationRequested()) co_await EngineAsync::Update();
    // Stops the caller here if the panel has closed, before it goes on to use the panel's views.
    token.ThrowIfCancellationRequested();
    co_return result;
}

ShrinePanel::Task<bool> ShrinePanel::Begin(Enchantment next) {
    // In automatic mode the previous round may have used up the last glyph. Returning false then
    // ends the loop in Enchant.
    if (!::Village().InventoryJunk->HasAtLeastOneGlyph(next.Glyph)) co_return false;
    const auto begin = [=] { return PlayerActions::StartEnchantment(next.Item->DBID, next.Glyph, next.Slot); };
    co_return co_await SendRequest<EnchantResponseStatus>(begin) == EnchantResponseStatus::Ok;
}

// The request is taken by value, because the coroutine changes it and needs it across several
// waits.
ShrinePanel::Task<> ShrinePanel::Enchant(Enchantment next, bool isAuto) {
    const base::CancellationToken token = Token();
    auto& confirmation = _glyphInfoView->EnchantView().ConfirmationView();
    // NoEffect means that the enchantment has already begun, so no glyph is spent again and the
    // loop starts with the choice of an option.
    bool hasBegun = next.Glyph == NoEffect || co_await Begin(next);
    while (hasBegun && next.Item->EnchantInfo->HasEnchantStarted()) {
        // The dialog is skipped only in a round that was started automatically and while autostart
        // is still on. If the player has switched it off since, the dialog appears again.
        if (!isAuto || !confirmation.AutostartActive()) confirmation.Show(*next.Item);
        const std::optional<int32_t> option = co_await confirmation.ConfirmEnchantment(next.Item, isAuto, token);
        // Leaves without the final Refresh, and the enchantment remains started. Selecting the
        // item again resumes it.
        if (!option) co_return; // the selection was cancelled
        // Read after the choice, so that a switch made in the dialog already counts for this
        // round.
        isAuto = confirmation.AutostartActive();
        Aldermoor::Logging::AotLog::Debug("Set auto: {0}", isAuto);
        // Glyph and slot are noted before the option is applied, while the enchantment is still in
        // progress. A resumed enchantment has neither until now, and Begin needs both for an
        // automatic repeat.
        next.Glyph = next.Item->EnchantInfo->EnchantedNextType(); // the player's glyph, to use it again automatically
        next.Slot = next.Item->EnchantInfo->SlotIndex;
        const auto apply = [=] { return PlayerActions::ApplyEnchantment(next.Item->DBID, *option); };
        const auto answer = co_await SendRequest<ZR_Core::GlyphSlotResponse>(apply);
        // Updates the slots but keeps the selection, so the item stays open between automatic
        // rounds.
        _glyphInfoView->EnchantView().ShowGlyphs();
        if (answer.SlotAdded) UIMessageBoard::Instance().ShowMessage(UIMessageBoardType::GlyphSlotGenerated);
        // Repeats only if the option was accepted, no slot was added and autostart is on. For
        // example, Ok without a new slot and with autostart on calls Begin with the same glyph and
        // slot, and the next round runs without the dialog.
        const bool isDone = answer.Status != EnchantResponseStatus::Ok || answer.SlotAdded || !isAuto;
        hasBegun = !isDone && co_await Begin(next);
    }
    // Also reached if Begin fails right away. Hides the confirmation and returns to the item, or
    // to the list if the item is gone.
    _glyphInfoView->EnchantView().Refresh();
}

}
