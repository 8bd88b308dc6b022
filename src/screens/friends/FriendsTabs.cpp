/*
 * Runs the friends channel of the chat: one behaviour chooses between two tabs, one tab lists
 * friends and requests, and the other searches for players. Both tabs ask m_cards for the cards of
 * some accounts and build rows in OnCards. The friends tab queues larger sets in m_pendingCards,
 * and Tick turns them into rows within a frame budget, while m_items maps each account to its row.
 * The search tab requests its results page by page, and saves them in s_lastResult when a player's
 * statistics open, so that they can be restored afterwards.
 */
#include "screens/friends/FriendsTabs.h"

#include "app/singletons/FrameBudget.h"
#include "base/Describe.h"
#include "base/Text.h"
#include "client/connection/MultiPlayerManager.h"
#include "client/connection/OnlineVillage.h"
#include "client/village/PlayersVillage.h"
#include "client/village/VillageEvents.h"
#include "client/village/actions/FriendActions.h"
#include "game/balance/BalanceManager.h"
#include "protocol/metagame/FriendCommands.h"
#include "services/analytics/IAnalytics.h"
#include "ui/boards/UIMessageBoard.h"
#include "ui/touch/Control.h"

using namespace ZR_MultiplayerCore;
using ZR_Core::ExtendedPlayerInfo;

DESCRIBE(FriendsChatBehaviour, Base<UIBehaviourBase>, m_toggleGroup)
DESCRIBE(FriendsTab, Base<UITabBehaviour>, m_states, m_scrollList, m_friendCountLabel, m_friendsPlayerItemPath,
         m_friendsInviteItemPath, m_friendContextItemType, m_firstCreateItemsCount, m_loadItemsCount)
DESCRIBE(SearchFriendsTab, Base<UITabBehaviour>, m_states, m_scrollList, m_friendsSearchItemPath,
         m_friendContextItemType, m_friendName, m_findName, m_findBattle, m_back, m_nameSearch, m_battleSearch,
         m_results, m_hint, m_inviteHintDummy, m_inviteHintCount, m_firstCreateItemsCount, m_loadItemsCount)

static bool IsInvitedBy(int32_t account) { return PlayerSession().Invites.Invites.ContainsKey(account); }

// Lists each account once, even if a friend also has an open request: friends 5 and 7 with
// inviters 7 and 9 give 5, 7, 9.
static BXList<int32_t> FriendsAndInviters() {
    BXList<int32_t> accounts = PlayerSession().Friends.FriendIds;
    for (const auto& [sender, invite] : PlayerSession().Invites.Invites)
        if (!accounts.Contains(sender)) accounts.Add(sender);
    return accounts;
}

void FriendsChatBehaviour::OnChannelSelected() {
    // IsShowStatistic is true if the player returns to the results of a search.
    const bool startsWithSearch = SearchFriendsTab::IsShowStatistic() || FriendsAndInviters().empty();
    // Index 1 is the search. It also greets players who have neither friends nor requests, as
    // their list would be empty.
    m_toggleGroup->SetSelectedIndex(startsWithSearch ? 1 : 0);
    MultiPlayerManager::Instance().SendLogEventToHost({.EventName = "friends_panel_opened"});
    LogEvent(ZRFirebaseEvents::FriendsPanelOpened);
}

// ---- Friends

void FriendsTab::OnInit() {
    UITabBehaviour::OnInit();
    SubscribeToPanel();
    m_subscriptions.Add(Panel()->EventAppearFinish, Method<&FriendsTab::LoadAll>(this));
    // Allows Tick to add another batch: with a batch size of 10 and 4 cards waiting, it allows 4.
    m_subscriptions.Add(m_scrollList->EventReachEndCallback,
                        [this] { m_countFriendsToShow = std::min(m_loadItemsCount, m_pendingCards.Count()); });
    ShowCount();
}
void FriendsTab::OnDeInit() { m_cards.Stop(); }

// Runs each time the panel has appeared. The old subscriptions are cleared first, or each handler
// would run once more per event after every appearance.
void FriendsTab::LoadAll() {
    auto& village = PlayerSession();
    m_shownSubscriptions.Clear();
    m_shownSubscriptions.Add(PlayerEvents().EventAddFriend, Method<&FriendsTab::LoadPlayer>(this));
    m_shownSubscriptions.Add(village.EventFriendInviteAdded,
                             [this](int32_t account, const auto&) { LoadPlayer(account); });
    m_shownSubscriptions.Add(PlayerEvents().EventRemoveFriend, Method<&FriendsTab::OnFriendRemoved>(this));
    m_shownSubscriptions.Add(village.EventFriendInviteRemoved, Method<&FriendsTab::OnFriendRemoved>(this));
    m_cards.Request(FriendsAndInviters());
}

