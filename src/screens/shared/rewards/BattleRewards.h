#pragma once

#include "game/data/balance/Leagues.h"
#include "game/data/records/BattleRecords.h"
#include "game/data/records/Stacks.h"
#include "screens/shared/rewards/UIRewardItem.h"

/// What battles, leagues and chests bring, as a row of items: each call fills the holder anew with copies of a
/// template.
struct BattleRewardsUtls {
    struct Row {
        engine::SceneObject& Holder;
        const UIRewardItem& Template;
    };
    struct Shown {
        bool Trophies = false, Valor = false, PossibleBonus = false;
    };

    static void Clear(engine::SceneObject& holder);
    static void UpdateBattleReward(const ZR_Core::BattleRewardDesc& reward, const Row& row, Shown shown);
    static void UpdateBattleReward(const BXList<ZR_Core::LeagueMaterialRewardExtra>& materials,
                                   const BXList<ZR_Core::LeagueRuneRewardExtra>& runes, int32_t silver, const Row& row);
    static void UpdateChestsReward(const ZR_Core::VidezevudChestRandomDesc& chests, const Row& row);
};
