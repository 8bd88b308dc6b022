/*
 * Registers the members of the battle rule records, and for two of them also the database table.
 * There each column entry ties a member to a column name and an SQL type, and marks the key. The
 * arena type is the key of the battle settings, so a row holds the rules of one arena, while raids
 * are keyed by their ID.
 */
#include "game/data/balance/BattleBalance.h"

#include "base/Describe.h"
#include "core/serialization/JsonSerializer.h"

namespace ZR_Core {

// Has no table of its own: the battle settings keep it as a whole in a single Jsonb column, as
// they do with the score values. Column names are separate strings that must match the table
// exactly, including "disconect", and can't be derived from the members: SpawnAutomatically
// belongs to bsp_spawning_automatically. WinCondition is a set of flags in one integer, so
// AllPlayersDead with ByScoreWhenTimeIsUp is 1 + 4 = 5.
DESCRIBE(InteractDistances, CharacterCharacter, CharacterFireplace, CharacterKey, CharacterKeygate,
         CharacterTargetPoint, CharacterBreakable, CharacterDrakar, CharacterGraal)

DESCRIBE(BattleSettingsDesc, Table("game_settings.battle_settings", "DeleteAll, Insert, SelectAll"),
         Column(ArenaType, "bsp_arena_type Text key"), Column(WinCondition, "bsp_win_condition Integer"),
         Column(BattleTime, "bsp_battle_time Real"), Column(RespawnTime, "bsp_respawn_time Real"),
         Column(RespawnTimeWithoutDrakar, "bsp_respawn_time_without_drakar Real"),
         Column(ChangeSoulTime, "bsp_change_soul_time Real"),
         Column(TeamWaitRebirthTime, "bsp_team_wait_rebirth_time Real"),
         Column(TimeToStartBattle, "bsp_time_to_start_battle Integer"),
         Column(DelayAfterBattleEnd, "bsp_delay_after_battle_end Integer"),
         Column(LevelRequired, "bsp_level_required Integer"),
         Column(MaxCharactersPerPlayer, "bsp_max_characters_per_player Integer"),
         Column(SpawningAllowed, "bsp_spawning_allowed Boolean"),
         Column(SpawnAutomatically, "bsp_spawning_automatically Boolean"),
         Column(LootDropsDisabled, "bsp_loot_drops_disabled Boolean"),
         Column(GlyphUsageDisabled, "bsp_glyph_usage_disabled Boolean"),
         Column(MaxPlayersPerTeam, "bsp_max_players_per_team Integer"),
         Column(DetectDistance, "bsp_detect_distance Real"),
         Column(RobBuildingDistance, "bsp_rob_building_distance Real"),
         Column(RobbingDistance, "bsp_robbing_distance Real"),
         Column(InteractDistances, "bsp_interact_distances Jsonb"),
         Column(ActionScoreValues, "bsp_action_score_values Jsonb"),
         Column(DropKeyAfterDisconectTime, "bsp_drop_key_after_disconect_time Real"),
         Column(DelayTimerToDisappearingDeadCharacter, "bsp_delay_timer_to_disappearing_dead_character Real"),
         Column(RobbingTime, "bsp_robbing_time Real"), Column(EnemyCount, "bsp_enemy_count Integer"),
         Column(RotateDistance, "bsp_rotate_distance Real"), Column(FlyTime, "bsp_fly_time Real"),
         Column(MapActionTime, "bsp_map_action_time Real"),
         Column(MapActionCooldownTime, "bsp_map_action_cooldown_time Real"),
         Column(MapActionCount, "bsp_map_action_count Integer"), Column(FlyTorchHeight, "bsp_fly_torch_height Real"),
         Column(GrailMinGoldCount, "bsp_grail_min_gold_count Integer"),
         Column(GrailMaxGoldCount, "bsp_grail_max_gold_count Integer"),
         Column(GrailConvertCourseGoldToSilver, "bsp_grail_convert_course_gold_to_silver Integer"),
         Column(DrakarDetectDistance, "bsp_drakar_detect_distance Integer"),
         Column(VictoryPoints, "bsp_victory_points Integer"), Column(DefeatPoints, "bsp_defeat_points Integer"))

std::string BattleSettingsDesc::ToString() const { return JsonSerializer::ToJson(*this); }

// The records without a Table entry get no columns. WeightLeagueRewardDesc still ends up in the
// database, as the element of the list in r_rewards_weight. The raid type is stored as a number,
// from 1 for Hard to 3 for Low, so reordering the enumerators would change the meaning of existing
// rows.
DESCRIBE(WeeklyBattleModsSettingsDesc, WeeklyMaps, Rewards)
DESCRIBE(ReplaysBalanceDesc, MaxReplays, ReplayRegionChatTimeout, ReplayRegionChatTimeoutErrorThreshold)

DESCRIBE(WeightLeagueRewardDesc, LeagueNumber, Reward)

DESCRIBE(RaidBalanceDesc, Table("game_settings.raids", "DeleteAll, Insert, SelectAll"), Column(ID, "r_id Integer key"),
         Column(RaidType, "r_type Integer"), Column(MinCharacterCount, "r_min_character_count Integer"),
         Column(MaxCharacterCount, "r_max_character_count Integer"),
         Column(TopCountForLevel, "r_top_count_for_level Integer"), Column(DiceMinValue, "r_dice_min_value Integer"),
         Column(ExperiencePercentWin, "r_experience_percent_win Real"),
         Column(ExperiencePercentLose, "r_experience_percent_lose Real"),
         Column(RewardsWeight, "r_rewards_weight Jsonb"))

}
