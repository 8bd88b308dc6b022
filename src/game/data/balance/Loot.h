#pragma once

#include "base/Record.h"
#include "core/collections/BXDictionary.h"
#include "core/utils/IBalanceDesc.h"
#include "game/data/balance/Ranges.h"
#include "game/data/kinds/CharacterKinds.h"
#include "game/data/kinds/Metagame.h"

// The contents of the houses in an arena, their guards, and loot that is dropped. Lancelots are the knights among the
// NPCs. Percentages are integers from 0 to 100.

namespace ZR_Core {

ENUM(RobBuildingType, int32_t, Poor, Common, Rich, TrollheimPoor, TrollheimCommon, TrollheimRich)
ENUM(LootType, int32_t, Poor, Common, Rich)
ENUM(RobbingEventType, int32_t, Loot, Guard, Lancelot, Empty)
ENUM(RobberyType, int32_t, Quiet, Standart, Massacre, Violation)

struct LootMinMaxCurrency {
    MinMaxCount Silver;
    MinMaxCount Gold;
    RECORD(LootMinMaxCurrency)
};

struct LootMinMaxCount {
    MinMaxCount Silver;
    MinMaxCount Gold;
    BXDictionary<RuneType, MinMaxCount> Runes;
    BXDictionary<MaterialQuality, MinMaxCount> Materials;
    RECORD(LootMinMaxCount)
};

/// All goods of one battle in an arena. The battle level is the highest league number among the players: 1 is the best
/// league, and 0 is for newcomers.
struct LevelGoodsDesc : BX::Core::IBalanceDesc {
    static constexpr const char* FileBaseName = "level_goods";
    ::ArenaType ArenaType = FirstArena;
    int32_t BattleLevel = 0;
    MinMaxCount EmptyBuildingsCount;
    LootMinMaxCount LootInBuildingsCount;      // distributed among the buildings
    LootMinMaxCurrency LootInLootObjectsCount; // distributed among the bags in the arena
    BXDictionary<RobBuildingType, MinMaxCount> BuildingsWithGuardsCount;
    BXDictionary<CharacterViewType, MinMaxCount> GuardsInBuildingsCount;
    MinMaxCount SilverInNpcsCount; // distributed among some of the NPCs
    int32_t NPCsWithSilverPercent = 0;
    int32_t NPCSilverRandomizationTolerance = 0; // maximum deviation in percent
    int32_t PlayerDropLootProbability = 0;
    int32_t PlayerDroppedSilverPercent = 0; // share of what the player has collected
    int32_t PlayerMaxDroppedSilverCount = 0;
    int32_t LancelotDropLootProbability = 0;
    int32_t PlayerMinDroppedSilverCount = 0; // smaller amounts aren't dropped
    int32_t LancelotMinDroppedGoldCount = 0;
    int32_t LancelotMaxDroppedGoldCount = 0;
    int32_t LancelotConvertCourseGoldToSilver = 0; // silver dropped for each gold coin missing from the maximum
    bool AllEmpty = false;
    RECORD(LevelGoodsDesc)
};

/// A type of building. Its weights determine its share of the goods and guards.
struct RobBuildingTypeDesc : BX::Core::IBalanceDesc {
    static constexpr const char* FileBaseName = "rob_buildings";
    RobBuildingType BuildingType = RobBuildingType::Poor;
    LootMinMaxCount LootRandomizingWeights;
    int32_t MinBuildingsWithEvents = 0; // not used
    int32_t MaxBuildingsWithEvents = 0; // not used
    int32_t LancelotChance = 0;         // weight
    BXDictionary<CharacterViewType, int32_t> GuardsRandomizingWeights;
    int32_t MaxPossibleGuardsCount = 0;
    RECORD(RobBuildingTypeDesc)
};

/// The weights of the types of robbery, depending on what is in the building.
struct RobberyTypeChanceBalanceDesc : BX::Core::IBalanceDesc {
    static constexpr const char* FileBaseName = "robbery_type_chances";
    ZR_Core::RobbingEventType RobbingEventType = ZR_Core::RobbingEventType::Loot;
    int32_t QuietRobberyChance = 0;
    int32_t StandartRobberyChance = 0;
    int32_t MassacreRobberyChance = 0;
    int32_t ViolationRobberyChance = 0;
    RECORD(RobberyTypeChanceBalanceDesc)

    static int32_t GetMinChanceValue() { return 0; }
    int32_t GetMaxChanceValue() const;
    /// The type for a random number from GetMinChanceValue to GetMaxChanceValue. Throws FormatException for any other
    /// number.
    RobberyType GetRobberyType(int32_t chance) const;
};

/// A type of bag in the arena. Its weights determine its share of the silver and gold.
struct LootObjectTypesDesc : BX::Core::IBalanceDesc {
    static constexpr const char* FileBaseName = "loot_objects";
    ZR_Core::LootType LootType = ZR_Core::LootType::Poor;
    LootMinMaxCurrency LootRandomizingWeights;
    RECORD(LootObjectTypesDesc)
};

/// Loot factors by the number of bots in a battle.
struct BattleLootCoefficientsDesc {
    BXDictionary<int32_t, float> Materials;
    BXDictionary<int32_t, float> Runes;
    BXDictionary<int32_t, float> Silver;
    BXDictionary<int32_t, float> Gold;
    RECORD(BattleLootCoefficientsDesc)
};

}