// Asks for a single card, which OnCards adds without going through the queue. The count is updated
// right away, without waiting for the card.
void FriendsTab::LoadPlayer(int32_t account) {
    m_cards.Request({account});
    ShowCount();
}

// Stops the requests before emptying the list. The queue, its counter and m_items are reset along
// with the rows, so Tick adds nothing while the tab is hidden and no account stays mapped to a
// removed row.
void FriendsTab::OnHideStart() {
    m_cards.Stop();
    m_countFriendsToShow = 0;
    m_pendingCards.Clear();
    m_items.Clear();
    m_scrollList->Clear();
}

void FriendsTab::OnCards(const BXList<Card>& cards) {
    ShowCount();
    // A single card usually comes from LoadPlayer. It must not replace m_pendingCards, which may
    // still hold friends without a row.
    if (cards.Count() == 1) return AddItem(cards[0]);
    m_pendingCards = cards;
    // Sorts requests first, then friends who are online, then by battle points. A request with 10
    // points comes before an online friend with 900, who comes before an offline one with 5000.
    std::ranges::stable_sort(m_pendingCards, std::greater(), [](const Card& card) {
        return std::tuple(IsInvitedBy(card.AccountId), card.IsOnline, card.BattlePoints);
    });
    // After a refresh, at least as many cards are handled as there are rows, so all rows can be
    // updated. With a first batch of 10, 25 rows and 40 cards this gives 25; with only 8 cards it
    // gives 8.
    m_countFriendsToShow = std::min(std::max(m_firstCreateItemsCount, m_items.Count()), m_pendingCards.Count());
}

/// Refreshes the list regularly, because friends come online and go offline while it is shown.
void FriendsTab::Tick() {
    m_cards.Tick();
    // Waits until there are rows to refresh and the tab is really visible.
    if (m_cards.AreOutdated() && !m_items.empty() && GetObject().IsActiveInHierarchy())
        m_cards.Refresh(FriendsAndInviters());
    // Stops when the frame's time is used up; the counter and the queue keep the rest for the next
    // tick.
    for (const FrameBudget budget; m_countFriendsToShow > 0 && !m_pendingCards.empty() && budget.HasTimeLeft();) {
        --m_countFriendsToShow;
        // Has to be a copy, because RemoveAt takes the element out of the list before AddItem uses
        // it.
        const Card next = m_pendingCards[0];
        m_pendingCards.RemoveAt(0);
        AddItem(next);
    }
}

/// Adds a request at the top, a friend who is online below all requests, and any other friend at the end. So requests
/// and friends who are online end up in the reverse order of m_pendingCards.
void FriendsTab::AddItem(const Card& card) {
    // The friend may have been removed, or the request withdrawn, while the card was loading. Such
    // a card is dropped.
    const bool isFriendOrInviter =
        IsInvitedBy(card.AccountId) || PlayerSession().Friends.FriendIds.Contains(card.AccountId);
    if (!isFriendOrInviter || RefreshItem(card)) return;
    // Only an account whose row could not be refreshed still has one here, such as an accepted
    // request. Removing it keeps the account from having two rows.
    RemoveItem(card.AccountId);
    const auto addToItems = [&](UIScrollListItem& row) { m_items.Set(card.AccountId, row); };
    if (IsInvitedBy(card.AccountId)) {
        const auto show = [&](FriendsInviteScrollItem& row) {
            row.SetInfo(card);
            addToItems(row);
        };
        m_scrollList->AddItems<FriendsInviteScrollItem>(m_friendsInviteItemPath, 1, show, 0);
    } else {
        const auto isInvite = [](const auto& item) { return bool(engine::As<FriendsInviteScrollItem>(item)); };
        // Requests are always at the top, so their number is the index just below them: with 3
        // requests, an online friend is inserted at 3. An index of -1 appends the row.
        const int32_t invites = m_scrollList->Items().FindAll(isInvite).Count();
        const auto show = [&](FriendsPlayerScrollItem& row) {
            row.SetInfo(m_friendContextItemType, card);
            addToItems(row);
        };
        m_scrollList->AddItems<FriendsPlayerScrollItem>(m_friendsPlayerItemPath, 1, show, card.IsOnline ? invites : -1);
    }
    ShowSeparators();
}

