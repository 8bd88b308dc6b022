/*
 * Runs the player's challenge tab: a list of challenges beside the selected one with its state,
 * buttons and three content tabs. Selecting a row leads through OnChallengeSelected to Load, or
 * straight to OnLoaded if its leaders are cached, and OnLoaded then fills the open tab. One
 * request runs at a time; wishes that arrive meanwhile wait in m_nextTab, m_nextChallenge and
 * m_isOutdated until OnLoaded picks them up. Events from the challenge controller drop the cached
 * leaders and reload the selected challenge. OnShow and OnHide bracket all of this, so each OnShow
 * needs an OnHide before the next one.
 */
#include "screens/challenges/PersonalChallengesTab.h"

#include "app/texts/StringExt.h"
#include "app/texts/StringUtils.h"
#include "app/texts/TextProvider.h"
#include "base/Describe.h"
#include "client/connection/OnlineVillage.h"
#include "client/village/ChallengeControllerClient.h"
#include "client/village/PlayersVillage.h"
#include "client/village/VillageControllerClient.h"
#include "client/village/actions/SeasonActions.h"
#include "game/balance/BalanceManager.h"
#include "game/data/util/TypeNames.h"
#include "logging/Logger.h"
#include "screens/shared/prices/Purchase.h"
#include "ui/boards/UIMessageBoard.h"
#include "ui/panels/PanelExtentions.h"
#include "ui/touch/Control.h"
#include "village/rewards/RewardFacade.h"
#include "village/session/GameTime.h"
#include "village/tasks/Task.h"

using ZR_Core::ChallengeDesc;
using ZR_Core::ChallengeJoiningResult;
using ZR_Core::ChallengeStatus;
using ZR_Core::Managers::BalanceManager;

// Nothing in the class assigns these members, yet OnInit already uses several of them, so they
// must be filled before it runs. State that changes while the tab is in use, such as m_rows or
// m_currentChallenge, isn't listed.
DESCRIBE(PersonalChallengesTab, Base<UITabBehaviour>, m_challengesScrollList, m_contentScrollList, m_challengeInfo,
         m_noChallenges, m_rewardsTab, m_leadersTab, m_rulesTab, m_leadersTabNames, m_challengeIconRootObject,
         m_challengeName, m_challengeTime, m_challengeTimerLabel, m_challengeTimer, m_joinButton, m_rewardButton,
         m_findMeButton, m_backOnTopButton, m_joinCost, m_joinCostDummy, m_stateLabel, m_challengeItemPrototype,
         m_rewardDescriptionScrollItemPrototype, m_ruleScrollItemPrototype, m_mainRewardScrollItemPrototype,
         m_guaranteeRewardScrollItemPrototype, m_leaderScrollItemPrototype)

void PersonalChallengesTab::OnInit() {
    BX::Core::Logger::LogWarning("Initializing personal challenge tab!"); // normal, despite the log level
    UITabBehaviour::OnInit();
    // These subscriptions are made once, in OnInit. Those to the challenge controller and the
    // timer are kept apart in m_tabSubscriptions, because they last only from OnShow to OnHide.
    m_subscriptions.Add(m_joinButton->EventClick, Method<&PersonalChallengesTab::JoinTheChallengeClick>(this));
    m_subscriptions.Add(m_rewardButton->EventClick, Method<&PersonalChallengesTab::OnTakeRewardButtonClick>(this));
    m_subscriptions.Add(m_findMeButton->EventClick, Method<&PersonalChallengesTab::OnFindMeButtonClick>(this));
    m_subscriptions.Add(m_backOnTopButton->EventClick, [this] { m_contentScrollList->ScrollToTop(); });
    for (const Toggle& tab : {m_rewardsTab, m_leadersTab, m_rulesTab})
        m_subscriptions.Add(tab->EventToggle, [this](UIToggleBehaviour& toggle) {
            // The tab being left reports a change too, and it must not become m_openTab.
            if (!toggle.Toggled()) return;
            m_openTab = toggle;
            // The leaders may not be there yet, so only the choice is noted. OnLoaded fills the
            // content later through OpenNextTab.
            if (IsLoadingChallenge()) return;
            UpdateContent();
            m_contentScrollList->ScrollToTop();
        });
}

