/*
 * Fills a scrolling ranking and shows the leaders of the previous season. Showing the tab or
 * switching a filter starts RefreshAsync, which cancels the refresh before it, loads the entries,
 * and then reuses, adds or removes rows over as many frames as needed. ShowRow also places
 * separators and the gap marker, which are kept and reused between refreshes. The row list is
 * shared by successive refreshes, so each one checks its token whenever it resumes.
 */
#include "screens/shared/players/Leaderboard.h"

#include "app/singletons/EngineAsync.h"
#include "app/singletons/FrameBudget.h"
#include "app/texts/StringUtils.h"
#include "base/Describe.h"
#include "client/village/PlayersVillage.h"
#include "client/village/SeasonControllerClient.h"
#include "engine/template/Instantiate.h"
#include "game/balance/BalanceManager.h"
#include "ui/panels/PanelExtentions.h"
#include "ui/scrollviews/ScrollRectExtensions.h"
#include "ui/touch/Control.h"

using Duskel::Async::Task;
using engine::SceneObject;
using ZR_Client::Utils::StringUtils;
using ZR_Core::Managers::BalanceManager;

DESCRIBE(LeaderboardTab, Base<UIBehaviourBase>)
DESCRIBE(LeaderboardBehaviour, Base<LeaderboardTab>, _scrollRect, _holder, _itemTemplate, _separatorTemplate,
         _skippingTemplate, _separatorInterval, _findMeButton, _backToTopButton, _worldToggle, _localToggle,
         _scrollToggleGroup, m_empty)
DESCRIBE(LeaderBehaviour, Base<UIBehaviourBase>, _place, _name, _trophies)
DESCRIBE(LeadersBehaviour, Base<UIBehaviourBase>, _resetTimer, _resetValue, _previousSeasonLeaders)

// ---- Ranking

void LeaderboardBehaviour::OnInit() {
    m_subscriptions.Add(_findMeButton->EventClick, Method<&LeaderboardBehaviour::OnFindMeButtonClick>(this));
    m_subscriptions.Add(_backToTopButton->EventClick, Method<&LeaderboardBehaviour::OnBackToTopButtonClick>(this));
    const auto refresh = [this](bool isOn) {
        // Switching from one filter to the other changes both toggles; only the one turned on
        // starts a refresh.
        if (isOn) StartRefresh();
    };
    for (const auto& filter : {_worldToggle, _localToggle}) m_subscriptions.Add(filter->EventChanged, refresh);
}

void LeaderboardBehaviour::OnDeInit() {
    CancelRefresh();
    m_rows.Clear();
}

void LeaderboardBehaviour::Show() {
    LeaderboardTab::Show();
    StartRefresh();
}

void LeaderboardBehaviour::Hide() {
    CancelRefresh();
    LeaderboardTab::Hide();
}

void LeaderboardBehaviour::OnFindMeButtonClick() {
    // m_ownRow is null during a refresh and when the local player isn't in the list.
    if (m_ownRow) ScrollRectExtensions::ScrollTo(*_scrollRect, *m_ownRow, 1);
}

// ---- Loading

void LeaderboardBehaviour::StartRefresh() {
    PanelExtentions::ProcessTaskAsync(*Panel(), [this](auto token) { return RefreshAsync(std::move(token)); });
}

void LeaderboardBehaviour::CancelRefresh() {
    // A fresh source is in place before the old one is cancelled, so code that runs on
    // cancellation finds a usable one.
    std::exchange(m_refreshCancellation, base::CancellationSource()).Cancel();
}

Task<> LeaderboardBehaviour::RefreshAsync(base::CancellationToken panelToken) {
    CancelRefresh();
    // Linked to the panel's token, so either the panel or a newer refresh can stop this one.
    m_refreshCancellation = base::CancellationSource({panelToken});
    const base::CancellationToken token = m_refreshCancellation.Token();
    const int32_t count = co_await GetLeaderboardAsync(IsGlobal(), token);
    token.ThrowIfCancellationRequested();

    m_empty->SetActive(count == 0);
    // Hidden before the rows are filled, because ShowRow turns on again just those that the new
    // data needs.
    for (const auto& separator : m_separators) separator->SetActive(false);
    if (m_gapMarker) m_gapMarker->SetActive(false);
    _findMeButton->GetObject().SetActive(false);
    m_ownRow = nullptr;
    // Negative if rows are missing, and then nothing is removed: with 30 rows and 50 entries it is
    // -20, and the loop below adds the other 20.
    RemoveRows(m_rows.Count() - count);
    FrameBudget budget;
    for (int32_t i = 0; i < count; ++i) {
        if (i == m_rows.Count()) AddRow();
        ShowRow(i, count);
        if (budget.HasTimeLeft()) continue;
        // Continues in a later frame once this frame's time is used up. The tab may have been
        // hidden or refreshed meanwhile, so the token is checked before m_rows is touched again.
        co_await EngineAsync::Update();
        token.ThrowIfCancellationRequested();
        budget = {};
    }
    // Searched only now, because reused rows show their new players only after Bind.
    const auto* const ownRow = m_rows.Find([this](const auto* row) { return IsLocalItem(*row); });
    if (ownRow) m_ownRow = (*ownRow)->Root().Get<engine::Rectangle>();
    _findMeButton->GetObject().SetActive(ownRow);
}

