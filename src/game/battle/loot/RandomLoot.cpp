/*
 * Splits random totals of loot among containers. For each kind of loot, RandomizeLoot draws a
 * weight for every container from that container's own range, draws and scales a total, and shares
 * the total out by those weights. GenerateLoot starts this for a battle: it looks up the goods for
 * the arena and level, gets coefficients for the number of bots, and hands them to the controllers
 * for houses and NPCs.
 */
#include "game/battle/loot/RandomLoot.h"

#include "base/Rounding.h"
#include "core/utils/RandomUtils.h"
#include "game/balance/BalanceManager.h"
#include "game/battle/IMainManager.h"
#include "game/battle/loot/LootController.h"
#include "game/battle/robbing/RobBuildingController.h"
#include "game/battle/session/BattleSessionBase.h"
#include "game/data/util/ZRRandomUtils.h"

namespace ZR_Core::Utils {

using BX::Core::RandomUtils;

namespace {

constexpr int32_t SilverStep = 5;

// `rangeOf` selects which range of a container counts. Weights are random numbers themselves, so
// two containers with equal ranges can still get different weights. The range pointers are
// dereferenced and must not be null.
template <class RangeOf>
RandomLootUtils::Weights DrawWeights(const RandomLootUtils::Ranges& containers, RangeOf rangeOf) {
    RandomLootUtils::Weights weights;
    for (const auto& [container, ranges] : containers) weights.Add(container, ZRRandomUtils::Draw(rangeOf(*ranges)));
    return weights;
}

// `give` receives a share in units of `count`, so the caller decides what one unit is worth.
template <class Give> void Distribute(const RandomLootUtils::Weights& weights, int32_t count, Give give) {
    for (const auto& [container, share] : RandomUtils::GetRandomDistributionElementWeighted(weights, count))
        give(*container, share);
}

}

int32_t RandomLootUtils::GetTotalCount(MinMaxCount range, float multiplier) {
    // The multiplier is applied before rounding: a draw of 7 with a multiplier of 1.3 gives 9.1
    // and thus 9.
    return base::Rounded(static_cast<float>(ZRRandomUtils::Draw(range)) * multiplier);
}

RandomLootUtils::Weights RandomLootUtils::GetLootWithSilverWeights(const Ranges& containers) {
    return DrawWeights(containers, [](const LootMinMaxCount& ranges) { return ranges.Silver; });
}
RandomLootUtils::Weights RandomLootUtils::GetLootWithGoldWeights(const Ranges& containers) {
    return DrawWeights(containers, [](const LootMinMaxCount& ranges) { return ranges.Gold; });
}
RandomLootUtils::Weights RandomLootUtils::GetLootWithMaterialWeights(const Ranges& containers,
                                                                     MaterialQuality quality) {
    return DrawWeights(containers, [&](const LootMinMaxCount& ranges) { return ranges.Materials[quality]; });
}
RandomLootUtils::Weights RandomLootUtils::GetLootWithRunesWeights(const Ranges& containers, RuneType type) {
    return DrawWeights(containers, [&](const LootMinMaxCount& ranges) { return ranges.Runes[type]; });
}

void RandomLootUtils::RandomizeSilver(const Weights& weights, int32_t totalCount) {
    // Rounds the total to the nearest multiple of 5. 12 leaves a remainder of 2 and becomes 2
    // steps, or 10 silver; 13 leaves 3 and becomes 3 steps, or 15.
    const int32_t steps = totalCount / SilverStep + (totalCount % SilverStep > 2 ? 1 : 0);
    // The share is a number of steps, hence the multiplication. Silver is assigned, so it replaces
    // what the container held.
    Distribute(weights, steps,
               [](ILootContainer& container, int32_t share) { container.SilverCount = SilverStep * share; });
}

void RandomLootUtils::RandomizeGold(const Weights& weights, int32_t totalCount) {
    Distribute(weights, totalCount, [](ILootContainer& container, int32_t share) { container.GoldCount = share; });
}

void RandomLootUtils::RandomizeMaterials(const Weights& weights, int32_t totalCount, MaterialQuality quality) {
    Distribute(weights, totalCount, [&](ILootContainer& container, int32_t share) {
        container.Materials.AddRange(GetRandomizedMaterials(quality, share));
    });
}

void RandomLootUtils::RandomizeRunes(const Weights& weights, int32_t totalCount, RuneType type) {
    Distribute(weights, totalCount, [&](ILootContainer& container, int32_t share) {
        // Each share becomes a stack of its own and isn't merged with an existing stack of the
        // same type.
        container.Runes.Add({type, share, std::nullopt});
    });
}

BXList<MaterialDesc> RandomLootUtils::GetRandomizedMaterials(MaterialQuality quality, int32_t count) {
    constexpr std::array Types{MaterialType::Metal, MaterialType::Wood, MaterialType::Leather};
    // The counts are in the order of Types. If 5 is split into 3, 0 and 2, the result is 3 Metal
    // and 2 Leather, without an entry for Wood.
    const auto counts = RandomUtils::GetRandomDistribution(Types.size(), count);
    BXList<MaterialDesc> materials;
    for (size_t i = 0; i < Types.size(); i++)
        if (counts[i] > 0) materials.Add({Types[i], quality, counts[i]});
    return materials;
}

void RandomLootUtils::RandomizeLoot(const Ranges& containers, const LootMinMaxCount& total, float silverMultiplier,
                                    float goldMultiplier, float materialMultiplier, float runeMultiplier) {
    // Without containers there is nobody to receive a share, so nothing is drawn at all.
    if (containers.empty()) return;
    Weights weights = GetLootWithSilverWeights(containers);
    RandomizeSilver(weights, GetTotalCount(total.Silver, silverMultiplier));
    weights = GetLootWithGoldWeights(containers);
    RandomizeGold(weights, GetTotalCount(total.Gold, goldMultiplier));
    // Each quality gets fresh weights and its own total. A quality listed in `total` must
    // therefore also have a range in every container.
    for (const auto& [quality, range] : total.Materials) {
        weights = GetLootWithMaterialWeights(containers, quality);
        RandomizeMaterials(weights, GetTotalCount(range, materialMultiplier), quality);
    }
    for (const auto& [type, range] : total.Runes) {
        weights = GetLootWithRunesWeights(containers, type);
        RandomizeRunes(weights, GetTotalCount(range, runeMultiplier), type);
    }
}

}

namespace ZR_Core::Interactive {

void LootRandomizer::GenerateLoot(const BattleSessionBase& session) {
    const auto& balance = Managers::BalanceManager::Instance();
    // The balance must have goods for this arena and level, since the entry is dereferenced at
    // once.
    const LevelGoodsDesc& goods = *balance.LevelGoods[session.ArenaType()][session.BattleLevel];
    const int32_t bots = session.BotsCount;
    const float silver = balance.GetSilverLootCoefficient(bots);
    const float gold = balance.GetGoldLootCoefficient(bots);
    const float materials = balance.GetMaterialsLootCoefficient(bots);
    const float runes = balance.GetRunesLootCoefficient(bots);
    BattleController& battle = *GameProgram().BattleController();
    // Houses get the goods and the finished coefficients, while the NPC loot is given the arena,
    // level and number of bots instead.
    battle.RobBuildingController->RandomizeLootAndGameEvents(goods, silver, gold, materials, runes);
    battle.LootController->RandomizeNPCLoot(session.ArenaType(), session.BattleLevel, bots);
}

}
