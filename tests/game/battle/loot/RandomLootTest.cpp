#include "game/battle/loot/RandomLoot.h"

#include <gtest/gtest.h>

namespace ZR_Core::Utils {
namespace {

TEST(RandomLoot, IsDistributedCompletely) {
    ILootContainer house, hut, ruin;
    const RandomLootUtils::Weights weights{{&house, 3}, {&hut, 1}, {&ruin, 0}};
    struct {
        int32_t Total, Silver; // silver is rounded to a multiple of 5
    } const totals[] = {{0, 0}, {2, 0}, {3, 5}, {12, 10}, {13, 15}, {1001, 1000}};
    for (const auto& [total, silver] : totals) {
        RandomLootUtils::RandomizeSilver(weights, total);
        EXPECT_EQ(house.SilverCount + hut.SilverCount, silver) << total;
        RandomLootUtils::RandomizeGold(weights, total);
        EXPECT_EQ(house.GoldCount + hut.GoldCount, total);
        EXPECT_EQ(ruin.SilverCount + ruin.GoldCount, 0);
    }
    RandomLootUtils::RandomizeMaterials(weights, 50, MaterialQuality::Ordinary);
    RandomLootUtils::RandomizeMaterials(weights, 7, MaterialQuality::Brilliant); // added to the existing materials
    EXPECT_EQ(SumOf(house.Materials) + SumOf(hut.Materials), 57);
    EXPECT_TRUE(ruin.Materials.empty());
    RandomLootUtils::RandomizeRunes(weights, 9, RuneType::Special);
    EXPECT_EQ(SumOf(house.Runes) + SumOf(hut.Runes), 9);
    EXPECT_EQ(ruin.Runes.Count(), 1); // an empty stack

    // "From 5 to 5" is always 5. The products 12.5 and 17.5 are rounded to the even number.
    EXPECT_EQ(RandomLootUtils::GetTotalCount({5, 5}, 2.5f), 12);
    EXPECT_EQ(RandomLootUtils::GetTotalCount({5, 5}, 3.5f), 18);
}

}
}
