/*
 * Lists the members of the loot records, mostly as table columns, and turns a random number into a
 * type of robbery. For the latter, the four chances of a RobberyTypeChanceBalanceDesc act as
 * weights laid end to end from 0. GetMaxChanceValue gives the last number they cover, and
 * GetRobberyType finds the weight that a number falls into.
 */
#include "game/data/balance/Loot.h"

#include "base/Describe.h"
#include "base/Errors.h"

namespace ZR_Core {

DESCRIBE(LootMinMaxCurrency, Silver, Gold)
DESCRIBE(LootMinMaxCount, Silver, Gold, Runes, Materials)

DESCRIBE(LevelGoodsDesc, Table("game_settings.level_goods", "DeleteAll, Insert, SelectAll"),
         Column(ArenaType, "lg_arena_type Text key"), Column(BattleLevel, "lg_battle_level Integer"),
         Column(EmptyBuildingsCount, "lg_empty_buildings_count Jsonb"),
         Column(LootInBuildingsCount, "LootInBuildingsCount Jsonb"),
         Column(LootInLootObjectsCount, "LootInLootObjectsCount Jsonb"),
         Column(BuildingsWithGuardsCount, "lg_buildings_with_guards_count Jsonb"),
         Column(GuardsInBuildingsCount, "lg_guards_in_buildings_count Jsonb"),
         Column(SilverInNpcsCount, "lg_silver_in_npc_count Jsonb"),
         Column(NPCsWithSilverPercent, "lg_npc_with_silver Integer"),
         Column(NPCSilverRandomizationTolerance, "lg_npc_silver_randomization_tolerance Integer"),
         Column(PlayerDropLootProbability, "lg_player_drop_loot_probability Integer"),
         Column(PlayerDroppedSilverPercent, "lg_player_dropped_silver_percent Integer"),
         Column(PlayerMaxDroppedSilverCount, "lg_player_max_dropped_silver_count Integer"),
         Column(LancelotDropLootProbability, "lg_lancelot_drop_loot_probability Integer"),
         Column(PlayerMinDroppedSilverCount, "lg_player_min_dropped_silver_count Integer"),
         Column(LancelotMinDroppedGoldCount, "lg_lancelot_min_dropped_gold_count Integer"),
         Column(LancelotMaxDroppedGoldCount, "lg_lancelot_max_dropped_gold_count Integer"),
         Column(LancelotConvertCourseGoldToSilver, "lg_lancelot_convert_course_gold_to_silver Integer"),
         Column(AllEmpty, "lg_all_empty Boolean"))

DESCRIBE(RobBuildingTypeDesc, Table("game_settings.rob_buildings", "DeleteAll, Insert, SelectAll"),
         Column(BuildingType, "rb_type Integer key"), Column(LootRandomizingWeights, "LootRandomizingWeights Jsonb"),
         Column(MinBuildingsWithEvents, "rb_min_buildings_with_events Integer"),
         Column(MaxBuildingsWithEvents, "rb_max_buildings_with_events Integer"),
         Column(LancelotChance, "rb_lancelot_chance Integer"),
         Column(GuardsRandomizingWeights, "rb_guards_randomizing_weights Jsonb"),
         Column(MaxPossibleGuardsCount, "rb_max_possible_guards_count Integer"))

DESCRIBE(RobberyTypeChanceBalanceDesc, Table("game_settings.robbery_type_chances", "DeleteAll, Insert, SelectAll"),
         Column(RobbingEventType, "rtc_result Integer key"), Column(QuietRobberyChance, "rtc_quiet_chance Integer"),
         Column(StandartRobberyChance, "rtc_standart_chance Integer"),
         Column(MassacreRobberyChance, "rtc_massacre_chance Integer"),
         Column(ViolationRobberyChance, "rtc_violation_chance Integer"))

int32_t RobberyTypeChanceBalanceDesc::GetMaxChanceValue() const {
    // The chances are weights and needn't add up to 100. Numbers start at 0, hence the
    // subtraction: weights of 50, 30, 15 and 5 cover 0 to 99. If all the weights are 0, the result
    // is -1 and GetRobberyType accepts no number.
    return QuietRobberyChance + StandartRobberyChance + MassacreRobberyChance + ViolationRobberyChance - 1;
}

// Walks through the weights and subtracts each one that the number lies beyond, so that the
// remainder is always relative to the start of the next weight.
RobberyType RobberyTypeChanceBalanceDesc::GetRobberyType(int32_t chance) const {
    // Built before the loop because both exceptions use it.
    const std::string range = "Must be from 0 to " + std::to_string(GetMaxChanceValue());
    // Without this check, a negative number would pass the first comparison below and count as
    // Quiet.
    if (chance < 0) throw base::FormatException("Chance lower then 0! " + range);
    // The order decides which numbers belong to which type. With weights of 50, 30, 15 and 5,
    // Quiet gets 0 to 49, Standart 50 to 79, Massacre 80 to 94 and Violation 95 to 99.
    const std::pair<RobberyType, int32_t> weights[] = {{RobberyType::Quiet, QuietRobberyChance},
                                                       {RobberyType::Standart, StandartRobberyChance},
                                                       {RobberyType::Massacre, MassacreRobberyChance},
                                                       {RobberyType::Violation, ViolationRobberyChance}};
    for (const auto& [type, weight] : weights) {
        // The comparison is strict, so a type with a weight of 0 is never chosen. With the weights
        // above, 85 becomes 35 after Quiet and 5 after Standart, and 5 < 15 gives Massacre.
        if (chance < weight) return type;
        chance -= weight;
    }
    // Reached when the number is at least the sum of the weights, such as 100 for the weights
    // above.
    throw base::FormatException("Chance greater then max value! " + range);
}

DESCRIBE(LootObjectTypesDesc, Table("game_settings.loot_objects", "DeleteAll, Insert, SelectAll"),
         Column(LootType, "LootType Integer key"), Column(LootRandomizingWeights, "LootRandomizingWeights Jsonb"))

DESCRIBE(BattleLootCoefficientsDesc, Materials, Runes, Silver, Gold)

}