void PersonalChallengesTab::OnDeInit() {
    BX::Core::Logger::LogWarning("Deinitializing personal challenge tab!");
    UITabBehaviour::OnDeInit();
}

// ---- Challenge list

/// Active challenges come first, then finished ones, then planned ones. Others aren't shown.
static int32_t GetSortOrder(ChallengeStatus status) {
    // AddRow and OnChallengeCreated take any value above 2 as "no row", so a new status that
    // should be listed needs a number up to 2.
    switch (status) {
    case ChallengeStatus::Active: return 0;
    case ChallengeStatus::Closed: return 1;
    case ChallengeStatus::Planned: return 2;
    default: return 3;
    }
}

// Expects an empty list, as OnHide leaves it, because rows are added without looking for existing
// ones. Only the address of the icons is kept, so they must outlive the time the tab is in use.
void PersonalChallengesTab::OnShow(const ChallengeIcons& icons) {
    m_icons = &icons;
    m_rewardsTab->SetToggled(true);
    // Set here as well, so that the value is right even if the toggle was already on and reports
    // no change.
    m_openTab = m_rewardsTab;
    auto& challenges = PlayerChallenges();
    BXList<ChallengeDesc> sortedChallenges = challenges.GetChallengeDescs();
    // The ID breaks ties, which keeps the order the same each time. For example, Closed 5, Active
    // 9, Planned 2 and Active 4 become 4, 9, 5, 2.
    std::ranges::sort(sortedChallenges, {},
                      [](const ChallengeDesc& one) { return std::pair(GetSortOrder(one.Status), one.ID); });
    for (const ChallengeDesc& challenge : sortedChallenges) AddRow(challenge);
    m_tabSubscriptions.Add(challenges.EventChallengeCreated, Method<&PersonalChallengesTab::OnChallengeCreated>(this));
    m_tabSubscriptions.Add(challenges.EventChallengeStatusChanged,
                           Method<&PersonalChallengesTab::OnChallengeStatusChanged>(this));
    m_tabSubscriptions.Add(challenges.EventChallengeResultUpdated,
                           Method<&PersonalChallengesTab::OnChallengeResultUpdated>(this));
    m_tabSubscriptions.Add(m_challengeTimer->EventTimerUpdated, Method<&PersonalChallengesTab::OnTimerUpdated>(this));
    // Nothing is selected yet, so this hides the challenge info and, if there are no rows, shows
    // the note about it. The info appears once the first challenge has been loaded.
    UpdateChallengeInfo();
    SelectFirstItem();
}

// The cached leaders go together with the subscriptions: without the events, a change to a
// challenge would go unnoticed and old leaders would be shown next time.
void PersonalChallengesTab::OnHide() {
    m_tabSubscriptions.Clear();
    m_contentScrollList->Clear();
    m_challengesScrollList->Clear();
    m_rows.Clear();
    m_curentLeaders.clear();
    m_currentChallenge = m_nextChallenge = 0;
    m_nextTab = nullptr;
    m_isOutdated = false;
}

void PersonalChallengesTab::AddRow(const ChallengeDesc& challenge) {
    if (GetSortOrder(challenge.Status) > 2) return;
    auto& row = m_challengesScrollList->Add(*m_challengeItemPrototype);
    row.SetChallenge(challenge.ID, *m_icons);
    row.EventChallengeSelected += Method<&PersonalChallengesTab::OnChallengeSelected>(this);
    m_rows.Add(row);
}

ChallengeScrollItem* PersonalChallengesTab::FindRow(int32_t challengeID) const {
    const auto* const row = m_rows.Find([=](const auto& one) { return one->ChallengeID() == challengeID; });
    return row ? row->Get() : nullptr;
}

// Only marks the row. The switch itself happens in OnChallengeSelected, which listens to the row's
// event. For the challenge that is already current this returns true but loads nothing, so callers
// that want its content refreshed must handle that case themselves.
bool PersonalChallengesTab::SelectChallengeItem(int32_t challengeID) {
    ChallengeScrollItem* const row = IsLoadingChallenge() ? nullptr : FindRow(challengeID);
    if (row) row->SetSelected(true);
    return row;
}
void PersonalChallengesTab::SelectFirstItem() {
    if (!m_rows.empty()) SelectChallengeItem(m_rows[0]->ChallengeID());
}

