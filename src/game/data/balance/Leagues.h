#pragma once

#include "base/DateTime.h"
#include "game/data/balance/Bots.h"
#include "game/data/balance/Ranges.h"
#include "game/data/kinds/Metagame.h"
#include "game/data/records/Rewards.h"
#include "game/data/records/Stacks.h"

// Players climb the leagues, first by the number of battles they have played and then by trophies. Members that no
// other code mentions have no effect.

namespace ZR_Core {

/// Rewards for reaching a number of trophies or battles.
struct LeagueIntermediateReward {
    int32_t Count = 0;
    BXList<RewardDesc> Rewards;
    RECORD(LeagueIntermediateReward)

    /// Each season has its own reward, and `index` counts the seasons. After the last reward, the first one follows.
    const RewardDesc& GetReward(int32_t index) const { return Rewards[index % std::max(Rewards.Count(), 1)]; }
};

struct LeagueMaterialReward {
    MaterialQuality Quality{};
    int32_t Count = 0;
    RECORD(LeagueMaterialReward)
};

struct LeagueRuneReward {
    RuneType Type{};
    int32_t Count = 0;
    RECORD(LeagueRuneReward)
};

struct LeagueMaterialRewardExtra : LeagueMaterialReward {
    int32_t ExtraCount = 0;
    RECORD(LeagueMaterialRewardExtra)
};

struct LeagueRuneRewardExtra : LeagueRuneReward {
    int32_t ExtraCount = 0;
    RECORD(LeagueRuneRewardExtra)
};

/// The reward for one victory in an arena. The extra amounts are for watching an advert.
struct LeagueReward {
    int32_t Silver = 0;
    int32_t ExtraSilver = 0;
    BXList<LeagueMaterialRewardExtra> MaterialRewards;
    BXList<LeagueRuneRewardExtra> RunesRewards;
    RECORD(LeagueReward)
};

/// The rewards for watching one advert in a league.
struct LeagueAdRewardBalanceDesc {
    BXList<RewardDesc> Rewards;
    BXList<LeagueMaterialReward> MaterialRewards;
    BXList<LeagueRuneReward> RunesRewards;
    RECORD(LeagueAdRewardBalanceDesc)
};

/// The common settings of both types of leagues.
struct ILeagueSettings {
    int32_t Number = 0; // unique across both types; 0 is for new players, 1 is the best league
    // The battle queue. Times are in seconds.
    int32_t MinTimeForBattleAwait = 0;
    int32_t MaxTimeForBattleAwait = 0;
    int32_t MinTimeForRatedBattleAwait = 0;
    int32_t MaxTimeForRatedBattleAwait = 0;
    int32_t MaxRewardsPerDay = 0; // victories per day that earn a bonus
    MinMaxCount Value;            // trophies, or battles for new players
    BattleLevelDesc BattleSettings;
    BXList<LeagueIntermediateReward> RewardsPerValue;
    BXList<LeagueAdRewardBalanceDesc> StreakAdRewards; // for a series of adverts, one entry per advert
    LeagueAdRewardBalanceDesc OfferAdReward;           // for an occasional advert

    virtual ~ILeagueSettings() = default;
    /// True for leagues that new players start in.
    virtual bool IsNovice() const = 0;
    /// True for the best league.
    virtual bool IsLegendary() const { return false; }
    /// Returns null if the arena has no rewards.
    virtual const LeagueReward* GetRewardsPerVictory(ArenaType) const { return nullptr; }
};

struct LeagueSettingsDesc : ILeagueSettings {
    LeagueSettingsDesc();
    MinMaxCount Metascore;
    BXDictionary<ArenaType, LeagueReward> RewardsPerVictory;
    bool Legendary = false; // determined when the leagues are loaded
    RECORD(LeagueSettingsDesc)

    bool IsNovice() const override { return false; }
    bool IsLegendary() const override { return Legendary; }
    const LeagueReward* GetRewardsPerVictory(ArenaType arenaType) const override {
        return RewardsPerVictory.Find(arenaType);
    }
};

struct NewPlayerLeagueSettingsDesc : ILeagueSettings {
    BXList<int32_t> AwaitTimeByTotalBattleCount;
    int32_t TrophiesPerBattle = 0; // for a win or a defeat
    RECORD(NewPlayerLeagueSettingsDesc)

    bool IsNovice() const override { return true; }
};

/// The league with the highest upper bound, or null.
template <class Leagues> auto* HighestLeague(Leagues& leagues) {
    const auto found = std::ranges::max_element(leagues, {}, [](const auto& league) { return league.Value.MaxCount; });
    return found == leagues.end() ? nullptr : &*found;
}

struct LeagueBalanceDesc : BX::Core::IBalanceDesc {
    static constexpr const char* FileBaseName = "league";
    float TrophiesK = 0; // factor for the trophies won or lost in a battle
    int32_t CountOfDaysToBecomeInactive = 0;
    int32_t LeaderboardLinesCount = 0;
    int32_t NumberOfPositionsToGetUpDown = 0;
    BXList<LeagueSettingsDesc> LeaguesSettings;
    BXList<NewPlayerLeagueSettingsDesc> NewPlayerBattles;
    RECORD(LeagueBalanceDesc)

    void OnDeserialization() {
        if (LeagueSettingsDesc* best = HighestLeague(LeaguesSettings)) best->Legendary = true;
    }
};

struct SeasonBalanceDesc : BX::Core::IBalanceDesc {
    static constexpr const char* FileBaseName = "season";
    base::DateTime FirstSeasonStartTime;
    int32_t PreviousSeasonLeadersCount = 0;
    RECORD(SeasonBalanceDesc)
};

// Recurring server tasks.

ENUM(ScheduleTaskType, int32_t, LeaderboardTask, SeasonTask, RatingTask, ReplaysTask, ClanActivityTask)

struct ScheduleSettingsBalanceDesc : BX::Core::IBalanceDesc {
    static constexpr const char* FileBaseName = "schedule_settings";
    int32_t ID = 0;
    int32_t PeriodFixedTick = 0;
    BXDictionary<ScheduleTaskType, int32_t> TaskPeriods;
    RECORD(ScheduleSettingsBalanceDesc)
};

/// When the servers' scheduled tasks last ran.
struct ScheduleMaintenanceDesc {
    int32_t ID = 0;
    BXDictionary<ScheduleTaskType, base::DateTime> LastRun;
    RECORD(ScheduleMaintenanceDesc)
};

}
