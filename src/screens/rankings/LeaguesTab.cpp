/*
 * Fills a list with one item per league and shows the selected league in a single LeagueBehaviour
 * that all items share. Selection runs through the toggles: checking one calls OnToggled, which
 * hands the item's league to that shared view. The tab itself checks the toggle of the player's
 * league when it opens or the find button is clicked, and scrolls there a frame later. The lookup
 * by league number is filled in OnInit, so that has to run before the player's league can be
 * opened.
 */
#include "screens/rankings/LeaguesTab.h"

#include "base/Describe.h"
#include "client/village/LeagueControllerClient.h"
#include "client/village/PlayersVillage.h"
#include "engine/template/Instantiate.h"
#include "game/balance/BalanceManager.h"
#include "screens/shared/rewards/EarnedRewards.h"
#include "ui/scrollviews/ScrollRectExtensions.h"
#include "ui/touch/Control.h"

DESCRIBE(LeaderboardLeagueScrollItem, Base<UIBehaviourBase>, _selection, _deselected, _toggle, _leagueInfo, m_rewards)
DESCRIBE(LeaderboardLeaguesTab, Base<LeaderboardTab>, _leaguesScrollRect, _leaguesHolder, _leaguesScrollItemPrototype,
         _leagueBehaviour, _leaguesToggleGroup, _findMeButton, m_takeAll)

// ---- League

void LeaderboardLeagueScrollItem::OnInit() {
    m_subscriptions.Add(_toggle->EventChanged, Method<&LeaderboardLeagueScrollItem::OnToggled>(this));
    // A click only checks the toggle, so clicks and selection by the tab both end in OnToggled.
    m_subscriptions.Add(Control()->EventClick, [this] { _toggle->SetChecked(true); });
    _selection->SetActive(false);
    _deselected->SetActive(true);
}

void LeaderboardLeagueScrollItem::SetLeague(const LeagueBehaviour::League& league, LeagueBehaviour& details) {
    // OnToggled uses both fields, so they must be set before the toggle is first checked.
    m_league = league;
    m_details = details;
    _leagueInfo->SetInfo(*league);
    m_rewards->SetLeague(league->Number);
}

void LeaderboardLeagueScrollItem::OnToggled(bool isOn) {
    _selection->SetActive(isOn);
    _deselected->SetActive(!isOn);
    // Unchecking leaves the details alone; the newly checked item replaces them.
    if (isOn) m_details->SetInfo(m_league);
}

// ---- List

/// Adds the best league first.
void LeaderboardLeaguesTab::OnInit() {
    const auto& balance = ZR_Core::Managers::BalanceManager::Instance().LeagueDesc;
    const auto add = [&](const auto& leagues) {
        // The index is signed, so an empty list starts at -1 and adds nothing; three leagues are
        // added as 2, 1, 0.
        for (int32_t i = leagues.Count() - 1; i >= 0; --i)
            AddLeague(ZR_Core::PartOf<ZR_Core::ILeagueSettings>(balance, &leagues[i]));
    };
    add(balance->LeaguesSettings);
    add(balance->NewPlayerBattles); // the leagues of new players
    m_subscriptions.Add(_findMeButton->EventClick, Method<&LeaderboardLeaguesTab::OpenPlayerLeague>(this));
    m_subscriptions.Add(m_takeAll->EventClick, [this] {
        EarnedRewards::ClaimAll(*Panel(), PlayerLeague(), PlayerActions::ClaimTrophyRewards);
    });
    m_subscriptions.Add(PlayerLeague().EventOnRefresh, Method<&LeaderboardLeaguesTab::UpdateClaimAllButton>(this));
}

void LeaderboardLeaguesTab::AddLeague(const LeagueBehaviour::League& league) {
    auto& item = engine::Instantiate(*_leaguesScrollItemPrototype, {.Parent = _leaguesHolder});
    Panel()->AddBehaviours(item.GetObject());
    item.Toggle().SetGroup(_leaguesToggleGroup);
    item.SetLeague(league, *_leagueBehaviour);
    // Leagues of both balance lists share these keys, so their numbers must not overlap.
    m_leagues.Add(league->Number, item);
}

void LeaderboardLeaguesTab::OnDeInit() { m_leagues.Clear(); }

void LeaderboardLeaguesTab::Show() {
    LeaderboardTab::Show();
    _leagueBehaviour->RefreshCurrentValues();
    OpenPlayerLeague();
}

void LeaderboardLeaguesTab::UpdateClaimAllButton() {
    m_takeAll->GetObject().SetActive(EarnedRewards::HasSeveralRewards(PlayerLeague()));
}

void LeaderboardLeaguesTab::OnPanelShown() {
    if (GetObject().IsActive()) OpenPlayerLeague();
}

void LeaderboardLeaguesTab::OpenPlayerLeague() {
    // The refresh event reports only later changes, so the button is also updated here.
    UpdateClaimAllButton();
    m_leagues[PlayerLeague().LeagueNumber()]->Toggle().SetChecked(true);
    StartRoutine(ScrollToPlayer());
}

/// Waits until the layout is complete.
engine::Routine<> LeaderboardLeaguesTab::ScrollToPlayer() {
    co_await engine::NextFrame();
    // The league number is read again after the wait, so the scroll follows the league that is
    // current by then.
    const auto& ownLeague = m_leagues[PlayerLeague().LeagueNumber()];
    ScrollRectExtensions::ScrollTo(*_leaguesScrollRect, *ownLeague->GetObject().Get<engine::Rectangle>(), /*axis*/ 1);
    _leagueBehaviour->ToPlayerPosition();
}
