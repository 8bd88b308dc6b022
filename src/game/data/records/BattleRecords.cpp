/*
 * Maps battle results to database tables and describes the rewards, statistics and score values
 * around them. Only the two result records have tables, each with the statements it supports:
 * battle results can be deleted by key, player results can't, but can be inserted in bulk. The key
 * of a player result is BattleResultID rather than an ID of its own, so a select by that key
 * returns the rows of one battle result together. Reward records form a tree under
 * PlayerBattleRewardDesc, which is described but has no wire form here; of its parts, only
 * BattleRewardDesc has one, as JSON.
 */
#include "game/data/records/BattleRecords.h"

#include "base/DescribeWire.h"

namespace ZR_Core {

// These settings take two routes: as wire fields on their own, and inside BattleResultDesc, where
// they fill a single Jsonb column. A new setting therefore needs no column of its own, but it must
// be listed here to be sent, and both ends of a connection need the same list. CompatiableWith
// compares FatalityEnabled by name, so a setting added here has no effect on who may watch a
// replay or be invited until it is compared there as well.
DESCRIBE_WIRE(AccountExtra, FatalityEnabled)

DESCRIBE(BattleResultDesc, Table("player_data.battle_results", "DeleteByKey, Insert, SelectAllByKey"),
         Column(ID, "br_id Integer key serial"), Column(BattleID, "br_battle_id Integer"),
         Column(Team1Win, "br_team_1_win Boolean"), Column(Team2Win, "br_team_2_win Boolean"),
         Column(Team1DrakkarScore, "br_team_1_drakkar_score Integer"),
         Column(Team2DrakkarScore, "br_team_2_drakkar_score Integer"),
         Column(Team1TotalScore, "br_team_1_total_score Integer"),
         Column(Team2TotalScore, "br_team_2_total_score Integer"), Column(EndReason, "br_end_reason Text"),
         Column(CreateDate, "br_datetime Timestamp"), Column(ArenaType, "br_arena_type Text"),
         Column(ThorHammerTeamOwnership, "br_thor_hammer_team_ownership Integer"),
         Column(Team1Metascore, "br_team_1_metascore Integer"), Column(Team2Metascore, "br_team_2_metascore Integer"),
         Column(Views, "br_views Integer"), Column(CmdVersion, "br_cmd_version Integer"),
         Column(BalanceVersion, "br_balance_version Integer"), Column(ReplayVersion, "br_replay_version Integer"),
         Column(AccountExtra, "br_account_extra Jsonb"), Column(BattleMode, "br_battle_mode Text"))
WIRE_JSON(BattleResultDesc)

DESCRIBE(PlayerBattleResultDesc, Table("player_data.battle_player_results", "Insert, SelectAllByKey, MultipleInsert"),
         Column(BattleResultID, "bpr_battle_result_id Integer key"), Column(TeamID, "bpr_team_id Integer"),
         Column(AccountID, "bpr_account_id Integer"), Column(AccountName, "bpr_account_name Text"),
         Column(AccountLevel, "bpr_account_level Integer"), Column(AccountTrophies, "bpr_account_trophies Integer"),
         Column(Survived, "bpr_survived Boolean"), Column(DrakkarSurvived, "bpr_drakkar_survived Boolean"),
         Column(ReceivedValor, "bpr_received_valor Integer"), Column(ReceivedGold, "bpr_received_gold Integer"),
         Column(ReceivedSilver, "bpr_received_silver Integer"),
         Column(ReceivedTrophies, "bpr_received_trophies Integer"),
         Column(ReceivedMaterials, "bpr_received_materials Integer"),
         Column(ReceivedRunes, "bpr_received_runes Integer"),
         Column(ReceivedMaterialsSack, "bpr_received_materials_sack Integer"),
         Column(ReceivedRunesSack, "bpr_received_runes_sack Integer"))
WIRE_JSON(PlayerBattleResultDesc)

DESCRIBE(ShortBattleInfoDesc, Team1Score, Team2Score, Team1KillsCount, Team2KillsCount, Team1DrakkarBurnedCount,
         Team2DrakkarBurnedCount)

DESCRIBE(BattleRewardDesc, Silver, PremiumBonusSilver, Gold, Trophies, Materials, Runes, Valor, BattlePoints, Medals,
         IsPremiumApplied)
WIRE_JSON(BattleRewardDesc)

DESCRIBE_WIRE(BattleRewardBalanceDesc, MinSilver, MaxSilver, MinGold, MaxGold, MinTrophies, MaxTrophies, MinValor,
              MaxValor, Materials, Runes)

DESCRIBE(LeagueRewardDesc, LeagueNumber, Silver, ExtraSilver, Materials, Runes)

DESCRIBE(RaidRewardDesc, Played, IsWon, PlayerCharacterCount, EnemyCharactersCount, CharactersLeft, CharactersValor,
         BurntValor, BattleReward)

DESCRIBE(BattleStatisticsDesc, KillsByOneCharacters, KillsPerMinute, BuildingsByOneCharacters, BuildingsPerMinute,
         Kills, DrakkarsBurnt, Deaths, DamageDealt, DamageReceived, UsedCharacters,
         KillsCharactersWithTorchByCharacters, KillsPlayersByCharacters, KillsLancelotsByCharacters,
         DrakarsBurnByCharacters, GrailCollectedByCharacters)

DESCRIBE(PlayerBattleRewardDesc, When, IsWon, BattleEndReason, ArenaType, ShortBattleInfoDesc, BattleStatistics,
         BattleReward, LeagueReward, RaidReward, BattleMode, CharactersValor, BurntValor)

DESCRIBE(TabScoreValues, PlayerKillOtherPlayer, PlayerAssistKillOtherPlayer, LancelotKill, LancelotAssistKill,
         NeutralPersonKill, NeutralPersonAssistKill, Gore, FindingKey, GateOpening, TorchFiring, FireplaceFiring,
         FindingGrail, DrakarDestruction, RobBuilding, HitValidTime, DrakkarProtectionMultiplier,
         KillPlayerWithThorHammerMultiplier)

}
