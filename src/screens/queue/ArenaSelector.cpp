/*
 * Builds the arena cards, namely a random one, a weekly one and one for each displayable arena,
 * and keeps their visibility, selection, locks and scroll position in step with the battle mode.
 * OnInit creates the cards, so it has to run before the other methods. The cards share a toggle
 * group and one list, used for whatever concerns them all, while separate members serve the rules
 * that differ by kind. A confirmed card is passed on as its arena types through
 * EventOnSelectionConfirmed. Locks and selection depend on the stored battle mode, so the mode has
 * to be set first.
 */
#include "screens/queue/ArenaSelector.h"

#include "app/texts/StringExt.h"
#include "base/Describe.h"
#include "base/Text.h"
#include "client/ITutorialFlow.h"
#include "client/connection/OnlineVillage.h"
#include "client/village/PlayersVillage.h"
#include "client/village/VillageControllerClient.h"
#include "core/utils/CallIfRegistered.h"
#include "engine/template/Instantiate.h"
#include "game/data/kinds/Arenas.h"
#include "protocol/lobby/IBattleSearch.h"
#include "screens/queue/ArenaSelectorUtils.h"
#include "ui/devices/CursorController.h"
#include "ui/panels/Panel.h"
#include "ui/scrollviews/ScrollRectExtensions.h"
#include "village/session/WeeklyModeController.h"

using namespace ZR::MetagameService;

DESCRIBE(ArenaSelector, Base<UIBehaviourBase>, _arenaViewTemplate, _randomArenaViewTemplate, _weeklyArenaViewTemplate,
         _tutorialArrowDummy, _scrollRect)

static const ZR_Core::PlayerStatisticDesc& Statistic() { return Village().PlayerStatisticDesc; }

// ---- Life cycle

void ArenaSelector::OnInit() {
    // The group must be known before the first AddCard, which puts each toggle into it.
    m_toggles = GetObject().Get<engine::ToggleGroup>();
    // The template's scroll axes are remembered here, because FreezeScrolling overwrites them and
    // needs the originals to restore them.
    m_isHorizontal = _scrollRect->IsHorizontal;
    m_isVertical = _scrollRect->IsVertical;
    m_random = AddCard(_randomArenaViewTemplate);
    m_weekly = AddCard(_weeklyArenaViewTemplate);
    for (const ArenaType arena : ArenaSelectorUtils::DisplayableArenaTypes()) {
        m_single.Add(AddCard(_arenaViewTemplate));
        m_single.Last()->SetArenaType(arena);
    }
    if (!CallIfRegistered(&IBattleSearch::IsAnyControllerInProcess))
        DiscardSelection(/*focus*/ true); // no search is running
    m_subscriptions.Add(_scrollRect->EventScrolled, [this](Vector2f) {
        for (const auto& card : AllArenaViews) card->HideContextMenu();
    });
    m_subscriptions.Add(PlayerSession().WeeklyModeController->EventWeeklyPeriodRefresh,
                        Method<&ArenaSelector::OnWeekChanged>(this));
}

// Cards are appended to this object, so the order of the calls is the order of the children. The
// hover handler keeps a reference to the card, which must therefore live as long as the
// subscription.
template <class Card> engine::Handle<Card> ArenaSelector::AddCard(const base::Ref<Card>& source) {
    Card& card = engine::Instantiate(*source, {.Parent = GetObject()});
    Panel()->AddBehaviours(card.GetObject());
    card.Toggle()->SetGroup(m_toggles);
    m_subscriptions.Add(card.EventOnConfirmed, [this](const ArenaViewBase& chosen) {
        EventOnSelectionConfirmed.SafeInvoke(chosen.ArenaTypes());
    });
    // Only gamepads and arrow keys scroll to the card, because a finger that scrolls also moves over other cards.
    if (card.Control())
        m_subscriptions.Add(card.Control()->EventHoverIn, [this, &card] {
            if (CursorController::Instance().IsNavigating()) FocusOn(card);
        });
    AllArenaViews.Add(card);
    return card;
}

// Scrolls to the selected card, then may move on to hint at an arena the player hasn't tried. With
// the first arena skipped, the second already played, the third locked and the fourth open and
// unplayed, the fourth is scrolled to and gets the hint.
void ArenaSelector::OnShow() {
    const auto* const chosen = AllArenaViews.Find([](const auto& card) { return card->IsSelected(); });
    if (chosen) FocusOn(**chosen); // the cards had no positions before the panel was shown
    if (_tutorialArrowDummy->IsActive() || CallIfRegistered(&ZR_Client::ITutorialFlow::IsPackagePlaying))
        return; // the tutorial points elsewhere
    for (const auto& card : m_single) {
        const ArenaType arena = card->ArenaType();
        // The first arena has the tutorial's arrow instead.
        if (ZR::MetagameService::Order(arena) == 1 || IsDevelopmentOnly(arena) ||
            card->LockReason() != ArenaLockReason{} || Statistic().GetTotalBattlesAtArena(arena) > 0)
            continue;
        FocusOn(*card);
        // The key ends in the arena's enum text in lower case, so "Breendalen" would give
        // "lbl_play_battle_on_breendalen". Returning here limits the hint to one card.
        return card->ShowHint(StringExt::Translate("lbl_play_battle_on_" + base::ToLower(base::EnumText(arena))));
    }
}

// ---- Battle mode

