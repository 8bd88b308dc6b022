/*
 * Searches for clans by the player's criteria and lists the results. The criteria and results
 * belong to a ClanSearchController: the controls write to its model, and handlers for its
 * properties update the display. Show may bring another controller, so the handlers made once in
 * OnInit look it up through Search() when they run. A new controller starts a search at once,
 * while a known one keeps its results. The view also loads single clans for its owner and removes
 * those that no longer exist.
 */
#include "screens/clans/ClanSearchView.h"

#include "app/texts/Numbers.h"
#include "app/texts/TextProvider.h"
#include "base/Describe.h"
#include "client/clans/ClanController.h"
#include "client/clans/ClanExceptions.h"
#include "client/connection/MetagameRequestController.h"
#include "client/village/PlayersVillage.h"
#include "screens/clans/ClanRows.h"
#include "screens/shared/ListRows.h"
#include "ui/boards/SelectBoards.h"
#include "ui/touch/Locks.h"

DESCRIBE(ClanSearchView::Stepper, Label, Less, More)
DESCRIBE(ClanSearchView, Base<ClanBaseView>, _clanName, _searchButton, _selectClanCountry, _toTheBeginingButton,
         _showMoreButton, _showModeSceneObject, _clanCountry, _isOnlyAvailableClans, _minMembers, _maxMembers,
         _minTrophies, _prevChangeAvailableClans, _nextChangeAvailableClans, _clanList, _toggleGroup, _prototype,
         _found)

static constexpr int32_t TrophyStep = 100;

static int32_t MembersLimit() { return PlayerClans().ConfigurationData.MembersMaxCount; }

void ClanSearchView::OnInit() {
    m_subscriptions.Add(_clanName->EventValueChanged, [this](const std::string& name) {
        // The text may change before the first Show, when there is no controller yet.
        if (m_controller) Search().Name = name;
    });
    m_subscriptions.Add(_showMoreButton->EventChanged, [this](bool isOn) {
        _showModeSceneObject->SetActive(isOn);
        _found->GetObject().SetActive(!isOn); // the criteria take the place of the results
    });
    OnClick(_showMoreButton->GetObject().Get<BX::Core::Engine::UILegacy::Control>(),
            [this] { _showMoreButton->SetChecked(!_showMoreButton->IsChecked()); });
    OnClick(_searchButton, [this] {
        // Closes the criteria, because the results are hidden while they are open.
        _showMoreButton->SetChecked(false);
        FindClans();
    });
    OnClick(_selectClanCountry, Method<&ClanSearchView::ChooseLocation>(this));
    OnClick(_toTheBeginingButton, [this] { _clanList->SetValue(0); });
    SubscribeToStepper(_minMembers, &Model::MinMembers, 1);
    SubscribeToStepper(_maxMembers, &Model::MaxMembers, 1);
    SubscribeToStepper(_minTrophies, &Model::MinTrophies, TrophyStep);
    for (const auto& button : {_prevChangeAvailableClans, _nextChangeAvailableClans})
        OnClick(button, [this] { Search().OnlyAvailable = !Search().OnlyAvailable; });
}

void ClanSearchView::SubscribeToStepper(const Stepper& stepper, Number value, int32_t step) {
    const auto changeBy = [=, this](int32_t difference) {
        return [=, this] {
            // The step also tells the two kinds of criteria apart. A stepper for members with a
            // step of TrophyStep would get the limits for trophies.
            const bool areTrophies = step == TrophyStep;
            const int32_t maximum = areTrophies ? Search().MinTrophiesMaxCount : MembersLimit();
            // With a maximum of 5000 trophies, 4950 goes up to 5000, not 5050. A number of members
            // never falls below 1. The minimum and maximum of members aren't compared here;
            // UpdateSteppers locks the buttons when they meet.
            Search().*value = std::clamp(*(Search().*value) + difference, areTrophies ? 0 : 1, maximum);
        };
    };
    OnClick(stepper.Less, changeBy(-step));
    OnClick(stepper.More, changeBy(step));
}

