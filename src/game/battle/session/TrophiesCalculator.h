#pragma once

#include "core/collections/BXList.h"
#include "game/battle/Forward.h"
#include "game/data/kinds/Metagame.h"

#include <vector>

namespace ZR_Core {

/// How many trophies a battle is worth: the stronger the enemies were, the more. The servers give them so.
struct TrophiesCalculator {
    /// In percent, by the trophies of both sides.
    static int32_t CalcWinChance(const BXList<float>& a, const BXList<float>& b);
    /// By the player's own trophies and those of his enemies.
    static int32_t CalcDeltaTrophiesWin(int32_t trophies, const BXList<float>& enemies);
    static int32_t CalcDeltaTrophiesDefeat(int32_t trophies, const BXList<float>& enemies);
    // Within the league that his metascore allows.
    static int32_t CalcDeltaTrophiesWin(int32_t trophies, int64_t totalBattles, const BXList<float>& enemies,
                                        int32_t metascore, bool forBot);
    static int32_t CalcDeltaTrophiesDefeat(int32_t trophies, int64_t totalBattles, const BXList<float>& enemies,
                                           int32_t metascore, bool forBot);

    struct Contender {
        TeamType Team;
        AccountGameplayInfo& Info;
        bool IsBot;
    };
    /// Settles what victory and defeat are worth to each: in rated battles, and in a novice's first ones. The queue
    /// promises it, and the battle pays it.
    static void SetStakes(BattleMode mode, const std::vector<Contender>& all);

    // Factors by trophies. Throw Exception below 0 and above the last threshold.
    static float K();
    static float L(float trophies); ///< of a win: 1.5 at first, 0 in the end
    static float M(float trophies); ///< of a defeat: the other way round
};

}
