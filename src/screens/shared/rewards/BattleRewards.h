#pragma once

#include "game/data/balance/Leagues.h"
#include "game/data/records/BattleRecords.h"
#include "game/data/records/Stacks.h"
#include "screens/shared/rewards/UIRewardItem.h"

/// Shows the rewards of battles, leagues and chests as a row of items. Each call refills the holder with copies of a
/// template.
struct BattleRewardsUtls {
    struct RewardRow {
        engine::SceneObject& Holder;
        const UIRewardItem& Template;
    };
    struct Options {
        // PossibleBonus is the silver that a premium account would add.
        bool Trophies = false, Valor = false, PossibleBonus = false; ///< whether to show them
    };

    static void Clear(engine::SceneObject& holder);
    static void UpdateBattleReward(const ZR_Core::BattleRewardDesc& reward, const RewardRow& row, Options options);
    static void UpdateBattleReward(const BXList<ZR_Core::LeagueMaterialRewardExtra>& materials,
                                   const BXList<ZR_Core::LeagueRuneRewardExtra>& runes, int32_t silver,
                                   const RewardRow& row);
    static void UpdateChestsReward(const ZR_Core::VidezevudChestRandomDesc& chests, const RewardRow& row);
};
