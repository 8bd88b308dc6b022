#pragma once

#include "base/Record.h"
#include "core/collections/BXDictionary.h"
#include "core/utils/IBalanceDesc.h"
#include "game/data/balance/Ranges.h"
#include "game/data/kinds/CharacterKinds.h"
#include "game/data/kinds/Metagame.h"

// What lies in the houses of an arena, who guards it, and what is dropped. Percentages are whole: 0 to 100.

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

/// All goods of one battle in an arena. The level of a battle is the number of the players' league.
struct LevelGoodsDesc : BX::Core::IBalanceDesc {
    static constexpr const char* FileBaseName = "level_goods";
    ::ArenaType ArenaType = FirstArena;
    int32_t BattleLevel = 0;
    MinMaxCount EmptyBuildingsCount;
    LootMinMaxCount LootInBuildingsCount; // shared out among the buildings
    LootMinMaxCurrency LootInLootObjectsCount;
    BXDictionary<RobBuildingType, MinMaxCount> BuildingsWithGuardsCount;
    BXDictionary<CharacterViewType, MinMaxCount> GuardsInBuildingsCount;
    MinMaxCount SilverInNpcsCount; // shared out among some of them
    int32_t NPCsWithSilverPercent = 0;
    int32_t NPCSilverRandomizationTolerance = 0; // percentage up or down
    int32_t PlayerDropLootProbability = 0;
    int32_t PlayerDroppedSilverPercent = 0; // of what the character has collected
    int32_t PlayerMaxDroppedSilverCount = 0;
    int32_t LancelotDropLootProbability = 0;
    int32_t PlayerMinDroppedSilverCount = 0; // less isn't dropped
    int32_t LancelotMinDroppedGoldCount = 0;
    int32_t LancelotMaxDroppedGoldCount = 0;
    int32_t LancelotConvertCourseGoldToSilver = 0; // silver for each gold below the maximum
    bool AllEmpty = false;
    RECORD(LevelGoodsDesc)
};

/// A kind of building. Its weights decide its share of the goods and guards.
struct RobBuildingTypeDesc : BX::Core::IBalanceDesc {
    static constexpr const char* FileBaseName = "rob_buildings";
    RobBuildingType BuildingType = RobBuildingType::Poor;
    LootMinMaxCount LootRandomizingWeights;
    int32_t MinBuildingsWithEvents = 0;
    int32_t MaxBuildingsWithEvents = 0;
    int32_t LancelotChance = 0; // a weight
    BXDictionary<CharacterViewType, int32_t> GuardsRandomizingWeights;
    int32_t MaxPossibleGuardsCount = 0;
    RECORD(RobBuildingTypeDesc)
};

/// How a robbery goes, by weights.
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
    /// Throws FormatException for a chance outside these two.
    RobberyType GetRobberyType(int32_t chance) const;
};

struct LootObjectTypesDesc : BX::Core::IBalanceDesc {
    static constexpr const char* FileBaseName = "loot_objects";
    ZR_Core::LootType LootType = ZR_Core::LootType::Poor;
    LootMinMaxCurrency LootRandomizingWeights;
    RECORD(LootObjectTypesDesc)
};

/// Factors of a battle's loot, by the number of bots in it.
struct BattleLootCoefficientsDesc {
    BXDictionary<int32_t, float> Materials;
    BXDictionary<int32_t, float> Runes;
    BXDictionary<int32_t, float> Silver;
    BXDictionary<int32_t, float> Gold;
    RECORD(BattleLootCoefficientsDesc)
};

}