/// Updates the card's row without moving it, so that it stays under the pointer. Returns false if the card has no row
/// yet, or only the row of a request that has been accepted since.
bool FriendsTab::RefreshItem(const Card& card) const {
    if (!m_items.ContainsKey(card.AccountId)) return false;
    // The casts below give null if the row has the wrong type, and this then returns false. The
    // parameter pack lets it serve both forms of SetInfo.
    const auto show = [](const auto& row, const auto&... info) {
        if (row) row->SetInfo(info...);
        return bool(row);
    };
    const auto row = m_items[card.AccountId];
    return IsInvitedBy(card.AccountId) ? show(engine::As<FriendsInviteScrollItem>(row), card)
                                       : show(engine::As<FriendsPlayerScrollItem>(row), m_friendContextItemType, card);
}

// Does nothing for an unknown account. The entry goes first, and the row is removed from the list
// only if it still exists.
void FriendsTab::RemoveItem(int32_t account) {
    if (!m_items.ContainsKey(account)) return;
    const auto row = m_items[account];
    m_items.Remove(account);
    if (row) m_scrollList->RemoveItem(*row);
}

void FriendsTab::OnFriendRemoved(int32_t account) {
    RemoveItem(account);
    // The friend's card may still be queued, and would otherwise be handled later.
    m_pendingCards = m_pendingCards.FindAll([=](const Card& card) { return card.AccountId != account; });
    // Lets one more card in to fill the gap: from 0 with 12 cards waiting this gives 1, and with
    // none waiting it stays 0.
    m_countFriendsToShow = std::min(m_countFriendsToShow + 1, m_pendingCards.Count());
    ShowCount();
    // The removed row may have been the last request, so the separator has to move to the one
    // above.
    ShowSeparators();
}

// The label counts friends only, but the empty state also requires that there are no requests: a
// player with no friends and one request still sees the list.
void FriendsTab::ShowCount() const {
    const auto& village = PlayerSession();
    const int32_t count = village.Friends.FriendIds.Count();
    m_friendCountLabel->SetText(base::Format("({0}/{1})", count, ZR_Core::GeneralSettingsDesc::MaxFriends));
    m_states->Show(count == 0 && village.Invites.Invites.empty() ? PieceState::Empty : PieceState::Ready);
}

void FriendsTab::ShowSeparators() const {
    const auto& items = m_scrollList->Items();
    // A request has a separator if it is the last row or the next row is not a request. For
    // request, request, friend, only the second one has it. The check for the last row comes
    // first, so items[i + 1] stays in range.
    for (int32_t i = 0; i < items.Count(); ++i)
        if (const auto invite = engine::As<FriendsInviteScrollItem>(items[i]))
            invite->SetEndingSeparator(i + 1 == items.Count() || !engine::As<FriendsInviteScrollItem>(items[i + 1]));
}

// ---- Search

void SearchFriendsTab::OnInit() {
    UITabBehaviour::OnInit();
    auto& village = PlayerSession();
    m_subscriptions.Add(m_findName->EventClick, Method<&SearchFriendsTab::OnButtonFindNameClick>(this));
    m_subscriptions.Add(m_findBattle->EventClick, Method<&SearchFriendsTab::OnButtonFindBattleClick>(this));
    m_subscriptions.Add(m_back->EventClick, Method<&SearchFriendsTab::OnBackButtonClick>(this));
    m_subscriptions.Add(m_scrollList->EventReachEndCallback, Method<&SearchFriendsTab::LoadMore>(this));
    m_subscriptions.Add(Panel()->EventAppearFinish, Method<&SearchFriendsTab::OnShowPanel>(this));
    // Answers to a search arrive as commands, separately from the call that asked for them.
    // OnFound therefore relies on m_requestedState to know what to show.
    m_subscriptions.Add(CmdFindFriendsByNameAnswer::EventExecute,
                        [this](const auto& answer) { OnFound(answer->AccountsIDs, /*isByName*/ true); });
    m_subscriptions.Add(CmdFindFriendsByBattleAnswer::EventExecute,
                        [this](const auto& answer) { OnFound(answer->AccountsIDs, /*isByName*/ false); });
    m_subscriptions.Add(village.EventFriendInviteAdded, [this](int32_t, const auto&) { ShowInvites(); });
    m_subscriptions.Add(village.EventFriendInviteRemoved, [this](int32_t) { ShowInvites(); });
    ShowResults(SearchTabState::None);
}
void SearchFriendsTab::OnDeInit() { m_cards.Stop(); }

void SearchFriendsTab::ShowInvites() const {
    const int32_t count = PlayerSession().Invites.Invites.Count();
    m_inviteHintDummy->SetActive(count > 0);
    m_inviteHintCount->SetText(base::ToText(count));
}

