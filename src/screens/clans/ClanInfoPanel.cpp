/*
 * Switches one panel between the pages for the player's clan, its treasury, editing, creating,
 * searching and other clans. Apart from the search, a page goes through OpenPage, which loads its
 * data first and then swaps the views, so the old page stays visible meanwhile. m_mode decides
 * which tabs are shown, and m_pageLoad identifies the load that may still replace the page.
 * HideAllViews comes before the views of a new page are shown and also forgets the other clan, so
 * that clan is recorded afterwards.
 */
#include "screens/clans/ClanInfoPanel.h"

#include "base/Describe.h"
#include "client/clans/ClanController.h"
#include "client/village/PlayersVillage.h"
#include "screens/clans/ClanChangeViews.h"
#include "screens/clans/ClanMemberListView.h"
#include "screens/clans/ClanSearchView.h"
#include "screens/clans/ClanTreasuryView.h"
#include "screens/clans/ClanViews.h"
#include "screens/shared/SubpanelsContainer.h"
#include "ui/navigation/GamepadPanelBehaviour.h"

using Duskel::Async::Task;

DESCRIBE(ClanInfoPanel, Base<VillagePanel>, _clanMainInfoView, _clanInfoView, _currentClanInteractionView,
         _clanInteractionView, _clanMemberListView, _clanTreasuryView, _clanEditView, _clanCreateView, _clanSearchView,
         _clanToggle, _clanEditToggle, _clanCreateToggle, _clanTreasuryToggle, _searchToggle, _clanWarToggle, _states,
         OPERATION(OnCloseClick), OPERATION(Refresh))

ClanInfoPanel::ClanInfoPanel() : m_clan(base::Make<CurrentClanController>()) {}

void ClanInfoPanel::OnInit() {
    VillagePanel::OnInit();
    SubscribeToTab(_clanToggle, Method<&ClanInfoPanel::ShowCurrentClan>(this));
    SubscribeToTab(_clanCreateToggle, Method<&ClanInfoPanel::ShowCreating>(this));
    SubscribeToTab(_clanTreasuryToggle, Method<&ClanInfoPanel::ShowTreasury>(this));
    SubscribeToTab(_searchToggle, Method<&ClanInfoPanel::ShowSearch>(this));
    m_clan->SubscribeUpdates();
}

void ClanInfoPanel::OnDeInit() {
    m_clan->UnsubscribeUpdates();
    m_clanSubscriptions.Clear();
    VillagePanel::OnDeInit();
}

void ClanInfoPanel::SubscribeToTab(const Tab& tab, Handler<> show) {
    m_subscriptions.Add(tab->EventChanged, [show, this](bool isOn) {
        // The flag separates a press by the player from a tab checked by SelectTab. Without it,
        // ShowCurrentClan would select its tab, and the event would call ShowCurrentClan again.
        if (isOn && !m_isSelectingTab) show();
    });
}

void ClanInfoPanel::SelectTab(const Tab& tab) {
    m_isSelectingTab = true;
    tab->SetChecked(true);
    m_isSelectingTab = false;
}

void ClanInfoPanel::Show() {
    VillagePanel::Show();
    ShowToggles(Mode::Loading);
    // Set before subscribing, so that this assignment doesn't trigger Refresh through the handler
    // below.
    m_clan->Model().ClanExist = PlayerClans().InClan();
    m_clanSubscriptions.Clear();
    m_clanSubscriptions.Add(m_clan->Model().PropertyChanged, [this](auto&, std::string_view property) {
        if (property == "ClanExist") Refresh();
    });
    if (const auto clan = s_lastClan.Restore()) {
        // A clan saved without a search is shown without a back button. Otherwise m_search is
        // restored first, because the back button returns to ShowSearchView, which reads it.
        if (!clan->Search) return ShowSomeClan(clan->Id);
        m_search = clan->Search;
        ShowToggles(*m_clan->Model().ClanExist ? Mode::Viewing : Mode::Creating);
        SelectTab(_searchToggle);
        return ShowFoundClan(clan->Id);
    }
    OpenPage([this](auto token) { return m_clan->RefreshExist(token); }, Method<&ClanInfoPanel::Refresh>(this));
}