void PersonalChallengesTab::OnChallengeSelected(int32_t challengeID) {
    if (challengeID == m_currentChallenge) return;
    // The current challenge stays while its request runs, so the mark on the newly chosen row is
    // taken back. OnLoaded relies on this: during a request m_currentChallenge can drop to 0 but
    // can't move to another challenge.
    if (IsLoadingChallenge()) return FindRow(challengeID)->SetSelected(false);
    if (auto* const previous = FindRow(m_currentChallenge)) previous->SetSelected(false);
    m_currentChallenge = challengeID;
    m_contentScrollList->Clear();
    const auto cachedLeaders = m_curentLeaders.find(challengeID);
    // Passes a copy, because OnLoaded assigns to the same map entry and may start work that erases
    // it.
    cachedLeaders == m_curentLeaders.end() ? Load() : OnLoaded(challengeID, Leaders(cachedLeaders->second));
}

void PersonalChallengesTab::OnChallengeCreated(int32_t challengeID) {
    const ChallengeDesc& challenge = PlayerChallenges().GetChallengeDesc(challengeID);
    AddRow(challenge);
    if (GetSortOrder(challenge.Status) <= 2) {
        // Counts the rows that belong above the new one: those with the same or an earlier sort
        // order. With two active, one closed and one planned challenge, a new active one gets
        // index 2, after the active ones and before the closed one.
        const auto isEarlier = [&](const auto& row) {
            const auto* const other = PlayerChallenges().Challenges().Find(row->ChallengeID());
            return other && row->ChallengeID() != challengeID &&
                   GetSortOrder(other->Status) <= GetSortOrder(challenge.Status);
        };
        FindRow(challengeID)->GetObject().SetSiblingIndex(int32_t(std::ranges::count_if(m_rows, isEarlier)));
    }
    // Covers the first challenge in an empty list. While a request still runs this does nothing,
    // and OnLoaded selects the first row instead.
    if (!SelectedChallenge()) SelectFirstItem();
}

// A removed challenge loses its row and cached leaders, and if it was selected, the first
// remaining one takes its place. Other changes keep the row and go through Reload. Challenges
// without a row are ignored.
void PersonalChallengesTab::OnChallengeStatusChanged(int32_t challengeID, int32_t, bool, ChallengeStatus status) {
    ChallengeScrollItem* const row = FindRow(challengeID);
    if (!row) return;
    if (challengeID == m_currentChallenge && status != ChallengeStatus::Active) { // it is too late to join
        UIMessageBoard::Instance().HidePanel(UIMessageBoardType::ConfirmJoinToChallenge);
        UIMessageBoard::Instance().HidePanel(UIMessageBoardType::NotEnoughSilver);
    }
    if (status != ChallengeStatus::Removed) {
        row->UpdateChallenge();
        return Reload(challengeID);
    }
    m_curentLeaders.erase(challengeID);
    // The handle is taken out of m_rows while the row still exists, before the list removes it.
    m_rows.Remove(engine::Handle(*row));
    m_challengesScrollList->Remove(*row);
    if (challengeID != m_currentChallenge) return;
    // Must come before UpdateChallengeInfo, which then finds no selected challenge and hides the
    // info.
    m_currentChallenge = 0;
    m_contentScrollList->Clear();
    UpdateChallengeInfo();
    SelectFirstItem();
}

void PersonalChallengesTab::OnChallengeResultUpdated(const ChallengeDesc& challenge,
                                                     const PersonalChallengeResultDesc&) {
    Reload(challenge.ID);
}

// ---- State of the selected challenge

const ChallengeDesc* PersonalChallengesTab::SelectedChallenge() const {
    return PlayerChallenges().Challenges().Find(m_currentChallenge);
}

// Replaces m_leadersRequest, on which IsLoadingChallenge depends, so callers make sure that no
// other request is running. The ID is captured because m_currentChallenge may be 0 by the time the
// answer arrives.
void PersonalChallengesTab::Load() {
    const int32_t id = m_currentChallenge;
    m_leadersRequest = PlayerChallenges().GetChallengeLeaderboardAsync(id, Panel()->Token());
    PanelExtentions::ProcessTaskAsync<Leaders>(*Panel(), m_leadersRequest,
                                               [this, id](const Leaders& leaders) { OnLoaded(id, leaders); });
}

