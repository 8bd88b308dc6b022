/*
 * Checks how values become text, from single numbers up to whole format strings. Format splits a
 * string into placeholders and passes what follows the colon to the formatting of that argument's
 * type, so the later tests of ToText also describe what a placeholder can produce. The number
 * tests pin down rounding, signs and the switch to exponents.
 */
#include "base/Format.h"

#include "base/DateTime.h"
#include "base/Errors.h"

#include <gtest/gtest.h>

namespace shapes {
struct Circle {
    float Radius;
};
// Lies in the namespace of Circle, so that argument-dependent lookup finds it from within Format.
std::string ToText(const Circle& circle, std::string_view format) { return "r=" + base::ToText(circle.Radius, format); }
}

namespace base {
namespace {

TEST(Format, ReplacesPlaceholdersWithFormattedValues) {
    EXPECT_EQ(Format("{0:F1} of {1:D3}, {2}", 0.25f, 7, true), "0.3 of 007, True");
    // Doubled braces stand for single ones: "{{0}}}}" gives "{0}}" and uses no argument.
    EXPECT_EQ(Format("{1}{0}{1} {{0}}}}", 'x', std::string("ab")), "abxab {0}}");
    // Only the first colon ends the index, so "HH:mm" arrives whole as the format.
    EXPECT_EQ(Format("{0:HH:mm} {1:D} {1} {2}", DateTime(2026, 1, 1, 7, 5), DayOfWeek::Friday, TimeSpan(0, 0, 9)),
              "07:05 5 Friday 00:00:09");
    // An empty optional writes nothing, and a uint8_t counts as a number: 65, not "A".
    EXPECT_EQ(Format("{0:F2} {1}|{2}", shapes::Circle{1.5}, std::optional<int>(), std::optional(uint8_t(65))),
              "r=1.50 |65");
    EXPECT_EQ(Format("plain"), "plain");
    EXPECT_EQ(Join(", ", std::vector<float>{1, 2.5}), "1, 2.5");
}

TEST(Format, RejectsInvalidPlaceholders) {
    // With the single argument 5, index 1 is already out of range. The last format is well-formed,
    // but an integer has no format Q.
    for (const char* format : {"{1}", "{", "{0", "}", "{}", "{x}", "{-1}", "{0:F1", "{0:Q}"})
        EXPECT_THROW(Format(format, 5), FormatException) << format;
}

TEST(Format, WritesFloatsWithoutUnneededDigits) {
    // The digits are the fewest that read back as the same value. Exponents begin when the integer
    // part needs more than 15 digits and also more than there are significant ones: 1e15 has 16
    // places but one significant digit, while 12345678901234568 needs its 17 digits anyway.
    const std::pair<double, const char*> doubles[] = {{0, "0"},
                                                      {-0.0, "0"},
                                                      {0.1, "0.1"},
                                                      {-60, "-60"},
                                                      {0.0001, "0.0001"},
                                                      {0.00001, "1E-05"},
                                                      {1e14, "100000000000000"},
                                                      {1e15, "1E+15"},
                                                      {1.5e300, "1.5E+300"},
                                                      {1.0 / 3, "0.3333333333333333"},
                                                      {12345678901234567, "12345678901234568"},
                                                      {INFINITY, "Infinity"},
                                                      {-INFINITY, "-Infinity"},
                                                      {NAN, "NaN"}};
    for (const auto& [value, text] : doubles) EXPECT_EQ(ToText(value), text);
    // For floats the same limit is 7 digits: 1e7f has 8 places and gets an exponent, but 16777216
    // has 8 significant digits and stays plain.
    const std::pair<float, const char*> floats[] = {
        {0.1f, "0.1"}, {16777216, "16777216"}, {1e6f, "1000000"}, {1e7f, "1E+07"}, {123456789, "1.2345679E+08"}};
    for (const auto& [value, text] : floats) EXPECT_EQ(ToText(value), text);
}

TEST(Format, WritesNumbersByFormat) {
    // Rounding works on the shortest decimal digits, with halves away from zero: the double 0.35
    // lies slightly below 0.35, yet gives 0.4. It happens once, so 0.049 doesn't become 0.05 and
    // then 0.1. The sign is chosen after rounding, which is why -0.04 loses its minus and -0.004
    // uses the first section of its format.
    const std::tuple<double, const char*, const char*> cases[] = {{0.35, "F1", "0.4"},
                                                                  {-0.04, "F1", "0.0"},
                                                                  {9.96, "F1", "10.0"},
                                                                  {0.5, "F0", "1"},
                                                                  {1e21, "F0", "1000000000000000000000"},
                                                                  {0.049, "F1", "0.0"},
                                                                  {1234567.891, "N2", "1,234,567.89"},
                                                                  {-999, "N0", "-999"},
                                                                  {12, "F", "12.00"},
                                                                  {5, "00", "05"},
                                                                  {2.5, "0.00", "2.50"},
                                                                  {0, "###.##", ""},
                                                                  {0.5, "###.##", ".5"},
                                                                  {1234.5, "#,##0.#", "1,234.5"},
                                                                  {0.1234, "#0.0%", "12.3%"},
                                                                  {0, "#0.00%", "0.00%"},
                                                                  {5, "+#;-#;0", "+5"},
                                                                  {-5, "+#;-#;0", "-5"},
                                                                  {0, "+#;-#;0", "0"},
                                                                  {-0.004, "0.00;(0.00)", "0.00"},
                                                                  {1.004, "0.##", "1"},
                                                                  {-7, "D3", "-007"},
                                                                  {0.1f, "0.000000000000", "0.100000001490"}};
    for (const auto& [value, format, text] : cases) EXPECT_EQ(ToText(value, format), text) << format;
    EXPECT_EQ(ToText(0.1f, "0.000000000000"), "0.100000000000"); // as a float, not a double as above
    // Hexadecimal shows the two's complement in the type's own width, here 8 bits, hence two
    // digits.
    EXPECT_EQ(ToText(int8_t(-1), "X"), "FF");
    EXPECT_EQ(ToText(10, "x4"), "000a");
    // The positive counterpart of this value doesn't fit into int64_t, so simply negating it
    // before writing the digits would overflow.
    EXPECT_EQ(ToText(INT64_MIN, "N0"), "-9,223,372,036,854,775,808");
}

}
}
