/*
 * Lists the members of the league, season and schedule records for serialization, with a separate
 * label where the data calls a member something else. The two schedule records also name a table,
 * its operations and a column for each member. The only other code here is a constructor with the
 * default waiting times and reward limit of ordinary leagues.
 */
#include "game/data/balance/Leagues.h"

#include "base/Describe.h"

namespace ZR_Core {

DESCRIBE(LeagueIntermediateReward, Count, Rewards)
DESCRIBE(LeagueMaterialReward, Quality, Count)
DESCRIBE(LeagueRuneReward, Type, Count)
DESCRIBE(LeagueMaterialRewardExtra, Base<LeagueMaterialReward>, ExtraCount)
DESCRIBE(LeagueRuneRewardExtra, Base<LeagueRuneReward>, ExtraCount)
DESCRIBE(LeagueReward, Silver, ExtraSilver, MaterialRewards, RunesRewards)

DESCRIBE(LeagueAdRewardBalanceDesc, Rewards, MaterialRewards, RunesRewards)

LeagueSettingsDesc::LeagueSettingsDesc() {
    // These members belong to ILeagueSettings, which initializes them to 0, so the derived type
    // has to assign its defaults in a constructor body. NewPlayerLeagueSettingsDesc has no such
    // constructor and keeps the zeros.
    MinTimeForBattleAwait = 15;
    MaxTimeForBattleAwait = 30;
    MinTimeForRatedBattleAwait = 20;
    MaxTimeForRatedBattleAwait = 40;
    MaxRewardsPerDay = 5;
}

// Legendary stays out of the JSON because LeagueBalanceDesc::OnDeserialization derives it from the
// highest Value.MaxCount.
DESCRIBE(LeagueSettingsDesc, Number, MinTimeForBattleAwait, MaxTimeForBattleAwait, MinTimeForRatedBattleAwait,
         MaxTimeForRatedBattleAwait, MaxRewardsPerDay, Named(Value, "Trophies"), Metascore, RewardsPerVictory,
         Named(RewardsPerValue, "Rewards Per Trophies"), BattleSettings, StreakAdRewards, OfferAdReward,
         NotInJson(Legendary))

DESCRIBE(NewPlayerLeagueSettingsDesc, Number, MinTimeForBattleAwait, MaxTimeForBattleAwait, MinTimeForRatedBattleAwait,
         MaxTimeForRatedBattleAwait, AwaitTimeByTotalBattleCount, MaxRewardsPerDay, Named(Value, "Starting Battles"),
         TrophiesPerBattle, Named(RewardsPerValue, "Rewards Per Battle"), BattleSettings, StreakAdRewards,
         OfferAdReward)

DESCRIBE(LeagueBalanceDesc, TrophiesK, CountOfDaysToBecomeInactive, LeaderboardLinesCount, NumberOfPositionsToGetUpDown,
         LeaguesSettings, NewPlayerBattles)

DESCRIBE(SeasonBalanceDesc, FirstSeasonStartTime, PreviousSeasonLeadersCount)

DESCRIBE(ScheduleSettingsBalanceDesc,
         Table("game_settings.schedule_settings", "DeleteAll, Insert, SelectAll, MultipleInsert"),
         Column(ID, "ss_id Integer key"), Column(PeriodFixedTick, "ss_period_fixed_tick Integer"),
         Column(TaskPeriods, "ss_task_periods Jsonb"))

DESCRIBE(ScheduleMaintenanceDesc,
         Table("player_data.schedule_tasks_last_run", "Insert, SelectAllByKey, UpdateSingleByKey"),
         Column(ID, "stlr_id Integer key"), Column(LastRun, "stlr_last_run Jsonb"))

}
