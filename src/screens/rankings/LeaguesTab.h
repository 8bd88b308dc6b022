#pragma once

#include "screens/rankings/LeaderboardsPanel.h"
#include "screens/rankings/LeagueTrack.h"
#include "screens/shared/Notifications.h"

/// A league in the list. Shows its details when the player selects it.
class LeaderboardLeagueScrollItem final : public UIBehaviourBase {
public:
    void OnInit() override;
    void SetLeague(const LeagueBehaviour::League& league, LeagueBehaviour& details);
    engine::Toggle& Toggle() const { return *_toggle; }
    RECORD(LeaderboardLeagueScrollItem)

private:
    void OnToggled(bool isOn);

    engine::Handle<engine::SceneObject> _selection, _deselected;
    engine::Handle<engine::Toggle> _toggle;
    engine::Handle<LeagueInfo> _leagueInfo;
    engine::Handle<ZR_Client::UI::LeagueRewardsNotification> m_rewards;

    LeagueBehaviour::League m_league;
    engine::Handle<LeagueBehaviour> m_details;
};

/// The list of all leagues, and the details of the selected one. The player's league is selected first.
class LeaderboardLeaguesTab final : public LeaderboardTab {
public:
    void OnInit() override;
    void OnDeInit() override;
    void Show() override;
    void OnPanelShown() override;
    void OpenPlayerLeague();
    RECORD(LeaderboardLeaguesTab)

private:
    void AddLeague(const LeagueBehaviour::League& league);
    void UpdateClaimAllButton();
    engine::Routine<> ScrollToPlayer();

    engine::Handle<engine::ScrollView> _leaguesScrollRect;
    engine::Handle<engine::SceneObject> _leaguesHolder;
    base::Ref<LeaderboardLeagueScrollItem> _leaguesScrollItemPrototype;
    engine::Handle<LeagueBehaviour> _leagueBehaviour;
    engine::Handle<engine::ToggleGroup> _leaguesToggleGroup;
    engine::Handle<BX::Core::Engine::UILegacy::Control> _findMeButton, m_takeAll;

    BXDictionary<int32_t, engine::Handle<LeaderboardLeagueScrollItem>> m_leagues; // by league number
};
