#include "screens/rankings/LeagueBonusPanel.h"

#include "app/texts/StringExt.h"
#include "base/Describe.h"
#include "client/workflow/ITutorialFlow.h"
#include "engine/template/Instantiate.h"
#include "game/balance/BalanceManager.h"
#include "game/data/metagame/Battles.h"
#include "screens/shared/VillageOverlayUpperContainer.h"
#include "village/rewards/RewardFacade.h"

using engine::SceneObject;

DESCRIBE(LeagueRewardsBehaviour, Base<engine::Component>, _arenaTypeLabel, _rewardItemTemplate, _rewardsHolder)
DESCRIBE(LeagueBonusPanel, Base<ZROverlayPanel>, _rewardItemTemplate, _borderSceneObject, _leagueRewardsHolder,
         _leagueRewardsTemplate, _chestRewardsDummy, _chestRewardHolders, OPERATION(OnCloseButtonClick))

static void Empty(SceneObject& holder) {
    while (holder.ChildCount() > 0) engine::DestroyNow(holder.Child(0));
}

// ---- An arena

void LeagueRewardsBehaviour::Init(ArenaType arena, const ZR_Core::LeagueReward& rewards) {
    _arenaTypeLabel->SetText(StringExt::Translate(base::EnumText(arena)));
    const auto add = [this]() -> UIRewardItem& {
        return engine::Instantiate(*_rewardItemTemplate, {.Parent = _rewardsHolder});
    };
    const auto tutorial = BX::Core::SingletonManual<ZR_Client::ITutorialFlow>::Instance();
    if (rewards.Silver > 0) add().SetInfo(ResourceType::Silver, rewards.Silver);
    if (!tutorial || tutorial->IsMaterialsAvailable())
        for (const auto& material : rewards.MaterialRewards)
            if (material.Count != 0) add().SetInfo(material.Quality, material.Count);
    if (!tutorial || tutorial->IsRunesAvailable())
        for (const auto& rune : rewards.RunesRewards)
            if (rune.Count != 0) add().SetInfo(rune.Type, rune.Count);
}

// ---- The screen

void LeagueBonusPanel::SetLeague(const ZR_Core::ILeagueSettings& league) {
    Clear();
    ShowVictories(league);
    ShowChests(league.Number);
}

void LeagueBonusPanel::ShowVictories(const ZR_Core::ILeagueSettings& league) {
    for (const ArenaType arena : ZR::MetagameService::ArenaTypesEnabled()) {
        const ZR_Core::LeagueReward* const rewards = league.GetRewardsPerVictory(arena);
        if (!rewards || RewardFacade::IsEmpty(*rewards)) continue;
        engine::Instantiate(*_leagueRewardsTemplate, {.Parent = _leagueRewardsHolder}).Init(arena, *rewards);
    }
    _borderSceneObject->SetActive(_leagueRewardsHolder->ChildCount() > 0);
}

void LeagueBonusPanel::ShowChests(int32_t league) {
    _chestRewardsDummy->SetActive(true);
    const auto* const chests = ZR_Core::Managers::BalanceManager::Instance().GeneralSettings->ChestsDesc.Find(league);
    for (int32_t i = 0; chests && i < chests->Count(); ++i) {
        SceneObject& holder = *_chestRewardHolders[std::min(i, _chestRewardHolders.Count() - 1)];
        Empty(holder);
        const auto add = [&]() -> UIRewardItem& {
            return engine::Instantiate(*_rewardItemTemplate, {.Parent = holder});
        };
        const ZR_Core::VidezevudChestRandomDesc& chest = (*chests)[i];
        if (chest.Gold > 0) add().SetInfo(ResourceType::Premium, chest.Gold);
        if (chest.Silver != 0) add().SetInfo(ResourceType::Silver, chest.Silver);
        if (const int32_t sacks = chest.MaterialSacks + chest.RuneSacks; sacks != 0) add().SetSacksInfo(sacks);
    }
}

void LeagueBonusPanel::HideFinish() {
    ZROverlayPanel::HideFinish();
    Clear();
    _chestRewardsDummy->SetActive(false);
}

void LeagueBonusPanel::Clear() {
    Empty(*_leagueRewardsHolder);
    for (const auto& holder : _chestRewardHolders) Empty(*holder);
}

void LeagueBonusPanel::OnCloseButtonClick() { VillageOverlayUpperContainer::Current()->Back(); }