void ClanInfoPanel::Hide() {
    // Saved before HideAllViews, which resets m_otherClan. If the player's own clan or the search
    // was open, an empty value is saved.
    s_lastClan.Save(m_otherClan);
    m_clanSubscriptions.Clear();
    m_pageLoad.Cancel();
    HideAllViews();
    VillagePanel::Hide();
}

void ClanInfoPanel::OnCloseClick() {
    if (m_mode == Mode::Editing) return ShowCurrentClan();
    SubpanelsContainer::Close();
}

void ClanInfoPanel::ShowToggles(Mode mode) {
    // Lists the modes in which a tab is shown. In Viewing these are clan, treasury, war and
    // search; while loading, just search remains.
    const std::pair<Tab, BXList<Mode>> tabs[] = {
        {_clanToggle, {Mode::Viewing}},        {_clanEditToggle, {Mode::Editing}},
        {_clanCreateToggle, {Mode::Creating}}, {_clanTreasuryToggle, {Mode::Viewing}},
        {_clanWarToggle, {Mode::Viewing}},     {_searchToggle, {Mode::Creating, Mode::Viewing, Mode::Loading}},
    };
    m_mode = mode;
    for (const auto& [tab, modes] : tabs)
        if (tab) tab->GetObject().SetActive(modes.Contains(mode));
}

// ---- Pages

void ClanInfoPanel::OpenPage(const Load& load, Handler<> show, Handler<> fallback) {
    // Opening a page makes the previous load late. If the player goes from page A to page B, the
    // answer for A finds its token cancelled and doesn't replace B.
    m_pageLoad.Cancel();
    m_pageLoad = base::CancellationSource({Token()});
    const auto token = m_pageLoad.Token();
    // The token is captured by value. Reading m_pageLoad here instead would give the token of the
    // newest page, and a late answer would pass the check.
    const auto showUnlessLate = [=, this] {
        if (token.IsCancellationRequested()) return;
        _states->Show(PieceState::Ready);
        show();
    };
    // All pages show _clanMainInfoView: it is visible as soon as the first one is open.
    const auto onRefused = [=, this] {
        if (_clanMainInfoView->IsVisible()) return;
        fallback ? fallback() : _states->Show(PieceState::Failed);
    };
    if (!_clanMainInfoView->IsVisible()) _states->Show(PieceState::Loading);
    // ClanPanelUtils::Load would pass the panel's token, which a change of page doesn't cancel, so
    // the request is started here with the page's own token.
    ClanPanelUtils::HandleClanRequest(*this, load(token), showUnlessLate, onRefused);
}

void ClanInfoPanel::HideAllViews() {
    m_otherClan.reset();
    const std::initializer_list<ClanBaseView*> views = {
        _clanEditView.Get(),        _clanCreateView.Get(),     _clanSearchView.Get(),
        _clanMainInfoView.Get(),    _clanInfoView.Get(),       _currentClanInteractionView.Get(),
        _clanInteractionView.Get(), _clanMemberListView.Get(), _clanTreasuryView.Get()};
    for (ClanBaseView* view : views) view->HideVisible();
}

void ClanInfoPanel::Refresh() { *m_clan->Model().ClanExist ? ShowCurrentClan() : ShowCreating(); }

/// Shows the views that the list of members and the treasury have in common.
void ClanInfoPanel::ShowOwnClanViews() {
    HideAllViews();
    _clanMainInfoView->Show(m_clan->Model());
    _clanInfoView->Show(m_clan->Model());
    _currentClanInteractionView->Show(*m_clan, Method<&ClanInfoPanel::ShowEditing>(this));
}

void ClanInfoPanel::ShowCurrentClan() {
    ShowToggles(Mode::Viewing);
    SelectTab(_clanToggle);
    OpenPage([this](auto token) { return m_clan->Refresh(token); },
             [this] {
                 ShowOwnClanViews();
                 _clanMemberListView->Show(*m_clan);
             });
}

