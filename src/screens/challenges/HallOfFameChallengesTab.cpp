/*
 * Shows winners in two lists: the leaders of a season, with paging between seasons, and the latest
 * champions of single challenges. Both follow the same path: Clear cancels the previous request
 * and empties the lists, a new request takes its token from m_request, and the answer fills the
 * list row by row. m_icons doubles as the open flag, so choosing a list loads nothing until Open.
 * The selected row and the player's own row are remembered for clicks and scrolling, but only
 * until the next Clear.
 */
#include "screens/challenges/HallOfFameChallengesTab.h"

#include "app/texts/StringExt.h"
#include "app/texts/TextProvider.h"
#include "base/Describe.h"
#include "game/balance/BalanceManager.h"
#include "game/data/util/TypeNames.h"
#include "ui/panels/PanelExtentions.h"
#include "ui/touch/Control.h"
#include "village/session/GameTime.h"

using ZR_Core::Managers::BalanceManager;

DESCRIBE(ChallengeChampionsScrollItem, Base<UITabBehaviour>, m_championsType, m_championsName)
DESCRIBE(SeasonbackgroundImage, m_seasonType, m_icon)
DESCRIBE(HallOfFameChallengesTab, Base<UITabBehaviour>, m_champions, m_contentLastScrollList,
         m_contentSeasonsScrollList, m_seasonHead, m_seasonImages, m_seasonName, m_seasonStatusLable,
         m_seasonTimeFramelable, m_seasonTimer, m_findMeButton, m_backOnTopButton, m_prevButton, m_nextButton,
         m_leaderScrollItemPrototype, m_descriptionScrollItemPrototype, m_nobody)

std::string GetChallengeChampionsName(ChallengeChampionsType type) {
    // The type's name becomes part of the key: Last gives challenge_last_champions.
    return StringExt::Translate("challenge_" + ZR_Core::Utils::ToLowerInvariantWithUnderscores(base::EnumText(type)) +
                                "_champions");
}

void ChallengeChampionsScrollItem::OnInit() {
    UITabBehaviour::OnInit();
    m_championsName->SetText(GetChallengeChampionsName(m_championsType));
}

void HallOfFameChallengesTab::OnInit() {
    UITabBehaviour::OnInit();
    for (const auto& champions : m_champions)
        m_subscriptions.Add(champions->EventToggle, Method<&HallOfFameChallengesTab::OnSelected>(this));
    // The season may end while the other list is shown.
    m_subscriptions.Add(m_seasonTimer->EventTimerFinished, [this] {
        // If the tab is closed or the other list is shown, nothing is lost: selecting the season
        // list looks up the current season again.
        if (m_icons && m_shownType == ChallengeChampionsType::Season)
            ShowSeason(ChallengeSeasonUtils::GetCurrentSeason(GameTime()));
    });
    m_subscriptions.Add(m_findMeButton->EventClick, Method<&HallOfFameChallengesTab::OnFindMeButtonClick>(this));
    m_subscriptions.Add(m_backOnTopButton->EventClick, Method<&HallOfFameChallengesTab::OnBackToTopButtonClick>(this));
    m_subscriptions.Add(m_prevButton->EventClick, Method<&HallOfFameChallengesTab::OnPrevButtonClick>(this));
    m_subscriptions.Add(m_nextButton->EventClick, Method<&HallOfFameChallengesTab::OnNextButtonClick>(this));
}

void HallOfFameChallengesTab::OnHide() {
    // Clear must come first: it stops the filling of the latest champions, whose rows dereference
    // m_icons.
    Clear();
    m_icons = nullptr;
}

void HallOfFameChallengesTab::Clear() {
    // The new source is in place before the old one is cancelled, and it stays tied to the panel's
    // token. Cancelling keeps a late answer to an earlier choice from filling the list that is
    // shown now.
    std::exchange(m_request, base::CancellationSource({Panel()->Token()})).Cancel();
    // Both refer to rows that are destroyed just below.
    m_selectedPlayer = m_ownRow = nullptr;
    m_contentLastScrollList->Clear();
    m_contentSeasonsScrollList->Clear();
    m_findMeButton->GetObject().SetActive(false);
    m_nobody->SetActive(false);
}

// ---- Selection

void HallOfFameChallengesTab::Open(const ChallengeIcons& icons) {
    if (m_icons) return;
    m_icons = &icons;
    ShowChampions(m_shownType);
}

