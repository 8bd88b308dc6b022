/*
 * Runs the choice between an item's glyph options as a coroutine that the buttons resume.
 * ConfirmEnchantment fills the slots, then either waits for m_decision, which a button completes,
 * or lets ChooseBest select after a delay. Both ways end in ConfirmOption, which returns the
 * index. The two share m_isAutomatic, which the buttons change and which outlasts a single call,
 * so that the next selection can be automatic too. Show comes first: it resets the mode and
 * activates the view, which OnInit leaves inactive.
 */
#include "screens/shrine/ShrineEnchantConfirmationView.h"

#include "app/texts/TextProvider.h"
#include "async/TaskFunctions.h"
#include "base/Describe.h"
#include "client/village/PlayersVillage.h"
#include "client/village/VillageControllerClient.h"
#include "ui/feedback/InterfaceSounds.h"
#include "ui/touch/Control.h"
#include "ui/touch/Locks.h"
#include "village/buildings/Shrine.h"
#include "village/items/InventoryJunk.h"

namespace ZR_Client::UI::Village {

DESCRIBE(ShrineEnchantOptionSlot, Base<UIBehaviourBase>, m_view)
DESCRIBE(ShrineEnchantConfirmationView, Base<UIBehaviourBase>, _confirmationInfo, _confirmationDesc,
         _confirmationButton, _autoStartButton, _autoStopButton, m_maxEffectDummy, _maxEffectToggle,
         _minGlyphsToAutostart, _autoSelectionDecisionTime, _autoSelectionShowTime, _optionSlots, m_covered, m_ask,
         OPERATION(OnConfirmationButtonClick), OPERATION(OnAutostartButtonClick), OPERATION(OnAutostopButtonClick))

static std::string Describe(const ZR_Core::GlyphSlot& option) {
    return TextProvider::GetGlyphLevelDescription(option.GlyphType, option.Level);
}

// ---- Option

void ShrineEnchantOptionSlot::OnInit() {
    m_subscriptions.Add(Control()->EventClick, [this] { EventSelected.SafeInvoke(*this); });
}

void ShrineEnchantOptionSlot::SetOption(const base::Ref<ZR_Core::GlyphSlot>& option) {
    m_option = option;
    m_view->Show(option->GlyphType, {.Note = Describe(*option), .Rank = option->Level});
    SetSelection(false);
}

void ShrineEnchantOptionSlot::SetInteractable(bool isInteractable) {
    SetTouchable(GetObject(), GetObject(), isInteractable);
}

// ---- List

void ShrineEnchantConfirmationView::OnInit() {
    for (const Slot& slot : _optionSlots)
        m_subscriptions.Add(slot->EventSelected, Method<&ShrineEnchantConfirmationView::OnOptionSelected>(this));
    GetObject().SetActive(false);
}

void ShrineEnchantConfirmationView::Show(const ZR_Core::EquipmentItemDesc& item) {
    const auto& inventory = *::Village().InventoryJunk;
    const CharacterEffectType next = item.EnchantInfo->EnchantedNextType();
    // Automatic mode needs a repeated enchantment and enough glyphs of the next type. If
    // _minGlyphsToAutostart is 2, a player with one such glyph doesn't get the start button, and a
    // player with two does.
    m_isAutoAvailable = item.EnchantInfo->HasRepeatedEnchant() && inventory.ContainsGlyph(next) &&
                        inventory.GetGlyph(int32_t(next)).Count() >= _minGlyphsToAutostart;
    m_isAutomatic = false;
    RefreshControls();
    GetObject().SetActive(true);
    m_covered->SetActive(false);
}

void ShrineEnchantConfirmationView::Hide() {
    ResetOptionSelection();
    CancelEnchantment();
    CancelAutoEnchant();
    GetObject().SetActive(false);
    if (m_covered) m_covered->SetActive(true);
}

void ShrineEnchantConfirmationView::ResetOptionSelection() {
    if (const Slot selected = std::exchange(m_selected, nullptr)) selected->SetSelection(false);
}

void ShrineEnchantConfirmationView::CancelEnchantment() {
    // The source is taken out of the member before it is completed. A second call then finds
    // nothing to complete, and a new source that the resumed coroutine may store in m_decision
    // isn't lost.
    if (const auto decision = std::exchange(m_decision, {})) decision->TrySetResult(false);
}

void ShrineEnchantConfirmationView::CancelAutoEnchant() {
    if (auto selection = std::exchange(m_autoSelection, {})) selection->Cancel();
}

// Derives all controls from m_isAutoAvailable, m_isAutomatic and m_selected, so it must run after
// each change to them. At most one of the start and stop buttons is visible. In manual mode, the
// confirmation button stays locked until an option is selected.
void ShrineEnchantConfirmationView::RefreshControls() {
    _autoStartButton->SetActive(m_isAutoAvailable && !m_isAutomatic);
    _autoStopButton->SetActive(m_isAutoAvailable && m_isAutomatic);
    m_maxEffectDummy->SetActive(m_isAutoAvailable);
    _confirmationInfo->SetActive(bool(m_selected));
    m_ask->SetActive(!m_selected);
    _confirmationButton->SetActive(!m_isAutomatic);
    SetLocked(*_confirmationButton, *_confirmationButton, !m_selected);
    for (const Slot& slot : _optionSlots) slot->SetInteractable(!m_isAutomatic);
}

void ShrineEnchantConfirmationView::OnOptionSelected(ShrineEnchantOptionSlot& slot) {
    // Must come before the assignment, because m_selected is what tells which slot is still
    // highlighted.
    ResetOptionSelection();
    m_selected = slot;
    slot.SetSelection(true);
    _confirmationDesc->SetText(Describe(*slot.Option()));
    RefreshControls();
}

void ShrineEnchantConfirmationView::OnConfirmationButtonClick() {
    // Without a selection, a manual click is ignored and the coroutine keeps waiting. Automatic
    // mode passes, because OnAutostartButtonClick calls this to end the wait before anything is
    // selected.
    if (!m_isAutomatic && !m_selected) return;
    if (const auto decision = std::exchange(m_decision, {})) decision->TrySetResult(true);
}

void ShrineEnchantConfirmationView::OnAutostartButtonClick() {
    // Set before the decision is completed, because the resumed coroutine reads it to see that it
    // should choose by itself.
    m_isAutomatic = true;
    OnConfirmationButtonClick();
    RefreshControls();
}

void ShrineEnchantConfirmationView::OnAutostopButtonClick() {
    // Cleared before the cancellation, so that ConfirmEnchantment goes on to wait for the player
    // when it catches the exception.
    m_isAutomatic = false;
    CancelAutoEnchant();
    RefreshControls();
}

// ---- Selection

ShrineEnchantConfirmationView::Task<std::optional<int32_t>>
ShrineEnchantConfirmationView::ConfirmEnchantment(Item item, bool isAuto, base::CancellationToken token) {
    // Ends the wait of an earlier call, which then returns nullopt. m_decision can serve only one
    // call at a time.
    CancelEnchantment();
    ResetOptionSelection();
    // Slot i shows option i, so the index from ConfirmOption is also valid for EnchantInfo->Slots.
    // The item needs an option for each slot.
    for (int32_t i = 0; i < _optionSlots.Count(); ++i) _optionSlots[i]->SetOption(item->EnchantInfo->Slots[i]);
    // Can only switch the mode on. If isAuto is false, a mode that the player started earlier
    // continues.
    m_isAutomatic |= isAuto;
    RefreshControls();
    while (true) {
        if (!m_isAutomatic) {
            const Duskel::Async::Task<bool> decision = m_decision.emplace().Task();
            if (!co_await decision) co_return std::nullopt;
        }
        token.ThrowIfCancellationRequested();
        // If the mode is manual and nothing is selected, neither branch applies and the loop waits
        // for another decision.
        if (!m_isAutomatic && m_selected) co_return ConfirmOption();
        if (m_isAutomatic) {
            CancelAutoEnchant();
            // A separate source lets the stop button end the automatic choice without cancelling
            // the caller's token.
            const base::CancellationToken selectionToken =
                m_autoSelection.emplace(std::initializer_list{token}).Token();
            try {
                co_return co_await ChooseBest(selectionToken);
            } catch (const base::OperationCanceledException&) {
                if (token.IsCancellationRequested() || !GetObject().IsActive()) throw;
            }
        }
        RefreshControls(); // the player has stopped the automatic mode and selects an option themselves
    }
}

/// Locks all options until the host answers.
int32_t ShrineEnchantConfirmationView::ConfirmOption() {
    // Index and option are read first, because ResetOptionSelection clears m_selected.
    const int32_t index = _optionSlots.IndexOf(m_selected);
    const ZR_Core::GlyphSlot& option = *m_selected->Option();
    const int32_t best = ::Village().Shrine().MaxGlyphLevel(option.GlyphType);
    // If the shrine's maximum for this glyph is 5, an option of level 5 ends the automatic mode
    // when the toggle is on, and level 4 lets it continue.
    if (_maxEffectToggle->Toggled() && option.Level >= best) m_isAutomatic = false;
    ResetOptionSelection();
    for (const Slot& slot : _optionSlots) slot->SetInteractable(false);
    return index;
}

static void PlayButtonSound(const engine::SceneObject& button) {
    if (const auto sound = button.Get<InterfaceSoundBehaviour>()) sound->Play();
}

ShrineEnchantConfirmationView::Task<int32_t> ShrineEnchantConfirmationView::ChooseBest(base::CancellationToken token) {
    const auto wait = [](float seconds, const base::CancellationToken& waitToken) {
        return Duskel::Async::Delay(base::TimeSpan::FromMilliseconds(int32_t(seconds * 1000)), waitToken);
    };
    co_await wait(_autoSelectionDecisionTime, token);
    // Of several options with the same level, the first wins: levels 2, 5, 5 select the second
    // slot. The result is dereferenced, so there must be at least one slot.
    const Slot best =
        *std::ranges::max_element(_optionSlots, {}, [](const Slot& slot) { return slot->Option()->Level; });
    PlayButtonSound(best->GetObject());
    OnOptionSelected(*best);
    co_await wait(_autoSelectionShowTime, token);
    // Checked once more, so that a stop at the end of the delay doesn't confirm the option anyway.
    token.ThrowIfCancellationRequested();
    PlayButtonSound(*_confirmationButton);
    co_return ConfirmOption();
}

}
