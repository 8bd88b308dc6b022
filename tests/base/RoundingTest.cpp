/*
 * Checks that converting floating-point numbers to integers follows each function's rounding rule,
 * clamps to the target's limits and turns NaN into 0.
 */
#include "base/Rounding.h"

#include <gtest/gtest.h>

namespace base {
namespace {

TEST(Rounding, FollowsItsRuleAndStaysInRange) {
    EXPECT_EQ(TowardZero(-2.9f), -2);
    EXPECT_EQ(RoundedUp(-2.9), -2);
    EXPECT_EQ(Rounded(2.5), 2); // halves are rounded to the even number
    EXPECT_EQ(Rounded(-3.5), -4);
    EXPECT_EQ(TowardZero(NAN), 0);
    EXPECT_EQ(TowardZero(1e10), INT32_MAX);
    EXPECT_EQ(RoundedUp<int64_t>(-INFINITY), INT64_MIN);
    EXPECT_EQ(TowardZero<int64_t>(9.2e18), 9'200'000'000'000'000'000);
}

}
}
