#pragma once

#include "core/utils/IBalanceDesc.h"
#include "game/data/records/BattleHostRecords.h"
#include "game/data/records/Rewards.h"

// Battle rules.

namespace ZR_Core {

FLAGS(WinCondition, int32_t, AllPlayersDead = 1, AllDrakkarsDead = 2, ByScoreWhenTimeIsUp = 4,
      ByDrakkarsWhenTimeIsUp = 8, TeamSurrender = 16)

/// How close a character must be to an object to use it.
struct InteractDistances {
    float CharacterCharacter = 0;
    float CharacterFireplace = 0;
    float CharacterKey = 0;
    float CharacterKeygate = 0;
    float CharacterTargetPoint = 0; // also for doors
    float CharacterBreakable = 0;
    float CharacterDrakar = 0;
    float CharacterGraal = 0;
    RECORD(InteractDistances)
};

/// The rules of one arena. Times are in seconds. Battle mods refer to the members by name. Members that no other code
/// mentions have no effect.
struct BattleSettingsDesc : BX::Core::IBalanceDesc {
    static constexpr const char* FileBaseName = "battle_settings";
    ::ArenaType ArenaType{};
    ZR_Core::WinCondition WinCondition{};
    float BattleTime = 0;
    float RespawnTime = 0;
    float RespawnTimeWithoutDrakar = 20;
    float ChangeSoulTime = 0;
    float TeamWaitRebirthTime = 0;
    int32_t TimeToStartBattle = 0; // milliseconds
    int32_t DelayAfterBattleEnd = 0;
    int32_t LevelRequired = 0; // required level of the player
    int32_t MaxCharactersPerPlayer = 2;
    bool SpawningAllowed = true; // players choose when to spawn
    bool SpawnAutomatically = false;
    bool LootDropsDisabled = false;
    bool GlyphUsageDisabled = false;
    int32_t MaxPlayersPerTeam = 3;
    float DetectDistance = 0; // the distance at which characters see each other
    float RobBuildingDistance = 0;
    float RobbingDistance = 0;
    ZR_Core::InteractDistances InteractDistances;
    TabScoreValues ActionScoreValues;
    float DropKeyAfterDisconectTime = 0;
    float DelayTimerToDisappearingDeadCharacter = 0;
    float RobbingTime = 0;
    int32_t EnemyCount = 0;   // the camera switches to fight mode if this many enemies are around the player
    float RotateDistance = 6; // the distance that a projectile covers in FlyTime
    float FlyTime = 0.5f;
    float MapActionTime = 0;
    float MapActionCooldownTime = 0;
    int32_t MapActionCount = 0;
    float FlyTorchHeight = 0;
    int32_t GrailMinGoldCount = 0; // the grail contains a random amount of gold
    int32_t GrailMaxGoldCount = 0;
    int32_t GrailConvertCourseGoldToSilver = 0; // silver that replaces each unit of gold below the maximum
    int32_t DrakarDetectDistance = 0;
    int32_t VictoryPoints = 4; // the BattlePoints for a victory
    int32_t DefeatPoints = 2;  // the BattlePoints for a defeat
    RECORD(BattleSettingsDesc)

    /// The total of both teams.
    int32_t MaxPlayers() const { return MaxPlayersPerTeam * 2; }
    std::string ToString() const;
};

/// The arenas of the weekly mode, in order.
struct WeeklyBattleModsSettingsDesc : BX::Core::IBalanceDesc {
    static constexpr const char* FileBaseName = "weekly_battle_mods";
    BXList<BattleModsArenaDesc> WeeklyMaps;
    BXList<RewardDesc> Rewards;
    RECORD(WeeklyBattleModsSettingsDesc)
};

struct ReplaysBalanceDesc : BX::Core::IBalanceDesc {
    static constexpr const char* FileBaseName = "replays";
    int32_t MaxReplays = 0;                            // per village
    int32_t ReplayRegionChatTimeout = 0;               // minutes until another replay can be shared
    int32_t ReplayRegionChatTimeoutErrorThreshold = 0; // seconds by which the host accepts it early
    RECORD(ReplaysBalanceDesc)
};

// Raids.

ENUM(RaidType, int32_t, Hard = 1, Medium, Low)

struct WeightLeagueRewardDesc {
    int32_t LeagueNumber = 0;
    BattleRewardBalanceDesc Reward;
    RECORD(WeightLeagueRewardDesc)
};

/// Members that no other code mentions have no effect.
struct RaidBalanceDesc : BX::Core::IBalanceDesc {
    static constexpr const char* FileBaseName = "raids";
    int32_t ID = -1;
    ZR_Core::RaidType RaidType = ZR_Core::RaidType::Hard;
    int32_t MinCharacterCount = 3;
    int32_t MaxCharacterCount = 3;
    int32_t TopCountForLevel = 4;
    int32_t DiceMinValue = 1;
    float ExperiencePercentWin = 1;
    float ExperiencePercentLose = 1;
    BXList<WeightLeagueRewardDesc> RewardsWeight;
    RECORD(RaidBalanceDesc)
};

}
