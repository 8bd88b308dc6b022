/*
 * Maps the balance of villages to database tables or, for records without a table of their own, to
 * plain lists of fields. Two records also have logic here. Reduce does the arithmetic behind the
 * time and material savings of a VIP status, and SetEffectType keeps the effect of a figurehead in
 * step with its type.
 */
#include "game/data/balance/VillageBalance.h"

#include "base/DescribeWire.h"
#include "base/Rounding.h"

namespace ZR_Core {

DESCRIBE(VIPStatusDesc, Table("game_settings.vip_status", "DeleteAll, Insert, SelectAll, MultipleInsert"),
         Column(VIPStatus, "vs_vip_status Text key"), Column(VIPPointsCount, "vs_vip_points_count Integer"),
         Column(PremiumModifier, "vs_premium_modifier Real"),
         Column(BuildingUpgradeModifier, "vs_building_upgrade_modifier Real"),
         Column(SmithyCraftTimeModifier, "vs_smithy_craft_time_modifier Real"),
         Column(SmithyCraftMaterialsModifier, "vs_smithy_craft_materials_modifier Real"),
         Column(RethrowDecesCount, "vs_rethrow_dices_count Integer"),
         Column(VIPPointsMaxCount, "vs_vip_points_max_count Integer"),
         Column(InfiniteDailyTasksChanges, "vs_infinite_daily_task_changes Boolean"),
         Column(GlyphMultiplier, "GlyphMultiplier Integer"))

int32_t VIPStatusDesc::Reduce(float modifier, int32_t amount) const {
    // This returns before the modifier is used, so a nonzero modifier in the row for Karl has no
    // effect.
    if (VIPStatus == ZR_Core::VIPStatus::Karl) return amount; // the lowest title saves nothing
    // The saving is cut toward zero, so a fraction counts against the player: with a modifier of
    // 0.25 and an amount of 10, the saving of 2.5 becomes 2 and the result is 8. Amounts above
    // 16777216 may not fit a float exactly.
    return amount - base::TowardZero(modifier * static_cast<float>(amount));
}

// The resource type is sent in one byte, so its values have to stay below 256.
DESCRIBE_WIRE(VIPRingDesc, As<uint16_t>(RingType), Cost, As<uint8_t>(CostResourceType)) // event rings exceed 255

DESCRIBE(VIPRingBalanceDesc, Table("game_settings.vip_rings", "DeleteAll, Insert, SelectAll, MultipleInsert"),
         Column(VIPStatus, "vr_vip_status Text key"), Column(VIPRings, "vr_vip_rings Jsonb"))

DESCRIBE(BuildingUpgradeDesc, Table("game_settings.building_upgrades", "DeleteAll, Insert, SelectAll"),
         Column(BuildingType, "bu_type Integer key"), Column(Level, "bu_level Integer"),
         Column(Cost, "bu_cost Integer"), Column(CostResourceType, "bu_cost_resource_type Integer"),
         Column(UpgradeTime, "bu_upgrade_time Integer"))

DESCRIBE(BuildingAccessDesc, Table("game_settings.building_access", "DeleteAll, Insert, SelectAll"),
         Column(BuildingType, "ba_type Integer key"), Column(TutorialPackageID, "ba_tut_package_id Integer"),
         Column(TutorialScreenID, "ba_tut_screen_id Integer"))

DESCRIBE(DrakkarBalanceDesc, Table("game_settings.drakkars", "DeleteAll, Insert, SelectAll"),
         Column(Level, "d_level Integer key"), Column(Durability, "d_durability Integer"),
         Column(MaxCharacterLevel, "d_max_character_level Integer"), Column(Cost, "d_cost Integer"),
         Column(CostResourceType, "d_cost_resource_type Integer"))

void DrakkarHeadBalanceDesc::SetEffectType(CharacterEffectType type) {
    // The old effect and its settings are dropped here. The type is stored only after the new
    // effect exists, so if the creation throws, both members still match.
    Effect = CreateEffectBalanceDesc(type);
    m_effectType = type;
}

// EffectType stands before Effect because setting the type replaces the effect. If the effect were
// filled first, setting the type afterwards would discard its values.
DESCRIBE(DrakkarHeadBalanceDesc, Table("game_settings.drakkar_heads", "DeleteAll, Insert, SelectAll"),
         Column(Type, "dh_type Integer key"), Column(MinDrakkarLevel, "dh_min_drakkar_level Integer"),
         Column(Cost, "dh_cost Integer"), Column(CostResourceType, "dh_cost_resource_type Integer"),
         Column(PROPERTY(EffectType), "dh_effect_type Integer"), Column(Effect, "dh_effect Jsonb"))

DESCRIBE(RankDesc, Table("game_settings.ranks", "DeleteAll, Insert, SelectAll"), Column(ID, "r_id Integer key"),
         Column(MinLevel, "r_min_level Integer"), Column(MaxLevel, "r_max_level Integer"))

DESCRIBE(TimeCostDesc, Table("game_settings.time_costs", "DeleteAll, Insert, SelectAll"),
         Column(TimeType, "tc_time_cost_type Integer"), Column(EndTime, "tc_end_time Integer"),
         Column(Cost, "tc_cost Integer"))

DESCRIBE(DiscreteConversionDesc, Target, Source)
DESCRIBE(ResourceConversionRateDesc, ResourceConversionPair, PiecewiseLinearDesc, DiscreteConversionDesc)
DESCRIBE(IncrementalChance, Chance, MaxChance)

DESCRIBE(DailyRewardBalanceDesc, Type, Desc)
DESCRIBE(DailyRewardsBalanceDesc, Rewards)
DESCRIBE(DailyTaskQualityDesc, VillageLevel, QualityTypes)
DESCRIBE(SmileyBalanceDesc, PremiumCost, BuyableSmileys)

}