void ArenaSelector::UpdateBattleMode(BattleMode mode) {
    // Stored first, since the selection, the arrow and the rated lock all read it later. The
    // selection itself isn't touched by this method.
    CurrentBattleMode = mode;
    // A hidden card isn't given the mode and keeps its former one until it is shown again.
    const auto show = [mode](ArenaViewBase& card, bool isShown) {
        card.GetObject().SetActive(isShown);
        if (isShown) card.SetBattleMode(mode);
    };
    show(*m_random, IsRandomAvailable(mode));
    m_weekly->SetBattleMode(mode); // also shows or hides it
    for (const auto& card : m_single) show(*card, mode != BattleMode::Rating && mode != BattleMode::WeeklyMod);
}

void ArenaSelector::OnWeekChanged() {
    // Applying the same mode again makes the weekly card take up the new period. In other modes
    // there is nothing to refresh.
    if (CurrentBattleMode == BattleMode::WeeklyMod) UpdateBattleMode(BattleMode::WeeklyMod);
}

// The arrow appears only for a player without battles, in the realtime mode, while the first arena
// is unlocked. It reads the mode and the lock, so it must be called after both are up to date.
void ArenaSelector::UpdateTutorialArrow() {
    const auto* const first =
        m_single.Find([](const auto& card) { return card->ArenaType() == ArenaType::Breendalen; });
    const bool isNew =
        first && (*first)->LockReason() == ArenaLockReason{} && // it is locked if only a group's leader can select it
        CurrentBattleMode == BattleMode::RealtimeMultiplayer &&
        Statistic().GetStatisticValue(StatisticsActionType::TotalBattles) == 0;
    // Keeping the local transform gives the arrow the same offset from whichever parent it has.
    // When it isn't needed, it returns to this object, so that it doesn't stay attached to a card.
    _tutorialArrowDummy->SetParent(isNew ? *(*first)->EffectTag() : GetObject(), engine::Keep::LocalTransform);
    _tutorialArrowDummy->SetActive(isNew);
    FreezeScrolling(isNew);
}

// Combining with the remembered axes means that unfreezing restores just what the template
// allowed: a horizontal list gets its horizontal axis back and stays fixed vertically.
void ArenaSelector::FreezeScrolling(bool isFrozen) {
    _scrollRect->IsHorizontal = m_isHorizontal && !isFrozen;
    _scrollRect->IsVertical = m_isVertical && !isFrozen;
    for (const auto& bar : {_scrollRect->HorizontalBar, _scrollRect->VerticalBar})
        if (bar) bar->SetInteractable(!isFrozen);
}

// ---- Selection

void ArenaSelector::ForceSelection(ArenaType arena, bool focus) {
    // The weekly mode has a single card to choose, so the requested arena is ignored.
    if (CurrentBattleMode == BattleMode::WeeklyMod) return Select(*m_weekly, focus);
    const auto* const card = m_single.Find([arena](const auto& view) { return view->ArenaType() == arena; });
    // An arena without a card clears the selection, so no earlier choice stays checked.
    card ? Select(**card, focus) : DiscardSelection(focus);
}

void ArenaSelector::Select(ArenaViewBase& card, bool focus) {
    card.ForceSelection();
    if (focus) FocusOn(card);
}

void ArenaSelector::DiscardSelection(bool focus) {
    if (focus) ResetScroll();
    for (const auto& card : AllArenaViews) card->Toggle()->SetChecked(false);
}

void ArenaSelector::FocusOn(const ArenaViewBase& card) {
    // Showing or hiding cards moves the others, so the layout is rebuilt before their positions
    // are compared with the viewport. A card already in view causes no scrolling.
    _scrollRect->Content->Rebuild();
    // ScrollTo needs exactly one scrollable axis. While scrolling is frozen, there is none.
    if (!IsInView(card) && _scrollRect->IsHorizontal != _scrollRect->IsVertical)
        ScrollRectExtensions::ScrollTo(*_scrollRect, *card.GetObject().Get<engine::Rectangle>());
}

bool ArenaSelector::IsInView(const ArenaViewBase& card) const {
    return ScrollRectExtensions::TargetInsideViewport(*_scrollRect, *card.GetObject().Get<engine::Rectangle>());
}

void ArenaSelector::ResetScroll() {
    _scrollRect->Content->Rebuild();
    // The vertical position counts from the bottom, so 1 is the top.
    _scrollRect->SetNormalizedPosition({0, 1});
}

// ---- Locks

void ArenaSelector::UpdateLock(bool isLocked, ArenaLockReason reason) {
    for (const auto& card : AllArenaViews) card->UpdateLock(isLocked, reason);
}

// Acts on the card that is selected at the time of the call. Selecting another card later doesn't
// carry the lock over.
void ArenaSelector::UpdateCurrentLock(bool isLocked, ArenaLockReason reason) {
    for (const auto& card : AllArenaViews)
        if (card->IsSelected()) card->UpdateLock(isLocked, reason);
}

void ArenaSelector::UpdateRatedBattleGroupLock(bool inGroup) {
    // The mode is part of the condition, so calling this after leaving the rated mode passes false
    // for the lock even if the player is still in a group.
    m_random->UpdateLock(inGroup && CurrentBattleMode == BattleMode::Rating, ArenaLockReason::RatedOnlySolo);
}

void ArenaSelector::UpdateLockByPartyMembersCount(int32_t playerCount) {
    using enum ArenaLockReason;
    // A team limit equal to the party size is enough: with a limit of 3, a party of 3 can play and
    // a party of 4 locks the card.
    for (const auto& card : m_single)
        card->UpdateLock(card->BattleSettingsDesc()->MaxPlayersPerTeam < playerCount, InvalidPartyMembersCount);
    m_weekly->UpdateLock(m_weekly->MaxPlayersPerTeam() < playerCount, InvalidPartyMembersCount);
    // A random choice needs at least two arenas that are available and large enough.
    m_random->UpdateLock(!ArenaSelectorUtils::HasMultipleSelections(), InvalidPartyMembersCount);
}