// Finishes a selection, whether the leaders were requested or cached. The order matters: a removed
// challenge or outdated leaders must not reach the cache, and a waiting challenge is selected
// before any content is filled for this one.
void PersonalChallengesTab::OnLoaded(int32_t challengeID, const Leaders& leaders) {
    if (!SelectedChallenge()) return SelectFirstItem(); // the challenge has been removed
    if (std::exchange(m_isOutdated, false)) return Load();
    m_curentLeaders[challengeID] = leaders;
    UpdateChallengeInfo();
    // Cleared before the selection, because a cached challenge calls OnLoaded again from within
    // SelectChallengeItem. If the waiting challenge has no row, the code goes on with the current
    // one.
    if (const int32_t next = std::exchange(m_nextChallenge, 0);
        next != 0 && next != m_currentChallenge && SelectChallengeItem(next))
        return;
    OpenNextTab();
    // Not reached for a challenge that is merely passed on the way to m_nextChallenge.
    PlayerChallenges().ViewChallenge(m_currentChallenge);
}

/// Loads the changed challenge again if it is selected. Otherwise it is loaded when the player selects it.
void PersonalChallengesTab::Reload(int32_t challengeID) {
    m_curentLeaders.erase(challengeID);
    if (challengeID != m_currentChallenge) return;
    UpdateChallengeInfo();
    // A running request may bring leaders from before the change. The flag makes OnLoaded discard
    // them and load again, however many changes came in meanwhile.
    m_isOutdated = IsLoadingChallenge();
    if (m_isOutdated) return;
    // Without this, OpenNextTab would go to the rewards after each change. A tab that is already
    // waiting, such as the rules after joining, has priority.
    if (!m_nextTab) m_nextTab = m_openTab; // keep the current tab
    Load();
}

/// True if the challenge is active and the player hasn't joined it.
static bool IsActiveAndNotJoined(const ChallengeDesc& challenge) {
    return challenge.Status == ChallengeStatus::Active && !PlayerChallenges().IsJoined(challenge.ID);
}

/// Returns why the player can't join an active challenge, or an empty text. Missing money is no obstacle, because the
/// player can get more.
static std::string GetJoinObstacle(const ChallengeDesc& challenge) {
    const auto& balanceDesc = challenge.BalanceDesc();
    // Joining ends at the exact minute: with a finish at 18:00 and 10 minutes, it is refused from
    // 17:50 on. Time is checked before the level, so a player who fails both reads about the time.
    if (GameTime() >= challenge.FinishDate.AddMinutes(-balanceDesc.EstimatedMinutesToStopJoining))
        return StringExt::Translate("lbl_cannot_join_to_challenge_by_time"); // the host may already be closing it
    if (BalanceManager::Instance().GetPlayerLevelByPoints(Village().BattlePoints()) <
        balanceDesc.PlayerMinimalNecessaryLevel)
        return StringExt::SetMessageArgs(StringExt::Translate("lbl_cannot_join_to_challenge_by_level"),
                                         balanceDesc.PlayerMinimalNecessaryLevel);
    return "";
}

static bool CanJoinNow(const ChallengeDesc& challenge) {
    return IsActiveAndNotJoined(challenge) && GetJoinObstacle(challenge).empty();
}

// Safe to call at any time, including during a request, because it uses the challenge and its
// result but not the leaders.
void PersonalChallengesTab::UpdateChallengeInfo() {
    const ChallengeDesc* const challenge = SelectedChallenge();
    m_challengeInfo->SetActive(challenge);
    m_noChallenges->SetActive(m_rows.empty());
    if (!challenge) return;
    const auto& challenges = PlayerChallenges();
    const auto& balanceDesc = challenge->BalanceDesc();
    m_icons->Show(balanceDesc, *m_challengeIconRootObject);
    m_challengeName->SetText(TextProvider::GetChallengeName(balanceDesc));
    m_challengeTime->SetText(ZR_Client::Utils::StringUtils::Duration(challenge->FinishDate - challenge->StartDate));
    const bool isOver = challenge->Status == ChallengeStatus::Closed;
    for (const auto& name : m_leadersTabNames)
        name->SetText(StringExt::Translate(isOver ? "lbl_winners" : "lbl_leaders"));

    m_joinButton->GetObject().SetActive(CanJoinNow(*challenge));
    // Starts the timer after updating the button, because OnTimerUpdated checks the button's state.
    ShowChallengeTime(*challenge, *m_challengeTimerLabel, *m_challengeTimer);
    m_joinCost->SetDesc(balanceDesc.JoiningCost.Cost, balanceDesc.JoiningCost.Type);
    m_joinCostDummy->SetActive(balanceDesc.JoiningCost.Cost > 0);

    const bool isJoined = challenges.IsJoined(challenge->ID);
    const auto* const result = challenges.ChallengesResults().Find(challenge->ID);
    const bool hasReward = result && !result->GetReward().empty();
    m_rewardButton->GetObject().SetActive(isOver && hasReward && !result->RewardTaken());
    // A later case replaces an earlier one. A closed challenge with an uncollected reward gets no
    // text if the player joined, since the reward button is shown; once the reward is taken, the
    // text says so.
    std::string state;
    if (challenge->Status == ChallengeStatus::Active && isJoined) state = "lbl_already_joined_the_challenge";
    if (isOver && !isJoined) state = "lbl_not_join_the_challenge";
    if (isOver && hasReward && result->RewardTaken()) state = "lbl_challenge_reward_received";
    m_stateLabel->SetText(state.empty() ? "" : StringExt::Translate(state));
}

