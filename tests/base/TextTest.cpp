/*
 * Checks text functions that work on UTF-8 but count in UTF-16 units, repair invalid bytes, handle
 * letters beyond ASCII, split and replace, and read numbers strictly. Most cases sit at a
 * boundary, such as a cut inside a character or a number just out of range.
 */
#include "base/Text.h"

#include "base/Errors.h"

#include <gtest/gtest.h>

namespace base {
namespace {

TEST(Text, IsCountedAndCutInUtf16Units) {
    const std::string axe = "Ax😀é"; // 1 + 1 + 2 + 1 code units
    EXPECT_EQ(Utf16Length(axe), 5u);
    // Position 4 lies behind both units of the emoji.
    EXPECT_EQ(Utf16Substring(axe, 4), "é");
    EXPECT_EQ(Utf16Substring(axe, 9), "");
    EXPECT_EQ(Utf16Substring("plain", 1, 2), "la");
    // The cut at 3 divides the emoji, yet each half is kept, so joining them in UTF-16 restores
    // the text.
    const std::string front = Utf16Substring(axe, 0, 3), back = Utf16Substring(axe, 3);
    EXPECT_EQ(Utf16Length(front), 3u);
    EXPECT_EQ(ToUtf8(ToUtf16(front) + ToUtf16(back)), axe);
    EXPECT_EQ(ToUtf16(front), u"Ax\xD83D");
    EXPECT_EQ(ToValidUtf8(front), "Ax\uFFFD");
}

TEST(Text, ReplacesInvalidUtf8) {
    // A sequence that merely breaks off gives one replacement, as for E2 82. Where the second byte
    // can't follow the first, as in E0 9F or F4 90, each byte is replaced by itself.
    const std::pair<const char*, const char*> cases[] = {{"a\x80z", "a\uFFFDz"},
                                                         {"\xC3", "\uFFFD"},
                                                         {"\xC0\xAF", "\uFFFD\uFFFD"},
                                                         {"\xE2\x82z", "\uFFFDz"},
                                                         {"\xF0\x9F\x98", "\uFFFD"},
                                                         {"\xE0\x9F\x80", "\uFFFD\uFFFD\uFFFD"},
                                                         {"\xF4\x90\x80\x80", "\uFFFD\uFFFD\uFFFD\uFFFD"},
                                                         {"\xFF", "\uFFFD"},
                                                         {"ж€😀", "ж€😀"}};
    for (const auto& [bytes, text] : cases) EXPECT_EQ(ToValidUtf8(bytes), text);
    // Tab and newline are kept; U+009B is a control character despite its two bytes.
    EXPECT_EQ(WithoutControls("\x1B[2Jé\u009B1m\tline\n\x7F"), "\uFFFD[2Jé\uFFFD1m\tline\n\uFFFD");
}

TEST(Text, ChangesAndComparesLettersOfAllScripts) {
    // Letters are changed one for one, so ß doesn't become SS.
    EXPECT_EQ(ToUpper("straße Ярл"), "STRAßE ЯРЛ");
    EXPECT_EQ(ToLower("ÉTÉ Ω"), "été ω");
    EXPECT_TRUE(EqualsIgnoreCase("Ярл_A", "ярл_a"));
    EXPECT_LT(CompareIgnoreCase("ab", "ABC"), 0);
    EXPECT_GT(CompareIgnoreCase("b", "A"), 0);
    EXPECT_EQ(Trim("\t\u00A0\u2003 ж \r\n"), "ж");
    EXPECT_EQ(Trim(" \u00A0"), "");
}

TEST(Text, IsSplitAndReplaced) {
    using Parts = std::vector<std::string_view>;
    EXPECT_EQ(Split("a,,b,", ","), (Parts{"a", "", "b", ""}));
    EXPECT_EQ(Split("a,,b,", ",", EmptyParts::Remove), (Parts{"a", "b"}));
    EXPECT_EQ(Split("", ","), Parts{""});
    // The inserted X isn't searched again, so XXX becomes XX and not X.
    EXPECT_EQ(Replace("aXXXb", "XX", "X"), "aXXb");
    EXPECT_THROW(Replace("a", "", "b"), ArgumentException);
}

TEST(Text, NumbersAreReadStrictly) {
    EXPECT_EQ(Parse<int32_t>(" +12 "), 12);
    EXPECT_EQ(Parse<int64_t>("-9223372036854775808"), INT64_MIN);
    EXPECT_EQ(Parse<double>("-1.5E+03"), -1500);
    // A number too small for the type becomes 0, while 1e400, which is too large, is rejected
    // below.
    EXPECT_EQ(Parse<float>("1e-60"), 0);
    EXPECT_EQ(Parse<bool>(" true"), true);
    for (const char* text : {"", " ", "1,000", "0x10", "1.", "+-1", "++1", "2147483648", "1 2", "-"})
        EXPECT_FALSE(TryParse<int32_t>(text)) << text;
    for (const char* text : {"", "1,5", "1e400", "nan(1)", "1.5f", "."}) EXPECT_FALSE(TryParse<double>(text)) << text;
    EXPECT_FALSE(TryParse<uint8_t>("-1"));
    EXPECT_THROW(Parse<bool>("1"), FormatException);
    EXPECT_THROW(Parse<int64_t>("1.5"), FormatException);
    // One below the minimum is well-formed, so it counts as an overflow and not as a format error.
    EXPECT_THROW(Parse<int64_t>("-9223372036854775809"), OverflowException);
}

}
}
