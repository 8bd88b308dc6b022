#pragma once

#include "screens/challenges/HallOfFameChallengesTab.h"
#include "screens/challenges/PersonalChallengesTab.h"
#include "screens/shared/BuildingPanel.h"
#include "screens/shared/MainScreen.h"

/// The current challenges, and the champions of past ones.
class ChallengesPanel final : public VillagePanel, public IChallengesPanel {
public:
    void OnInit() override;
    void Show() override;
    void Hide() override;

    void ShowRewardTab(int32_t challengeID); ///< 0 for the selected challenge
    void ShowLeadersTab(int32_t challengeID);
    void ShowRules();
    void ShowLeaders() override { ShowLeadersTab(0); }
    void ShowLastChampions() override { ShowChampions(ChallengeChampionsType::Last); }
    void ShowSeasons() override { ShowChampions(ChallengeChampionsType::Season); }
    void OnCloseClick();
    RECORD(ChallengesPanel)

private:
    void ShowChampions(ChallengeChampionsType type);

    engine::Handle<PersonalChallengesTab> m_personalChallengesTab;
    engine::Handle<HallOfFameChallengesTab> m_hallOfFameTab;
    ChallengeIcons m_icons;
};

/// The Assembly, where the players of all villages meet: challenges, rankings and the player's statistics.
class TingPanel final : public BuildingPanel, public ITingPanel {
public:
    void Show() override;
    void Hide() override;
    void ShowChallengeRewards(int32_t challengeID) override;
    void ShowChallengeLeaders(int32_t challengeID) override;

    // Called by the template's buttons.

    void OnChallengesClick();
    void OnLeaderboardsClick();
    void OnStatisticClick();
    RECORD(TingPanel)

private:
    void OnChallengeViewChanged(bool hasUnseen) { m_challengeAttentionIcon->SetActive(hasUnseen); }

    engine::Handle<engine::SceneObject> m_challengeAttentionIcon;
    Subscriptions m_shownSubscriptions;
};
