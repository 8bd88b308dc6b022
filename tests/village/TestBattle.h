#pragma once

#include "game/data/records/VillageActions.h"
#include "village/Forward.h"

/// A battle that a player has behind him, with all that it means for his village.
struct TestBattle {
    base::Ref<VillageActionBattleEndData> End = base::Make<VillageActionBattleEndData>();
    PlayerBattleRewardDesc& Reward() { return End->BattleRewardDesc; }
    BattleStatisticsDesc& Statistics() { return Reward().BattleStatistics; }

    /// What it adds to the counters of the player, beside those that every battle adds.
    explicit TestBattle(bool isWon, PlayerStatisticDesc::Counters counters = {});
    /// What the village host does when the battle has ended, and the player when he has seen its results.
    void Apply(VillageSessionBase& village) const;
};
