#pragma once

#include "game/battle/score/StatisticsController.h"
#include "game/battle/session/Team.h"
#include "game/data/records/VillageActions.h"

namespace ZR_Core::Analytics {

/// Battle statistics of one player, for analytics.
struct PlayerBattleAnalyticsData {
    BXList<StatisticsCharacter> SpawnedCharacters;
    BXList<StatisticsCharacter> DeadCharacters;
    int32_t CharacterSwitches = 0;
    int32_t Kills = 0;
    int32_t ShockStates = 0;
    int32_t SuccessBlock = 0;
    int32_t PlayerTeamTrophies = 0;
    int32_t EnemyTeamTrophies = 0;
    int32_t PlayerTeamValor = 0;
    int32_t EnemyTeamValor = 0;
    int32_t PlayerScore = 0;          ///< of the player's team
    int32_t EnemyScore = 0;           ///< of the other team
    int32_t AlliedBurnedDrakkars = 0; ///< the points that the enemies got for them
    int32_t PlayerTeamMetascore = 0;
    int32_t EnemyTeamMetascore = 0;
    int32_t AlliedBots = 0;
    int32_t EnemyBots = 0;
    int32_t TotalBattles = 0;
    TeamType Team{};
    int32_t TotalRobbedBuildings = 0;
};

/// Turns a finished battle into the data that other systems need: the battle result, and for each human player the
/// rewards, an entry in the battle history, and statistics for the village and for analytics. Create one per battle and
/// call GenerateBattleResult, then GeneratePlayersResults.
class BattleResultCalculator {
public:
    struct PlayerResultData {
        PlayerBattleResultDesc Result;
        PlayerBattleAnalyticsData AnalyticsData;
        PlayerBattleRewardDesc Reward;
    };

    /// `todayVictoriesCount` holds each account's victories earlier today, since only the first ones of a day bring a
    /// league bonus. Without it, all of them do.
    BattleResultCalculator(BattleSessionBase& battleSession, StatisticsController& statisticsController,
                           bool isBattleWithRewards,
                           std::optional<BXDictionary<int32_t, int32_t>> todayVictoriesCount = std::nullopt);

    BXDictionary<int32_t, PlayerResultData> PlayerData;        ///< by account
    BXDictionary<int32_t, VillageActionDesc> BattleEndActions; ///< changes to the players' villages, by account
    ZR_Core::BattleResultDesc BattleResultDesc;
    ZR_Core::ShortBattleInfoDesc ShortBattleInfoDesc;
    const std::optional<BXDictionary<int32_t, int32_t>> TodayVictoriesCount;
    ::BattleEndReason BattleEndReason() const { return BattleResultDesc.EndReason; }

    /// `cmdVersion` is the version of the protocol. The overrides replace Team1Win and Team2Win; the tutorial uses them
    /// to let the player win.
    void GenerateBattleResult(int32_t battleID, int32_t balanceVersion, int32_t cmdVersion,
                              std::optional<bool> overrideTeam1 = {}, std::optional<bool> overrideTeam2 = {},
                              std::optional<::BattleEndReason> endReason = {});
    void GeneratePlayersResults();

private:
    struct TeamStats {
        int32_t Trophies = 0;
        int32_t Valor = 0;
        int32_t Score = 0;
        int32_t DrakkarScore = 0;
        int32_t Metascore = 0;
        int32_t Bots = 0;
    };
    TeamStats GetTeamStats(const Team& team) const;
    void AddResults(const Team& team);
    void FillRewards(PlayerBattleRewardDesc& reward, const Team::TeamPlayerInfo& player) const;
    void FillCharactersValor(PlayerBattleRewardDesc& reward, const Team::TeamPlayerInfo& player) const;
    bool HasLeagueBonus(const PlayerBattleRewardDesc& reward, int32_t accountID, int32_t maxPerDay) const;
    PlayerBattleResultDesc GetPlayerResult(const PlayerBattleRewardDesc& reward, const Team& team,
                                           const Team::TeamPlayerInfo& player) const;
    void AddStatistics(const Team& team, const TeamStats& ownStats, const TeamStats& enemyStats);
    BattleSummary GetSummary(const Team& team, const Team::TeamPlayerInfo& player) const;

    BattleSessionBase& m_session;
    BattleController& m_battle;
    StatisticsController& m_statistics;
    const bool m_isBattleWithRewards;
};

}