void HallOfFameChallengesTab::ShowChampions(ChallengeChampionsType type) {
    // Stored even while the tab is closed, so that the next Open starts with this list.
    m_shownType = type;
    if (!m_icons) return;
    // m_champions must hold an entry for each type, as the search result is used directly.
    const auto tab = *m_champions.Find([type](const auto& one) { return one->Type() == type; });
    // An entry that is already on has no change to report, so its list is reloaded directly.
    // Otherwise the toggle event leads to OnSelected.
    tab->Toggled() ? OnSelected(*tab) : tab->SetToggled(true);
}

void HallOfFameChallengesTab::OnSelected(UIToggleBehaviour& champions) {
    // The event may also come from the entry that is being switched off, which must not load its
    // list.
    if (!m_icons || !champions.Toggled()) return;
    m_shownType = dynamic_cast<const ChallengeChampionsScrollItem&>(champions).Type();
    const bool isSeason = m_shownType == ChallengeChampionsType::Season;
    m_seasonHead->SetActive(isSeason);
    m_contentSeasonsScrollList->GetObject().SetActive(isSeason);
    m_contentLastScrollList->GetObject().SetActive(!isSeason);
    isSeason ? ShowSeason(ChallengeSeasonUtils::GetCurrentSeason(GameTime())) : ShowLastChampions();
}

// ---- Season champions

void HallOfFameChallengesTab::OnPrevButtonClick() { ShowSeason(m_selectedSeason.GetPrev()); }
void HallOfFameChallengesTab::OnNextButtonClick() { ShowSeason(m_selectedSeason.GetNext()); }

void HallOfFameChallengesTab::ShowSeason(const ChallengeSeasonDesc& season) {
    // Must precede the request below, which takes its token from the fresh m_request.
    Clear();
    m_selectedSeason = season;
    const bool isCurrent = season == ChallengeSeasonUtils::GetCurrentSeason(GameTime());
    for (const auto& image : m_seasonImages) image.m_icon->SetActive(image.m_seasonType == season.SeasonType);
    m_seasonName->SetText(TextProvider::GetSeasonName(season.SeasonType) + " " + base::ToText(season.SeasonYear()));
    m_seasonStatusLable->SetText(StringExt::Translate(isCurrent ? "lbl_current_season" : "lbl_last_season"));
    // A season that finishes on 1 March at 00:00 gives 28 February, or the 29th in a leap year, as
    // its last day.
    const base::DateTime last = season.Finish.AddSeconds(-1); // the season ends at midnight
    m_seasonTimeFramelable->SetText(StringExt::SetMessageArgs(
        StringExt::Translate("lbl_season_time_frame"), season.Start.Day(),
        TextProvider::GetMonthName(season.Start.Month()), last.Day(), TextProvider::GetMonthName(last.Month())));
    // Paging forward stops at the current season, which is also the only one with time left to
    // count.
    m_nextButton->GetObject().SetActive(!isCurrent);
    m_seasonTimer->GetObject().SetActive(isCurrent);
    m_seasonTimer->SetIsEnabled(isCurrent);
    if (isCurrent) m_seasonTimer->SetFinishTime(season.Finish);
    // isCurrent is captured now, so the description matches the heading even if the season ends
    // while the request runs.
    PanelExtentions::ProcessTaskAsync<SeasonLeaders>(
        *Panel(),
        PlayerChallenges().GetSeasonLeaderboardAsync(season.SeasonType, season.SeasonYear(), m_request.Token()),
        [this, isCurrent](const SeasonLeaders& leaders) { FillSeason(leaders, isCurrent); });
}

