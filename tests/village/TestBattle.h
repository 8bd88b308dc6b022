#pragma once

#include "game/data/records/VillageActions.h"
#include "village/Forward.h"

/// A finished battle of a player, with all its consequences for the village.
struct TestBattle {
    base::Ref<VillageActionBattleEndData> End = base::Make<VillageActionBattleEndData>();
    PlayerBattleRewardDesc& Reward() { return End->BattleRewardDesc; }
    BattleStatisticsDesc& Statistics() { return Reward().BattleStatistics; }

    /// `counters` are added to the player's counters, in addition to those that every battle adds.
    explicit TestBattle(bool isWon, PlayerStatisticDesc::Counters counters = {});
    /// Does what the village host does at the end of the battle, and the client when the results are shown.
    void Apply(VillageSessionBase& village) const;
};
