/*
 * Fills in the data of a finished battle and applies it to a village, first as an action and then
 * as the battle's reward and the league's.
 */
#include "village/TestBattle.h"

#include "village/buildings/VillageController.h"
#include "village/session/GameTime.h"
#include "village/session/VillageSessionBase.h"

TestBattle::TestBattle(bool isWon, PlayerStatisticDesc::Counters counters) {
    using enum StatisticsActionType;
    // `isWon` counts as 1 or 0, so a win adds 1, 1, 1 and 0. The additions go on top of the
    // caller's counters: 4 battles passed in become 5.
    for (const auto& [type, count] : PlayerStatisticDesc::Counters{
             {TotalBattles, 1}, {TotalBattleWins, isWon}, {TotalBattleWinsInARow, isWon}, {TotalBattleLosses, !isWon}})
        counters.GetOrAdd(type) += count;
    End->DeltaStatistics = std::move(counters);
    End->ReplayInfoDesc.BattleId = -1; // no recording
    Reward().IsWon = isWon;
    Reward().When = GameTime();
}

void TestBattle::Apply(VillageSessionBase& village) const {
    const PlayerBattleRewardDesc& reward = End->BattleRewardDesc;
    village.ProcessAction({village.AccountID, End});
    village.VillageController->ApplyBattleReward(reward, End->BattleID, true); // true: counts towards the next chest
    village.VillageController->ApplyLeagueReward(reward.LeagueReward, End->BattleID);
}