void SearchFriendsTab::OnShowPanel() {
    ShowInvites();
    const SearchResult found = s_lastResult.Value().value_or(SearchResult());
    // The saved result is used once; the next opening starts with an empty search unless
    // statistics were opened again.
    s_lastResult.Set({});
    ShowResults(found.State);
    if (found.State == SearchTabState::None) return;
    m_foundAccounts = found.Accounts;
    // Starts again from the first page, because only account IDs were saved and their cards have
    // to be requested anew.
    m_requestedCount = 0;
    m_scrollList->Clear();
    LoadMore();
}

void SearchFriendsTab::OnButtonFindNameClick() {
    const auto& settings = Rules();
    // Counts UTF-16 units, so a character outside the basic plane, such as most emoji, counts as
    // two. Both limits are themselves allowed, and a name outside them sends no request.
    const auto length = int32_t(base::Utf16Length(m_friendName->Text()));
    if (length < settings.MinAccountNameLength || length > settings.MaxAccountNameLength)
        return UIMessageBoard::Instance().ShowMessage(UIMessageBoardType::SearchFriendIncorrect);
    Search(SearchTabState::Friend);
    PlayerActions::GetFriendsByName(m_friendName->Text());
}
void SearchFriendsTab::OnButtonFindBattleClick() {
    Search(SearchTabState::Battle);
    PlayerActions::GetFriendsByLastBattle();
}

// Has to run before the request is sent, because it records which layout OnFound should switch to
// and removes the old results. The Ready state also hides a message left by an earlier search that
// found nobody.
void SearchFriendsTab::Search(SearchTabState state) {
    // If results are already shown, only the list changes.
    m_requestedState = m_state == SearchTabState::None ? state : SearchTabState::None;
    m_foundAccounts.Clear();
    m_requestedCount = 0;
    m_scrollList->Clear();
    m_states->Show(PieceState::Ready);
}

void SearchFriendsTab::OnFound(const BXList<int32_t>& accounts, bool isByName) {
    // Takes the requested state and resets it, so it applies to one answer only. None means that
    // the results were already on the screen.
    const SearchTabState state = std::exchange(m_requestedState, SearchTabState::None);
    // A first search by name that finds nobody stays on the search form and shows a message. If
    // results were already shown, the list shows its empty state instead, as it does for a search
    // by battle.
    if (isByName && accounts.empty() && state == SearchTabState::Friend)
        return UIMessageBoard::Instance().ShowMessage(UIMessageBoardType::SearchFriendNotFound);
    if (state != SearchTabState::None) ShowResults(state);
    m_foundAccounts = accounts;
    m_states->Show(accounts.empty() ? PieceState::Empty : PieceState::Ready,
                   StringExt::Translate(isByName ? "lbl_nobody_has_this_name" : "lbl_nobody_in_last_battle"));
    LoadMore();
}

// Takes a first page, then smaller or larger ones by m_loadItemsCount. With pages of 10 and 5 and
// 17 accounts, m_requestedCount goes 10, 15, 17, and after that the page is empty. It advances on
// the request, not on the answer, so no account is asked for twice.
void SearchFriendsTab::LoadMore() {
    const int32_t count = m_requestedCount == 0 ? m_firstCreateItemsCount : m_loadItemsCount;
    const int32_t end = std::min(m_requestedCount + count, m_foundAccounts.Count());
    BXList<int32_t> page;
    while (m_requestedCount < end) page.Add(m_foundAccounts[m_requestedCount++]);
    m_cards.Request(std::move(page));
}

void SearchFriendsTab::OnCards(const BXList<ExtendedPlayerInfo>& cards) {
    const auto show = [=, this, i = 0](FriendsPlayerScrollItem& row) mutable {
        row.SetInfo(m_friendContextItemType, cards[i++]);
        // The state and accounts are read when the event is raised, so the result shown at that
        // moment is saved.
        row.EventShowStatistics += [this] { s_lastResult.Set(SearchResult{m_state, m_foundAccounts}); };
    };
    m_scrollList->AddItems<FriendsPlayerScrollItem>(m_friendsSearchItemPath, cards.Count(), show);
}

// None shows both search forms and the hint. Friend and Battle each keep only their own form, and
// add the results and the back button.
void SearchFriendsTab::ShowResults(SearchTabState state) {
    m_state = state;
    m_nameSearch->SetActive(state != SearchTabState::Battle);
    m_battleSearch->SetActive(state != SearchTabState::Friend);
    m_results->SetActive(state != SearchTabState::None);
    m_hint->SetActive(state == SearchTabState::None);
    m_back->GetObject().SetActive(state != SearchTabState::None);
}
// Changes the layout only; the found accounts and their rows stay until the next search clears
// them.
void SearchFriendsTab::OnBackButtonClick() { ShowResults(SearchTabState::None); }
