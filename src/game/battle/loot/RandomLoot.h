#pragma once

#include "game/data/balance/Loot.h"
#include "game/data/records/Stacks.h"

namespace ZR_Core::Interfaces {

/// Anything that can hold loot: a bag, a record of a bag, or the contents of a house.
struct ILootContainer {
    int32_t SilverCount = 0;
    int32_t GoldCount = 0;
    BXList<MaterialDesc> Materials;
    BXList<RuneDesc> Runes;
};

}

namespace ZR_Core::Utils {

using Interfaces::ILootContainer;

/// Distributes the loot of a battle. The weights of each container are drawn from its own ranges.
struct RandomLootUtils {
    using Weights = BXDictionary<ILootContainer*, int32_t>;
    using Ranges = BXDictionary<ILootContainer*, const LootMinMaxCount*>;

    /// Returns a random number from the range, times `multiplier`.
    static int32_t GetTotalCount(MinMaxCount range, float multiplier);
    static Weights GetLootWithSilverWeights(const Ranges& containers);
    static Weights GetLootWithGoldWeights(const Ranges& containers);
    // Throw KeyNotFoundException for a container without a range for the quality or type.
    static Weights GetLootWithMaterialWeights(const Ranges& containers, MaterialQuality quality);
    static Weights GetLootWithRunesWeights(const Ranges& containers, RuneType type);

    /// Distributes the silver in steps of 5.
    static void RandomizeSilver(const Weights& weights, int32_t totalCount);
    static void RandomizeGold(const Weights& weights, int32_t totalCount);
    // These add to what a container already holds.
    static void RandomizeMaterials(const Weights& weights, int32_t totalCount, MaterialQuality quality);
    static void RandomizeRunes(const Weights& weights, int32_t totalCount, RuneType type);

    static BXList<MaterialDesc> GetRandomizedMaterials(MaterialQuality quality, int32_t count);
    static void RandomizeLoot(const Ranges& containers, const LootMinMaxCount& total, float silverMultiplier,
                              float goldMultiplier, float materialMultiplier, float runeMultiplier);
};

}

namespace ZR_Core::GameSession {
class BattleSessionBase;
}

namespace ZR_Core::Interactive {

struct LootRandomizer {
    /// Generates all the loot of the current battle.
    static void GenerateLoot(const GameSession::BattleSessionBase& session);
};

}
