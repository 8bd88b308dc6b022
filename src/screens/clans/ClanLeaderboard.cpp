/*
 * Shows the clan ranking with the best clans of the previous season, and lets the search or a
 * single clan take its place. A refresh loads the ranking into m_clans, which the row and rank
 * overrides read by index, and then starts the refresh of the leaders. The functions that show a
 * view also hide the others. The open clan is kept in m_shownClan and saved when the panel hides,
 * so that it can be opened again when the panel returns.
 */
#include "screens/clans/ClanLeaderboard.h"

#include "app/web/RequestFailure.h"
#include "base/Describe.h"
#include "client/clans/ClanUtils.h"
#include "client/village/PlayersVillage.h"
#include "client/village/SeasonControllerClient.h"
#include "logging/AotLog.h"
#include "screens/clans/ClanMemberListView.h"
#include "screens/clans/ClanRows.h"
#include "screens/clans/ClanSearchView.h"
#include "screens/clans/ClanViews.h"
#include "ui/navigation/GamepadPanelBehaviour.h"

using Duskel::Async::Task;

DESCRIBE(ClanLeadersBehaviour, Base<LeadersBehaviour>)
DESCRIBE(ClanLeaderboardBehaviour, Base<LeaderboardBehaviour>, _searchToggle, _leaderboardDummy, _leadersBehaviour,
         _clanSearchView, _clanMainInfoView, _clanInfoView, _clanInteractionView, _clanMemberListView,
         _disablingObjects)

static base::Ref<LeaderboardControllerClient> Rankings() { return PlayerSeason().LeaderboardController; }

Task<LeadersBehaviour::Leaders> ClanLeadersBehaviour::GetLeaders(bool isGlobal, base::CancellationToken token) {
    Leaders leaders;
    try {
        for (const auto& clan : co_await Rankings()->GetPreviousClanLeaderboard(isGlobal, token)) {
            // Counts the clans that were added, not those that were read. If the second of four
            // clans has no detailed data, the result holds the first, third and fourth, each with
            // its real place.
            if (leaders.Count() == 3) break;
            if (const auto& data = clan.ClanDetailedData)
                leaders.Add({.Place = clan.Position, .Name = data->Name, .Trophies = data->LastTrophies});
        }
    } catch (const base::Exception&) {
        if (ZR_Client::IsRequestFailure(std::current_exception())) throw; // cancels the refresh of the screen
        Aldermoor::Logging::AotLog::Warning(std::current_exception(),
                                            "Failed to load the best clans of the last season.");
    }
    // After an exception that was only logged, this is normally empty, and the rest of the screen
    // can still refresh.
    co_return leaders;
}

// ---- Ranking

void ClanLeaderboardBehaviour::OnInit() {
    LeaderboardBehaviour::OnInit();
    m_subscriptions.Add(_searchToggle->EventChanged, [this](bool isOn) {
        if (!isOn) return ShowLeaderboardView();
        // A new controller makes ClanSearchView::Show start a new search. Going back from a clan
        // to the search reuses m_search, so the criteria and results remain. It must be set before
        // ShowSearchView, which dereferences it.
        m_search = base::Make<ClanSearchController>();
        ShowSearchView();
    });
}

Task<int32_t> ClanLeaderboardBehaviour::GetLeaderboardAsync(bool isGlobal, base::CancellationToken token) {
    auto clans = co_await Rankings()->GetCurrentClanLeaderboard(isGlobal, token);
    token.ThrowIfCancellationRequested();
    // Replaced only after the cancellation check, so a cancelled refresh leaves the clans that the
    // current rows were made from.
    m_clans = std::move(clans);
    co_return m_clans.Count();
}

