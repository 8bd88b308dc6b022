/*
 * Tests a decimal number that consists of a 96-bit integer, a sign and up to 28 decimal places.
 * Most cases go from text to a number and back to text, since comparing numbers would hide how
 * many decimal places the result has.
 */
#include "base/Decimal.h"

#include "base/Errors.h"

#include <gtest/gtest.h>

namespace base {
namespace {

Decimal D(const char* text) { return Decimal::Parse(text); }

TEST(Decimal, KeepsUpTo29DigitsOfItsText) {
    // The largest integer is 2^96 - 1. Trailing zeros belong to the number, so "1.50" keeps its
    // two places.
    for (const char* text : {"0", "0.0", "1.50", "-12.5", "79228162514264337593543950335",
                             "-7.9228162514264337593543950335", "0.0000000000000000000000000001"})
        EXPECT_EQ(D(text).ToString(), text);
    // Digits beyond 28 places or 96 bits are rounded, and a tie goes to the even digit: a final
    // 334.5 becomes 334.
    const std::pair<const char*, const char*> cases[] = {
        {" +5. ", "5"},
        {"-0", "0"},
        {"1.5e3", "1500"},
        {"15E-3", "0.015"},
        {"1e-400", "0.0000000000000000000000000000"},
        {".00000000000000000000000000005", "0.0000000000000000000000000000"},
        {"79228162514264337593543950334.5", "79228162514264337593543950334"},
        {"0.33333333333333333333333333333333333333333333333333333333333333333333333333333333333333333333333",
         "0.3333333333333333333333333333"}};
    for (const auto& [text, expected] : cases) EXPECT_EQ(D(text).ToString(), expected) << text;
    // The integer ending in 336 is 2^96, one more than fits.
    for (const char* text :
         {"", ".", "-", "1,0", "1.2.3", "1e", "0x1", "79228162514264337593543950336", "1e29", "1e99999"})
        EXPECT_FALSE(Decimal::TryParse(text)) << text;
}

TEST(Decimal, CalculatesWithDecimalDigits) {
    EXPECT_EQ((D("0.1") + D("0.2")).ToString(), "0.3");
    EXPECT_EQ((D("1.0") - D("1.25")).ToString(), "-0.25");
    EXPECT_EQ((D("1.10") * -3).ToString(), "-3.30");
    // Division keeps the places of the dividend and adds more only as needed: 1 / 8 gives three.
    EXPECT_EQ((D("10.00") / 2).ToString(), "5.00");
    EXPECT_EQ((D("1") / 8).ToString(), "0.125");
    EXPECT_EQ((D("2") / 3).ToString(), "0.6666666666666666666666666667");
    // The sum has no room for a decimal place and is rounded down. Adding 1 instead exceeds the
    // range.
    EXPECT_EQ((D("79228162514264337593543950335") + D("0.4")).ToString(), "79228162514264337593543950335");
    EXPECT_THROW(D("79228162514264337593543950335") + 1, OverflowException);
    EXPECT_THROW(D("79228162514264337593543950335") * 10, OverflowException);
    EXPECT_THROW(D("1") / 0, ArgumentException);
}

TEST(Decimal, ComparesByValueAndConverts) {
    EXPECT_EQ(D("1.5"), D("1.50"));
    EXPECT_LT(D("-2"), D("-1.9999999999999999999999999999"));
    // Bringing both numbers to 28 decimal places would exceed 96 bits, so the comparison must cope
    // with larger values.
    EXPECT_GT(D("79228162514264337593543950335"), D("0.0000000000000000000000000001"));
    EXPECT_EQ(Decimal(0.1).ToString(), "0.1");
    EXPECT_EQ(static_cast<double>(D("-0.1")), -0.1);
    // The fraction is cut off. Rounding would give a number below the 64-bit range.
    EXPECT_EQ(static_cast<int64_t>(D("-9223372036854775808.9")), INT64_MIN);
    EXPECT_THROW((void)static_cast<int64_t>(D("9223372036854775808")), OverflowException);
    EXPECT_THROW(Decimal(1e29), OverflowException);
    // Here a tie is rounded away from zero. Rounding to even, as when text is read, would give
    // 1,234.56.
    EXPECT_EQ(D("1234.565").ToString("N2"), "1,234.57");
    EXPECT_EQ(D("-1.5").ToWords(), (Decimal::Words{15, 0, 0, 0x80010000}));   // negative, with one decimal place
    EXPECT_THROW(Decimal::FromWords({1, 0, 0, 29 << 16}), ArgumentException); // 29 decimal places
}

}
}