// Notices when joining becomes possible or impossible without an event from the controller, such
// as when the time to join runs out. The button's state serves as memory: the first update after
// the limit finds it still active and redraws, and later ones return at once. The rewards tab is
// refilled because it contains the obstacle text.
void PersonalChallengesTab::OnTimerUpdated(base::TimeSpan) {
    const ChallengeDesc* const challenge = SelectedChallenge();
    if (!challenge || m_joinButton->GetObject().IsActive() == CanJoinNow(*challenge)) return;
    UpdateChallengeInfo();
    if (m_openTab == m_rewardsTab && !IsLoadingChallenge()) UpdateContent();
}

// ---- Joining and collecting the reward

void PersonalChallengesTab::JoinTheChallengeClick() {
    const ChallengeDesc* const challenge = SelectedChallenge();
    if (!challenge) return;
    const int32_t id = challenge->ID;
    const auto& price = challenge->BalanceDesc().JoiningCost;
    // Holds the ID and a copy of the price and looks the challenge up again, because it may have
    // ended or been removed while the confirmation was open.
    const auto cost = [id, price]() -> std::optional<Cost> {
        const ChallengeDesc* const current = PlayerChallenges().Challenges().Find(id);
        if (current && CanJoinNow(*current)) return Cost{price.Type, price.Cost};
        BX::Core::Logger::LogWarning("Can't join to Challenge: " + base::EnumText(PlayerChallenges().CanJoin(id)));
        return {}; // the player has waited too long
    };
    // The handle lets the callback do nothing if the tab no longer exists.
    const auto join = [self = engine::Handle(*this), id] {
        if (self) self->Join(id);
    };
    const Purchase purchase{.Board = UIMessageBoardType::ConfirmJoinToChallenge,
                            .Args = {price.Type, price.Cost},
                            .Cost = cost,
                            .SourceID = base::ToText(challenge->BalanceID),
                            .Buy = join};
    // A free challenge is joined without asking for confirmation.
    price.Cost > 0 ? purchase.Confirm() : purchase.Pay();
}

void PersonalChallengesTab::Join(int32_t challengeID) {
    PanelExtentions::ProcessTaskAsync<ChallengeJoiningResult>(
        *Panel(), PlayerActions::JoinChallenge(challengeID),
        [this, challengeID](ChallengeJoiningResult result) { OnJoined(challengeID, result); });
}
// The row and the challenge are refreshed after a failure too, so that the display catches up with
// whatever prevented joining. After a success, the waiting rules tab opens when the reload is
// done.
void PersonalChallengesTab::OnJoined(int32_t challengeID, ChallengeJoiningResult result) {
    if (result == ChallengeJoiningResult::Success)
        m_nextTab = m_rulesTab;
    else if (result != ChallengeJoiningResult::InvalidStatus) // InvalidStatus: the challenge has just ended
        BX::Core::Logger::LogWarning("Invalid Join result: " + base::EnumText(result));
    if (auto* const row = FindRow(challengeID)) row->UpdateChallenge();
    Reload(challengeID);
}