void ClanInfoPanel::ShowCreating() {
    ShowToggles(Mode::Creating);
    SelectTab(_clanCreateToggle);
    // Each opening starts with a new controller. The two closures keep it alive until the create
    // view holds it.
    const auto clan = base::Make<ClanCreateController>();
    OpenPage([clan](auto token) { return clan->Refresh(token); },
             [clan, this] {
                 HideAllViews();
                 _clanMainInfoView->Show(clan->Model());
                 _clanCreateView->Show(*clan, Method<&ClanInfoPanel::ShowCurrentClan>(this));
             });
}

void ClanInfoPanel::ShowEditing() {
    ShowToggles(Mode::Editing);
    SelectTab(_clanEditToggle);
    OpenPage([this](auto token) { return m_clan->Refresh(token); },
             [this] {
                 HideAllViews();
                 _clanMainInfoView->Show(m_clan->Model());
                 _clanEditView->Show(*m_clan);
             });
}

// Both parameters are taken by value, so they live in the coroutine while it waits. The treasury
// is requested after the clan, and not at all if the first request throws.
static Task<> LoadWithTreasury(base::Ref<CurrentClanController> clan, base::CancellationToken token) {
    co_await clan->Refresh(token);
    co_await clan->RefreshTreasury(token);
}

// The mode stays as it is, since the treasury tab is shown in Viewing alone.
void ClanInfoPanel::ShowTreasury() {
    SelectTab(_clanTreasuryToggle);
    OpenPage([this](auto token) { return LoadWithTreasury(m_clan, token); },
             [this] {
                 ShowOwnClanViews();
                 _clanTreasuryView->Show(*m_clan);
             });
}

void ClanInfoPanel::ShowSearch() {
    // The search opens without OpenPage, so it must cancel the running load itself, or that page
    // would replace it later. For the same reason it sets the Ready state by hand.
    m_pageLoad.Cancel();
    _states->Show(PieceState::Ready);
    ShowToggles(*m_clan->Model().ClanExist ? Mode::Viewing : Mode::Creating); // the first page may still be loading
    SelectTab(_searchToggle);
    // Pressing the tab starts a new search, whereas the back button goes to ShowSearchView and
    // keeps the old one.
    m_search = base::Make<ClanSearchController>();
    ShowSearchView();
}

void ClanInfoPanel::ShowSearchView() {
    HideAllViews();
    _clanMainInfoView->Show(m_clan->Model());
    _clanSearchView->Show(*m_search, Method<&ClanInfoPanel::ShowFoundClan>(this));
}

void ClanInfoPanel::ShowFoundClan(int32_t clanId) {
    ShowSomeClan(clanId, Method<&ClanInfoPanel::ShowSearchView>(this));
}

void ClanInfoPanel::ShowSomeClan(int32_t clanId) {
    ShowToggles(*m_clan->Model().ClanExist ? Mode::Viewing : Mode::Creating);
    // Checking a tab that is already checked would raise no change, and its page wouldn't open.
    // The variant without an event keeps this step from running the tab handlers.
    for (const Tab& tab : {_clanToggle, _clanCreateToggle, _clanTreasuryToggle, _searchToggle})
        tab->SetCheckedWithoutEvent(false); // so that the player can press any of them
    ShowSomeClan(clanId, nullptr);
}

// If the clan can't be loaded and no page is visible yet, as when a saved clan is reopened,
// Refresh opens the player's own clan or the create page instead.
void ClanInfoPanel::ShowSomeClan(int32_t clanId, Handler<> onBack) {
    const auto clan = base::Make<SomeClanController>();
    OpenPage([=, this](auto token) { return _clanSearchView->LoadClan(clan, clanId, token); },
             [=, this] {
                 HideAllViews();
                 // Has to come after HideAllViews, which clears it. The search is stored just for
                 // a clan with a way back, so that reopening the panel can restore that way too.
                 m_otherClan = OtherClan{clanId, onBack ? m_search : nullptr};
                 _clanMainInfoView->Show(clan->Model());
                 _clanInfoView->Show(clan->Model());
                 _clanInteractionView->Show(*clan, onBack, Method<&ClanInfoPanel::ShowCurrentClan>(this));
                 _clanMemberListView->Show(*clan);
                 GetObject().Get<GamepadPanelBehaviour>()->SelectIn(_clanInteractionView->GetObject());
             },
             Method<&ClanInfoPanel::Refresh>(this));
}
