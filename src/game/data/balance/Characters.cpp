/*
 * Maps characters, abilities, levels, prices and promotions to their database tables, and keeps an
 * ability's type and its effect settings consistent. The setters get the effect from
 * CreateEffectBalanceDesc, which picks the class by type, so the fields of an effect make sense
 * only together with the type. Descriptions without a Table have no rows of their own. The tables
 * list operations on their whole content and inserts; TrialCharactersShareDesc also has some for
 * single rows.
 */
#include "game/data/balance/Characters.h"

#include "base/Describe.h"
#include "base/Errors.h"

namespace ZR_Core {

void AbilityDesc::SetAbilityType(CharacterEffectType type) {
    // Keeps the effect when the type stays the same; otherwise its loaded or edited values would
    // be lost to defaults.
    if (type == m_abilityType) return;
    // Runs before m_abilityType changes, because it throws for an unknown type; the ability then
    // keeps its old effect and type.
    Effect = CreateEffectBalanceDesc(type);
    m_abilityType = type;
}

// SetAbilityType replaces Effect when the type differs, so an Effect filled in before its type
// would be lost.
DESCRIBE(AbilityDesc, Table("game_settings.abilities", "DeleteAll, Insert, SelectAll"),
         Column(PROPERTY(AbilityType), "a_id Integer key"), Column(Level, "a_level Integer"),
         Column(Cooldown, "a_cooldown Real"), Column(Effect, "a_effect Jsonb"))

void PassiveAbilityDesc::SetType(CharacterEffectType type) {
    // m_type starts as NoEffect, so setting NoEffect on a new object returns here, and EffectDesc
    // stays null until OnDeserialization.
    if (type == m_type) return;
    EffectDesc = CreateEffectBalanceDesc(type);
    m_type = type;
}

// Fills the gap that SetType leaves: after input without an effect, EffectDesc can still be null.
// Creating it from m_type gives later readers an object of the matching class, while an effect
// that was read is kept. AbilityDesc gets its first effect in the constructor instead.
void PassiveAbilityDesc::OnDeserialization() {
    if (!EffectDesc) EffectDesc = CreateEffectBalanceDesc(m_type);
}

// Part of a character's Passives, which are stored as one Jsonb column, so it needs no table or
// key.
DESCRIBE(PassiveAbilityDesc, PROPERTY(Type), EffectDesc)

DESCRIBE(CharacterBalanceDesc, Table("game_settings.characters", "DeleteAll, Insert, SelectAll"),
         Column(CharacterType, "c_type Integer key"), Column(Ability1, "c_ability_1 Integer"),
         Column(Ability2, "c_ability_2 Integer"), Column(Fatality, "c_fatality Integer"),
         Column(Passives, "c_passives Jsonb"), Column(WeaponsCount, "c_weapons_count Integer"),
         Column(RightWeaponType, "c_right_weapon_type Integer"), Column(LeftWeaponType, "c_left_weapon_type Integer"),
         Column(CharacterHuman, "c_character_human Text"),
         Column(HealthIncrementStep, "c_health_increment_step Integer"),
         Column(DamageIncrementStep, "c_damage_increment_step Integer"), Column(BaseHealth, "c_base_health Integer"),
         Column(BaseDamage, "c_base_damage Integer"), Column(OfferType, "c_offer_type Integer"))

WeaponType CharacterBalanceDesc::WeaponIn(CharacterSlotType slot) const {
    // A new slot for weapons needs a case here, or asking for its weapon ends in the exception.
    switch (slot) {
    case CharacterSlotType::RightWeapon: return RightWeaponType;
    case CharacterSlotType::LeftWeapon: return LeftWeaponType;
    default: throw base::KeyNotFoundException(base::EnumText(slot));
    }
}

DESCRIBE(BalanceCharacterDesc, Type, Valor)

DESCRIBE(CharacterLevelDesc, Table("game_settings.character_levels", "DeleteAll, Insert, SelectAll"),
         Column(Level, "cl_level Integer key"), Column(NeededValor, "cl_valor Integer"))

DESCRIBE(CharacterExtraValorDesc, ExtraValorStartDate, ExtraValorEndDate, ExtraValorCoefficient)

DESCRIBE(CharacterNameDesc, Table("game_settings.character_names", "DeleteAll, Insert, SelectAll"),
         Column(Name, "cn_name Text key"))

DESCRIBE(CharacterEpisodeBalanceDesc, Table("game_settings.character_episodes", "DeleteAll, Insert, SelectAll"),
         Column(EpisodeID, "ce_episode Integer key"), Column(CharacterType, "ce_character_type Integer"))

DESCRIBE(LevelCostElement, Level, Cost)
DESCRIBE(PremiumCharacterCostDesc, CostByLevel)

DESCRIBE(CharactersDiscountDesc, Table("game_settings.characters_discounts", "DeleteAll, Insert, SelectAll"),
         Column(ID, "cd_id Integer key"), Column(StartDate, "cd_start_date Timestamp"),
         Column(EndDate, "cd_end_date Timestamp"), InJson(RepeatDays), Column(Characters, "cd_characters Jsonb"))

DESCRIBE(TavernCharacterLevelCostBalanceDesc,
         Table("game_settings.tavern_character_level_cost", "DeleteAll, Insert, SelectAll"),
         Column(Level, "tclc_id Integer key"), Column(ResourceCostType, "tclc_resource_cost_type Integer"),
         Column(Cost, "tclc_cost Integer"))

DESCRIBE(GreatHallCharacterGenerationBalanceDesc,
         Table("game_settings.great_hall_character_settings", "DeleteAll, Insert, SelectAll"),
         Column(GreatHallLevel, "ghcs_great_hall_level Integer key"), Column(MinItemRank, "ghcs_min_item_rank Integer"),
         Column(MaxItemRank, "ghcs_max_item_rank Integer"),
         Column(MaterialQualityWeights, "ghcs_material_quality_weights Integer"))

DESCRIBE(StartCharactersBalanceDesc, Table("game_settings.start_characters", "DeleteAll, Insert, SelectAll"),
         Column(CharacterType, "sc_type Integer key"), Column(Count, "sc_count Integer"))

DESCRIBE(TrialCharacterSettingsDesc, PremiumCharacterType, PremiumCharacterMaxLevel, EquipmentMaterialQuality,
         EquipmentAvailableGlyphEffects)

DESCRIBE(TrialCharactersShareDesc,
         Table("game_settings.trial_characters_shares", "DeleteAll, DeleteByKey, Insert, SelectAll, UpdateSingleByKey"),
         Column(ID, "tcs_id Integer key"), Column(StartDate, "tcs_start_date Timestamp"),
         Column(EndDate, "tcs_end_date Timestamp"), InJson(RepeatDays),
         Column(PremiumCharactersSettings, "tcs_characters_settings Jsonb"))

}
