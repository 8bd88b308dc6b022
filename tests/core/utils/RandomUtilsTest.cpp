/*
 * Checks the random helpers both for exact results and for fair odds. Fixed cases, such as equal
 * bounds, a single positive weight or bad arguments, are compared directly. The odds are tested by
 * drawing Draws times, counting the hits and passing the count to ExpectShare with the expected
 * chance. The draws aren't seeded here, so the checks allow for spread instead of expecting fixed
 * sequences.
 */
#include "core/utils/RandomUtils.h"

#include "base/Errors.h"
#include "base/SecureRandom.h"
#include "core/collections/BXDictionary.h"

#include <gtest/gtest.h>

namespace BX::Core {
namespace {

using Weights = BXDictionary<std::string, int32_t>;

// Enough draws to make the tolerance narrow: for a chance of 1/3 the expected count is about 6667
// and six deviations are 400.
constexpr int Draws = 20000;
/// Allows six standard deviations, so that a correct generator fails only once in millions of runs.
void ExpectShare(int count, double chance) {
    EXPECT_NEAR(count, Draws * chance, 6 * std::sqrt(Draws * chance * (1 - chance)));
}

TEST(RandomUtils, StaysWithinBounds) {
    EXPECT_EQ(RandomUtils::GetRandomNumber(5, 5), 5);
    // The four integers from -1 to 2 must give only three different results, so one bound is left
    // out, although equal bounds are accepted above.
    std::map<int, int> seen;
    for (int i = 0; i < Draws; ++i) ++seen[RandomUtils::GetRandomNumber(-1, 2)];
    EXPECT_EQ(seen.size(), 3u);
    for (const auto& [number, count] : seen) ExpectShare(count, 1.0 / 3);
    for (int i = 0; i < 100; ++i) {
        // The float literals choose the overload for floats, for which both bounds are accepted as
        // results.
        const float number = RandomUtils::GetRandomNumber(2.0f, 3.0f);
        EXPECT_TRUE(number >= 2 && number <= 3);
    }
    EXPECT_EQ(RandomUtils::GetRandomElement(std::vector{7}), 7);
    EXPECT_THROW(RandomUtils::GetRandomNumber(1, 0), base::ArgumentOutOfRangeException);
    EXPECT_THROW(RandomUtils::GetRandomElement(std::vector<int>()), base::ArgumentException);
}

TEST(RandomUtils, DrawsKeysByWeight) {
    // Weights of zero or less never win, and without a positive weight the result is an empty key
    // instead of an exception.
    EXPECT_EQ(RandomUtils::GetRandomElementWeighted(Weights{{"a", 0}, {"b", -3}}), "");
    EXPECT_EQ(RandomUtils::GetRandomElementWeighted(Weights{{"a", 0}, {"b", 2}, {"c", -1}}), "b");
    int drawn = 0;
    // The comparison adds 0 or 1. The weights 1 and 3 give "a" a chance of 1 / (1 + 3) = 0.25.
    for (int i = 0; i < Draws; ++i) drawn += RandomUtils::GetRandomElementWeighted(Weights{{"a", 1}, {"b", 3}}) == "a";
    ExpectShare(drawn, 0.25);
    // The sum of the weights is one more than an int32_t can hold, which must be reported and not
    // wrap around.
    EXPECT_THROW(RandomUtils::GetRandomElementWeighted(Weights{{"a", INT32_MAX}, {"b", 1}}), base::OverflowException);
}

TEST(RandomUtils, SharesATotal) {
    const Weights shares =
        RandomUtils::GetRandomDistributionElementWeighted(Weights{{"a", 1}, {"none", 0}, {"b", 1}, {"c", 1}}, 10);
    EXPECT_EQ(shares["none"], 0);
    EXPECT_EQ(shares["a"] + shares["b"] + shares["c"], 10);
    // 10 / 3 leaves at least 3 for each key. The one left over may go to any of them, so only the
    // lower limit and the sum are fixed.
    for (const char* key : {"a", "b", "c"}) EXPECT_GE(shares[key], 3);
    // With no positive weight nothing is shared out, and the total of 10 is dropped.
    EXPECT_EQ(RandomUtils::GetRandomDistributionElementWeighted(Weights{{"a", 0}}, 10), (Weights{{"a", 0}}));

    const std::vector<int32_t> counts = RandomUtils::GetRandomDistribution(4, 100);
    EXPECT_EQ(std::accumulate(counts.begin(), counts.end(), 0), 100);
}

TEST(RandomUtils, SelectsEachElementEquallyOften) {
    std::vector<int> selected(5);
    for (int i = 0; i < Draws; ++i) {
        const std::vector<bool> flags = RandomUtils::GetRandomSelectDistribution(5, 2);
        EXPECT_EQ(std::ranges::count(flags, true), 2);
        // Each flag adds 0 or 1. Two of five elements are selected per draw, so each is expected
        // in 2 / 5 = 0.4 of the draws.
        for (size_t j = 0; j < flags.size(); ++j) selected[j] += flags[j];
    }
    for (const int count : selected) ExpectShare(count, 0.4);
    EXPECT_EQ(RandomUtils::GetRandomSelectDistribution(3, 3), std::vector<bool>(3, true));
    EXPECT_THROW(RandomUtils::GetRandomSelectDistribution(3, 4), base::ArgumentException);
}

TEST(SecureRandom, DrawsEachNumberEquallyOften) {
    std::vector<int> seen(3);
    // The call at() throws for an index above 2, so this checks the range as well as the odds.
    for (int i = 0; i < Draws; ++i) ++seen.at(base::SecureNumber(3));
    for (const int count : seen) ExpectShare(count, 1.0 / 3);
}

}
}
