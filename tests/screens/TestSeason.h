#pragma once

#include "client/village/BattlePassControllerClient.h"

/// Returns the first season of the third year, with its levels from the balance. Five are unlocked, and the player has
/// opened them.
inline ZR_Core::BattlePassCommandDesc MakeTestSeason(base::DateTime now) {
    ZR_Core::BattlePassCommandDesc season{.SeasonNumber = 25,
                                          .SeasonID = 1, // starts over each year
                                          .LastUnlockedLevel = 5,
                                          .NextLevelUnlockTime = now.AddHours(14),
                                          .LastOpenLevel = 5,
                                          .Medals = 6};
    for (const auto& level : BattlePassControllerClient::BalanceDesc().Seasons[0].Levels)
        season.Levels.Add({.Quality = level.Quality,
                           .Level = season.Levels.Count() + 1,
                           .FreeReward = level.FreeReward,
                           .PremiumReward = level.PremiumReward});
    return season;
}
