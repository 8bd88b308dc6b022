#pragma once

#include "screens/friends/FriendRows.h"
#include "screens/friends/PlayerCardRequests.h"
#include "screens/shared/MainScreen.h"
#include "screens/shared/ReturnState.h"
#include "ui/inputs/InputFieldAdapter.h"
#include "ui/kit/PieceStates.h"
#include "ui/lists/ZRScrollList.h"
#include "ui/toggles/UITabBehaviour.h"

/// The friends channel with the friend list and a search for other players. Starts with the search if the list is
/// empty, or if the player returns to the results of a search.
class FriendsChatBehaviour final : public UIBehaviourBase, public IChatChannelContent {
public:
    void OnChannelSelected() override;
    RECORD(FriendsChatBehaviour)

private:
    engine::Handle<UITabGroupBehaviour> m_toggleGroup; // friends, search
};

/// Lists friend requests, then friends who are online, then the other friends.
class FriendsTab final : public UITabBehaviour {
public:
    void OnInit() override;
    void OnDeInit() override;
    void Tick() override;
    RECORD(FriendsTab)

private:
    using Card = ZR_Core::ExtendedPlayerInfo;

    void OnAppearStart() override {}
    void OnHideStart() override;
    void LoadAll();
    void LoadPlayer(int32_t account);
    void OnCards(const BXList<Card>& cards);
    void AddItem(const Card& card);
    bool RefreshItem(const Card& card) const;
    void RemoveItem(int32_t account);
    void OnFriendRemoved(int32_t account);
    void ShowCount() const;
    void ShowSeparators() const;

    engine::Handle<PieceStates> m_states; // shows the list, or why there is none
    engine::Handle<ZRScrollList> m_scrollList;
    engine::Handle<ZRText> m_friendCountLabel;
    std::string m_friendsPlayerItemPath, m_friendsInviteItemPath;
    BXList<ContextItemType> m_friendContextItemType;
    int32_t m_firstCreateItemsCount = 5, m_loadItemsCount = 2;

    PlayerCardRequests m_cards{PlayerCardRequests::List::Friends, [this](const auto& cards) { OnCards(cards); }};
    BXList<Card> m_pendingCards;      // players without a row yet
    int32_t m_countFriendsToShow = 0; // the number of pending cards whose rows may be created now
    BXDictionary<int32_t, engine::Handle<UIScrollListItem>> m_items;
};

/// Finds players by name, or among those of the last battle.
class SearchFriendsTab final : public UITabBehaviour {
public:
    INNER_ENUM(SearchTabState, int32_t, None, Friend, Battle)

    /// True if the player has opened the statistics of a player that was found here. Going back creates a new tab,
    /// which restores the results.
    static bool IsShowStatistic() { return bool(s_lastResult.Value()); }

    void OnInit() override;
    void OnDeInit() override;
    void Tick() override { m_cards.Tick(); }
    void OnButtonFindNameClick();
    void OnButtonFindBattleClick();
    void OnBackButtonClick();
    RECORD(SearchFriendsTab)

private:
    struct SearchResult {
        SearchTabState State{};
        BXList<int32_t> Accounts;
    };
    static inline VillageScoped<SearchResult> s_lastResult;

    void OnShowPanel();
    void Search(SearchTabState state);
    void OnFound(const BXList<int32_t>& accounts, bool isByName);
    void LoadMore();
    void OnCards(const BXList<ZR_Core::ExtendedPlayerInfo>& cards);
    void ShowInvites() const;
    /// Shows the results of a search and hides the input of the other search. `None` shows both inputs again.
    void ShowResults(SearchTabState state);

    engine::Handle<PieceStates> m_states; // shows the list, or why there is none
    engine::Handle<ZRScrollList> m_scrollList;
    std::string m_friendsSearchItemPath;
    BXList<ContextItemType> m_friendContextItemType;
    engine::Handle<InputFieldAdapter> m_friendName;
    engine::Handle<BX::Core::Engine::UILegacy::Control> m_findName, m_findBattle, m_back;
    engine::Handle<engine::SceneObject> m_nameSearch, m_battleSearch, m_results, m_hint;
    engine::Handle<engine::SceneObject> m_inviteHintDummy;
    engine::Handle<ZRText> m_inviteHintCount;
    int32_t m_firstCreateItemsCount = 25, m_loadItemsCount = 10;

    PlayerCardRequests m_cards{PlayerCardRequests::List::Search, [this](const auto& cards) { OnCards(cards); }};
    SearchTabState m_state{};
    SearchTabState m_requestedState{}; // what to show when the results arrive; None if it is shown already
    BXList<int32_t> m_foundAccounts;
    int32_t m_requestedCount = 0; // the number of players whose cards have been requested
};