void PersonalChallengesTab::OnTakeRewardButtonClick() {
    const auto* const result = PlayerChallenges().ChallengesResults().Find(m_currentChallenge);
    if (!result || result->RewardTaken()) return;
    // Collected before the reward is taken, so the message lists what the result held at the
    // click.
    BXList<ZR_Core::RewardDesc> rewards;
    for (const auto& reward : BalanceManager::Instance().GetRewardDescs(result->GetReward()))
        if (!Tasks::Task::IsCardReward(reward->Type())) // the board gets cards from the host
            rewards.Add(RewardFacade::ReplaceIfOwned(PlayerSession(), *reward));
    UIMessageBoard::Instance().ShowMessage(
        UIMessageBoardType::ResourcesReceived,
        {.FirstButtonCallback = [] { UIMessageBoard::Instance().HidePanel(); }, .Args = {rewards}});
    PlayerActions::TakeChallengeReward(m_currentChallenge);
    // Hides the reward button and marks the rewards as received once the result says so.
    Reload(m_currentChallenge);
}

// ---- Tabs

void PersonalChallengesTab::ShowTab(const Toggle& tab, int32_t challengeID) {
    // Must be set before selecting: a cached challenge runs OnLoaded at once, and that already
    // uses m_nextTab.
    m_nextTab = tab;
    if (IsLoadingChallenge())
        m_nextChallenge = challengeID;
    else if (challengeID == 0 || challengeID == m_currentChallenge || !SelectChallengeItem(challengeID))
        OpenNextTab();
}

void PersonalChallengesTab::OpenNextTab() {
    const Toggle next = std::exchange(m_nextTab, nullptr);
    const Toggle tab = next ? next : m_rewardsTab;
    // A tab that is already open has no change to report, so it is filled directly. Otherwise the
    // toggle handler from OnInit sets m_openTab and fills it.
    m_openTab == tab ? UpdateContent() : tab->SetToggled(true);
}

// Needs the leaders of the selected challenge to be loaded. Looking them up with [] adds an empty
// list for an unknown ID, and OnChallengeSelected would later take that for a cached one.
void PersonalChallengesTab::UpdateContent() {
    m_selectedPlayer = m_ownRow = nullptr;
    m_contentScrollList->Clear();
    const ChallengeDesc* const challenge = SelectedChallenge();
    if (!challenge) return;
    m_findMeButton->GetObject().SetActive(false);
    if (m_openTab == m_rewardsTab) return FillRewards(*challenge);
    if (m_openTab == m_leadersTab) return FillLeaders(*challenge);
    for (const std::string& rule : GetChallengeRules(challenge->BalanceDesc()))
        m_contentScrollList->Add(*m_ruleScrollItemPrototype).SetDescription(rule);
}

void PersonalChallengesTab::AddText(const std::string& text, bool canJoin) {
    m_contentScrollList->Add(*m_rewardDescriptionScrollItemPrototype).SetDescription(text, canJoin);
}

// The result points into the given list, so it is valid only until that list changes. Null if the
// player isn't in it.
static const ZR_Core::ZRChallengeLeaderboardDesc*
FindOwnEntry(const BXList<ZR_Core::ZRChallengeLeaderboardDesc>& leaders) {
    return leaders.Find([](const auto& leader) { return leader.AccountID == PlayerSession().AccountID; });
}

static ChallengeActivityState GetActivityState(const ChallengeDesc& challenge, bool isJoined) {
    using enum ChallengeActivityState;
    switch (challenge.Status) {
    case ChallengeStatus::Planned: return Planned;
    case ChallengeStatus::Active: return isJoined ? ActiveWithPlayer : ActiveWithoutPlayer;
    case ChallengeStatus::Closed: return isJoined ? ClosedWithPlayer : ClosedWithoutPlayer;
    default: return Default;
    }
}

std::string PersonalChallengesTab::GetRewardDescription(const ChallengeDesc& challenge,
                                                        const ZR_Core::ZRChallengeLeaderboardDesc* ownEntry) const {
    // After the challenge, a player without a place doesn't count as a participant: the text contains the place.
    const bool hasTakenPart = (ownEntry && ownEntry->Place > 0) || (challenge.Status == ChallengeStatus::Active &&
                                                                    PlayerChallenges().IsJoined(challenge.ID));
    const ChallengeActivityState state = GetActivityState(challenge, hasTakenPart);
    // The name of the enum value is part of the text key, so renaming a value changes which text
    // is looked up.
    const std::string key =
        "lbl_challenge_" + ZR_Core::Utils::ToLowerInvariantWithUnderscores(base::EnumText(state)) + "_description";
    return StringExt::SetMessageArgs(StringExt::Translate(key), ownEntry ? ownEntry->Place : 0);
}