// ---- Rows

void LeaderboardBehaviour::RemoveRows(int32_t count) {
    for (; count > 0; --count) {
        // Rows are taken from the front; the rest keep their order and get new contents from
        // ShowRow.
        SceneObject& row = m_rows[0]->Root();
        m_rows.RemoveAt(0);
        // The panel must let go of the row's behaviours before the object is destroyed.
        Panel()->TryRemoveBehavioursImmediate(row);
        engine::DestroyNow(row);
    }
}

void LeaderboardBehaviour::AddRow() {
    SceneObject& row = engine::Instantiate(*_itemTemplate, {.Parent = _holder});
    Panel()->AddBehaviours(row);
    m_rows.Add(row.Get<ILeaderboardItem>().Get());
}

/// Shows the object directly below the row. If it was above the row, removing it from there moves the row up by one.
static void ShowBelow(const SceneObject& row, SceneObject& object) {
    const int32_t index = row.SiblingIndex();
    // With the row at 5, an object at 2 is moved to 5, since the row slips to 4. An object at 8 is
    // moved to 6.
    object.SetSiblingIndex(object.SiblingIndex() < index ? index : index + 1);
    object.SetActive(true);
}

/// Also marks the gap between the best players and those around the local player.
void LeaderboardBehaviour::ShowRow(int32_t index, int32_t count) {
    const int32_t rowNumber = index + 1;
    // Ranks 3 and 57 in neighbouring rows make a gap, as 57 > 4; equal ranks don't. The check for
    // the last row comes first, so GetRank isn't asked for an entry past the end.
    const bool isLast = rowNumber == count, isBeforeGap = !isLast && GetRank(index + 1) > GetRank(index) + 1;
    // An interval of 0 turns separators off and also avoids a division by zero. The gap marker
    // takes precedence over a separator, and nothing follows the last row.
    const bool hasSeparator = _separatorInterval > 0 && rowNumber % _separatorInterval == 0 && !isBeforeGap && !isLast;
    ILeaderboardItem& row = *m_rows[index];
    row.SetToggleGroup(_scrollToggleGroup);
    row.DisplayUnderline(!isLast && !isBeforeGap && !hasSeparator);
    Bind(row, index);
    // With an interval of 10, row 10 uses separator 0 and row 20 uses separator 1.
    if (hasSeparator) ShowBelow(row.Root(), Separator(rowNumber / _separatorInterval - 1));
    if (isBeforeGap) ShowBelow(row.Root(), GetGapMarker());
}

SceneObject& LeaderboardBehaviour::Separator(int32_t index) {
    // Creates separators until the index exists. New ones stay hidden until ShowBelow places them.
    while (m_separators.Count() <= index) {
        SceneObject& separator = engine::Instantiate(*_separatorTemplate, {.Parent = _holder});
        separator.SetActive(false);
        Panel()->AddBehaviours(separator);
        m_separators.Add(separator);
    }
    return *m_separators[index];
}

SceneObject& LeaderboardBehaviour::GetGapMarker() {
    if (!m_gapMarker) m_gapMarker = engine::Instantiate(*_skippingTemplate, {.Parent = _holder});
    return *m_gapMarker;
}

// ---- Previous season

void LeaderBehaviour::SetPlayer(const ZR_Core::PreviousSeasonLeader* leader) {
    // Null stands for a place without a player and shows "-.", an empty name and "----".
    _place->SetText(leader ? base::ToText(leader->Place) + "." : "-.");
    _name->SetText(leader ? leader->Name : "");
    _trophies->SetText(leader ? StringUtils::FormatNumberByDigitNumber(leader->Trophies, 3) : "----");
}

void LeadersBehaviour::BeginRefresh(bool isGlobal) {
    _resetValue->SetText(
        StringUtils::FormatNumberByDigitNumber(BalanceManager::Instance().LegendaryLeague->Value.MinCount, 3));
    PanelExtentions::ProcessTaskAsync(*Panel(), GetLeaders(isGlobal, Panel()->Token()), [this](Leaders leaders) {
        _resetTimer->SetFinishTime(PlayerSeason().FinishSeasonTime);
        // The number of widgets is fixed. With three widgets and two leaders, the third gets null
        // and is blanked.
        for (int32_t i = 0; i < _previousSeasonLeaders.Count(); ++i)
            _previousSeasonLeaders[i]->SetPlayer(i < leaders.Count() ? &leaders[i] : nullptr);
    });
}
