#pragma once

#include "engine/ui/Canvas.h"
#include "game/data/balance/Leagues.h"
#include "screens/shared/MainScreen.h"
#include "screens/shared/VillagePanel.h"
#include "screens/shared/rewards/UIRewardItem.h"

/// The league's bonus for a victory in one arena.
class LeagueRewardsBehaviour final : public engine::Component {
public:
    void Init(ArenaType arena, const ZR_Core::LeagueReward& rewards);
    RECORD(LeagueRewardsBehaviour)

private:
    engine::Handle<ZRText> _arenaTypeLabel;
    base::Ref<UIRewardItem> _rewardItemTemplate;
    engine::Handle<engine::SceneObject> _rewardsHolder;
};

/// The bonuses of a league: rewards for victories, and the contents of chests.
class LeagueBonusPanel final : public ZROverlayPanel, public ILeagueBonusPanel {
public:
    void HideFinish() override;
    void SetLeague(const ZR_Core::ILeagueSettings& league) override;
    void OnCloseButtonClick();
    RECORD(LeagueBonusPanel)

private:
    void ShowVictories(const ZR_Core::ILeagueSettings& league);
    void ShowChests(int32_t league);
    void Clear();

    base::Ref<UIRewardItem> _rewardItemTemplate;
    engine::Handle<engine::SceneObject> _borderSceneObject; // around the rewards for victories
    engine::Handle<engine::SceneObject> _leagueRewardsHolder;
    base::Ref<LeagueRewardsBehaviour> _leagueRewardsTemplate;
    engine::Handle<engine::SceneObject> _chestRewardsDummy;          // contains the holders below
    BXList<engine::Handle<engine::SceneObject>> _chestRewardHolders; // one for each chest level
};