// Starts with the player's own row, if there is one, then a text, the rewards by place and the
// guaranteed reward. The obstacle to joining replaces the usual description, and only while the
// player could otherwise still join.
void PersonalChallengesTab::FillRewards(const ChallengeDesc& challenge) {
    const auto& balanceDesc = challenge.BalanceDesc();
    const auto* const ownEntry = FindOwnEntry(m_curentLeaders[challenge.ID]);
    const auto* const result = PlayerChallenges().ChallengesResults().Find(challenge.ID);
    // Not stored in m_ownRow, so the button for finding the own row stays hidden in this tab.
    if (ownEntry) AddLeader(*ownEntry, SeparatorLineType::Gold).SelectPlayer(true);

    const std::string obstacle = IsActiveAndNotJoined(challenge) ? GetJoinObstacle(challenge) : "";
    AddText(obstacle.empty() ? GetRewardDescription(challenge, ownEntry) : obstacle, obstacle.empty());

    for (const auto& [place, rewards] : balanceDesc.ChampionReward)
        m_contentScrollList->Add(*m_mainRewardScrollItemPrototype)
            .SetRewards(
                rewards,
                StringExt::SetMessageArgs(StringExt::Translate("lbl_challenge_main_reward_place_description"), place),
                result && result->RewardTaken());
    m_contentScrollList->Add(*m_guaranteeRewardScrollItemPrototype).SetChallenge(balanceDesc, result);
}

ChallengeLeaderScrollItem& PersonalChallengesTab::AddLeader(const ZR_Core::ZRChallengeLeaderboardDesc& leader,
                                                            SeparatorLineType line) {
    auto& row = m_contentScrollList->Add(*m_leaderScrollItemPrototype);
    row.SetChallengeLeader(leader);
    row.ShowSeparatorLine(line);
    row.EventOnClick += Method<&PersonalChallengesTab::OnPlayerClick>(this);
    return row;
}

void PersonalChallengesTab::FillLeaders(const ChallengeDesc& challenge) {
    const Leaders& leaders = m_curentLeaders[challenge.ID];
    if (challenge.Status == ChallengeStatus::Planned)
        return AddText(StringExt::Translate("lbl_leaders_tab_planned_message"));
    if (leaders.empty())
        return AddText(StringExt::Translate(challenge.Status == ChallengeStatus::Active
                                                ? "lbl_challenge_leaders_not_yet"
                                                : "lbl_challenge_not_leaders"));
    const int32_t count = leaders.Count(), rewardedRanks = challenge.BalanceDesc().ChampionReward.Count();
    // The lambda holds its own copy of the leaders, because [=] copies what a reference refers to.
    // Rows can therefore still be added after the cache entry has been erased.
    m_contentScrollList->AddOneByOne(count, [=, this](int32_t i) {
        // The gold line closes the rewarded places, and the last row has none. With 5 leaders and
        // 3 rewarded places, row 3 gets gold, row 5 nothing and the others the common line; with
        // exactly 3 leaders, no gold line appears.
        const auto line = i + 1 == rewardedRanks ? SeparatorLineType::Gold : SeparatorLineType::Common;
        auto& row = AddLeader(leaders[i], i + 1 == count ? SeparatorLineType::None : line);
        if (!row.IsLocalPlayer()) return;
        m_ownRow = row;
        m_findMeButton->GetObject().SetActive(true);
    });
}

void PersonalChallengesTab::OnPlayerClick(ChallengeLeaderScrollItem& row) {
    // In the rewards tab the player's own row is marked permanently, so clicks must not change it.
    if (m_openTab != m_leadersTab) return;
    if (m_selectedPlayer) m_selectedPlayer->SelectPlayer(false);
    m_selectedPlayer = row;
    row.SelectPlayer(true);
}

void PersonalChallengesTab::OnFindMeButtonClick() {
    // The handle is null until FillLeaders has added the player's row, and again after each
    // UpdateContent.
    if (m_ownRow) m_contentScrollList->ScrollTo(*m_ownRow);
}
