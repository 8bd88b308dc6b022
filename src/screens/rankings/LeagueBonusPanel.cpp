/*
 * Shows what a league gives for victories and in chests. SetLeague clears the panel and rebuilds
 * both parts, with one block for each enabled arena that has rewards and one holder for each
 * chest. The items are created from templates, and HideFinish removes them again.
 */
#include "screens/rankings/LeagueBonusPanel.h"

#include "app/texts/StringExt.h"
#include "base/Describe.h"
#include "engine/template/Instantiate.h"
#include "game/balance/BalanceManager.h"
#include "game/data/metagame/BattleResults.h"
#include "screens/shared/VillageOverlayUpperContainer.h"
#include "screens/shared/rewards/BattleRewards.h"
#include "village/rewards/RewardFacade.h"

DESCRIBE(LeagueRewardsBehaviour, Base<engine::Component>, _arenaTypeLabel, _rewardItemTemplate, _rewardsHolder)
DESCRIBE(LeagueBonusPanel, Base<ZROverlayPanel>, _rewardItemTemplate, _borderSceneObject, _leagueRewardsHolder,
         _leagueRewardsTemplate, _chestRewardsDummy, _chestRewardHolders, OPERATION(OnCloseButtonClick))

// ---- Arena

void LeagueRewardsBehaviour::Init(ArenaType arena, const ZR_Core::LeagueReward& rewards) {
    _arenaTypeLabel->SetText(StringExt::Translate(base::EnumText(arena)));
    BattleRewardsUtls::UpdateBattleReward(rewards.MaterialRewards, rewards.RunesRewards, rewards.Silver,
                                          {*_rewardsHolder, *_rewardItemTemplate});
}

// ---- Panel

void LeagueBonusPanel::SetLeague(const ZR_Core::ILeagueSettings& league) {
    // The panel can receive another league while it still holds the items of the last one.
    Clear();
    ShowVictories(league);
    ShowChests(league.Number);
}

void LeagueBonusPanel::ShowVictories(const ZR_Core::ILeagueSettings& league) {
    for (const ArenaType arena : ZR::MetagameService::ArenaTypesEnabled()) {
        const ZR_Core::LeagueReward* const rewards = league.GetRewardsPerVictory(arena);
        // An arena without rewards gets no block, so no bare arena name appears.
        if (!rewards || RewardFacade::IsEmpty(*rewards)) continue;
        engine::Instantiate(*_leagueRewardsTemplate, {.Parent = _leagueRewardsHolder}).Init(arena, *rewards);
    }
    // Counted after the loop, so the border disappears if every arena was skipped.
    _borderSceneObject->SetActive(_leagueRewardsHolder->ChildCount() > 0);
}

void LeagueBonusPanel::ShowChests(int32_t league) {
    // Switches the part back on, since HideFinish switches it off.
    _chestRewardsDummy->SetActive(true);
    const auto* const chests = Rules().ChestsDesc.Find(league);
    // A league without a chest list skips the loop and leaves the holders empty.
    for (int32_t i = 0; chests && i < chests->Count(); ++i) {
        // Chests beyond the last holder share that holder: with three holders, chests 0, 1 and 2
        // have their own, and chest 4 goes to holder 2. The list must have at least one holder.
        const auto& holder = _chestRewardHolders[std::min(i, _chestRewardHolders.Count() - 1)];
        BattleRewardsUtls::UpdateChestsReward((*chests)[i], {*holder, *_rewardItemTemplate});
    }
}

void LeagueBonusPanel::HideFinish() {
    ZROverlayPanel::HideFinish();
    Clear();
    _chestRewardsDummy->SetActive(false);
}

void LeagueBonusPanel::Clear() {
    BattleRewardsUtls::Clear(*_leagueRewardsHolder);
    // The holders belong to the panel and stay. Only their content is cleared.
    for (const auto& holder : _chestRewardHolders) BattleRewardsUtls::Clear(*holder);
}

void LeagueBonusPanel::OnCloseButtonClick() { VillageOverlayUpperContainer::Close(); }