void HallOfFameChallengesTab::FillSeason(const SeasonLeaders& leaders, bool isCurrent) {
    if (isCurrent || leaders.empty()) { // explains how the current season works, or that nobody has taken part
        auto& about = m_contentSeasonsScrollList->Add(*m_descriptionScrollItemPrototype);
        about.SetDescription(
            StringExt::Translate(isCurrent ? "lbl_current_season_has_not_leaders" : "lbl_prev_season_has_not_leaders"));
        // Comes after SetDescription, which hides the line.
        about.SetSeparatorLine(true);
    }
    const int32_t bestCount =
        BalanceManager::Instance().ChallengesSettings->CommonSettings.HallOfGlorySeasonsBestChampionsCount;
    // Rows may be added over several frames, so the lambda holds its own copy of the leaders
    // instead of a reference to the argument.
    m_contentSeasonsScrollList->AddOneByOne(leaders.Count(), [=, this](int32_t i) {
        const int32_t place = leaders[i].Place;
        // With a bestCount of 3 and places 1 to 5, place 3 gets the gold line, places 1, 2 and 4
        // the common one, and place 5 none. With just three leaders, place 3 is the last and has
        // no line at all.
        const auto line = place == bestCount ? SeparatorLineType::Gold : SeparatorLineType::Common;
        auto& row = m_contentSeasonsScrollList->Add(*m_leaderScrollItemPrototype);
        row.SetSeasonLeader(leaders[i]);
        row.ShowSeparatorLine(place < leaders.Count() ? line : SeparatorLineType::None);
        row.EventOnClick += Method<&HallOfFameChallengesTab::OnPlayerClick>(this);
        // Leaves only this row's callback; the remaining rows still follow.
        if (!row.IsLocalPlayer()) return;
        m_ownRow = row;
        // The button appears once the player's row exists, so that a click has somewhere to scroll
        // to. Clear hides it again.
        m_findMeButton->GetObject().SetActive(true);
    });
}

// ---- Latest champions

void HallOfFameChallengesTab::ShowLastChampions() {
    Clear();
    PanelExtentions::ProcessTaskAsync<Champions>(*Panel(),
                                                 PlayerChallenges().GetLastChampionsLeaderboardAsync(m_request.Token()),
                                                 [this](const Champions& champions) { FillLastChampions(champions); });
}

/// Sorts champions by the length of their challenge: a day, a week, a month, then special events.
static int32_t GetFameSortOrder(const ZR_Core::ZRChallengeLastChampionsLeadearboardDesc& champion) {
    const auto kind = BalanceManager::Instance().GetChallengeBalanceDesc(champion.ChallengeBalanceID);
    const auto* const regular = dynamic_cast<const ZR_Core::ChallengeRegularSettings*>(kind->RegularitySettings.Get());
    // Regular challenges sort by the numeric value of PeriodType, so changing the order of that
    // enum would reorder the list. Settings of another kind go to the end.
    return regular ? int32_t(regular->PeriodType) : std::numeric_limits<int32_t>::max();
}

void HallOfFameChallengesTab::FillLastChampions(const Champions& champions) {
    Champions sorted = champions;
    // Champions with the same order keep the sequence in which they were received. Sorting also
    // brings each group together, which the gold lines below rely on.
    std::ranges::stable_sort(sorted, {}, GetFameSortOrder);
    m_nobody->SetActive(sorted.empty());
    m_contentLastScrollList->AddOneByOne(sorted.Count(), [=, this](int32_t i) {
        const bool isLast = i + 1 == sorted.Count();
        // isLast is tested first, so sorted[i + 1] stays within the list. For two daily champions
        // and a weekly one, the lines are common, gold and none.
        const bool endsGroup = !isLast && GetFameSortOrder(sorted[i]) != GetFameSortOrder(sorted[i + 1]);
        auto& row = m_contentLastScrollList->Add(*m_leaderScrollItemPrototype);
        row.SetLastChampionLeader(sorted[i], *m_icons);
        row.ShowSeparatorLine(isLast      ? SeparatorLineType::None
                              : endsGroup ? SeparatorLineType::Gold
                                          : SeparatorLineType::Common);
        row.EventOnClick += Method<&HallOfFameChallengesTab::OnPlayerClick>(this);
    });
}

// ---- Champion

void HallOfFameChallengesTab::OnPlayerClick(ChallengeLeaderScrollItem& row) {
    // At most one row is selected. Clicking the selected row again deselects and reselects it, so
    // a click never leaves it off.
    if (m_selectedPlayer) m_selectedPlayer->SelectPlayer(false);
    m_selectedPlayer = row;
    row.SelectPlayer(true);
}

void HallOfFameChallengesTab::OnFindMeButtonClick() {
    // Only season rows set m_ownRow, so the season list is the one to scroll. It is null until the
    // filling reaches the player's row.
    if (m_ownRow) m_contentSeasonsScrollList->ScrollTo(*m_ownRow);
}
void HallOfFameChallengesTab::OnBackToTopButtonClick() {
    // Both lists share this button, so m_shownType picks the one on screen.
    const bool isSeason = m_shownType == ChallengeChampionsType::Season;
    (isSeason ? m_contentSeasonsScrollList : m_contentLastScrollList)->ScrollToTop();
}