void ClanLeaderboardBehaviour::Bind(ILeaderboardItem& row, int32_t index) {
    // The cast throws if the list's prototype is another kind of row. The index must be below the
    // count that GetLeaderboardAsync returned.
    dynamic_cast<LeaderboardClanScrollItem&>(row).SetData(m_clans[index], [this](int32_t clanId) {
        ShowClanInfo(clanId, Method<&ClanLeaderboardBehaviour::ShowLeaderboardView>(this));
    });
}

bool ClanLeaderboardBehaviour::IsLocalItem(const ILeaderboardItem& row) const {
    return dynamic_cast<const LeaderboardClanScrollItem&>(row).IsLocalClan();
}

Task<> ClanLeaderboardBehaviour::RefreshAsync(base::CancellationToken token) {
    const bool isLoaded =
        co_await ClanUtils::TryClanRequest(LeaderboardBehaviour::RefreshAsync(token), /*onClosed*/ nullptr);
    if (isLoaded && _leadersBehaviour) _leadersBehaviour->BeginRefresh(IsGlobal());
}

void ClanLeaderboardBehaviour::OnPanelShown() {
    const auto clan = s_lastClan.Restore();
    if (!_leaderboardDummy->IsActiveInHierarchy()) return; // the search or another tab is open
    StartRefresh();
    // Going back leads to the ranking, even if the clan was first opened from the search.
    if (clan) ShowClanInfo(*clan, Method<&ClanLeaderboardBehaviour::ShowLeaderboardView>(this));
}
void ClanLeaderboardBehaviour::OnPanelHidden() {
    // Saved before GoBack, because the back handlers given to ShowClanInfo end in HideClanInfo,
    // which resets m_shownClan.
    s_lastClan.Save(m_shownClan);
    _clanInteractionView->GoBack();
}

// ---- Views that replace the ranking

void ClanLeaderboardBehaviour::ShowLeaderboardView() {
    _clanSearchView->HideVisible();
    HideClanInfo();
    _leaderboardDummy->SetActive(true);
}

void ClanLeaderboardBehaviour::ShowSearchView() {
    HideClanInfo();
    _leaderboardDummy->SetActive(false);
    _clanSearchView->Show(*m_search, [this](int32_t clanId) {
        ShowClanInfo(clanId, Method<&ClanLeaderboardBehaviour::ShowSearchView>(this));
    });
}

void ClanLeaderboardBehaviour::ShowClanInfo(int32_t clanId, Handler<> onBack) {
    // Both lambdas hold this reference, so the controller lives until the clan is loaded and
    // shown.
    const auto clan = base::Make<SomeClanController>();
    const auto show = [=, this] {
        _clanSearchView->HideVisible();
        _leaderboardDummy->SetActive(false);
        for (const auto& object : _disablingObjects) object->SetActive(false);
        m_shownClan = clanId;
        _clanMainInfoView->Show(clan->Model());
        _clanInfoView->Show(clan->Model());
        _clanInteractionView->Show(*clan, onBack, /*onJoin*/ nullptr);
        _clanMemberListView->Show(*clan);
        Panel()->GetObject().Get<GamepadPanelBehaviour>()->SelectIn(_clanInteractionView->GetObject());
    };
    // Loading goes through the search view, so that a clan that no longer exists also disappears
    // from the search results. The views are switched in `show`, not here, so the previous one
    // stays visible during the load.
    ClanPanelUtils::Load(
        *Panel(), [=, this](auto token) { return _clanSearchView->LoadClan(clan, clanId, token); }, show);
}

void ClanLeaderboardBehaviour::HideClanInfo() {
    m_shownClan.reset();
    // Must be checked before the views are hidden below, or the objects would stay disabled. If no
    // clan is visible, they are left as they are.
    if (_clanMainInfoView->IsVisible())
        for (const auto& object : _disablingObjects) object->SetActive(true);
    for (ClanBaseView* view : std::initializer_list<ClanBaseView*>{
             _clanMainInfoView.Get(), _clanInfoView.Get(), _clanInteractionView.Get(), _clanMemberListView.Get()})
        view->HideVisible();
}