void ClanSearchView::Show(ClanSearchController& search, Handler<int32_t> showClanInfo) {
    ClanBaseView::Show();
    // Stores the new controller and compares the old one in one step. The result is true for the
    // first Show and for a different controller, but false when the player comes back from a clan
    // to the same search.
    const bool isNewSearch = std::exchange(m_controller, base::Ref(&search)) != &search;
    m_showClanInfo = std::move(showClanInfo);
    const auto showAvailable = [this] {
        _isOnlyAvailableClans->SetText(StringExt::Translate(Search().OnlyAvailable ? "true" : "false"));
    };
    Bind(Search(), {{"Name",
                     [this] {
                         // Typing changes Name, which leads back here. The comparison avoids
                         // setting the text that the player is just entering.
                         if (_clanName->Text() != *Search().Name) _clanName->SetText(*Search().Name);
                     }},
                    {"CountryCode", Method<&ClanSearchView::ShowLocation>(this)},
                    {"RegionGroup", Method<&ClanSearchView::ShowLocation>(this)},
                    {"MinMembers", Method<&ClanSearchView::UpdateSteppers>(this)},
                    {"MaxMembers", Method<&ClanSearchView::UpdateSteppers>(this)},
                    {"MinTrophies", Method<&ClanSearchView::UpdateSteppers>(this)},
                    {"OnlyAvailable", showAvailable}});
    // Added before the search below starts, so its results can't be missed.
    m_shownSubscriptions.Add(Search().PropertyChanged, [this](auto&, std::string_view property) {
        if (property == "Clans") ShowClans();
    });
    if (isNewSearch) FindClans();
}

void ClanSearchView::Hide() {
    // The rows look up this callback when they are clicked, so clearing it here detaches them from
    // the owner.
    m_showClanInfo = nullptr;
    ClanBaseView::Hide();
}

// ---- Search criteria

void ClanSearchView::UpdateSteppers() {
    const auto show = [](const Stepper& stepper, int32_t value, bool canBeLess, bool canBeMore) {
        stepper.Label->SetText(Numbers::FormatGrouped(value));
        SetLocked(stepper.Less->GetObject(), stepper.Less->GetObject(), !canBeLess);
        SetLocked(stepper.More->GetObject(), stepper.More->GetObject(), !canBeMore);
    };
    const Model& search = Search();
    // The minimum can rise and the maximum can fall only while they differ. At 10 and 11, one step
    // makes them equal, and then both of these buttons are locked.
    const bool isRange = *search.MinMembers < *search.MaxMembers;
    show(_minMembers, search.MinMembers, *search.MinMembers > 1, isRange);
    show(_maxMembers, search.MaxMembers, isRange, *search.MaxMembers < MembersLimit());
    show(_minTrophies, search.MinTrophies, *search.MinTrophies > 0, *search.MinTrophies < search.MinTrophiesMaxCount);
}

void ClanSearchView::ShowLocation() {
    const std::string &country = *Search().CountryCode, &region = *Search().RegionGroup;
    // A country is shown in preference to a region. ChooseLocationAsync sets at most one of them,
    // and if both are empty, any country will do.
    _clanCountry->SetText(!country.empty()  ? TextProvider::GetCountryNameByCode(country)
                          : !region.empty() ? TextProvider::GetRegionName(region)
                                            : StringExt::Translate("lbl_any_country"));
}

void ClanSearchView::ChooseLocation() {
    ClanPanelUtils::Load(*Panel(), [this](auto token) { return ChooseLocationAsync(std::move(token)); });
}

