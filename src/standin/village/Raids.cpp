/*
 * Keeps the raids of a village and settles them by chance. NewRaids draws up one raid for each
 * entry in the balance, BeginRaid notes a copy of the chosen one in village.Notes.Raid, and
 * FightRaid takes that note out again and turns it into a result. The list can change between the
 * two calls, so the fight uses the noted raid and then brings the current list up to date.
 */
#include "game/balance/BalanceManager.h"
#include "game/data/util/ZRRandomUtils.h"
#include "standin/village/HostVillage.h"
#include "village/buildings/VillageController.h"
#include "village/heroes/Arsenal.h"
#include "village/session/OwnCopy.h"
#include "village/session/RaidController.h"

// While a player fights, those of his heroes who stay ashore raid a village.

namespace StandIn {

using ZR_Core::Managers::BalanceManager;
using ZR_Core::Utils::ZRRandomUtils;

/// The defenders of a raid are nearly as strong as the best of his heroes.
static RaidProgressDesc NewRaid(const HostVillage& village, const RaidBalanceDesc& rules) {
    int32_t best = 0;
    for (const auto& [id, hero] : village.VillageController->Arsenal().Characters())
        best = std::max(best, hero->Metascore);
    RaidProgressDesc raid{.DescID = rules.ID};
    // Half is rounded down: if the best hero has 901, each defender gets a value between 450 and
    // 901. Without heroes, all of them get 0.
    for (int32_t i = 0; i < rules.MaxCharacterCount; ++i)
        raid.RaidCharacters.Add({.Metascore = ZRRandomUtils::DrawBetween(best / 2, best)});
    const int32_t league = village.LeagueController().LeagueNumber();
    // If the balance has no row for the league, the raid keeps an empty reward.
    const auto* reward = rules.RewardsWeight.Find([=](const auto& row) { return row.LeagueNumber == league; });
    if (reward) raid.Reward = ZRRandomUtils::RandomizeBattleReward(reward->Reward);
    return raid;
}

RaidProgressListDesc NewRaids(const HostVillage& village) {
    RaidProgressListDesc raids;
    raids.CurrentRaidProgressDescID = village.RaidController->ProgressDesc.CurrentRaidProgressDescID;
    for (const auto& [id, raid] : BalanceManager::Instance().RaidDescs)
        raids.RaidProgressDescs.Add(NewRaid(village, *raid));
    return raids;
}

void BeginRaid(HostVillage& village) {
    const auto& [raids, chosen] = village.RaidController->ProgressDesc;
    const RaidProgressDesc* const raid = raids.Find([&](const auto& known) { return known.DescID == chosen; });
    village.Notes.Raid = raid ? OwnCopy(*raid) : RaidProgressDesc();
}

RaidRewardDesc FightRaid(HostVillage& village) {
    auto& [raids, chosen] = village.RaidController->ProgressDesc;
    RaidProgressDesc* const raid = raids.Find([&](const auto& known) { return known.DescID == chosen; });
    const int32_t raiders = village.VillageController->Arsenal().RaidCharactersCount();
    const BalanceManager& balance = BalanceManager::Instance();
    if (!raid || !village.VillageController->IsRaidAvalible() ||
        raiders < balance.GeneralSettings->MinCharactersCountForRaid)
        return {};
    // Taking the note out means that it serves for one fight only. The early return above leaves
    // it in place.
    const RaidProgressDesc today = *raid, begun = std::exchange(village.Notes.Raid, {});
    // The chance to win is asked for by ID, so the noted raid has to be in the list before that.
    if (begun.DescID == chosen) *raid = begun;
    RaidRewardDesc result;
    result.Played = true;
    result.IsWon = ZRRandomUtils::CheckSuccess(village.RaidController->GetPlayerChanceToWin(chosen));
    result.PlayerCharacterCount = raiders;
    result.EnemyCharactersCount = raid->RaidCharacters.Count();
    // Counts the survivors of the winning side, at least one: of 5 raiders against 3 defenders, 1
    // to 5 after a victory and 1 to 3 after a defeat.
    result.CharactersLeft = ZRRandomUtils::DrawBetween(1, result.IsWon ? raiders : result.EnemyCharactersCount);
    if (result.IsWon) result.BattleReward = raid->Reward;
    // Only a raid that is still the current one is used up by a victory. If the list was renewed
    // during the fight, the player gets the old reward and the new raid stays.
    const bool isRobbed = result.IsWon && base::AreEqual(*raid, today);
    *raid = isRobbed ? NewRaid(village, *balance.RaidDescs[chosen]) : today;
    if (isRobbed) village.TellRaids();
    return result;
}

}
