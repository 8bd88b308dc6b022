#pragma once

#include "core/collections/BXList.h"
#include "game/battle/Forward.h"
#include "game/data/kinds/Metagame.h"

#include <vector>

namespace ZR_Core {

/// Calculates how many trophies a player wins or loses in a battle. Against stronger enemies, a win brings more and a
/// defeat costs less.
struct TrophiesCalculator {
    /// The chance of the first team to win, in percent. Both lists contain the trophies of each player.
    static int32_t CalcWinChance(const BXList<float>& team1, const BXList<float>& team2);
    /// Based on the trophies of the player and of the enemies.
    static int32_t CalcDeltaTrophiesWin(int32_t trophies, const BXList<float>& enemies);
    static int32_t CalcDeltaTrophiesDefeat(int32_t trophies, const BXList<float>& enemies);
    // In these, a win doesn't lift the player above the league that their metascore allows, and a defeat doesn't
    // push them below it. New players get a fixed number of trophies, no matter who wins. Neither applies to bots.
    static int32_t CalcDeltaTrophiesWin(int32_t trophies, int64_t totalBattles, const BXList<float>& enemies,
                                        int32_t metascore, bool forBot);
    static int32_t CalcDeltaTrophiesDefeat(int32_t trophies, int64_t totalBattles, const BXList<float>& enemies,
                                           int32_t metascore, bool forBot);

    struct Contender {
        TeamType Team;
        AccountGameplayInfo& Info;
        bool IsBot;
    };
    /// Sets how many trophies each player wins or loses, in rated battles and in the first battles of new players.
    /// Ignores the metascore for defeats, so players can drop below the league that it allows. The queue displays these
    /// values, and the battle applies them.
    static void SetStakes(BattleMode mode, const std::vector<Contender>& contenders);

    // Factors of the formula. L and M throw Exception for trophies below 0 or above the last threshold.
    static float K();
    static float L(float trophies); ///< for a win: falls from 1.5 to 0
    static float M(float trophies); ///< for a defeat: rises from 0 to 1.5
};

}
