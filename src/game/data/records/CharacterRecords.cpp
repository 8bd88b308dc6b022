/*
 * Describes how characters, their level-ups and characters for hire are stored and sent, and
 * formats a valor change as text. The table and the wire have separate field lists, so a new field
 * may have to be added to both. StoreCharacterInfo has one list, which serves as its JSON form on
 * the wire.
 */
#include "game/data/records/CharacterRecords.h"

#include "base/DescribeWire.h"
#include "base/Format.h"

namespace ZR_Core {

// The four previous dice values have no column and aren't sent, so they don't survive saving or
// sending. NameOverridden is stored but not sent. The trial ID is stored as an optional value but
// sent through TrialShareID as a plain number: a missing ID goes out as 0, and SetTrialShareID
// turns 0 back into a missing one, while 12 stays 12.
DESCRIBE(CharacterDesc, Table("player_data.characters", "MultipleUpsertByKey"), Column(DBID, "c_id Integer key"),
         Column(Valor, "c_valor Integer"), Column(Name, "c_name Text"), Column(Type, "c_type Integer"),
         Column(HealthIncrement, "c_health_increment_points Integer"),
         Column(DamageIncrement, "c_damage_increment_points Integer"),
         Column(Ability1Level, "c_ability_1_level Integer"), Column(Ability2Level, "c_ability_2_level Integer"),
         Column(CurrentHealthDiceValue, "c_health_cube Integer"), PreviousHealthDiceValue,
         Column(CurrentDamageDiceValue, "c_damage_cube Integer"), PreviousDamageDiceValue,
         Column(CurrentAbility1DiceValue, "c_ability_1_cube Integer"), PreviousAbility1DiceValue,
         Column(CurrentAbility2DiceValue, "c_ability_2_cube Integer"), PreviousAbility2DiceValue,
         Column(CanIncreaseParamsCount, "c_can_increase_params_count Integer"),
         Column(CurThrowDicesAttemptsCount, "c_cur_throw_dices_attemts_count Integer"),
         Column(UseCustomName, "c_use_custom_name Boolean"), Column(Metascore, "c_metascore Integer"),
         Column(TrialInitialValor, "c_trial_initial_valor Integer"),
         Column(InternalTrialSharedID, "c_trial_share_id Integer"), Column(OnDrakkar, "c_on_drakkar Boolean"),
         Column(NameOverridden, "c_name_overridden Boolean"))
WIRE(CharacterDesc, DBID, Valor, Name, Type, HealthIncrement, DamageIncrement, Ability1Level, Ability2Level,
     CurrentHealthDiceValue, CurrentDamageDiceValue, CurrentAbility1DiceValue, CurrentAbility2DiceValue,
     CanIncreaseParamsCount, CurThrowDicesAttemptsCount, UseCustomName, Metascore, PROPERTY(TrialShareID),
     TrialInitialValor, OnDrakkar)

DESCRIBE(CharacterLevelUpDesc, Table("player_data.character_lvlups", "MultipleInsert"),
         Column(CharacterID, "cl_character_id Integer key"), Column(Level, "cl_level Integer key"),
         Column(HealthDiceValue, "cl_healce_dice Integer"), Column(DamageDiceValue, "cl_damage_dice Integer"),
         Column(Ability1DiceValue, "cl_ability1_dice Integer"), Column(Ability2DiceValue, "cl_ability2_dice Integer"))
WIRE(CharacterLevelUpDesc, CharacterID, Level, HealthDiceValue, DamageDiceValue, Ability1DiceValue, Ability2DiceValue)

DESCRIBE_WIRE(CharacterInfoDesc, Character, DefaultEquipment, Equipment, EquipmentsItems, CharacterLevelUps)

DESCRIBE(StoreCharacterInfo, JsonObjectRequired, CharacterType, Name, ResourceType, Price, Level, OnDrakkar)
WIRE_JSON(StoreCharacterInfo)

DESCRIBE(CharacterValorChangeData, BaseValor, BonusValor)

std::string CharacterValorChangeData::ToString() const {
    // The labels are arguments as well, so even positions are names and odd ones are values. A
    // base of 30 and a bonus of 5 give "BaseValor: 30, BonusValor: 5, TotalValor: 35". The total
    // is calculated here and isn't a described field.
    return base::Format("{0}: {1}, {2}: {3}, {4}: {5}", "BaseValor", BaseValor, "BonusValor", BonusValor, "TotalValor",
                        TotalValor());
}

}