/// Lets the player choose a region, a country, or no restriction.
Duskel::Async::Task<> ClanSearchView::ChooseLocationAsync(base::CancellationToken token) {
    const auto countries = co_await Countries().GetCountries(token);
    token.ThrowIfCancellationRequested();
    // The maps sort the entries by name and drop duplicates, so a region shared by many countries
    // is listed once.
    std::map<std::string, std::string> groups, codes; // by display name
    for (const auto& country : countries) {
        groups.emplace(TextProvider::GetRegionName(country.RegionGroup), country.RegionGroup);
        codes.emplace(TextProvider::GetCountryNameByCode(country.Code), country.Code);
    }
    struct Location {
        std::string Region, Country;
    };
    BXList<std::string> names{StringExt::Translate("lbl_any_country")};
    // Starts with one empty location, which belongs to the name for any country at index 0. Both
    // lists must grow together, because the board's index is used for both.
    std::vector<Location> locations(1);
    const auto add = [&](const std::string& name, Location location) {
        names.Add(name);
        locations.push_back(std::move(location));
    };
    for (const auto& [name, group] : groups) add(name, {.Region = group});
    for (const auto& [name, code] : codes) add(name, {.Country = code});
    const auto isSelected = [this](const Location& location) {
        // If a region is set, only the regions are compared. Otherwise the country decides, and if
        // that is empty too, the first entry matches.
        return Search().RegionGroup->empty() ? location.Region.empty() && location.Country == *Search().CountryCode
                                             : location.Region == *Search().RegionGroup;
    };
    const auto selected = std::ranges::find_if(locations, isSelected);
    // The current choice may not be among the countries that were returned; then nothing is
    // preselected.
    const int32_t selectedIndex = selected == locations.end() ? -1 : int32_t(selected - locations.begin());
    // The callback holds a copy of the locations, because it may run after this coroutine has
    // ended.
    Ask<SelectMessageBoard>(UIMessageBoardType::SelectClanCountry, {selectedIndex, names},
                            [=, this](const SelectMessageBoard& board) {
                                // A negative index means that nothing was chosen, so the criteria
                                // stay unchanged.
                                if (board.Index() < 0) return;
                                // Both values are always written, so choosing a region clears the
                                // earlier country, and the first entry clears both.
                                Search().CountryCode = locations[board.Index()].Country;
                                Search().RegionGroup = locations[board.Index()].Region;
                            });
}

// ---- Results

/// Keeps the controller alive, because the view may get another one before the search is done.
static Duskel::Async::Task<> FindClansAsync(base::Ref<ClanSearchController> search, base::CancellationToken token) {
    co_await search->SearchClan(std::move(token));
}
void ClanSearchView::FindClans() {
    ClanPanelUtils::Load(*Panel(), [this](auto token) { return FindClansAsync(m_controller, std::move(token)); });
}

void ClanSearchView::ShowClans() {
    const auto& clans = *Search().Clans;
    _found->Show(clans.empty() ? PieceState::Empty : PieceState::Ready, StringExt::Translate("lbl_no_clan_found"));
    // The rows are made from the current model each time, and the index refers to its Clans.
    ShowRows<ClanScrollItem>(*_clanList, *_prototype, clans.Count(), [this](ClanScrollItem& row, int32_t index) {
        row.SetToggleGroup(_toggleGroup);
        // The row doesn't store the owner's callback itself. When Show is called again with the
        // same controller, the rows aren't rebuilt here, but they still use the new callback.
        row.SetData((*Search().Clans)[index], [this](int32_t clanId) { m_showClanInfo.SafeInvoke(clanId); });
    });
}

void ClanSearchView::DeleteFromSearch(int32_t clanId) {
    // Goes through a copy of the items, because RemoveItem changes the list during the loop.
    for (const auto& item : BXList(_clanList->Items()))
        if (item->GetObject().Get<ClanScrollItem>()->ClanId() == clanId)
            _clanList->RemoveItem(dynamic_cast<UIScrollListItem&>(*item));
    // A clan can be loaded from the ranking before the search has ever been shown, so there may be
    // no controller.
    if (m_controller) m_controller->DeleteClan(clanId);
}

Duskel::Async::Task<> ClanSearchView::LoadClan(base::Ref<SomeClanController> clan, int32_t clanId,
                                               base::CancellationToken token) {
    try {
        // The coroutine holds its own reference to the controller, which therefore lives until the
        // answer arrives.
        co_await clan->Refresh(clanId, token);
    } catch (const ZR_Client::Clans::ClanNotFoundException&) {
        DeleteFromSearch(clanId);
        // Thrown again so that the caller sees the failure and doesn't show a clan that wasn't
        // loaded.
        throw;
    }
}
