/*
 * Declares the fields of the progress records and sends each record over the wire as JSON. One
 * field list therefore serves both forms, and records nested in others, such as the levels in
 * BattlePassCommandDesc, need a description of their own.
 */
#include "game/data/records/Progress.h"

#include "base/Describe.h"
#include "base/Wire.h"

namespace ZR_Core {

// This record is also stored in the p_battle_pass column of the players table, so renaming a field
// affects saved data as well as messages. The same goes for LeagueDesc and DailyRewardsDesc.
DESCRIBE(BattlePassDesc, SeasonID, MaxStartedSeasonID, IsPremium, LastUnlockedLevel, NextLevelUnlockTime, LastOpenLevel,
         Medals, Cache, PrevSeasonCache, PrevSeasonCacheResourceType, FreeLevelsRewardTaken, PremiumLevelsRewardTaken)
WIRE_JSON(BattlePassDesc)

DESCRIBE(BattlePassLevelDesc, Quality, Level, FreeReward, FreeRewardTaken, PremiumReward, PremiumRewardTaken)
WIRE_JSON(BattlePassLevelDesc)

DESCRIBE(BattlePassCommandDesc, SeasonNumber, SeasonID, FinishSeasonTime, IsPremium, LastUnlockedLevel,
         NextLevelUnlockTime, LastOpenLevel, Medals, Cache, PrevSeasonCache, Levels)
WIRE_JSON(BattlePassCommandDesc)

DESCRIBE(LeagueDesc, Trophies, MaxTrophies, LeagueRewards)
WIRE_JSON(LeagueDesc)

DESCRIBE(LeagueRewardCommandDesc, Value, Reward, Taken)
WIRE_JSON(LeagueRewardCommandDesc)

DESCRIBE(LeagueRewardsCommandDesc, LeagueNumber, Rewards)
WIRE_JSON(LeagueRewardsCommandDesc)

DESCRIBE(LeagueCommandDesc, Trophies, MaxTrophies, LeagueRewards)
WIRE_JSON(LeagueCommandDesc)

DESCRIBE(DailyRewardsDesc, LastDate, DaysPassed, RewardsTaken)
WIRE_JSON(DailyRewardsDesc)

DESCRIBE(SeasonDesc, Number, NewSeasonViewed, PreviousPlaceInLegendaryLeagueAtSeasonEnd)
WIRE_JSON(SeasonDesc)

DESCRIBE(SmileyDesc, AllPlayerSmileys, UsedPlayerSmileys)
WIRE_JSON(SmileyDesc)

}
