/*
 * Connects the building's buttons with the challenges panel and forwards requests to the panel's
 * two tabs. A request to open the panel travels as an action, handed to SubpanelsContainer with
 * the panel type, which picks the tab and the challenge. Both tabs borrow the icons that the panel
 * owns. Hiding the panel marks the challenges as seen, while the building's attention icon follows
 * EventChallengeViewChanged.
 */
#include "screens/challenges/ChallengesPanel.h"

#include "base/Describe.h"
#include "client/connection/OnlineVillage.h"
#include "client/village/ChallengeControllerClient.h"
#include "client/village/PlayersVillage.h"
#include "client/village/actions/FriendActions.h"
#include "screens/shared/SubpanelsContainer.h"
#include "screens/shared/subpanels/VillageSubpanels.h"
#include "ui/panels/PanelExtentions.h"
#include "ui/screens/PanelType.h"

DESCRIBE(ChallengesPanel, Base<VillagePanel>, m_personalChallengesTab, m_hallOfFameTab, m_icons,
         OPERATION(OnCloseClick))
DESCRIBE(TingPanel, Base<BuildingPanel>, m_challengeAttentionIcon, OPERATION(OnChallengesClick),
         OPERATION(OnLeaderboardsClick), OPERATION(OnStatisticClick))

// ---- Challenges

void ChallengesPanel::OnInit() {
    VillagePanel::OnInit();
    m_subscriptions.Add(m_hallOfFameTab->EventToggle, [this](UIToggleBehaviour& tab) {
        // The tab loads its content when it is first toggled on. Toggling back to it later keeps
        // what it shows, as Open returns early until OnHide.
        if (tab.Toggled()) m_hallOfFameTab->Open(m_icons);
    });
}

void ChallengesPanel::Show() {
    VillagePanel::Show();
    m_personalChallengesTab->SetToggled(true);
    m_personalChallengesTab->OnShow(m_icons);
}

void ChallengesPanel::Hide() {
    // Both tabs are hidden, whichever is toggled, since the other may still hold rows or a running
    // request.
    m_personalChallengesTab->OnHide();
    m_hallOfFameTab->OnHide();
    PlayerChallenges().ViewChallenges(); // marks them as seen
    VillagePanel::Hide();
}

void ChallengesPanel::ShowRewardTab(int32_t challengeID) {
    m_personalChallengesTab->SetToggled(true);
    m_personalChallengesTab->ShowRewards(challengeID);
}
void ChallengesPanel::ShowLeadersTab(int32_t challengeID) {
    m_personalChallengesTab->SetToggled(true);
    m_personalChallengesTab->ShowLeaders(challengeID);
}
void ChallengesPanel::ShowRules() {
    m_personalChallengesTab->SetToggled(true);
    m_personalChallengesTab->ShowRules();
}
// If the hall of fame is already open, the first call switches its list at once. If not, it just
// stores the type, and the toggle event then opens the tab with it.
void ChallengesPanel::ShowChampions(ChallengeChampionsType type) {
    m_hallOfFameTab->ShowChampions(type); // first, so that the tab opens with this list
    m_hallOfFameTab->SetToggled(true);
}

void ChallengesPanel::OnCloseClick() { SubpanelsContainer::Close(); }

// ---- Building

void TingPanel::Show() {
    BuildingPanel::Show();
    // Subscribed before the check below, so that a change reported during it reaches the icon.
    m_shownSubscriptions.Add(PlayerChallenges().EventChallengeViewChanged,
                             Method<&TingPanel::OnChallengeViewChanged>(this));
    PlayerChallenges().CheckViewedChallenges();
}
void TingPanel::Hide() {
    // Each Show subscribes anew, so without this the handler would be registered once more every
    // time the building is shown.
    m_shownSubscriptions.Clear();
    BuildingPanel::Hide();
}

static void OpenChallenges(std::function<void(ChallengesPanel&)> action) {
    SubpanelsContainer::Open<ChallengesPanel>(PanelType::ChallengesPanel, std::move(action));
}
void TingPanel::ShowChallengeRewards(int32_t challengeID) {
    // The ID is captured by value, so the action doesn't depend on this call still running.
    OpenChallenges([=](ChallengesPanel& panel) { panel.ShowRewardTab(challengeID); });
}
void TingPanel::ShowChallengeLeaders(int32_t challengeID) {
    OpenChallenges([=](ChallengesPanel& panel) { panel.ShowLeadersTab(challengeID); });
}

void TingPanel::OnChallengesClick() {
    // The action does nothing, so the panel stays on the tab that its Show selects.
    OpenChallenges([](auto&) {});
}
void TingPanel::OnLeaderboardsClick() {
    SubpanelsContainer::Open<ILeaderboardsPanel>(
        PanelType::LeaderboardsPanel, [](auto& rankings) { rankings.ForceShow(LeaderboardType::PlayerByTrophies); });
}

static Duskel::Async::Task<> LoadStatistics(base::CancellationToken token) {
    co_await PlayerActions::UpdatePlayerStatistic(PlayerSession().AccountID, std::move(token));
}
void TingPanel::OnStatisticClick() {
    // The subpanel opens in the completion callback, after the player's own statistics have been
    // updated. The building's token ties the request to this panel.
    PanelExtentions::ProcessTaskAsync(*this, LoadStatistics(Token()), [] {
        VillageSubpanels::Open(
            [](VillageSubpanels& subpanels) { subpanels.ShowPlayerStatistics(StatisticsOpenerType::Ting); });
    });
}
